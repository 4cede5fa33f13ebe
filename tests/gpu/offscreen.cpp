#include "tests/gpu/offscreen.h"

#include <SDL.h>
#include <epoxy/gl.h>
#include <gtest/gtest.h>
#include <png.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <thread>

#include "runtime/gpu/gpu.h"

namespace tests {

struct Offscreen::Window {
  Window(int width, int height) : width(width), height(height) {}

  const int width, height;
  std::atomic<bool> started{false}, closing{false};
  std::mutex mutex;  // for what follows
  std::function<void()> call;
  Picture picture;
  std::thread thread;

  void Run();
  void Read();
};

void Offscreen::Window::Run() {
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    window = SDL_CreateWindow("", 0, 0, width, height, SDL_WINDOW_OPENGL);
    if (window) context = SDL_GL_CreateContext(window);
  }
  const bool running = context && kiv::gpu::Start();
  EXPECT_TRUE(running) << SDL_GetError();
  started = true;
  started.notify_all();
  while (running && !closing) {
    if (kiv::gpu::Execute(1)) {
      kiv::gpu::DrawPicture(width, height, false);
      Read();
      kiv::gpu::PictureShown();
    }
    std::scoped_lock lock(mutex);
    if (call) call();
    call = nullptr;
  }
  if (running) kiv::gpu::Stop();
  if (context) SDL_GL_DeleteContext(context);
  if (window) SDL_DestroyWindow(window);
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

Offscreen::Offscreen(int width, int height) : window_(new Window(width, height)) {
  window_->thread = std::thread([this] { window_->Run(); });
  window_->started.wait(false);
}

Offscreen::~Offscreen() {
  window_->closing = true;
  window_->thread.join();
}

Picture Offscreen::Capture() const {
  std::scoped_lock lock(window_->mutex);
  return window_->picture;
}

void Offscreen::WithContext(std::function<void()> call) {
  std::atomic<bool> done{false};
  {
    std::scoped_lock lock(window_->mutex);
    window_->call = [&] {
      call();
      done = true;
      done.notify_all();
    };
  }
  done.wait(false);
}

Picture ReadPicture(const std::string& path) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_file(&image, path.c_str())) return {};
  image.format = PNG_FORMAT_BGRA;
  Picture picture{static_cast<int>(image.width), static_cast<int>(image.height), {}};
  picture.pixels.resize(size_t{image.width} * image.height);
  return png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr) ? picture
                                                                                   : Picture();
}

void WritePicture(const Picture& picture, const std::string& path) {
  std::filesystem::create_directories(std::filesystem::path(path).parent_path());
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(picture.width);
  image.height = static_cast<png_uint_32>(picture.height);
  image.format = PNG_FORMAT_BGRA;
  EXPECT_TRUE(png_image_write_to_file(&image, path.c_str(), 0, picture.pixels.data(), 0, nullptr))
      << path;
}

void ExpectPicture(const Picture& picture, const char* name, int tolerance) {
  const std::string file = "pictures/" + std::string(name) + ".png";
  const Picture expected = ReadPicture(TAVRIN_GPU_TESTS "/" + file);
  size_t different = picture.pixels.size();
  int worst = 255;
  if (expected.width == picture.width && expected.height == picture.height) {
    different = 0;
    worst = 0;
    for (size_t i = 0; i < picture.pixels.size(); ++i) {
      int difference = 0;
      for (int shift = 0; shift < 32; shift += 8)
        difference =
            std::max(difference, std::abs(static_cast<int>(picture.pixels[i] >> shift & 255) -
                                          static_cast<int>(expected.pixels[i] >> shift & 255)));
      different += difference > tolerance;
      worst = std::max(worst, difference);
    }
  }
  if (!different) return;
  const auto actual = std::filesystem::read_symlink("/proc/self/exe").parent_path() / file;
  WritePicture(picture, actual);
  ADD_FAILURE() << different << " of " << picture.pixels.size() << " pixels differ from tests/gpu/"
                << file << ", by up to " << worst << "; the picture is in " << actual;
}

}  // namespace tests
