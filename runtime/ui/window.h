#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "runtime/ui/app_context.h"

union SDL_Event;
struct SDL_Window;

namespace kiv::ui {

class WindowListener {
 public:
  // The window is about to close.
  virtual void OnClosing() {}
  // A frame is due. What is drawn is shown afterwards.
  virtual void OnPaint() {}

 protected:
  ~WindowListener() = default;
};

class WindowInputListener {
 public:
  virtual void OnInput(const SDL_Event& event) = 0;

 protected:
  ~WindowInputListener() = default;
};

// Pixels from the top left on, each red, green and blue.
struct Picture {
  int width = 0, height = 0;
  std::vector<uint8_t> pixels;

  bool Save(const std::string& png_file) const;
};

// The program's window, with an OpenGL 3.3 context that is current on its thread.
class Window {
 public:
  struct Options {
    std::string title;
    int width, height;
    bool fullscreen;
  };
  // Null, with the reason, when there is no display or no OpenGL.
  static std::unique_ptr<Window> Open(SDLWindowedAppContext& context, const Options& options,
                                      WindowListener& listener, WindowInputListener& input_listener,
                                      std::string& error);
  ~Window();

  bool is_open() const { return open_; }
  void RequestClose();
  // Draws a frame and shows it.
  void Paint();

  void SetFullscreen(bool fullscreen);
  bool IsFullscreen() const;
  bool IsMinimized() const;
  // Whether the player has turned to something else: has minimised the window, gone to another one
  // or is moving this one. A window that never had the focus isn't left.
  bool IsLeft() const { return lost_focus_ || held_ || IsMinimized(); }
  void SetVsync(bool vsync);

  // In pixels.
  int width() const;
  int height() const;
  // Pixels to each of the points in which the system measures windows and the mouse.
  float density() const;
  // The picture that is being drawn. To be called from OnPaint.
  Picture Capture() const;

  SDL_Window* sdl_window() const { return window_; }

 private:
  friend class SDLWindowedAppContext;

  Window(SDLWindowedAppContext& context, WindowListener& listener,
         WindowInputListener& input_listener);
  bool Create(const Options& options, std::string& error);
  void OnEvent(const SDL_Event& event);
  void WaitForMonitor();

  SDLWindowedAppContext& context_;
  WindowListener& listener_;
  WindowInputListener& input_listener_;
  SDL_Window* window_ = nullptr;
  void* gl_context_ = nullptr;
  bool open_ = false, lost_focus_ = false, held_ = false;
  int vsync_ = -1;  // what the context has been told
  std::chrono::steady_clock::time_point shown_;
};

}  // namespace kiv::ui
