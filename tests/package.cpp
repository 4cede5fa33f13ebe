#include "tests/package.h"

#include "tests/title/container.h"

namespace tests {

std::string PackFrames(const std::string& bytes) {
  constexpr size_t kFrame = 1 << 15;
  std::string frames;
  for (size_t at = 0; at < bytes.size(); at += kFrame) {
    const std::string plain = bytes.substr(at, kFrame), packed = StoredLzxBlock(plain, at == 0);
    if (plain.size() < kFrame) {
      frames += '\xFF';
      Append<uint16_t>(frames, plain.size());
    }
    Append<uint16_t>(frames, packed.size());
    frames += packed;
  }
  return frames;
}

std::string PackageFile(const std::string& name, const std::string& bytes) {
  const std::string packed = PackFrames(bytes);
  std::string file = name;
  file.resize(100);
  Append<uint32_t>(file, bytes.size());
  Append<uint32_t>(file, packed.size());
  return file + packed;
}

}  // namespace tests
