#include "game/app/start_values.h"

#include <new>

#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/app_state.h"
#include "game/engine/timer_table.h"
#include "game/profile/save_data.h"
#include "game/render/display_settings.h"
#include "game/render/frame.h"
#include "game/render/matrix_stacks.h"

namespace tavrin {

void SetStartValues() {
  ResetAppState();
  ResetTimers();
  ResetDisplaySettings();
  ::new (GetFrameMatrixStacks()) MatrixStacks;
  ::new (GetSettings()) SettingsObject;
  ::new (GetGameConfig()) GameConfig;
  ::new (GetSaveData()) SaveData;
}

}  // namespace tavrin
