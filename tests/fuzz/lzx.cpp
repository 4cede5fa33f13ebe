#include "console/lzx.h"

#include <vector>

#include "runtime/lzx.h"

// The first two bytes choose the window, the reset interval and the size of the output.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size < 2) return 0;
  std::vector<uint8_t> output(size_t{data[1]} * 1000);
  const kiv::LzxPart part{{data + 2, size - 2}, output.size()};
  kiv::UnpackLzx({&part, 1}, kiv::kSmallestLzxWindow << (data[0] & 7), output,
                 size_t{data[0]} >> 6 << 15);

  // The same as an entry of an archive.
  console::LzxContext context;
  guest::Be<uint32_t> room = output.size();
  console::DecompressLzx(&context, data + 2, static_cast<uint32_t>(size - 2), output.data(), &room);
  return 0;
}
