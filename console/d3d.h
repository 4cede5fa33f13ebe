#pragma once

#include "runtime/gpu/commands.h"

// The console's Direct3D, as far as the game calls it.
namespace console {

struct TextureHeader;

// For effects, between begin pass and end pass. The states that the game has set; a pass changes a
// copy and gives it to kiv::gpu::SetStates. EndPassStates puts the game's own back.
kiv::gpu::States GetGameStates();
void EndPassStates();
// Null reads as opaque black. Keeps no pointer to the header.
void BindTexture(int unit, const TextureHeader* texture, const kiv::gpu::Sampler& sampler);

}  // namespace console
