#include "src/setup_window.h"

#include <SDL2/SDL.h>

namespace tavrin {
namespace {

constexpr int kWidth = 480, kHeight = 64, kMargin = 20;

}  // namespace

SetupWindow::~SetupWindow() {
  if (!window_) return;
  SDL_DestroyWindow(window_);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool SetupWindow::Show(uint64_t bytes_done, uint64_t bytes) {
  if (!opened_) {
    opened_ = true;
    if (SDL_InitSubSystem(SDL_INIT_VIDEO)) return true;
    window_ = SDL_CreateWindow(caption_.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                               kWidth, kHeight, 0);
  }
  SDL_Surface* const surface = window_ ? SDL_GetWindowSurface(window_) : nullptr;
  if (!surface) return true;
  const double part = bytes ? static_cast<double>(bytes_done) / bytes : 1;
  const std::string title =
      caption_ + ": setting up the game, " + std::to_string(static_cast<int>(part * 100)) + "%";
  SDL_SetWindowTitle(window_, title.c_str());

  SDL_Rect bar{kMargin, kMargin, kWidth - 2 * kMargin, kHeight - 2 * kMargin};
  SDL_FillRect(surface, nullptr, SDL_MapRGB(surface->format, 24, 26, 32));
  SDL_FillRect(surface, &bar, SDL_MapRGB(surface->format, 52, 56, 66));
  bar.w = static_cast<int>(bar.w * part);
  SDL_FillRect(surface, &bar, SDL_MapRGB(surface->format, 96, 176, 120));
  SDL_UpdateWindowSurface(window_);
  // Closing the window sends this, and so does Ctrl+C.
  SDL_PumpEvents();
  return !SDL_HasEvent(SDL_QUIT);
}

}  // namespace tavrin
