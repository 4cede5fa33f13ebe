#include "runtime/title_image.h"

#include <sys/mman.h>

#include <cstring>

#include "guest/memory.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  constexpr size_t kSize = guest::kImage.size();
  static auto* const image = static_cast<uint8_t*>(
      mmap(nullptr, kSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
  kiv::UnpackTitleImage({data, size}, "000102030405060708090A0b0c0d0e0f", {image, kSize});
  madvise(image, kSize, MADV_DONTNEED);
  return 0;
}
