#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <string>

#include "runtime/folders.h"
#include "runtime/host/file.h"
#include "runtime/ui/window.h"

namespace kiv {

class Runtime;
namespace audio {
class AudioSystem;
}
namespace input {
class InputSystem;
}
namespace ui {
class Autopilot;
class ImGuiDrawer;
class Overlays;
}  // namespace ui

struct PresentationSettings {
  std::string gpu_plugin;
};

// The base of a program that plays one title. It starts everything in order, and calls the hooks
// below in the order in which they stand here.
class KivApp : private ui::WindowListener, private ui::WindowInputListener {
 public:
  // The name is that of the program's folder and configuration file.
  KivApp(ui::SDLWindowedAppContext& context, std::string name);
  virtual ~KivApp();

  // False when the program can't go on; the player has been told.
  bool Start();
  void Shutdown();

  ui::Window* window() const { return window_.get(); }
  input::InputSystem* input_system() const { return input_system_.get(); }
  ui::ImGuiDrawer* drawer() const { return drawer_.get(); }
  ui::Overlays* overlays() const { return overlays_.get(); }

 protected:
  // The folders are known and no other copy runs; nothing is read yet.
  virtual void OnConfigurePaths(PathConfig&) {}
  // The settings are loaded; there is no window yet.
  virtual void OnPreSetup(PresentationSettings&) {}
  // The window and the overlays are there.
  virtual void OnCreateDialogs(ui::ImGuiDrawer&) {}
  virtual void OnPostLoadXexImage() {}
  virtual void OnPostSetup() {}
  // The title has begun to read the player's keys: its first page is there.
  virtual void OnReady() {}
  // The player is busy with a dialog of the program or with another one, or comes back to the game.
  virtual void OnCovered(bool /*covered*/) {}

  ui::WindowedAppContext& context() const { return context_; }

 private:
  bool SetupEnvironment();
  bool SetupPresentation();
  bool ConstructRuntime();
  bool LaunchModule();

  void OnClosing() override;
  void OnPaint() override;
  void OnInput(const SDL_Event& event) override;

  ui::SDLWindowedAppContext& context_;
  const std::string name_;
  host::File folder_lock_;  // of the player's folder, which one program has at a time
  std::unique_ptr<ui::Window> window_;
  std::unique_ptr<audio::AudioSystem> audio_system_;
  std::unique_ptr<input::InputSystem> input_system_;
  std::unique_ptr<ui::ImGuiDrawer> drawer_;
  std::unique_ptr<ui::Overlays> overlays_;
  std::unique_ptr<ui::Autopilot> autopilot_;
  std::unique_ptr<Runtime> runtime_;
  bool new_picture_ = false, covered_ = false, ready_ = false;
  std::chrono::steady_clock::time_point saved_;  // when nothing was being written last
};

// The body of main: settings, log, the factory's program, and its loop. Returns the exit code.
using AppFactory = std::unique_ptr<KivApp>(ui::SDLWindowedAppContext& context);
int RunWindowedApp(int argument_count, const char* const* arguments, AppFactory* factory);

// Shows an error and waits until the player has read it. Without a display, only the log has it.
void ShowSimpleMessageBox(const std::string& text);

}  // namespace kiv
