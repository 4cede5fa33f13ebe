#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/gpu/effect_states.h"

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

struct EffectText {
  struct Sampler {
    std::string name, texture;
    gpu::Sampler states{
        .minify = Filter::kPoint, .magnify = Filter::kPoint, .levels = Filter::kNone};
  };
  struct Pass {
    int line = 0;
    std::string vertex_entry, pixel_entry;
    std::vector<StateChange> states;
    // Only pixels whose opacity (0 to 255) compares so with this number are drawn.
    bool tests_opacity = false;
    Compare opacity_function = Compare::kAlways;
    int opacity = 0;
  };

  std::string shaders;  // the HLSL part, each line where it was
  std::vector<std::string> textures;
  std::vector<Sampler> samplers;
  std::map<std::string, std::vector<double>> start_values;  // their numbers one after another
  std::vector<std::string> techniques;
  std::vector<Pass> passes;  // of the first technique, the only one that is drawn
  std::vector<EffectError> warnings;
};

// Takes apart the text of an effect whose macros are resolved. Throws EffectError.
EffectText ReadEffect(const std::string& text);

}  // namespace kiv::gpu
