#include "tests/game/screens/title_in_play.h"

#include "game/app/class_registration.h"
#include "game/app/start_values.h"
#include "game/core/globals.h"
#include "game/engine/active_user.h"
#include "game/engine/frame_worker.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/start_settings.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/scene/definition.h"
#include "runtime/file_system.h"
#include "tests/title/title.h"

namespace tests {

using namespace tavrin;

TitleInPlay::TitleInPlay() {
  InitTimers();
  RegisterDefinitionTypes();
  RegisterClasses();
  CreateStartupObjects();
  kiv::filesystem::GetFileSystem().RegisterDevice("game:", TitleFolder());
  LoadSettingsFile();
  LoadGameConfig();
  RebuildContentLists();
  RefreshUserXuids();
}

TitleInPlay::~TitleInPlay() {
  FinishSaving();
  StopFrameWorkers();
  for (int i = 0; i < 2; ++i) DestroyPendingObjects();
  ReleaseGlobals();
  SetStartValues();  // for the next test
  kiv::filesystem::GetFileSystem().Unregister("game:");
}

void TitleInPlay::Frames(int count, uint16_t first, uint16_t second) {
  for (; count > 0; --count) {
    clock.Pass(1 / 60.0);
    UpdateTimers();
    const GamepadRecord pads[] = {{first, left_trigger, right_trigger, 0, 0, right_stick, 0},
                                  {second, 0, 0, 0, 0, 0, 0}};
    for (const uint32_t user : {0, 1}) UpdatePadState(user, &pads[user]);
    AfterPads();
    RunFrameWorkers();
    ScreenManagerUpdate();
    DestroyPendingObjects();
  }
}

}  // namespace tests
