#include "runtime/ui/window.h"

#include <SDL2/SDL.h>
#include <epoxy/gl.h>
#include <stb/stb_image_write.h>

#include <algorithm>
#include <cstring>
#include <thread>

#include "runtime/host/window.h"
#include "runtime/log.h"

namespace kiv::ui {
namespace {

constexpr int kLeastWidth = 640, kLeastHeight = 360;

// Shrinks a window that would hide its title bar, which is assumed to be this high.
void FitMonitor(int& width, int& height) {
  constexpr int kTitleBar = 40;
  SDL_Rect room;
  if (SDL_GetDisplayUsableBounds(0, &room)) return;
  const double part = std::min(1.0 * room.w / width, 1.0 * (room.h - kTitleBar) / height);
  if (part >= 1) return;
  width = static_cast<int>(width * part);
  height = static_cast<int>(height * part);
}

}  // namespace

bool Picture::Save(const std::string& png_file) const {
  return stbi_write_png(png_file.c_str(), width, height, 3, pixels.data(), width * 3);
}

Window::Window(SDLWindowedAppContext& context, WindowListener& listener,
               WindowInputListener& input_listener)
    : context_(context), listener_(listener), input_listener_(input_listener) {
  context_.window_ = this;
}

std::unique_ptr<Window> Window::Open(SDLWindowedAppContext& context, const Options& options,
                                     WindowListener& listener, WindowInputListener& input_listener,
                                     std::string& error) {
  std::unique_ptr<Window> window(new Window(context, listener, input_listener));
  return window->Create(options, error) ? std::move(window) : nullptr;
}

bool Window::Create(const Options& options, std::string& error) {
  const auto fail = [&error](const std::string& reason) {
    error = reason;
    return false;
  };
  if (SDL_InitSubSystem(SDL_INIT_VIDEO)) return fail(SDL_GetError());
  // Without a display SDL draws into memory, where no player sees it.
  const char* const driver = SDL_GetCurrentVideoDriver();
  const bool in_memory = !std::strcmp(driver, "offscreen");
  if (!SDL_GetHint(SDL_HINT_VIDEODRIVER) && in_memory)
    return fail(
        "there is no display. SDL_VIDEODRIVER=offscreen in the environment runs Tavrin without "
        "one");
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  const uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                         (options.fullscreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
  int width = std::clamp(options.width, kLeastWidth, 7680);
  int height = std::clamp(options.height, kLeastHeight, 4320);
  if (!in_memory) FitMonitor(width, height);
  window_ = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                             width, height, flags);
  if (!window_) return fail(SDL_GetError());
  SDL_SetWindowMinimumSize(window_, kLeastWidth, kLeastHeight);
  gl_context_ = SDL_GL_CreateContext(window_);
  if (!gl_context_)
    return fail("the graphics driver is too old, OpenGL 3.3 is needed (" +
                std::string(SDL_GetError()) + ")");
  host::WatchHolding(window_, [this](bool held) {
    held_ = held;
    if (held) Paint();
  });
  return open_ = true;
}

Window::~Window() {
  context_.window_ = nullptr;
  if (gl_context_) SDL_GL_DeleteContext(gl_context_);
  if (window_) SDL_DestroyWindow(window_);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::RequestClose() {
  if (!open_) return;
  open_ = false;
  listener_.OnClosing();
}

void Window::SetFullscreen(bool fullscreen) {
  if (SDL_SetWindowFullscreen(window_, fullscreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0))
    LogWarning("core", "Can't change to {}: {}", fullscreen ? "full screen" : "a window",
               SDL_GetError());
}

bool Window::IsFullscreen() const { return SDL_GetWindowFlags(window_) & SDL_WINDOW_FULLSCREEN; }
bool Window::IsMinimized() const { return SDL_GetWindowFlags(window_) & SDL_WINDOW_MINIMIZED; }

void Window::SetVsync(bool vsync) {
  if (vsync_ == vsync) return;
  vsync_ = vsync;
  // Late pictures are shown at once where the driver can do that.
  if (!vsync || SDL_GL_SetSwapInterval(-1)) SDL_GL_SetSwapInterval(vsync);
}

int Window::width() const {
  int width;
  SDL_GL_GetDrawableSize(window_, &width, nullptr);
  return width;
}

int Window::height() const {
  int height;
  SDL_GL_GetDrawableSize(window_, nullptr, &height);
  return height;
}

float Window::density() const {
  int points;
  SDL_GetWindowSize(window_, nullptr, &points);
  return points > 0 ? static_cast<float>(height()) / static_cast<float>(points) : 1;
}

Picture Window::Capture() const {
  Picture picture{width(), height(), {}};
  const size_t row = size_t{3} * picture.width;
  picture.pixels.resize(row * picture.height);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  for (int y = 0; y < picture.height; ++y)  // OpenGL begins at the bottom
    glReadPixels(0, picture.height - 1 - y, picture.width, 1, GL_RGB, GL_UNSIGNED_BYTE,
                 &picture.pixels[row * y]);
  return picture;
}

void Window::OnEvent(const SDL_Event& event) {
  if (event.type == SDL_WINDOWEVENT) {
    if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) lost_focus_ = true;
    if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) lost_focus_ = false;
  }
  if (event.type == SDL_QUIT ||
      (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_CLOSE))
    RequestClose();
  else
    input_listener_.OnInput(event);
}

// Some drivers know no monitor, and others don't wait for it while the window is hidden. The title
// would then draw as many pictures as the processor can.
void Window::WaitForMonitor() {
  constexpr int kRateWhenMinimized = 4;
  SDL_DisplayMode mode{};
  SDL_GetCurrentDisplayMode(std::max(SDL_GetWindowDisplayIndex(window_), 0), &mode);
  const int rate = IsMinimized()           ? kRateWhenMinimized
                   : mode.refresh_rate > 0 ? mode.refresh_rate
                                           : 60;
  std::this_thread::sleep_until(shown_ + std::chrono::microseconds(900'000 / rate));
  shown_ = std::chrono::steady_clock::now();
}

void Window::Paint() {
  listener_.OnPaint();
  SDL_GL_SwapWindow(window_);
  if (vsync_ || IsMinimized()) WaitForMonitor();
}

}  // namespace kiv::ui
