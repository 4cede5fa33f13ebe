#include "runtime/gpu/effect_compiler.h"

// The text of an effect file. The effects of the sample title are a good start: give their folder
// on the command line.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  std::string messages;
  kiv::gpu::CompileEffect("a.fx", {reinterpret_cast<const char*>(data), size}, messages);
  return 0;
}
