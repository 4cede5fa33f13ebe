#pragma once

#include "runtime/gpu/commands.h"

namespace console {

struct TextureHeader;

// What effects add to the work of the drawing thread; their programs and constants go straight to
// runtime/gpu/commands.h.

// The states that the next draw uses. The game sets them, and so do the passes of an effect, which
// puts back what it found when it ends. Null without a device.
kiv::gpu::States* GetDeviceStates();
// Null reads as opaque black. Keeps no pointer to the header.
void BindTexture(int unit, const TextureHeader* texture, const kiv::gpu::Sampler& sampler);

}  // namespace console
