#include "src/tavrin_app.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <imgui/imgui_internal.h>

#include <thread>

#include "console/notify.h"
#include "runtime/flags.h"
#include "runtime/gpu/resources.h"
#include "runtime/input/input_system.h"
#include "runtime/log.h"
#include "runtime/runtime.h"
#include "runtime/saved_files.h"
#include "runtime/settings.h"
#include "runtime/ui/autopilot.h"
#include "runtime/ui/overlays.h"
#include "src/game_menu.h"
#include "tests/folder.h"
#include "tests/system.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

namespace settings = kiv::settings;
using kiv::cvar::Query;
using kiv::cvar::SetFlagByName;

// The program on the sample title, without a display. The test presses its keys.
class Program : public testing::Test {
 protected:
  Program() {
    tests::HideWindows();
    tests::SetVariable("SDL_AUDIODRIVER", "dummy");
    kiv::SetTitleProgram({});  // of earlier tests
    for (const auto& flag : kiv::cvar::ListFlags()) SetFlagByName(flag.name, flag.default_text);
    SetFlagByName("game_data_root", tests::TitleFolder());
    SetFlagByName("user_data_root", folder_.path.string());
  }
  ~Program() override {
    app_.reset();
    kiv::CloseLogging();
    SDL_Quit();
    kiv::SetTitleProgram({});
  }

  bool Start() {
    app_ = std::make_unique<TavrinApp>(context_);
    return app_->Start();
  }

  void Press(std::initializer_list<SDL_Scancode> keys) {
    for (const SDL_Scancode key : keys) {
      kiv::ui::PushKey(*app_->window(), key, true);
      context_.RunOnce();
      kiv::ui::PushKey(*app_->window(), key, false);
      context_.RunOnce();
    }
  }

  std::string ReadConfig() const { return folder_.Read("tavrin.toml"); }
  void WriteConfig(const char* text) const { folder_.Write("tavrin.toml", text); }

  const tests::TemporaryFolder folder_;
  kiv::ui::SDLWindowedAppContext context_;
  std::unique_ptr<TavrinApp> app_;
};

TEST_F(Program, FirstLaunchSetsDefaultsAndLaterOnesKeepThePlayersSettings) {
  ASSERT_TRUE(Start());
  EXPECT_TRUE(settings::mnk_mode);
  EXPECT_EQ(Query<std::string>("keybind_a"), "Z");
  EXPECT_NE(ReadConfig().find("tn_defaults_applied = true"), std::string::npos);
  app_.reset();

  WriteConfig(
      "tn_defaults_applied = true\nwindow_width = 1600\nkeybind_a = \"K\"\nbind_menu = \"F2\"\n"
      "bind_fullscreen = \"\"");
  ASSERT_TRUE(Start());
  EXPECT_EQ(app_->window()->width(), 1600);
  EXPECT_EQ(Query<std::string>("keybind_a"), "K");
  Press({SDL_SCANCODE_F1});
  EXPECT_FALSE(app_->menu());
  Press({SDL_SCANCODE_F2});
  EXPECT_TRUE(app_->menu());
  Press({SDL_SCANCODE_F11, SDL_SCANCODE_UNKNOWN});
  EXPECT_FALSE(app_->window()->IsFullscreen());
}

TEST_F(Program, FirstLaunchObeysTheCommandLine) {
  kiv::cvar::Init({"tavrin", "--window_width=1600", "--keybind_a=K"});
  ASSERT_TRUE(Start());
  EXPECT_EQ(app_->window()->width(), 1600);
  EXPECT_EQ(Query<std::string>("keybind_a"), "K");
  EXPECT_NE(ReadConfig().find("window_width = 1280"), std::string::npos);
  EXPECT_NE(ReadConfig().find("keybind_a = 'Z'"), std::string::npos);
}

