#include "console/x_file.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  console::XMesh mesh;
  console::ReadXFile({reinterpret_cast<const std::byte*>(data), size}, "fuzz", &mesh);
  return 0;
}
