#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "runtime/gpu/effect_states.h"
#include "runtime/gpu/effect_values.h"

// The contents of an effect file:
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

// A function with the values of its uniform parameters. Without a function, the hardware's own
// fixed steps are used.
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
  // A pass keeps the shaders, textures and opacity test of the one before, unless it names others.
  struct Pass {
    Place place;
    Shader vertex, pixel;
    std::vector<StateChange> states;
    SamplerStates samplers[kTextureUnits];  // of the pixel shader, by register
    // Only pixels whose opacity (0 to 255) passes this comparison are drawn.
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