TEST_F(Program, MenuOpensAndClosesByItsKeysAndKeepsTheGameFromHearingThem) {
  ASSERT_TRUE(Start());
  const auto buttons = [&] {
    kiv::input::PadState state;
    EXPECT_TRUE(app_->input_system()->GetState(0, state));
    return state.buttons;
  };
  const auto hold = [&](SDL_Scancode key, bool down) {
    kiv::ui::PushKey(*app_->window(), key, down);
    context_.RunOnce();
  };
  hold(SDL_SCANCODE_Z, true);
  EXPECT_EQ(buttons(), kiv::input::kPadA);
  for (const SDL_Scancode key : {SDL_SCANCODE_F1, SDL_SCANCODE_ESCAPE}) {
    Press({key});
    EXPECT_TRUE(app_->menu());
    EXPECT_EQ(buttons(), 0);
    Press({key});
    EXPECT_FALSE(app_->menu());
    EXPECT_EQ(buttons(), kiv::input::kPadA);
  }
  hold(SDL_SCANCODE_Z, false);
  EXPECT_EQ(buttons(), 0);

  Press({SDL_SCANCODE_F1, SDL_SCANCODE_UP, SDL_SCANCODE_UP});  // to "Close menu"
  hold(SDL_SCANCODE_RETURN, true);
  EXPECT_FALSE(app_->menu());
  EXPECT_EQ(buttons(), 0);
  hold(SDL_SCANCODE_RETURN, false);
  context_.RunOnce();  // until then the menu was below the mouse, if there is one
  hold(SDL_SCANCODE_RETURN, true);
  EXPECT_EQ(buttons(), kiv::input::kPadStart);
}

TEST_F(Program, KeysAreForTheDialogOnTop) {
  ASSERT_TRUE(Start());
  Press({SDL_SCANCODE_F1, SDL_SCANCODE_DOWN, SDL_SCANCODE_DOWN, SDL_SCANCODE_DOWN});  // to VSync
  Press({SDL_SCANCODE_F4, SDL_SCANCODE_RIGHT, SDL_SCANCODE_DOWN});
  EXPECT_TRUE(settings::vsync);
  Press({SDL_SCANCODE_ESCAPE});  // closes the settings of F4
  ASSERT_TRUE(app_->menu());
  Press({SDL_SCANCODE_RIGHT});
  EXPECT_FALSE(settings::vsync);
  Press({SDL_SCANCODE_ESCAPE});
  EXPECT_FALSE(app_->menu());

  Press({SDL_SCANCODE_F7});
  kiv::ui::PushKey(*app_->window(), SDL_SCANCODE_Z, true);
  context_.RunOnce();
  kiv::input::PadState state;
  EXPECT_TRUE(app_->input_system()->GetState(0, state));
  EXPECT_EQ(state.buttons, 0) << "not for the game";
}

TEST_F(Program, ADialogOrAnotherWindowPausesTheGame) {
  ASSERT_TRUE(Start());
  const console::Handle listener = console::CreateNotificationListener(1);
  const auto next = [&] {
    guest::Be<uint32_t> id, parameter;
    return console::XNotifyGetNext(listener, 9, &id, &parameter) ? static_cast<int>(parameter) : -1;
  };
  for (const SDL_Scancode key : {SDL_SCANCODE_F1, SDL_SCANCODE_F4}) {
    Press({key});
    EXPECT_EQ(next(), 1);
    Press({key});
    EXPECT_EQ(next(), 0);
  }
  Press({SDL_SCANCODE_F3});
  EXPECT_EQ(next(), -1) << "one can look at this and play";
  for (const uint8_t change : {SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_FOCUS_GAINED}) {
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = change;
    SDL_PushEvent(&event);
    context_.RunOnce();
    EXPECT_EQ(next(), change == SDL_WINDOWEVENT_FOCUS_LOST);
  }
  console::CloseSystemHandle(listener);
}

TEST_F(Program, F11FollowsTheWindowAndNotTheSetting) {
  ASSERT_TRUE(Start());
  settings::fullscreen.Set(true);  // which it isn't
  Press({SDL_SCANCODE_F11});
  EXPECT_TRUE(app_->window()->IsFullscreen());
  EXPECT_NE(ReadConfig().find("fullscreen = true"), std::string::npos);
  Press({SDL_SCANCODE_F11});
  EXPECT_FALSE(app_->window()->IsFullscreen());
  EXPECT_FALSE(settings::fullscreen);
}

