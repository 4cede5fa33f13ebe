#pragma once

#include "runtime/gpu/commands.h"

namespace console {

struct TextureHeader;

// What the passes of an effect add to the work of the drawing thread, between begin pass and end
// pass; programs and constants go straight to runtime/gpu/commands.h.

// The states that the game has set. A pass changes a copy and gives it to kiv::gpu::SetStates;
// EndPassStates puts the game's own back.
kiv::gpu::States GetGameStates();
void EndPassStates();
// Null reads as opaque black. Keeps no pointer to the header.
void BindTexture(int unit, const TextureHeader* texture, const kiv::gpu::Sampler& sampler);

}  // namespace console
