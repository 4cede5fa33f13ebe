/*
 * Builds executable containers in memory, so that tests need no file. Write puts header, block
 * table, security part and data one after another, at offsets worked out beforehand. PackRuns
 * prepares a container without long runs of zeros, and StoredLzxBlock wraps bytes as LZX data.
 * Numbers in the container go through Append, while the LZX head orders its own bytes.
 */
#include "tests/title/container.h"

#include <algorithm>

namespace tests {

std::string Container::Write() const {
  // The header's first 24 bytes are the mark and five words; each field takes 8 more, so
  // kExecution is 56 and kFormat is 80.
  constexpr uint32_t kFields = 4, kExecution = 24 + kFields * 8, kFormat = kExecution + 24;
  const uint32_t format_size = 8 + static_cast<uint32_t>(blocks.size());
  const uint32_t security = kFormat + format_size, data_offset = security + 388;

  std::string file = "XEX2";
  for (const uint32_t word : {1u, data_offset, 0u, security, kFields}) Append(file, word);
  for (const uint32_t word :
       {0x3FFu, kFormat, 0x10100u, 0x820E'0000u, 0x10201u, load_address, 0x40006u, kExecution})
    Append(file, word);
  for (const uint32_t word : {0u, 0u, 0u, 0x5A5A'0001u, 0u, 0u}) Append(file, word);
  Append(file, format_size);
  Append(file, encryption);
  Append(file, compression);
  file += blocks;
  Append(file, 388u);
  Append(file, image_size);
  file += std::string(264, '\0');
  Append(file, load_address);
  file += std::string(60, '\0') + session_key;
  // With a key of 16 bytes, 352 of the security part's 388 are written by now, and 36 zeros fill
  // the rest. A key above 52 bytes would make the subtraction wrap around.
  return file + std::string(data_offset - file.size(), '\0') + data;
}

Container PackRuns(const std::string& image) {
  constexpr size_t kShortest = 64;
  Container container;
  container.compression = 1;
  for (size_t start = 0; start < image.size();) {
    // Without another long run, find gives npos, which min turns into the image's end. 100 bytes
    // and then 200 zeros become the pair 100, 200, with 100 bytes of data.
    const size_t zeros = std::min(image.find(std::string(kShortest, '\0'), start), image.size());
    const size_t next = std::min(image.find_first_not_of('\0', zeros), image.size());
    Append(container.blocks, static_cast<uint32_t>(zeros - start));
    Append(container.blocks, static_cast<uint32_t>(next - zeros));
    container.data += image.substr(start, zeros - start);
    start = next;
  }
  return container;
}

std::string StoredLzxBlock(const std::string& bytes, bool first) {
  // A bit that tells that no x86 code follows, the block's kind, its size, and as many bits as fill
  // two units.
  const uint32_t head = 3u << (first ? 28 : 29) | static_cast<uint32_t>(bytes.size())
                                                      << (first ? 4 : 5);
  std::string block;
  // LZX is read in units of 16 bits, low byte first, and the upper unit comes first: 0x30080000 is
  // written as 08 30 00 00.
  for (const int shift : {16, 24, 0, 8}) block += static_cast<char>(head >> shift);
  for (int i = 0; i < 3; ++i) block += std::string("\1\0\0\0", 4);  // last distances
  return block + bytes + std::string(bytes.size() % 2, '\0');
}

}  // namespace tests
