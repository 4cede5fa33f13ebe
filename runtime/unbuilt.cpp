#include "guest/log.h"
#include "runtime/gpu/commands.h"
#include "runtime/gpu/gpu.h"
#include "runtime/gpu/program.h"
#include "runtime/host/host.h"

// What other rooms call already and nobody has written yet.
namespace kiv::gpu {

[[gnu::weak]] bool Start() { return UNBUILT(); }
[[gnu::weak]] void Stop() { UNBUILT(); }
[[gnu::weak]] bool Execute(int) { return UNBUILT(); }
[[gnu::weak]] void DrawPicture(int, int, bool) { UNBUILT(); }
[[gnu::weak]] void PictureShown() { UNBUILT(); }
[[gnu::weak]] Statistics GetStatistics() { return UNBUILT(); }

[[gnu::weak]] Program* CreateProgram(ProgramSource) { return UNBUILT(); }
[[gnu::weak]] void ReleaseProgram(Program*) { UNBUILT(); }
[[gnu::weak]] void SetStates(const States&) { UNBUILT(); }
[[gnu::weak]] void SetProgram(Program*) { UNBUILT(); }
[[gnu::weak]] void SetConstants(Stage, const void*, size_t) { UNBUILT(); }
[[gnu::weak]] void SetTexture(int, Texture*, const Sampler&) { UNBUILT(); }

}  // namespace kiv::gpu

namespace kiv::host {

[[gnu::weak]] void SetUnhandledExceptionFilter(ExceptionFilter*) { UNBUILT(); }

}  // namespace kiv::host
