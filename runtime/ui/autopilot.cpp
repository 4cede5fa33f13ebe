#include "runtime/ui/autopilot.h"

#include <SDL2/SDL_events.h>
#include <SDL2/SDL_keyboard.h>

#include <cstdlib>
#include <sstream>
#include <utility>

#include "guest/turns.h"
#include "runtime/flags.h"
#include "runtime/log.h"
#include "runtime/ui/keys.h"
#include "runtime/ui/window.h"

namespace kiv::ui {
namespace {

cvar::Flag<std::string> press_keys{"press_keys",
                                   "Development",
                                   "Keys to press after the start, such as \"F1 Down Return\"; "
                                   "~300 waits for the 300th frame, and a.png saves a picture. "
                                   "@FILE reads them from a file, also what is added to it later",
                                   "",
                                   {.scope = cvar::Scope::kThisRun}};
cvar::Flag<std::string> screenshot{"screenshot",
                                   "Development",
                                   "PNG file for a picture of the window; the program then ends",
                                   "",
                                   {.scope = cvar::Scope::kThisRun}};
cvar::Flag<int> screenshot_frame{"screenshot_frame",
                                 "Development",
                                 "Which frame the picture shows",
                                 120,
                                 {.scope = cvar::Scope::kThisRun}};

cvar::Flag<bool> real_time{"real_time",
                           "Development",
                           "With screenshot, the game's time goes by frames, as fast as they are "
                           "drawn; this keeps it to the clock, for matches between programs",
                           false,
                           {.scope = cvar::Scope::kThisRun}};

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
  const std::string keys = press_keys;
  if (keys.starts_with('@')) file_.open(keys.substr(1));
  std::istringstream names(keys);
  if (!file_.is_open()) ReadKeys(names);
  // Nobody plays in a run that ends with a picture, so its time can go by frames.
  guest::TakeTurns(!screenshot.Get().empty() && !real_time);
}

void Autopilot::ReadKeys(std::istream& names) {
  for (std::string name; names >> name;) keys_.push_back(name);
  // There may be more later, which wine only sees after a seek.
  names.clear();
  names.seekg(0, std::ios::cur);
}

void Autopilot::SavePicture(const std::string& file) {
  if (!window_.Capture().Save(file)) LogError("core", "Can't write {}", file);
}

bool Autopilot::ShowsNextFrame() const {
  return screenshot.Get().empty() || frame_ + 1 == screenshot_frame ||
         (next_key_ < keys_.size() && keys_[next_key_].ends_with(".png"));
}

void Autopilot::OnFrame() {
  ++frame_;
  // The game sees a key that is held for some frames.
  if (held_key_ && frame_ % kFramesPerKey == kFramesPerKey / 2)
    PushKey(window_, std::exchange(held_key_, 0), false);
  if (next_key_ < keys_.size() && keys_[next_key_][0] == '~') {
    if (frame_ >= std::atoi(keys_[next_key_].c_str() + 1)) ++next_key_;
  } else if (next_key_ < keys_.size() && keys_[next_key_].ends_with(".png")) {
    SavePicture(keys_[next_key_++]);
  } else if (next_key_ < keys_.size() && frame_ % kFramesPerKey == 0) {
    held_key_ = FindKey(keys_[next_key_++]);
    PushKey(window_, held_key_, true);
  }
  if (file_.is_open() && next_key_ == keys_.size()) ReadKeys(file_);
  const std::string file = screenshot;
  if (file.empty() || frame_ != screenshot_frame) return;
  SavePicture(file);
  SDL_Event event{};
  event.type = SDL_QUIT;
  SDL_PushEvent(&event);
}

}  // namespace kiv::ui
