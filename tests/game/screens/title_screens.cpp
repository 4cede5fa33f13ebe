#include "tests/game/screens/title_screens.h"

#include "game/app/class_registration.h"
#include "game/engine/active_user.h"
#include "game/engine/frame_worker.h"
#include "game/engine/timer_table.h"
#include "game/frontend/start_settings.h"
#include "game/input/pad_state.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/scene/definition.h"
#include "game/screens/factories.h"
#include "runtime/file_system.h"
#include "tests/title/title.h"

namespace tests {

using namespace tavrin;

TitleScreens::TitleScreens() {
  InitTimers();
  RegisterDefinitionTypes();
  RegisterClasses();
  RegisterPlayScreenFactories();
  kiv::filesystem::GetFileSystem().RegisterDevice("game:", TitleFolder());
  LoadSettingsFile();
  LoadGameConfig();
  RefreshUserXuids();
  LoadProfileAtStartup();
  RebuildContentLists();
}

TitleScreens::~TitleScreens() {
  FinishSaving();
  StopFrameWorkers();
  kiv::filesystem::GetFileSystem().Unregister("game:");
}

void TitleScreens::Frames(int count, uint16_t first, uint16_t second) {
  for (; count > 0; --count) {
    clock.Pass(1 / 60.0);
    UpdateTimers();
    const GamepadRecord pads[] = {{first, 0, 0, 0, 0, 0, 0}, {second, 0, 0, 0, 0, 0, 0}};
    for (const uint32_t pad : {0, 1}) UpdatePadState(pad, &pads[pad]);
    RunFrameWorkers();
    ScreenManagerUpdate();
    DestroyPendingObjects();
  }
}

void TitleScreens::Press(uint16_t first, uint16_t second) {
  Frames(1, first, second);
  Frames(30);
}

}  // namespace tests
