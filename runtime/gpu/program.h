#pragma once

#include <string>
#include <vector>

// Programs for the graphics back end. Any thread may make and release them at any time, also before
// there is an OpenGL context; nothing here waits.
//
// Conventions of the GLSL text (version 330 core):
// - Depth runs from -w to w, and the first row of a picture is its top row. So vertex shaders end
//   with `gl_Position.z = 2.0 * gl_Position.z - gl_Position.w; gl_Position.y = -gl_Position.y;`.
// - Vertex inputs have `layout(location = AttributeLocation(usage, index))`.
// - Each stage has at most one uniform block, in std140 layout, and samplers outside of it.
// - A uniform float `pixel_size`, if there is one, gets the size of a pixel in those of the
// console, and a vec4 `ones` four ones, which no compiler can know. A vec2 `half_pixel` is by how
// much States::half_pixel wants positions moved.
namespace kiv::gpu {

struct Program;

struct ProgramSource {
  std::string name;  // for the log
  std::string vertex, fragment;
  std::string vertex_constants, fragment_constants;  // names of the uniform blocks; empty for none
  std::vector<std::string> samplers;  // names of the sampler uniforms, by texture unit
  int targets = 1;                    // colour targets that the fragment shader writes
  bool is_plain = false;              // a pixel is a texel, at most in a colour
};

// OpenGL compiles it while frames go on, and at the latest for the first draw that needs it. Draws
// with a program that it refuses are left out, and the log says why.
Program* CreateProgram(ProgramSource source);
void ReleaseProgram(Program* program);

// What a vertex element means, as the console numbers it.
enum class VertexUsage : uint8_t {
  kPosition = 0,
  kBlendWeight = 1,
  kBlendIndices = 2,
  kNormal = 3,
  kPointSize = 4,
  kTextureCoordinate = 5,
  kTangent = 6,
  kBinormal = 7,
  kColour = 10,
};

// Where a program finds a vertex element, or -1 when there is no place for it. An element that the
// vertices lack reads as (0, 0, 0, 1).
constexpr int AttributeLocation(VertexUsage usage, int index) {
  switch (usage) {
    case VertexUsage::kPosition:
      return index < 2 ? index : -1;
    case VertexUsage::kBlendWeight:
      return index == 0 ? 2 : -1;
    case VertexUsage::kBlendIndices:
      return index == 0 ? 3 : -1;
    case VertexUsage::kNormal:
      return index == 0 ? 4 : -1;
    case VertexUsage::kTangent:
      return index == 0 ? 5 : -1;
    case VertexUsage::kBinormal:
      return index == 0 ? 6 : -1;
    case VertexUsage::kColour:
      return index < 2 ? 7 + index : -1;
    case VertexUsage::kTextureCoordinate:
      return index < 7 ? 9 + index : -1;
    default:
      return -1;
  }
}

}  // namespace kiv::gpu
