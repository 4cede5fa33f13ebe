#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/gpu/commands.h"

// Effect files: shaders in HLSL, and what the shader compiler doesn't know.
//
//   texture Texture0;
//   sampler2D Picture = sampler_state { Texture = <Texture0>; MinFilter = Linear; };
//   technique Normal {
//     pass Main {
//       CullMode = None;
//       VertexShader = compile vs_3_0 PlaceVertex();
//       PixelShader = compile ps_3_0 ShadePixel();
//     }
//   }
namespace kiv::gpu {

// What is wrong with an effect, and in which line.
struct EffectError : std::runtime_error {
  EffectError(int line, const std::string& message) : std::runtime_error(message), line(line) {}
  int line;
};

// One state that a pass sets.
struct StateChange {
  enum State : uint8_t {
    kDepthTest,
    kDepthWrite,
    kDepthFunction,
    kBlend,
    kSource,
    kDestination,
    kOperation,
    kCull,
    kWireframe,
    kColourMask,
  };
  State state;
  uint8_t value;

  void Apply(States& states) const;
};

struct EffectText {
  struct Sampler {
    std::string name, texture;
    gpu::Sampler states{
        .minify = Filter::kPoint, .magnify = Filter::kPoint, .levels = Filter::kNone};
  };
  struct Pass {
    int line = 0;
    std::string name, vertex_entry, pixel_entry;
    std::vector<StateChange> states;
  };
  struct Technique {
    int line;
    std::string name;
    std::vector<Pass> passes;
  };

  std::string shaders;  // the HLSL part, each line where it was
  std::vector<std::string> textures;
  std::vector<Sampler> samplers;
  std::map<std::string, std::vector<double>, std::less<>> start_values;  // in the order of the text
  std::vector<Technique> techniques;
  std::vector<EffectError> warnings;
};

// Takes apart the text of an effect whose macros are resolved. Throws EffectError.
EffectText ReadEffect(const std::string& text);

}  // namespace kiv::gpu