TEST_F(Program, PlayerGivesAButtonAnotherKey) {
  ASSERT_TRUE(Start());
  const auto key_of_a = [] { return Query<std::string>("keybind_a"); };
  Press({SDL_SCANCODE_F1, SDL_SCANCODE_UP, SDL_SCANCODE_UP, SDL_SCANCODE_UP, SDL_SCANCODE_RETURN});
  Press({SDL_SCANCODE_DOWN, SDL_SCANCODE_DOWN, SDL_SCANCODE_DOWN, SDL_SCANCODE_DOWN});
  Press({SDL_SCANCODE_RETURN});
  ASSERT_TRUE(app_->menu()->waits_for_key());

  // Keys that can't be assigned don't do what they do otherwise either.
  Press({SDL_SCANCODE_F1, SDL_SCANCODE_F11});
  ASSERT_TRUE(app_->menu() && app_->menu()->waits_for_key());
  EXPECT_FALSE(app_->window()->IsFullscreen());
  Press({SDL_SCANCODE_ESCAPE});
  ASSERT_TRUE(app_->menu());
  EXPECT_FALSE(app_->menu()->waits_for_key());
  EXPECT_EQ(key_of_a(), "Z");

  // The key that ends the wait does nothing else, and the row stays selected.
  Press({SDL_SCANCODE_RETURN, SDL_SCANCODE_RETURN});
  EXPECT_FALSE(app_->menu()->waits_for_key());
  EXPECT_EQ(key_of_a(), "Return");
  Press({SDL_SCANCODE_RETURN, SDL_SCANCODE_K});
  EXPECT_EQ(key_of_a(), "K");
  EXPECT_NE(ReadConfig().find("keybind_a = 'K'"), std::string::npos);
  Press({SDL_SCANCODE_ESCAPE});
  kiv::ui::PushKey(*app_->window(), SDL_SCANCODE_K, true);
  context_.RunOnce();
  kiv::input::PadState state;
  EXPECT_TRUE(app_->input_system()->GetState(0, state));
  EXPECT_EQ(state.buttons, kiv::input::kPadA);
}

TEST_F(Program, MenuStepsThroughTheValuesOfASetting) {
  ASSERT_TRUE(Start());
  Press({SDL_SCANCODE_F1});
  constexpr auto kLeft = SDL_SCANCODE_LEFT, kRight = SDL_SCANCODE_RIGHT;
  const struct {
    int item;
    const char *flag, *from;
    SDL_Scancode key;
    const char* to;
  } kSteps[] = {
      {1, "window_width", "1366", kRight, "1600"},  // another size stands where the first does
      {1, "window_width", "1366", kLeft, "2560"},
      {1, "window_width", "2560", kRight, "1280"},
      {2, "resolution_scale", "7", kRight, "1"},
      {2, "resolution_scale", "1", kLeft, "3"},
      {3, "vsync", "true", kLeft, "false"},
      {4, "present_letterbox", "false", kLeft, "true"},
      {5, "anisotropic_override", "1", kRight, "0"},
      {5, "anisotropic_override", "0", kRight, "2"},
      {5, "anisotropic_override", "-1", kLeft, "5"},
      {6, "mnk_mode", "true", kRight, "false"},
  };
  int selected = 0;
  for (const auto& [item, flag, from, key, to] : kSteps) {
    for (; selected < item; ++selected) Press({SDL_SCANCODE_DOWN});
    SetFlagByName(flag, from);
    Press({key});
    EXPECT_EQ(Query<std::string>(flag), to) << flag << " from " << from;
  }
}

// A mouse, which the display in memory doesn't have. It moves and clicks in the next frame.
class Mouse : public kiv::ui::ImGuiDialog {
 public:
  using ImGuiDialog::ImGuiDialog;

  ImVec2 to{};
  int button = -1;

 private:
  void OnDialogDraw(ImGuiIO& io) override {
    io.MouseDelta = {to.x - at_.x, to.y - at_.y};
    io.MousePos = at_ = to;
    io.MouseDownDuration[0] = button == 0 ? 0 : -1;
    io.MouseDownDuration[1] = button == 1 ? 0 : -1;
  }

  ImVec2 at_{};
};

