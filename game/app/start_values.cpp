#include "game/app/start_values.h"

#include <new>

#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/app_state.h"
#include "game/profile/save_data.h"

namespace tavrin {

void SetStartValues() {
  ResetAppState();
  ::new (GetSettings()) SettingsObject;
  ::new (GetGameConfig()) GameConfig;
  ::new (GetSaveData()) SaveData;
}

}  // namespace tavrin
