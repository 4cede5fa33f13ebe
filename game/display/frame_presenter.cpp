#include "game/display/frame_presenter.h"

#include "game/data/settings_object.h"
#include "game/display/screen_effects.h"
#include "game/engine/name_registry.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/render/frame.h"
#include "game/render/render_resource.h"
#include "game/scene/screen_picture.h"

namespace tavrin {
namespace {

void FramePresenterUpdate(FramePresenter* presenter, uint32_t /*frame*/) {
  SetEffectTime(static_cast<float>(TimerGetTime()));
  SetEffectGlobalScalar(GetSettings()->light_strength);
  if (presenter->splash) presenter->splash->SetOpacity(presenter->splash_opacity);
  presenter->UpdateStatisticsTexts();
  UpdateScreenEffects(presenter);
  GfxEndFrame();
}

}  // namespace

RefPtr<FramePresenter> FindPresenter() {
  return static_cast<FramePresenter*>(FindRegisteredObject(kFramePresenter).get());
}

GUEST_ALIAS(0x821D0A68, FramePresenterCtor, guest::Construct<FramePresenter>);
GUEST_ALIAS(0x821D1198, FramePresenterDtor, guest::Destruct<FramePresenter>);
GUEST_ALIAS(0x821D2998, FramePresenterDelete, guest::Delete<FramePresenter>);
GUEST_ALIAS(0x821D1188, FramePresenterDeleteThunk, DeleteByName);
GUEST_ALIAS(0x821D2900, CreateFramePresenter, Create<FramePresenter>);
GUEST_FUNCTION(0x821D0620, FramePresenterUpdate);
GUEST_TABLE(FramePresenter, 0x82027110, {kStart, Fn<FramePresenterStart>},
            {kUpdate, Fn<FramePresenterUpdate>});

}  // namespace tavrin
