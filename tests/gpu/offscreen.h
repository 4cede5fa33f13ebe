#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace tests {

struct Picture {
  int width = 0, height = 0;
  std::vector<uint32_t> pixels;  // alpha, red, green, blue from the highest byte; rows from the top

  uint32_t At(int x, int y) const { return pixels[static_cast<size_t>(y * width + x)]; }
};

// The graphics back end with a window that nobody sees. A thread of its own has the context and
// does what the test records; PresentFrame returns when the picture is there. Software rendering,
// so pictures are the same everywhere.
class Offscreen {
 public:
  explicit Offscreen(int width = 320, int height = 180);
  ~Offscreen();

  // What the window shows: the last picture that was presented, stretched to its size.
  Picture Capture() const;
  // Runs something on the thread with the context.
  void WithContext(std::function<void()> call);

 private:
  struct Window;
  const std::unique_ptr<Window> window_;
};

// Compares with tests/gpu/pictures/NAME.png: no channel of a pixel may differ by more than the
// tolerance. When one does, or there is no such file, the test fails and the picture is written to
// pictures/NAME.png beside the test program, to be looked at and perhaps to become the expected
// one.
void ExpectPicture(const Picture& picture, const char* name, int tolerance = 2);

Picture ReadPicture(const std::string& path);
void WritePicture(const Picture& picture, const std::string& path);

}  // namespace tests
