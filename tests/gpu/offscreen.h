#pragma once

#include <functional>
#include <memory>

#include "tests/gpu/picture.h"

namespace tests {

// The graphics back end with a window that nobody sees. A thread of its own has the context and
// does what the test records; PresentFrame returns when the picture is there. Software rendering,
// so pictures are the same everywhere.
class Offscreen {
 public:
  explicit Offscreen(int width = 320, int height = 180, bool captures = true);
  ~Offscreen();

  // What the window shows: the last picture that was presented, stretched to its size.
  Picture Capture() const;
  // Draws it once more, with bars when the window has another shape.
  Picture CaptureLetterboxed();
  // Ends the back end as a closing window does, while others may still draw.
  void Close();
  // Runs something on the thread with the context.
  void WithContext(std::function<void()> call);

 private:
  struct Window;
  const std::unique_ptr<Window> window_;
};

}  // namespace tests
