#include "game/app/start_values.h"

#include <new>

#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/app_state.h"

namespace tavrin {

void SetStartValues() {
  ResetAppState();
  ::new (GetSettings()) SettingsObject;
  ::new (GetGameConfig()) GameConfig;
}

}  // namespace tavrin
