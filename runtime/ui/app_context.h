#pragma once

#include <functional>
#include <mutex>
#include <vector>

namespace kiv::ui {

class Window;

// The window's thread, on which the process begins. The title has a main thread of its own.
class WindowedAppContext {
 public:
  // For any thread. The function runs in a later pass of the loop, never at once.
  void CallInUIThreadDeferred(std::function<void()> function);

 protected:
  void RunDeferred();

 private:
  std::mutex mutex_;
  std::vector<std::function<void()>> deferred_;
};

class SDLWindowedAppContext : public WindowedAppContext {
 public:
  // Handles events and draws until the window is closed.
  void RunMainMessageLoop();
  // One pass of it; false once the window is closed.
  bool RunOnce();

 private:
  friend class Window;

  Window* window_ = nullptr;
};

}  // namespace kiv::ui
