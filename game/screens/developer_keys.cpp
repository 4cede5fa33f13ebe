#include "game/screens/developer_keys.h"

#include "game/core/types.h"
#include "game/engine/app_state.h"
#include "game/engine/hot_reload.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/frontend/start_settings.h"
#include "game/input/pad_state.h"
#include "game/render/context_names.h"
#include "game/render/device.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"

namespace tavrin {
namespace {

constexpr title::Text kResourceList{0x820013CC};
constexpr title::Global<Be<bool>> kWireframe{0x82702FFC};

constexpr uint32_t kEscape = 27;

constexpr uint32_t kFillState = 52, kLines = 37;

}  // namespace

void ToggleWireframe(Be<bool>* on) {
  DeviceSetRenderState(kFillState, *on ? 0 : kLines);
  *on = !*on;
}

void DebugKeyHandler(uint32_t key, uint32_t flags) {
  if (flags & kRepeated) return;
  switch (key) {
    case kEscape:
      return RequestQuit();
    case ' ':
      return StepPausedTimers();
    case 'D':
      return WriteLoadedResourceList(kResourceList);
    case 'F':
      if (const auto context = FindResource<RenderContext>(kStatisticsContext))
        context->enabled = !context->enabled;
      return;
    case 'R':
      PollResourceFiles();
      ReloadSettingsIfChanged();
      return ReloadChangedDefinitions();
    case 'W':
      return ToggleWireframe(kWireframe);
    default:
      return;
  }
}

}  // namespace tavrin
