#include "game/display/frame_presenter.h"

#include <mutex>
#include <string>

#include "console/format.h"
#include "game/core/conversion.h"
#include "game/data/settings_object.h"
#include "game/display/screen_effects.h"
#include "game/engine/name_registry.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/render/frame.h"
#include "game/render/render_resource.h"
#include "game/scene/text_element.h"

namespace tavrin {
namespace {

constexpr title::Text kFrameRateFormat{0x820270C8}, kObjectFormat{0x820270C0};
constexpr int32_t kFastEnough = 500;  // objects that could be updated so often aren't listed
constexpr size_t kListSize = 2048;

// The objects that take long, a line each.
Text<kListSize> ListSlowObjects() {
  std::string list;
  std::scoped_lock lock(NameRegistryLock());
  for (auto& entry : *GetNameRegistry()) {
    const int32_t rate = ToInt(entry.value->update_rate);
    if (rate >= kFastEnough) continue;
    Text<64> line;
    console::Format(line, kObjectFormat, entry.value->name(), rate);
    list += line;
  }
  return Text<kListSize>(list);
}

void ShowStatistics(FramePresenter* presenter) {
  TextElement* const frame_rate = presenter->frame_rate_text.get();
  TextElement* const objects = presenter->object_list_text.get();
  if (!frame_rate || !objects || !TextElementIsShown(frame_rate)) return;
  Text<80> text;
  console::Format(text, kFrameRateFormat, ToInt(TimerGetFrameRate(0)));
  TextElementSetText(frame_rate, text.c_str());
  TextElementSetText(objects, ListSlowObjects().c_str());
}

void FramePresenterUpdate(FramePresenter* presenter, uint32_t /*frame*/) {
  SetEffectTime(static_cast<float>(TimerGetTime(0)));
  SetEffectGlobalScalar(GetSettings()->light_strength);
  ShowStatistics(presenter);
  UpdateScreenEffects(presenter);
  GfxEndFrame();
}

}  // namespace

GUEST_ALIAS(0x821D0A68, FramePresenterCtor, guest::Construct<FramePresenter>);
GUEST_ALIAS(0x821D1198, FramePresenterDtor, guest::Destruct<FramePresenter>);
GUEST_ALIAS(0x821D2998, FramePresenterDelete, guest::Delete<FramePresenter>);
GUEST_ALIAS(0x821D2900, CreateFramePresenter, Create<FramePresenter>);
GUEST_FUNCTION(0x821D0620, FramePresenterUpdate);
GUEST_TABLE(FramePresenter, 0x82027110, {2, Fn<FramePresenterStart>},
            {3, Fn<FramePresenterUpdate>});

}  // namespace tavrin
