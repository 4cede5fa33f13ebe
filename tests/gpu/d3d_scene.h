#pragma once

#include <initializer_list>
#include <span>

#include "console/d3d.h"
#include "guest/heap.h"
#include "runtime/gpu/program.h"
#include "tests/gpu/offscreen.h"

namespace tests {

// A texture as the game makes one: its own header, and texels in physical memory.
class TestTexture {
 public:
  static constexpr uint32_t kColour = 0x18280186, kColourInRows = 0x18280086;

  TestTexture(uint32_t width, uint32_t height, uint32_t format = kColour, uint32_t levels = 1);
  ~TestTexture();
  TestTexture(const TestTexture&) = delete;

  // Alpha, red, green, blue from the highest byte; rows from the top.
  void Write(std::span<const uint32_t> pixels, uint32_t level = 0);

  console::TextureHeader header;
  void* memory;
};

struct TestVertex {
  float x, y, z, u, v;
};

// The same for a vertex buffer. The device keeps the address of the header, so that lies in guest
// memory. Positions are those of the screen: -1 to 1, y up.
class TestBuffer : public guest::HeapObject {
 public:
  explicit TestBuffer(std::span<const TestVertex> vertices);
  explicit TestBuffer(std::span<const float> floats);  // vertices of another form
  ~TestBuffer();
  TestBuffer(const TestBuffer&) = delete;

  console::BufferHeader header;
  void* memory;
};

// Paints a texture in a colour.
kiv::gpu::Program* CreateSceneProgram();

// A device with a colour target and the front buffer, both of the size of the offscreen window, and
// such a program.
class D3dScene {
 public:
  explicit D3dScene(int width = 320, int height = 180, bool captures = true);
  ~D3dScene();

  // Ends the frame as the game does and returns what the window shows.
  Picture Present();

  struct Colour {
    float red, green, blue, alpha;
  };
  // Uses the program. Without a texture, only the colour counts.
  void Use(const console::TextureHeader* texture, Colour colour = {1, 1, 1, 1});
  void Bind(TestBuffer& buffer);
  // Draws a rectangle with the texture, given by its corners on the screen.
  void DrawRectangle(float left, float top, float right, float bottom, float depth = 0.5f);

  const int width, height;
  Offscreen offscreen;
  guest::Ptr<console::Device> device;
  console::Surface* surface;
  TestTexture front;

 private:
  console::VertexLayout* layout_;
  kiv::gpu::Program* program_;
  TestTexture white_;
  std::vector<std::unique_ptr<TestBuffer>> buffers_;  // of this frame
};

}  // namespace tests
