#pragma once

#include <filesystem>

#include "runtime/gpu/effect_compiler.h"

namespace kiv::gpu {

// Like CompileEffect, but compiles a text only once: what became of it is kept in a file of the
// folder. The file counts only for this text and this compiler, and while it is whole. Without a
// folder everything is compiled.
std::shared_ptr<const CompiledEffect> LoadEffect(const std::string& name, std::string_view text,
                                                 const std::filesystem::path& folder,
                                                 std::string& messages);

}  // namespace kiv::gpu
