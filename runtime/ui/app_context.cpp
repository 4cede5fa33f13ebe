#include "runtime/ui/app_context.h"

#include <SDL2/SDL_events.h>

#include <utility>

#include "runtime/ui/window.h"

namespace kiv::ui {

void WindowedAppContext::CallInUIThreadDeferred(std::function<void()> function) {
  std::scoped_lock lock(mutex_);
  deferred_.push_back(std::move(function));
}

void WindowedAppContext::RunDeferred() {
  std::vector<std::function<void()>> functions;
  {
    std::scoped_lock lock(mutex_);
    functions.swap(deferred_);
  }
  for (const auto& function : functions) function();
}

void SDLWindowedAppContext::RunMainMessageLoop() {
  while (RunOnce()) {
  }
}

bool SDLWindowedAppContext::RunOnce() {
  SDL_Event event;
  while (window_ && SDL_PollEvent(&event)) window_->OnEvent(event);
  RunDeferred();
  if (!window_ || !window_->is_open()) return false;
  window_->Paint();
  return true;
}

}  // namespace kiv::ui
