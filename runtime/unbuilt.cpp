#include "guest/log.h"
#include "runtime/gpu/gpu.h"

// What other rooms call already and nobody has written yet.
namespace kiv::gpu {

[[gnu::weak]] bool Start() { return UNBUILT(); }
[[gnu::weak]] void Stop() { UNBUILT(); }
[[gnu::weak]] bool Execute(int) { return UNBUILT(); }
[[gnu::weak]] void DrawPicture(int, int, bool) { UNBUILT(); }
[[gnu::weak]] void PictureShown() { UNBUILT(); }
[[gnu::weak]] Statistics GetStatistics() { return UNBUILT(); }

}  // namespace kiv::gpu
