#pragma once

#include <functional>
#include <mutex>
#include <vector>

namespace kiv::ui {

class Window;

// The thread that owns the window: the process's main thread.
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