TEST_F(Program, MenuFollowsTheMouse) {
  ASSERT_TRUE(Start());
  auto* const mouse = new Mouse(*app_->drawer());
  Press({SDL_SCANCODE_F1});
  const auto use = [&](int item, int button) {
    mouse->to = {640, 218 + 28.08f * static_cast<float>(item)};
    mouse->button = button;
    context_.RunOnce();
    mouse->button = -1;
  };
  constexpr int kNone = -1, kLeft = 0, kRight = 1, kResolution = 2, kClose = 8, kQuit = 9;
  use(kResolution, kLeft);
  EXPECT_EQ(settings::resolution_scale, 2);
  use(kResolution, kRight);
  use(kResolution, kRight);
  EXPECT_EQ(settings::resolution_scale, 3);
  use(kClose, kRight);
  use(kQuit, kLeft);
  use(kClose, kNone);  // which takes the first click back
  use(kQuit, kLeft);
  context_.RunOnce();
  EXPECT_TRUE(app_->menu() && app_->window()->is_open());
  use(kQuit, kLeft);
  context_.RunOnce();
  EXPECT_FALSE(app_->window()->is_open());
}

TEST_F(Program, PagesFitIntoSmallAndNarrowWindows) {
  const struct { int width, height; } kSizes[] = {{640, 360}, {900, 900}, {1080, 1920}};
  for (const auto& [width, height] : kSizes) {
    SCOPED_TRACE(width);
    WriteConfig(fmt::format("tn_defaults_applied = true\nwindow_width = {}\nwindow_height = {}",
                            width, height)
                    .c_str());
    ASSERT_TRUE(Start());
    const auto expect_whole_menu = [&] {
      for (const ImDrawVert& corner :
           ImGui::FindWindowByName("##tavrin_menu")->DrawList->VtxBuffer) {
        ASSERT_TRUE(corner.pos.x >= 0 && corner.pos.x <= width);
        ASSERT_TRUE(corner.pos.y >= 0 && corner.pos.y <= height);
      }
    };
    Press({SDL_SCANCODE_F1});
    expect_whole_menu();
    Press({SDL_SCANCODE_UP, SDL_SCANCODE_UP, SDL_SCANCODE_UP, SDL_SCANCODE_RETURN});
    expect_whole_menu();
    Press({SDL_SCANCODE_F4});
    EXPECT_EQ(ImGui::FindWindowByName("Settings")->ScrollMax.x, 0) << "names are cut";
    app_.reset();
  }
}

TEST_F(Program, OverlaysOpenAndCloseByTheirKeys) {
  ASSERT_TRUE(Start());
  const auto shows = [](const char* name) {
    const ImGuiWindow* const window = ImGui::FindWindowByName(name);
    return window && window->Active;
  };
  const struct {
    SDL_Scancode key;
    const char* name;
  } kOverlays[] = {{SDL_SCANCODE_F3, "Performance"},
                   {SDL_SCANCODE_GRAVE, "Log"},
                   {SDL_SCANCODE_F4, "Settings"},
                   {SDL_SCANCODE_F7, "Achievements"}};
  for (const bool open : {true, false}) {
    for (const auto& [key, name] : kOverlays) {
      Press({key});
      EXPECT_EQ(shows(name), open) << name;
    }
  }
}

TEST_F(Program, TellsTheKeysOnceTheFirstPageIsThere) {
  // Without the sample's fonts, which have signs for the keys.
  const std::filesystem::path game = folder_.path / "game";
  std::filesystem::create_directory(game);
  std::filesystem::copy(std::filesystem::path(tests::TitleFolder()) / "default.xex", game);
  SetFlagByName("game_data_root", game.string());
  std::atomic<bool> reads{false}, quitting{false};
  kiv::SetTitleProgram({.run =
                            [&] {
                              kiv::input::PadState state;
                              while (!quitting) {
                                if (reads) kiv::input::InputSystem::current()->GetState(0, state);
                                kiv::gpu::Present(nullptr);
                              }
                            },
                        .quit = [&] { quitting = true; }});
  ASSERT_TRUE(Start());
  const auto is_told = [&] {
    for (int i = 0; i < 20; ++i) context_.RunOnce();
    const ImGuiWindow* const notices = ImGui::FindWindowByName("Notices");
    return notices && notices->Active;
  };
  EXPECT_FALSE(is_told());
  reads = true;
  EXPECT_TRUE(is_told());
  app_->window()->RequestClose();  // waits for the title, which uses what is declared here
}

