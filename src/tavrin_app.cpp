#include "src/tavrin_app.h"

#include <SDL2/SDL_gamecontroller.h>
#include <fmt/format.h>

#include <cstdlib>
#include <utility>
#include <vector>

#include "console/achievements.h"
#include "console/notify.h"
#include "game/core/literals.h"
#include "guest/turns.h"
#include "runtime/file_system.h"
#include "runtime/log.h"
#include "runtime/settings.h"
#include "runtime/ui/keys.h"
#include "runtime/ui/overlays.h"
#include "src/controller_keys.h"
#include "src/crash_reporter.h"
#include "src/game_installer.h"
#include "src/game_menu.h"
#include "src/setup_window.h"

namespace tavrin {
namespace {

namespace settings = kiv::settings;

// Default settings are only set at the first launch. After that, they belong to the player.
kiv::cvar::Flag<bool> tn_defaults_applied{"tn_defaults_applied",
                                          "Tavrin",
                                          "First-launch defaults have been applied",
                                          false,
                                          {.scope = kiv::cvar::Scope::kFile}};

kiv::cvar::Flag<bool> keys_told{"keys_told",
                                "Tavrin",
                                "The player has read which keys are which buttons",
                                false,
                                {.scope = kiv::cvar::Scope::kFile}};

constexpr kiv::ui::Bind kMenu{"bind_menu", "F1", "Open/close the settings menu"},
    kMenuToo{"bind_menu_alt", "Escape", "Open/close the settings menu, or what lies over it"},
    kFullscreen{"bind_fullscreen", "F11", "Toggle fullscreen"};
const kiv::ui::DeclaredBinds declared{kMenu, kMenuToo, kFullscreen};

bool HasController() {
  const int count = SDL_NumJoysticks();
  for (int i = 0; i < count; ++i)
    if (SDL_IsGameController(i)) return true;
  return false;
}

// Tells the player the keys where the game only shows the buttons of a controller. The sample
// title's fonts have signs for both.
void TellKeys() {
  if (keys_told || exists(kiv::GetPaths().game_data_root / "data/fonts/text.fnt")) return;
  keys_told.Set(true);
  settings::Save();
  std::string text;
  for (const ControllerKey& key : kControllerKeyTable)
    for (const std::string_view label : {"A", "B", "X", "Y", "Start"})
      if (key.label == label) text += fmt::format("{} = {}    ", label, GetKeyLabel(key));
  kiv::ui::ShowNotice("On the keyboard:    " + text + "F1 shows all keys");
}

std::vector<kiv::ui::Achievement> ListAchievements() {
  std::vector<kiv::ui::Achievement> list;
  for (const uint32_t id : console::GetAchievements())
    list.push_back({console::GetAchievementName(id), true});
  return list;
}

}  // namespace

void TavrinApp::OnConfigurePaths(kiv::PathConfig& paths) {
  if (paths.game_data_root.empty()) {
    const auto folder = kiv::filesystem::GetExecutableFolder(), sample = folder / "sample";
    paths.game_data_root = folder / "assets";
    if (!FindGame(sample).empty() && !HasGameFiles(folder, paths.game_data_root, kTitleId)) {
      paths.game_data_root = sample;
      kiv::ui::ShowNotice(
          "This is the sample game. To play your own copy, put its package file beside Tavrin and "
          "start again.");
    }
    SetupWindow window("Tavrin");
    const auto progress = [&](const std::string&, uint64_t bytes_done, uint64_t bytes) {
      return window.Show(bytes_done, bytes);
    };
    if (!EnsureGameFiles(folder, paths.game_data_root, kTitleId, "Tavrin", progress)) std::exit(1);
  }
  if (const auto game = FindGame(paths.game_data_root); !game.empty()) paths.game_data_root = game;
}

void TavrinApp::OnPreSetup(kiv::PresentationSettings& presentation) {
  if (presentation.gpu_plugin.empty()) presentation.gpu_plugin = "xenos";
  if (tn_defaults_applied) return;
  constexpr auto set = kiv::cvar::SetKeptValue;
  set("fullscreen", "false");
  set("window_width", "1280");
  set("window_height", "720");
  set("mnk_mode", "true");
  ApplyKeyboardDefaults(set);
  tn_defaults_applied.Set(true);
  if (settings::Save())
    kiv::LogInfo("core", "First launch: wrote default settings to {}",
                 kiv::GetPaths().config_path.string());
}

void TavrinApp::OnCreateDialogs(kiv::ui::ImGuiDrawer&) {
  kiv::ui::SetAchievementSource(ListAchievements);
  using kiv::ui::RegisterBind;
  RegisterBind(kMenu, [this] { ToggleMenu(); });
  RegisterBind(kMenuToo, [this] {
    if (!overlays()->CloseTop()) ToggleMenu();
  });
  RegisterBind(kFullscreen, [this] { ToggleFullscreen(); });
}

// The title's relative paths begin with "data".
void TavrinApp::OnPostLoadXexImage() {
  tavrin::CheckLiterals();
  if (kiv::filesystem::GetFileSystem().RegisterSymbolicLink(
          "data", "\\Device\\Harddisk0\\Partition1\\data"))
    kiv::LogInfo("core", "Registered relative 'data' path -> game:\\data");
}

void TavrinApp::OnPostSetup() {
  // Libraries may have set a filter of their own meanwhile.
  kiv::host::SetUnhandledExceptionFilter(CrashFilter);
}

void TavrinApp::OnReady() {
  if (settings::mnk_mode && !HasController() && !guest::TakesTurns()) TellKeys();
}

// The game pauses, as it does for a dialog of the console.
void TavrinApp::OnCovered(bool covered) {
  console::PostNotification(console::Notification::kSystemUi, covered);
}

void TavrinApp::ToggleMenu() {
  if (GameMenu* const menu = std::exchange(menu_, nullptr)) {
    delete menu;
    return;
  }
  overlays()->CloseAll();
  menu_ = new GameMenu(
      *drawer(),
      {.set_fullscreen =
           [this](bool fullscreen) {
             context().CallInUIThreadDeferred(
                 [this, fullscreen] { window()->SetFullscreen(fullscreen); });
           },
       .quit = [this] { context().CallInUIThreadDeferred([this] { window()->RequestClose(); }); },
       .on_closed = [this] { menu_ = nullptr; }});
}

void TavrinApp::ToggleFullscreen() {
  const bool fullscreen = !window()->IsFullscreen();
  settings::fullscreen.Set(fullscreen);
  window()->SetFullscreen(fullscreen);
  settings::Save();
}

std::unique_ptr<kiv::KivApp> CreateTavrinApp(kiv::ui::SDLWindowedAppContext& context) {
  return std::make_unique<TavrinApp>(context);
}

}  // namespace tavrin
