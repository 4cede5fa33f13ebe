#include "tests/gpu/offscreen.h"

#include <SDL.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <thread>

#include "guest/gate.h"
#include "runtime/gpu/gpu.h"
#include "tests/system.h"

namespace tests {

struct Offscreen::Window {
  Window(int width, int height, bool captures) : width(width), height(height), captures(captures) {}

  const int width, height;
  const bool captures;
  guest::Gate started;
  std::atomic<bool> closing{false};
  std::mutex mutex;  // for what follows
  std::function<void()> call;
  Picture picture;
  std::thread thread;

  void Run();
  void Read();
};

// A wrong call to OpenGL is a fault of the back end, even if the picture is right.
void Report(GLenum source, GLenum type, GLuint, GLenum, GLsizei, const char* message, const void*) {
  if (source != GL_DEBUG_SOURCE_API || type != GL_DEBUG_TYPE_ERROR) return;
  std::fprintf(stderr, "OpenGL: %s\n", message);
  std::abort();
}

void Offscreen::Window::Run() {
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
  tests::HideWindows();
  tests::SetVariable("LIBGL_ALWAYS_SOFTWARE", "1");
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_FLAGS, captures ? SDL_GL_CONTEXT_DEBUG_FLAG : 0);
    window = SDL_CreateWindow("", 0, 0, width, height, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    if (window) context = SDL_GL_CreateContext(window);
  }
  const bool running = context && kiv::gpu::Start();
  if (!running) {
    std::fprintf(stderr, "no context for OpenGL: %s\n", SDL_GetError());
    std::abort();
  }
  if (captures && epoxy_has_gl_extension("GL_KHR_debug")) {
    glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
    glDebugMessageCallback(Report, nullptr);
  }
  started.Open();
  while (!closing) {
    if (kiv::gpu::Execute(1)) {
      kiv::gpu::DrawPicture(width, height, false);
      captures ? Read() : glFinish();
      kiv::gpu::PictureShown();
    }
    std::function<void()> next;
    {
      std::scoped_lock lock(mutex);
      next.swap(call);
    }
    if (next) next();
  }
  kiv::gpu::Stop();
  SDL_GL_DeleteContext(context);
  SDL_DestroyWindow(window);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Offscreen::Window::Read() {
  std::scoped_lock lock(mutex);
  picture = {width, height, std::vector<uint32_t>(static_cast<size_t>(width * height))};
  glReadPixels(0, 0, width, height, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, picture.pixels.data());
  for (int top = 0, bottom = height - 1; top < bottom; ++top, --bottom)
    std::swap_ranges(&picture.pixels[static_cast<size_t>(top * width)],
                     &picture.pixels[static_cast<size_t>(top * width)] + width,
                     &picture.pixels[static_cast<size_t>(bottom * width)]);
}

Offscreen::Offscreen(int width, int height, bool captures)
    : window_(new Window(width, height, captures)) {
  window_->thread = std::thread([this] { window_->Run(); });
  window_->started.Pass();
}

Offscreen::~Offscreen() { Close(); }

void Offscreen::Close() {
  window_->closing = true;
  if (window_->thread.joinable()) window_->thread.join();
}

Picture Offscreen::Capture() const {
  std::scoped_lock lock(window_->mutex);
  return window_->picture;
}

Picture Offscreen::CaptureLetterboxed() {
  WithContext([&] {
    kiv::gpu::DrawPicture(window_->width, window_->height, true);
    window_->Read();
  });
  return Capture();
}

void Offscreen::WithContext(std::function<void()> call) {
  guest::Gate done;
  {
    std::scoped_lock lock(window_->mutex);
    window_->call = [&] {
      call();
      done.Open();
    };
  }
  done.Pass();
}

}  // namespace tests
