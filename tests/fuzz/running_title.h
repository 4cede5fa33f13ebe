#pragma once

#include "game/app/class_registration.h"
#include "game/app/start_values.h"
#include "game/core/globals.h"
#include "game/display/frame_presenter.h"
#include "game/engine/active_user.h"
#include "game/engine/app_state.h"
#include "game/engine/frame_worker.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/start_settings.h"
#include "game/input/pad_state.h"
#include "game/profile/catalogue.h"
#include "game/profile/language.h"
#include "game/profile/save_data.h"
#include "game/render/display_settings.h"
#include "game/render/frame.h"
#include "game/scene/definition.h"
#include "runtime/flags.h"
#include "tests/clock.h"
#include "tests/folder.h"
#include "tests/title/title.h"

namespace tests {

// A copy of the title's files. Of pictures, sounds and effects, which would take nearly all the
// time, each is the smallest one.
struct SmallTitle : GameFolder {
  SmallTitle() {
    namespace fs = std::filesystem;
    const fs::path title = TitleFolder();
    for (const auto& entry : fs::recursive_directory_iterator(title)) {
      const fs::path place = path / fs::relative(entry, title), kind = entry.path().extension();
      const char* const small = kind == ".dds" || kind == ".png" ? "data/gfx/white.dds"
                                : kind == ".wav"                 ? "data/sounds/menu.wav"
                                : kind == ".fx"                  ? "data/effects/default.fx"
                                                                 : nullptr;
      if (entry.is_directory())
        fs::create_directories(place);
      else
        fs::copy_file(small ? title / small : entry.path(), place);
    }
  }
};

// The title from its start to its end, frame by frame. All is recorded that it would draw.
class RunningTitle {
 public:
  RunningTitle() {
    using namespace tavrin;
    kiv::cvar::SetFlagByName("network_play", "false");
    kiv::cvar::SetFlagByName("local_leaderboards", "true");
    InitTimers();
    LoadDisplaySettingsFile("none");
    RequestQuit();  // fades no picture in
    presenter_->Start();
    ResetAppState();
    RegisterDefinitionTypes();
    RegisterClasses();
    LoadLocalizedResources();
    LoadSettingsFile();
    LoadGameConfig();
    CreateStartupObjects();
    ResolveGameConfigDefinitions();
    RefreshUserXuids();
    LoadProfileAtStartup();
    RefreshContentPacks();
    RebuildContentLists();
  }
  ~RunningTitle() {
    using namespace tavrin;
    FinishSaving();
    StopFrameWorkers();
    presenter_.Reset();
    for (int i = 0; i < 2; ++i) DestroyPendingObjects();
    ReleaseGlobals();
    SetStartValues();
  }

  // Buttons of two pads.
  void Frame(uint16_t first = 0, uint16_t second = 0, double seconds = 1 / 60.0) {
    using namespace tavrin;
    clock_.Pass(seconds);
    UpdateTimers();
    const GamepadRecord pads[] = {{first, 0, 0, 0, 0, 0, 0}, {second, 0, 0, 0, 0, 0, 0}};
    for (const uint32_t user : {0, 1}) UpdatePadState(user, &pads[user]);
    const bool draws = ++frames_ % 4 == 0;  // as it takes long
    RunFrameWorkers();
    if (draws) GfxBeginFrame();
    ScreenManagerUpdate();
    DestroyPendingObjects();
    if (draws) presenter_->Update(0);
  }

 private:
  StoppedClock clock_;
  int frames_ = 0;
  tavrin::RefPtr<tavrin::FramePresenter> presenter_ = new tavrin::FramePresenter;
};

}  // namespace tests
