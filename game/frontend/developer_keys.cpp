#include "game/frontend/developer_keys.h"

#include "game/engine/app_state.h"
#include "game/engine/hot_reload.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_steps.h"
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

// The keys of all screens. Each then reads its own files again, too.
void RunCommonKey(uint32_t key) {
  switch (key) {
    case kEscape:
      return RequestQuit();
    case 'F':
      if (const auto context = FindResource<RenderContext>(kStatisticsContext))
        context->enabled = !context->enabled;
      return;
    case 'R':
      PollResourceFiles();
      return ReloadSettingsIfChanged();
  }
}

}  // namespace

void ToggleWireframe(Be<bool>* on) {
  DeviceSetRenderState(kFillState, *on ? 0 : kLines);
  *on = !*on;
}

void ScreenOnKey(ScreenBase* screen, uint32_t key, uint32_t flags) {
  if (flags & kRepeated) return;
  RunCommonKey(key);
  if (key == 'R') ReloadScreenDefinition(screen, screen->name());
}

void DebugKeyHandler(uint32_t key, uint32_t flags) {
  if (flags & kRepeated) return;
  RunCommonKey(key);
  switch (key) {
    case ' ':
      return StepPausedTimers();
    case 'D':
      return WriteLoadedResourceList(kResourceList);
    case 'R':
      return ReloadChangedDefinitions();
    case 'W':
      return ToggleWireframe(kWireframe);
  }
}

GUEST_FUNCTION(0x821A4710, ScreenOnKey);

}  // namespace tavrin
