#include "runtime/app.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>

#include <array>
#include <chrono>
#include <cstdlib>
#include <utility>
#include <vector>

#include "guest/turns.h"
#include "runtime/audio/audio_system.h"
#include "runtime/gpu/gpu.h"
#include "runtime/host/host.h"
#include "runtime/host/process.h"
#include "runtime/host/user.h"
#include "runtime/input/input_system.h"
#include "runtime/log.h"
#include "runtime/runtime.h"
#include "runtime/saved_files.h"
#include "runtime/settings.h"
#include "runtime/ui/autopilot.h"
#include "runtime/ui/imgui_drawer.h"
#include "runtime/ui/keys.h"
#include "runtime/ui/overlays.h"
#include "runtime/version.h"

namespace kiv {
namespace {

// The configuration file lies in one of these folders, so they are known before it is read.
struct FolderFlag : cvar::Flag<std::string> {
  FolderFlag(const char* name, const char* description)
      : Flag(name, "Folders", description, "", {.scope = cvar::Scope::kThisRun}) {}
};
FolderFlag game_data_root{"game_data_root", "The game's files"};
FolderFlag user_data_root{"user_data_root", "Progress, settings and logs"};
FolderFlag update_data_root{"update_data_root", "Updates of the game"};
FolderFlag cache_root{"cache_root", "What can be made again"};
FolderFlag metadata_root{"metadata_root", "What the console knows of its titles"};

constexpr char kGraphics[] = "xenos";
cvar::Flag<std::string> gpu_plugin{
    "gpu_plugin", "Display", "Graphics back end: xenos", "", {.scope = cvar::Scope::kFile}};

}  // namespace

KivApp::KivApp(ui::SDLWindowedAppContext& context, std::string name)
    : context_(context), name_(std::move(name)) {}

KivApp::~KivApp() { Shutdown(); }

bool KivApp::Start() {
  return SetupEnvironment() && SetupPresentation() && ConstructRuntime() && LaunchModule();
}

bool KivApp::SetupEnvironment() {
  const auto choose = [](const std::string& given, const std::filesystem::path& otherwise) {
    return given.empty() ? otherwise : std::filesystem::absolute(given);
  };
  PathConfig paths;
  paths.game_data_root = choose(game_data_root, {});
  paths.user_data_root = choose(user_data_root, host::GetDataFolder() / name_);
  paths.update_data_root = choose(update_data_root, paths.user_data_root / "update");
  paths.cache_root = choose(cache_root, paths.user_data_root / "cache");
  paths.metadata_root = choose(metadata_root, paths.user_data_root / "metadata");
  paths.config_path = paths.user_data_root / (name_ + ".toml");

  std::error_code error;
  std::filesystem::create_directories(paths.user_data_root, error);
  if (!error) folder_lock_ = host::LockFile(paths.user_data_root / "lock", error);
  if (error == std::errc::device_or_resource_busy) {
    ShowSimpleMessageBox(
        "Tavrin is running already.\n\nTwo copies would overwrite each other's progress and "
        "settings in\n" +
        paths.user_data_root.string());
    return false;
  }
  OnConfigurePaths(paths);
  SetPaths(paths);
  cvar::LoadConfig(paths.config_path);
  LogConfig log = BuildLogConfig();
  log.folder = paths.user_data_root / "logs";
  InitLogging(log);
  LogInfo("core", "Tavrin {}. Game folder: {}", kVersion, paths.game_data_root.string());
  if (error) {
    const std::string text = fmt::format("No settings and no progress will be kept in {}: {}",
                                         paths.user_data_root.string(), error.message());
    LogWarning("core", "{}", text);
    ui::ShowNotice(text);
  }
  return true;
}

bool KivApp::SetupPresentation() {
  PresentationSettings presentation{gpu_plugin};
  OnPreSetup(presentation);
  if (presentation.gpu_plugin != kGraphics)
    LogWarning("core", "There is no graphics back end \"{}\"; it will be {}",
               presentation.gpu_plugin, kGraphics);
  std::string error;
  window_ = ui::Window::Open(
      context_, {"Tavrin", settings::window_width, settings::window_height, settings::fullscreen},
      *this, *this, error);
  if (!window_) {
    ShowSimpleMessageBox("Failed to create window: " + error);
    return false;
  }
  if (!gpu::Start()) {
    ShowSimpleMessageBox("The graphics driver is too old: OpenGL 3.3 is needed");
    return false;
  }
  audio_system_ = std::make_unique<audio::AudioSystem>();
  input_system_ = input::CreateDefaultInputSystem();
  drawer_ = std::make_unique<ui::ImGuiDrawer>(*window_);
  overlays_ = std::make_unique<ui::Overlays>(*drawer_);
  autopilot_ = std::make_unique<ui::Autopilot>(*window_);
  OnCreateDialogs(*drawer_);
  // This comes last: SDL's sound thread reads the hints that the calls above set.
  if (!guest::TakesTurns()) audio_system_->OpenDevice();
  cvar::ReportUnknownFlags();
  return true;
}

bool KivApp::ConstructRuntime() {
  runtime_ = std::make_unique<Runtime>(GetPaths());
  if (const std::string error = runtime_->Setup(); !error.empty()) {
    ShowSimpleMessageBox("Runtime setup failed: " + error);
    return false;
  }
  constexpr char image[] = "game:\\default.xex";
  if (const std::string error = runtime_->LoadXexImage(image); !error.empty()) {
    ShowSimpleMessageBox(fmt::format("Failed to load XEX ({}): {}", image, error));
    return false;
  }
  OnPostLoadXexImage();
  input_system_->SetActiveCallback([this] { return !drawer_->is_busy(); });
  OnPostSetup();
  return true;
}

bool KivApp::LaunchModule() {
  const auto ended = [this] {
    context_.CallInUIThreadDeferred([this] {
      if (window_) window_->RequestClose();
    });
  };
  if (!runtime_->LaunchTitle(ended)) LogWarning("core", "There is no code to run the title with");
  return true;
}

void KivApp::Shutdown() {
  runtime_.reset();
  autopilot_.reset();
  overlays_.reset();
  drawer_.reset();
  input_system_.reset();
  audio_system_.reset();
  if (window_) gpu::Stop();
  window_.reset();
}

void KivApp::OnClosing() {
  using namespace std::chrono;
  const auto start = steady_clock::now();
  bool told = false;
  const auto serve = [&] {
    if (!Saving::IsUnderWay() || steady_clock::now() < start + seconds(1)) {
      // The title may be waiting for its last pictures to be shown.
      gpu::Execute(1);
      gpu::PictureShown();
      return true;
    }
    ui::ShowNotice("Saving. Tavrin ends when everything is kept; close it again to end at once");
    window_->Paint();
    SDL_PumpEvents();
    if (!std::exchange(told, true)) SDL_FlushEvent(SDL_QUIT);
    return !SDL_HasEvent(SDL_QUIT);
  };
  if (!runtime_ || runtime_->TerminateTitle(serve)) return;
  LogInfo("core", "Title terminated; hard-exiting process.");
  FlushLogging();
  std::_Exit(0);
}

void KivApp::OnPaint() {
  const bool by_frames = guest::TakesTurns();
  if (new_picture_) {
    // Sounds have to end in time even when nobody hears them.
    std::array<audio::Frame, audio::kRate / guest::kFramesPerSecond> unheard;
    if (by_frames) audio_system_->mixer().Mix(unheard);
    // Not before this point: the title goes on at once, and must see the keys that were pressed
    // meanwhile.
    gpu::PictureShown();
  }
  // Without a new picture in time, the last one is drawn again, and the dialogs over it.
  constexpr int kMilliseconds = 15;
  const bool covered = drawer_->is_open() || (window_->IsLeft() && !by_frames);
  if (std::exchange(covered_, covered) != covered) OnCovered(covered);
  const bool draws = autopilot_->ShowsNextFrame();
  gpu::SetDrawing(draws);
  new_picture_ = gpu::Execute(kMilliseconds);
  const auto now = std::chrono::steady_clock::now();
  if (!Saving::IsUnderWay() || by_frames) saved_ = now;
  // The title waits for it, as at its end.
  if (!new_picture_ && now > saved_ + std::chrono::seconds(1)) ui::ShowNotice("Saving takes long");
  window_->SetVsync(settings::vsync && !by_frames);
  if (draws) gpu::DrawPicture(window_->width(), window_->height(), settings::present_letterbox);
  drawer_->Draw();
  // While the game loads something, the picture may move although nobody looks at the keys.
  if (!new_picture_ || (!by_frames && !input_system_->WasRead())) return;
  autopilot_->OnFrame();
  if (!std::exchange(ready_, true)) OnReady();
}

void KivApp::OnInput(const SDL_Event& event) {
  drawer_->OnEvent(event);
  if (event.type == SDL_KEYDOWN || event.type == SDL_KEYUP) {
    const bool down = event.type == SDL_KEYDOWN;
    const bool types = drawer_->wants_text() && !(event.key.keysym.sym & SDLK_SCANCODE_MASK);
    const ui::KeyEvent key{event.key.keysym.scancode, down, event.key.repeat != 0};
    // The game must hear of every key that comes up.
    if (down && (types || drawer_->takes_all_keys() || ui::ProcessKeyEvent(key))) return;
  }
  input_system_->OnEvent(event);
}

int RunWindowedApp(int argument_count, const char* const* arguments, AppFactory* factory) {
  const std::vector<std::string> texts = host::GetArguments(argument_count, arguments);
  InitLoggingEarly();
  SDL_SetHint(SDL_HINT_WINDOWS_DPI_SCALING, "1");  // else windows are tiny on fine displays
  cvar::Init(texts);
  cvar::ApplyEnvironment();
  bool started;
  {
    ui::SDLWindowedAppContext context;
    const std::unique_ptr<KivApp> app = factory(context);
    started = app->Start();
    if (started) context.RunMainMessageLoop();
    app->Shutdown();
  }
  const std::string failure = GetFailure();
  if (!failure.empty())
    ShowSimpleMessageBox(
        fmt::format("The game has ended because of an error: {}\n\nThe log in {} "
                    "tells what came before.",
                    failure, (GetPaths().user_data_root / "logs").string()));
  CloseLogging();
  SDL_Quit();
  if (started && RestartRequested()) host::StartAgain(texts);
  return started && failure.empty() ? 0 : 1;
}

void ShowSimpleMessageBox(const std::string& text) {
  LogError("core", "{}", text);
  host::MessageBoxA(text.c_str(), "Tavrin");
}

}  // namespace kiv
