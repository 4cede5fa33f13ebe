#pragma once

#include "console/gpu_resource.h"
#include "runtime/gpu/resources.h"

// The back end's copies of the textures in guest memory. They are found by the place of their
// texels and go when that memory is freed. For the drawing thread.
namespace console {

// A copy that is up to date, or null for a texture that can't be shown. Texels may change without
// notice, so samples of them are compared in each frame, and all of them over some frames: a new
// picture shows at once, a changed detail a little later.
kiv::gpu::Texture* FindTexture(const TextureHeader* header);
// The same as the destination of a target's picture, which stays with the back end: guest memory
// isn't looked at from then on.
kiv::gpu::Texture* FindPicture(const TextureHeader* header);

}  // namespace console
