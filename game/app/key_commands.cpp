#include "game/app/key_commands.h"

#include "game/data/game_config.h"
#include "game/engine/app_state.h"
#include "game/engine/tuning_value.h"
#include "game/input/pad_state.h"
#include "game/profile/save_data.h"

namespace tavrin {
namespace {

void SetDebugValue(uint32_t index, bool on) {
  const Vector<PathBuffer>& names = GetGameConfig()->debug_values;
  if (index >= names.size()) return;
  const auto value = FindTuningValue(names[index].c_str());
  if (value && (on || value->value == 1.0)) value->Set(on);
}

void ShowNextDebugValue() {
  const uint32_t count = GetGameConfig()->debug_values.size();
  if (!count) return;
  Be<uint32_t>& shown = AppState().tuning_cycle;
  SetDebugValue(shown, false);
  shown = (shown + 1) % count;
  SetDebugValue(shown, true);
}

}  // namespace

void ProcessKeyCommands() {
  const Vector<KeystrokeEntry>& keys = *GetKeyDownList();
  for (uint32_t i = 0; i < keys.size(); ++i) {
    if (keys[i].flags & kRepeated) continue;
    switch (keys[i].key) {
      case 'Z':
        SolveAllPuzzles();
        break;
      case 'V':
        ShowNextDebugValue();
        break;
    }
  }
}

GUEST_FUNCTION(0x82111338, ProcessKeyCommands);

}  // namespace tavrin
