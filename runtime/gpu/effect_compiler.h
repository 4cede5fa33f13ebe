#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/gpu/effect_states.h"
#include "runtime/gpu/effect_text.h"
#include "runtime/gpu/program.h"

namespace kiv::gpu {

// An effect file as draws need it.
struct CompiledEffect {
  // Something that is set by name: a texture, or 32-bit words. `places` says where in the constants
  // each word goes, row by row for a matrix. It is empty when no shader reads them.
  struct Parameter {
    std::string name;
    bool is_texture = false;
    uint8_t rows = 0, columns = 0;  // of a matrix
    std::vector<uint16_t> places;
  };
  struct TextureUnit {
    int parameter;
    Sampler sampler;
  };
  struct Pass {
    ProgramSource program;
    std::vector<TextureUnit> units;
    std::vector<StateChange> states;
  };

  std::vector<Parameter> parameters;
  std::vector<std::string> techniques;
  std::vector<Pass> passes;         // of the first technique, the only one that is drawn
  std::vector<uint32_t> constants;  // start values; one block for both stages of every pass
};

// Returns null for an effect with errors. `messages` gets lines of the form "name:12: what is
// wrong", also for parts that are left out. Any thread may call it, without an OpenGL context.
std::shared_ptr<const CompiledEffect> CompileEffect(const std::string& name, std::string_view text,
                                                    std::string& messages,
                                                    const hlsl::Includer& include = nullptr);

}  // namespace kiv::gpu
