#include "tests/gpu/d3d_scene.h"

#include <algorithm>
#include <array>

#include "console/d3d_pass.h"
#include "console/memory.h"
#include "console/texture_tools.h"

namespace tests {
namespace {

using console::VertexElement;

constexpr char kVertexShader[] = R"(#version 330 core
layout(location = 0) in vec3 position;
layout(location = 9) in vec2 coordinate;
out vec2 uv;
void main() {
  uv = coordinate;
  gl_Position = vec4(position.x, -position.y, 2.0 * position.z - 1.0, 1.0);
})";
constexpr char kFragmentShader[] = R"(#version 330 core
in vec2 uv;
layout(std140) uniform Constants { vec4 colour; };
uniform sampler2D picture;
out vec4 result;
void main() { result = texture(picture, uv) * colour; })";

}  // namespace

TestTexture::TestTexture(uint32_t width, uint32_t height, uint32_t format, uint32_t levels) {
  const uint32_t size = console::FillTextureHeader(width, height, levels, 0, format, 0, 0, ~0u, 0,
                                                   &header, nullptr, nullptr);
  memory = console::AllocatePhysicalMemory(size, ~0u, 0, 0x404);
  console::RebaseResourceMemory(&header, memory);
}

TestTexture::~TestTexture() { console::FreePhysicalMemory(memory); }

void TestTexture::Write(std::span<const uint32_t> pixels, uint32_t level) {
  std::vector<guest::Be<uint32_t>> rows(pixels.begin(), pixels.end());
  void* const to =
      level ? guest::ToHost(header.mips + console::GetMipLevelOffset(&header, 0, level)) : memory;
  console::TileTextureLevel(header.width, header.height, level, header.format & 63, 0, to, nullptr,
                            rows.data(), (header.width >> level) * 4, nullptr);
}

TestBuffer::TestBuffer(std::span<const TestVertex> vertices)
    : TestBuffer(std::span(&vertices[0].x, vertices.size_bytes() / sizeof(float))) {}

TestBuffer::TestBuffer(std::span<const float> floats) {
  const auto size = static_cast<uint32_t>(floats.size_bytes());
  console::SetVertexBufferHeader(size, 0, 0, 0, &header);
  memory = console::AllocatePhysicalMemoryInRange(size, 0, ~0u, 4, 0x404);
  std::ranges::copy(floats, static_cast<guest::Be<float>*>(memory));
  console::RebaseResourceMemory(&header, memory);
}

TestBuffer::~TestBuffer() { console::FreePhysicalMemory(memory); }

kiv::gpu::Program* CreateSceneProgram() {
  return kiv::gpu::CreateProgram({.name = "scene",
                                  .vertex = kVertexShader,
                                  .fragment = kFragmentShader,
                                  .vertex_constants = {},
                                  .fragment_constants = "Constants",
                                  .samplers = {"picture"}});
}

D3dScene::D3dScene(int width, int height, bool captures)
    : width(width),
      height(height),
      offscreen(width, height, captures),
      front(static_cast<uint32_t>(width), static_cast<uint32_t>(height), 0x28280106),
      white_(1, 1) {
  console::PresentationParameters parameters{};
  console::CreateDevice(0, 1, nullptr, 1, &parameters, &device);
  surface = console::CreateRenderSurface(static_cast<uint32_t>(width),
                                         static_cast<uint32_t>(height), 0x18280186, 0, nullptr, 0);
  console::BindColourTarget(device, 0, surface);

  VertexElement elements[3] = {};
  elements[0].type = 0x002A23B9;
  elements[1].offset = 12;
  elements[1].type = 0x002C23A5;
  elements[1].usage = 5;
  elements[2].stream = 0xFF;
  layout_ = console::CreateVertexLayout(elements);
  program_ = CreateSceneProgram();
  white_.Write(std::array{0xFFFF'FFFF});
}

D3dScene::~D3dScene() {
  kiv::gpu::ReleaseProgram(program_);
  console::ReleaseGpuResource(layout_);
  console::ReleaseGpuResource(surface);
  console::ReleaseDeviceReference(device);
}

Picture D3dScene::Present() {
  console::ResolveSurface(device, 0x100, nullptr, &front.header, nullptr, 0, 0, nullptr, 1, 0,
                          nullptr);
  console::PresentFrame(device, &front.header, 0);
  buffers_.clear();
  return offscreen.Capture();
}

void D3dScene::Use(const console::TextureHeader* texture, Colour colour) {
  kiv::gpu::SetProgram(program_);
  kiv::gpu::SetConstants(kiv::gpu::Stage::kFragment, &colour, sizeof colour);
  console::BindTexture(0, texture ? texture : &white_.header,
                       {.minify = kiv::gpu::Filter::kPoint, .magnify = kiv::gpu::Filter::kPoint});
}

void D3dScene::Bind(TestBuffer& buffer) {
  console::BindVertexLayout(device, layout_);
  console::BindVertexStream(device, 0, &buffer.header, 0, sizeof(TestVertex), 1);
}

void D3dScene::DrawRectangle(float left, float top, float right, float bottom, float depth) {
  const TestVertex corners[] = {{left, bottom, depth, 0, 1},
                                {right, bottom, depth, 1, 1},
                                {left, top, depth, 0, 0},
                                {right, top, depth, 1, 0}};
  Bind(*buffers_.emplace_back(new TestBuffer(corners)));
  console::DrawVertexRange(device, 6, 0, 4);
}

}  // namespace tests