TEST_F(Program, QuitAsksTwiceAndLetsTheTitleEnd) {
  std::atomic<bool> quitting{false}, ended{false};
  kiv::SetTitleProgram({.run =
                            [&] {
                              while (!quitting) std::this_thread::yield();
                              ended = true;
                            },
                        .quit = [&] { quitting = true; }});
  ASSERT_TRUE(Start());
  Press({SDL_SCANCODE_F1, SDL_SCANCODE_UP, SDL_SCANCODE_RETURN});
  Press({SDL_SCANCODE_DOWN, SDL_SCANCODE_UP});  // which takes the first time back
  Press({SDL_SCANCODE_RETURN});
  EXPECT_FALSE(quitting);
  kiv::ui::PushKey(*app_->window(), SDL_SCANCODE_RETURN, true);
  context_.RunMainMessageLoop();
  EXPECT_TRUE(ended);
}

TEST_F(Program, EndWaitsForFilesAndSaysSo) {
  std::atomic<bool> quitting{false};
  kiv::SetTitleProgram({.run =
                            [&] {
                              const kiv::Saving saving;
                              while (!quitting) std::this_thread::yield();
                              std::this_thread::sleep_for(std::chrono::milliseconds(3500));
                            },
                        .quit = [&] { quitting = true; }});
  ASSERT_TRUE(Start());
  app_->window()->RequestClose();
  const ImGuiWindow* const notices = ImGui::FindWindowByName("Notices");
  EXPECT_TRUE(notices && notices->Active);
}

TEST_F(Program, SaysSoWhenTheTitleWaitsForFilesAtItsEnd) {
  kiv::SetTitleProgram({.run =
                            [] {
                              const kiv::Saving saving;
                              std::this_thread::sleep_for(std::chrono::milliseconds(1500));
                            },
                        .quit = [] {}});
  ASSERT_TRUE(Start());
  context_.RunMainMessageLoop();
  const ImGuiWindow* const notices = ImGui::FindWindowByName("Notices");
  EXPECT_TRUE(notices && notices->Active);
}

TEST_F(Program, WindowClosesWhenTheTitleEnds) {
  kiv::SetTitleProgram({.run = [] {}, .quit = [] {}});
  ASSERT_TRUE(Start());
  context_.RunMainMessageLoop();
  EXPECT_FALSE(app_->window()->is_open());
}

TEST_F(Program, StartsWithAnUnknownGraphicsBackEnd) {
  WriteConfig("gpu_plugin = \"sepia\"");
  EXPECT_TRUE(Start());
}

TEST_F(Program, StartsWithoutAPlaceForSettings) {
  folder_.Write("file", "no folder can be here");
  SetFlagByName("user_data_root", (folder_.path / "file").string());
  ASSERT_TRUE(Start());
  Press({SDL_SCANCODE_F11});
  EXPECT_TRUE(app_->window()->IsFullscreen());
}

TEST_F(Program, StartsWithDamagedSettings) {
  WriteConfig("[Display\nwindow_width = 1600");
  ASSERT_TRUE(Start());
  EXPECT_EQ(app_->window()->width(), 1280);
  kiv::FlushLogging();
  EXPECT_NE(folder_.Read("logs/tavrin.log").find("tavrin.toml, line 1"), std::string::npos);
}

TEST_F(Program, LogsAsTheSettingsSay) {
  WriteConfig("log_file = \"other.log\"\nlog_level = \"error\"");
  ASSERT_TRUE(Start());
  kiv::LogWarning("test", "a warning");
  kiv::LogError("test", "an error");
  kiv::FlushLogging();
  const std::string text = folder_.Read("logs/other.log");
  EXPECT_EQ(text.find("a warning"), std::string::npos);
  EXPECT_NE(text.find("an error"), std::string::npos);
}

TEST_F(Program, OneCopyAtATimeUsesThePlayersFolder) {
  ASSERT_TRUE(Start());
  struct SecondCopy : TavrinApp {
    using TavrinApp::TavrinApp;
    void OnConfigurePaths(kiv::PathConfig&) override { ADD_FAILURE() << "may unpack the game"; }
  };
  EXPECT_FALSE(SecondCopy(context_).Start());
  app_.reset();
  EXPECT_TRUE(Start());
}

TEST_F(Program, EndsAtOnceWithoutAGame) {
  SetFlagByName("game_data_root", (folder_.path / "nowhere").string());
  EXPECT_FALSE(Start());
  SetFlagByName("game_data_root", folder_.path.string());
  EXPECT_FALSE(Start());
}

}  // namespace
}  // namespace tavrin
