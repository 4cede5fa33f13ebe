#include "tests/game/screens/title_in_play.h"

#include <sstream>

#include "console/statistics.h"
#include "console/time.h"
#include "game/app/class_registration.h"
#include "game/app/start_values.h"
#include "game/core/globals.h"
#include "game/engine/active_user.h"
#include "game/engine/frame_worker.h"
#include "game/engine/name_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/start_settings.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/scene/definition.h"
#include "game/screens/play/game_screen.h"
#include "runtime/file_system.h"
#include "runtime/flags.h"
#include "tests/title/title.h"

namespace tests {

using namespace tavrin;

TitleInPlay::TitleInPlay() {
  kiv::cvar::SetFlagByName("local_leaderboards", "true");
  InitTimers();
  RegisterDefinitionTypes();
  RegisterClasses();
  CreateStartupObjects();
  kiv::filesystem::GetFileSystem().RegisterDevice("game:", TitleFolder());
  LoadSettingsFile();
  LoadGameConfig();
  ResolveGameConfigDefinitions();
  RebuildContentLists();
  RefreshUserXuids();
  constexpr title::Text kMatchSession{0x82003718};  // results are posted through it
  CreateRegisteredObject(kMatchSession, kMatchSession, 0);
}

TitleInPlay::~TitleInPlay() {
  FinishSaving();
  StopFrameWorkers();
  for (int i = 0; i < 2; ++i) DestroyPendingObjects();
  ReleaseGlobals();
  SetStartValues();  // for the next test
  kiv::filesystem::GetFileSystem().Unregister("game:");
  kiv::cvar::SetFlagByName("local_leaderboards", "false");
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

std::string TitleInPlay::TakePosted(const GameScreen& game, int32_t holders) {
  while (game.reference_count > holders) console::SleepMilliseconds(1);
  std::istringstream results(console::GetOwnResults(1000));
  std::filesystem::remove(user.path / "profile/leaderboards");
  std::string text;
  for (std::string each; std::getline(results, each);) text += " " + each + ";";
  return text;
}

}  // namespace tests
