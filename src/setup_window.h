#pragma once

#include <cstdint>
#include <string>

struct SDL_Window;

namespace tavrin {

// A small window with a bar, for the time in which the game files are unpacked. It opens with the
// first progress; without a display nothing is shown.
class SetupWindow {
 public:
  explicit SetupWindow(std::string caption) : caption_(std::move(caption)) {}
  ~SetupWindow();
  SetupWindow(const SetupWindow&) = delete;
  SetupWindow& operator=(const SetupWindow&) = delete;

  // False once the player has closed it.
  bool Show(uint64_t bytes_done, uint64_t bytes);

 private:
  const std::string caption_;
  SDL_Window* window_ = nullptr;
  bool opened_ = false;
};

}  // namespace tavrin
