#include "console/d3d_pass.h"
#include "console/time.h"
#include "guest/log.h"

// What other rooms call already and nobody has written yet.
namespace console {

[[gnu::weak]] kiv::gpu::States GetGameStates() { return UNBUILT(); }
[[gnu::weak]] void EndPassStates() { UNBUILT(); }
[[gnu::weak]] void BindTexture(int, const TextureHeader*, const kiv::gpu::Sampler&) { UNBUILT(); }

[[gnu::weak]] uint64_t ReadTimeBaseCounter() { return UNBUILT(); }
[[gnu::weak]] bool QueryTickFrequency(guest::Be<uint64_t>*) { return UNBUILT(); }

}  // namespace console
