#include "runtime/title_image.h"

#include <openssl/evp.h>
#include <sys/mman.h>

#include "tests/title/container.h"

// A first byte of 0 stands for a file around the rest as one LZX piece with a true checksum.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  constexpr size_t kSize = guest::kImage.size();
  static auto* const image = static_cast<uint8_t*>(
      mmap(nullptr, kSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
  std::string file(reinterpret_cast<const char*>(data), size);
  if (size && !data[0]) {
    tests::Container container;
    container.compression = 2;
    container.data = file.substr(1);
    tests::Append<uint32_t>(container.blocks, 1 << 15);
    tests::Append<uint32_t>(container.blocks, size - 1);
    std::string sum(20, '\0');
    EVP_Digest(data + 1, size - 1, reinterpret_cast<uint8_t*>(sum.data()), nullptr, EVP_sha1(),
               nullptr);
    container.blocks += sum;
    file = container.Write();
  }
  kiv::UnpackTitleImage({reinterpret_cast<const uint8_t*>(file.data()), file.size()},
                        "000102030405060708090A0b0c0d0e0f", {image, kSize});
  madvise(image, kSize, MADV_DONTNEED);
  return 0;
}
