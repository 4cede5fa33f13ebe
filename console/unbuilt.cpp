#include "console/d3d_pass.h"
#include "guest/log.h"

// What other rooms call already and nobody has written yet.
namespace console {

[[gnu::weak]] kiv::gpu::States GetGameStates() { return UNBUILT(); }
[[gnu::weak]] void EndPassStates() { UNBUILT(); }
[[gnu::weak]] void BindTexture(int, const TextureHeader*, const kiv::gpu::Sampler&) { UNBUILT(); }

}  // namespace console
