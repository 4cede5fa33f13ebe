#include "tests/src/package_builder.h"

#include <openssl/sha.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <numeric>

namespace tests {
namespace {

constexpr uint32_t kBlockSize = 4096, kGroup = 170;
constexpr uint64_t kDataStart = 0xB000;

// Places in the file, found by going through it: each group of 170 blocks stands behind its table,
// the second group also behind the one above, and so on.
struct Place {
  uint64_t table, data;
};
Place PlaceOf(uint32_t block, uint32_t copies) {
  uint64_t at = 0;
  for (uint32_t group = 0;; ++group) {
    if (group == 1) at += copies;                        // the table over the first 170 tables
    if (group == kGroup) at += copies;                   // the one over those
    if (group > 0 && group % kGroup == 0) at += copies;  // over the next 170 tables
    const uint64_t table = at, data = at + copies;
    if (block / kGroup == group)
      return {kDataStart + table * kBlockSize, kDataStart + (data + block % kGroup) * kBlockSize};
    at = data + kGroup;
  }
}

std::string Number(uint32_t value, int bytes, bool big_endian) {
  std::string text;
  for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * i);
  if (big_endian) std::ranges::reverse(text);
  return text;
}

}  // namespace

void PackageBuilder::Write(const std::filesystem::path& path) const {
  std::ofstream file(path, std::ios::binary);
  const auto put = [&](uint64_t place, const std::string& bytes) {
    file.seekp(place);
    file.write(bytes.data(), bytes.size());
  };
  const uint32_t copies = tables_once ? 1 : 2;
  const auto put_blocks = [&](std::string content, const std::vector<uint32_t>& blocks) {
    content.resize(blocks.size() * kBlockSize);
    for (size_t i = 0; i < blocks.size(); ++i) {
      const Place place = PlaceOf(blocks[i], copies);
      std::string bytes = content.substr(i * kBlockSize, kBlockSize), hash(SHA_DIGEST_LENGTH, 0);
      SHA1(reinterpret_cast<uint8_t*>(bytes.data()), bytes.size(),
           reinterpret_cast<uint8_t*>(hash.data()));
      if (std::ranges::count(spoiled, blocks[i])) ++bytes[0];
      put(place.data, bytes);
      const auto other = next.find(blocks[i]);
      const uint32_t following = other != next.end()     ? other->second
                                 : i + 1 < blocks.size() ? blocks[i + 1]
                                                         : 0xFFFFFF;
      const uint64_t entry = place.table + blocks[i] % kGroup * 24;
      put(entry + (first_tables == FirstTables::kInUse ? 0 : kBlockSize),
          hash + '\x80' + Number(following, 3, true));
      if (first_tables == FirstTables::kOutdated)
        put(entry, std::string(SHA_DIGEST_LENGTH, 'x') + '\x80' + Number(blocks[0], 3, true));
    }
  };

  std::vector<uint32_t> table_blocks((entries.size() + 63) / 64);
  std::iota(table_blocks.begin(), table_blocks.end(), 0);
  uint32_t free_block = table_blocks.size();
  std::string table;
  for (const Entry& entry : entries) {
    std::vector<uint32_t> blocks = entry.blocks;
    if (blocks.empty()) {
      blocks.resize((entry.content.size() + kBlockSize - 1) / kBlockSize);
      std::iota(blocks.begin(), blocks.end(), free_block);
      free_block += blocks.size();
    }
    put_blocks(entry.content, blocks);
    std::string name = entry.name;
    name.resize(40);
    table += name;
    table += static_cast<char>(entry.name.size() | (entry.blocks.empty() ? 0x40 : 0) |
                               (entry.directory ? 0x80 : 0));
    for (uint32_t number :
         {uint32_t(blocks.size()), uint32_t(blocks.size()), blocks.empty() ? 0 : blocks[0]})
      table += Number(number, 3, false);
    table += Number(entry.parent, 2, true);
    table += Number(entry.size.value_or(entry.content.size()), 4, true) + std::string(8, 0);
  }
  put_blocks(table, table_blocks);

  put(0, magic);
  put(0x340, Number(kDataStart - 0x123, 4, true) + Number(content_type, 4, true));
  put(0x360, Number(title_id, 4, true));
  put(0x37B, Number(tables_once != flag_is_wrong, 1, true) + Number(table_blocks.size(), 2, false) +
                 Number(table_blocks[0], 3, false));
}

}  // namespace tests
