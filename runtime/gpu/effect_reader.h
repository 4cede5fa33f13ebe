#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "runtime/gpu/effect_states.h"
#include "runtime/gpu/effect_values.h"

// Effect files as they stand on paper:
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
namespace kiv::gpu::hlsl {

// A function with the values of its uniform parameters. Without one, the hardware does what it does
// by itself.
struct Shader {
  Place place;
  Function* function = nullptr;
  std::vector<Value> arguments;
  Uses uses;
};

struct EffectText {
  struct SamplerStates {
    std::string texture;
    std::vector<SamplerChange> changes;
  };
  // Shaders, textures and the test of opacity are those of the pass before unless it names others.
  struct Pass {
    Place place;
    Shader vertex, pixel;
    std::vector<StateChange> states;
    SamplerStates samplers[kTextureUnits];  // of the pixel shader, by register
    // Only pixels whose opacity (0 to 255) compares so with this number are drawn.
    bool tests_opacity = false;
    Compare opacity_function = Compare::kAlways;
    int opacity = 0;
  };

  EffectTokens tokens;
  Expressions expressions;
  std::deque<Struct> structs;
  std::deque<Variable> variables;  // in the order of the file
  std::deque<Function> functions;
  std::map<const Variable*, std::vector<SamplerStates>> samplers;  // several for an array
  std::vector<std::string> techniques;
  std::vector<Pass> passes;           // of the first technique, the only one that is drawn
  std::vector<EffectError> warnings;  // about what is left out
};

// Throws EffectError.
void ReadEffect(EffectText& effect);

}  // namespace kiv::gpu::hlsl
