#pragma once

#include <cstddef>
#include <cstdint>

// The commands that the title's drawing thread records. Nothing here waits, and a frame like the
// one before allocates nothing. One thread at a time may record.
namespace kiv::gpu {

struct Program;  // program.h
struct Texture;  // resources.h

enum class Stage : uint8_t { kVertex, kFragment };

// Numbered as the console's graphics chip does.
enum class Compare : uint8_t {
  kNever,
  kLess,
  kEqual,
  kLessEqual,
  kGreater,
  kNotEqual,
  kGreaterEqual,
  kAlways,
};
enum class Factor : uint8_t {
  kZero = 0,
  kOne = 1,
  kSourceColour = 4,
  kInverseSourceColour = 5,
  kSourceAlpha = 6,
  kInverseSourceAlpha = 7,
  kDestinationColour = 8,
  kInverseDestinationColour = 9,
  kDestinationAlpha = 10,
  kInverseDestinationAlpha = 11,
  kSourceAlphaSaturate = 16,
};
enum class BlendOperation : uint8_t { kAdd, kSubtract, kMin, kMax, kReverseSubtract };
enum class Cull : uint8_t { kNone = 0, kClockwise = 2, kCounterClockwise = 6 };
enum class Primitive : uint8_t {
  kPoints = 1,
  kLines,
  kLineStrip,
  kTriangles,
  kTriangleFan,
  kTriangleStrip,
};

// How the pixels of a draw reach the target.
struct States {
  bool depth_test = true, depth_write = true;
  Compare depth_function = Compare::kLessEqual;
  bool blend = false;
  Factor source = Factor::kSourceAlpha, destination = Factor::kInverseSourceAlpha;
  BlendOperation operation = BlendOperation::kAdd;
  Cull cull = Cull::kNone;
  bool wireframe = false;
  // Whether a pixel shows what is at its middle. In Direct3D 9 it shows what is at its upper left
  // corner, so the programs of effects move all that they draw by half a pixel then.
  bool half_pixel = false;
  uint8_t colour_mask = 0xF;  // bits 0 to 3: red, green, blue, alpha

  bool operator==(const States&) const = default;
};

// kNone is for levels: the base level alone. kAnisotropic is for textures seen from the side.
enum class Filter : uint8_t { kNone, kPoint, kLinear, kAnisotropic };
enum class Wrap : uint8_t { kRepeat, kMirror, kClamp, kBorder };

// How a program reads a texture.
struct Sampler {
  Filter minify = Filter::kLinear, magnify = Filter::kLinear, levels = Filter::kLinear;
  Wrap u = Wrap::kRepeat, v = Wrap::kRepeat;
  uint8_t anisotropy = 1;  // samples, for that filter
  uint32_t border = 0;     // alpha, red, green and blue from the highest byte down
  float level_bias = 0;

  bool operator==(const Sampler&) const = default;
};

// All of these hold for the draws that follow.
void SetStates(const States& states);
void SetProgram(Program* program);
// The whole uniform block of a stage, as it lies in std140 layout. The bytes are copied.
void SetConstants(Stage stage, const void* data, size_t size);
// The effects use BindTexture (console/d3d_pass.h), which takes the texture that the game knows.
inline constexpr int kTextureUnits = 16;
void SetTexture(int unit, Texture* texture, const Sampler& sampler);

// Bytes that draws of this frame read: vertices, indices, constants.
struct Place {
  uint32_t block, offset;
};
// Makes room for some, at a multiple of the alignment. To be filled before anything else is
// recorded.
std::byte* Reserve(size_t size, size_t alignment, Place* place);
// Counts the frames that were recorded; places are good for one. Starts with 1.
uint32_t FrameNumber();

enum class ElementType : uint8_t {
  kFloat,
  kFloat2,
  kFloat3,
  kFloat4,
  kColour,  // bytes for blue, green, red and alpha, 0 to 1
  kBytes4,
  kFraction4,  // bytes, 0 to 1
  kShorts2,
  kShorts4,
  kFractions2,  // shorts, -1 to 1
  kFractions4,
  kHalfs2,
  kHalfs4,
};
struct VertexElement {
  uint8_t location;  // AttributeLocation
  ElementType type;
  uint16_t offset;

  bool operator==(const VertexElement&) const = default;
};
struct VertexFormat {
  uint32_t count = 0;
  VertexElement elements[16] = {};

  bool operator==(const VertexFormat&) const = default;
};
// The place is a multiple of the stride.
void SetVertices(Place place, uint32_t stride, const VertexFormat& format);
// 32 bits each.
void SetIndices(Place place);

void Draw(Primitive primitive, uint32_t first_vertex, uint32_t count);
void DrawIndexed(Primitive primitive, uint32_t first_index, uint32_t count);

}  // namespace kiv::gpu
