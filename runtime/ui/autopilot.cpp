#include "runtime/ui/autopilot.h"

#include <SDL2/SDL_events.h>
#include <SDL2/SDL_keyboard.h>

#include <sstream>

#include "runtime/flags.h"
#include "runtime/log.h"
#include "runtime/ui/keys.h"
#include "runtime/ui/window.h"

namespace kiv::ui {
namespace {

cvar::Flag<std::string> press_keys{"press_keys", "Development",
                                   "Keys to press after the start, such as \"F1 Down Return\"", ""};
cvar::Flag<std::string> screenshot{
    "screenshot", "Development", "PNG file for a picture of the window; the program then ends", ""};
cvar::Flag<int> screenshot_frame{"screenshot_frame", "Development", "Which frame the picture shows",
                                 120};

constexpr int kFramesPerKey = 6;

}  // namespace

void PushKey(Window& window, int scan_code, bool down) {
  SDL_Event event{};
  event.type = down ? SDL_KEYDOWN : SDL_KEYUP;
  event.key.windowID = SDL_GetWindowID(window.sdl_window());
  event.key.state = down;
  event.key.keysym.scancode = static_cast<SDL_Scancode>(scan_code);
  event.key.keysym.sym = SDL_GetKeyFromScancode(event.key.keysym.scancode);
  SDL_PushEvent(&event);
}

Autopilot::Autopilot(Window& window) : window_(window) {
  std::istringstream names(press_keys.Get());
  for (std::string name; names >> name;) keys_.push_back(name);
}

void Autopilot::OnFrame() {
  ++frame_;
  if (next_key_ < keys_.size() && frame_ % kFramesPerKey == 0) {
    const int key = FindKey(keys_[next_key_++]);
    PushKey(window_, key, true);
    PushKey(window_, key, false);
  }
  const std::string file = screenshot;
  if (file.empty() || frame_ != screenshot_frame) return;
  if (!window_.Capture().Save(file)) LogError("core", "Can't write {}", file);
  SDL_Event event{};
  event.type = SDL_QUIT;
  SDL_PushEvent(&event);
}

}  // namespace kiv::ui
