#include "src/title_package.h"

#include <openssl/sha.h>

#include <algorithm>
#include <cstring>

namespace tavrin {
namespace {

// How many data blocks a hash table covers, and the table above it.
constexpr uint32_t kTableBlocks = 170, kUpperTableBlocks = kTableBlocks * kTableBlocks;

template <size_t kBytes>
uint32_t LittleEndian(const std::array<uint8_t, kBytes>& bytes) {
  uint32_t value = 0;
  for (size_t i = kBytes; i-- > 0;) value = value << 8 | bytes[i];
  return value;
}

// An entry of the file table, as it lies in the file.
struct TableEntry {
  static constexpr uint8_t kNameLength = 0x3F, kConsecutive = 0x40, kDirectory = 0x80;

  std::array<char, 40> name;
  uint8_t flags;
  std::array<uint8_t, 3> allocated_blocks, blocks, start_block;  // little-endian
  guest::Packed<int16_t> parent;
  guest::Packed<uint32_t> size;
  std::array<uint8_t, 8> times;
};
static_assert(sizeof(TableEntry) == 64);

}  // namespace

bool PackageReader::OpenPackage(const std::filesystem::path& path) {
  std::error_code error;
  file_ = kiv::host::File::Open(path, kiv::host::File::Mode::kRead, error);
  if (!file_ || file_.Read(0, &header_, sizeof header_, error) < sizeof header_) return false;
  const std::string_view magic(header_.magic.data(), header_.magic.size());
  if (magic != "CON " && magic != "LIVE" && magic != "PIRS") return false;

  file_size_ = file_.size();
  data_start_ = (uint64_t{header_.size} + kBlockSize - 1) / kBlockSize * kBlockSize;
  // The flag isn't always right. Then only the other layout leads to the file table's hash.
  const bool flag = header_.block_separation & 1;
  for (const bool tables_once : {flag, !flag, flag}) {
    table_shift_ = tables_once ? 0 : 1;
    table_step_ = tables_once ? kTableBlocks + 1 : kTableBlocks + 2;
    hash_failures_ = 0;
    Block bytes;
    HashEntry entry;
    ReadBlock(LittleEndian(header_.table_start), bytes, entry);
    if (hash_failures_ == 0) break;
  }
  hash_failures_ = 0;
  used_.clear();
  return true;
}

// A table stands before the 170 blocks that it covers. Before every 170 such groups one more table
// covers theirs, and one covers these in turn.
uint64_t PackageReader::BlockOffset(uint32_t block) const {
  uint64_t tables = (uint64_t{block} + kTableBlocks) / kTableBlocks;
  if (block >= kUpperTableBlocks)
    tables += (uint64_t{block} + kUpperTableBlocks) / kUpperTableBlocks + 1;
  else if (block >= kTableBlocks)
    tables += 1;
  return data_start_ + kBlockSize * (block + (tables << table_shift_));
}

uint64_t PackageReader::HashEntryOffset(uint32_t block) const {
  uint64_t table = 0;
  if (block >= kTableBlocks) {
    const uint64_t upper_tables =
        block / kUpperTableBlocks + (block >= kUpperTableBlocks ? 1 : 0) + 1;
    table = uint64_t{table_step_} * (block / kTableBlocks) + (upper_tables << table_shift_);
  }
  return data_start_ + kBlockSize * table + sizeof(HashEntry) * (block % kTableBlocks);
}

size_t PackageReader::ReadAt(uint64_t offset, void* bytes, size_t size) {
  std::memset(bytes, 0, size);
  std::error_code error;
  return file_.Read(offset, bytes, size, error);
}

size_t PackageReader::ReadBlock(uint32_t block, Block& bytes, HashEntry& entry) {
  const size_t size = ReadAt(BlockOffset(block), bytes.data(), bytes.size());
  Hash hash;
  SHA1(bytes.data(), bytes.size(), hash.data());
  entry = ReadHashEntry(block, hash);
  if (entry.sha1 != hash) ++hash_failures_;
  return size;
}

// The console writes the two copies of a table in turn, so either may be out of date.
PackageReader::HashEntry PackageReader::ReadHashEntry(uint32_t block, const Hash& hash) {
  HashEntry entry, copy;
  ReadAt(HashEntryOffset(block), &entry, sizeof entry);
  if (table_shift_ == 0 || entry.sha1 == hash) return entry;
  ReadAt(HashEntryOffset(block) + kBlockSize, &copy, sizeof copy);
  return copy.sha1 == hash || entry.sha1 == Hash{} ? copy : entry;
}

std::string PackageReader::ReadFile(const PackagedFile& entry, std::vector<uint8_t>& bytes) {
  bytes.clear();
  if (entry.size > file_size_) return "is larger than the package";
  bytes.reserve(entry.size);
  uint32_t block = entry.start_block;
  while (bytes.size() < entry.size) {
    const size_t part = std::min<size_t>(kBlockSize, entry.size - bytes.size());
    Block buffer;
    HashEntry hashed;
    if (ReadBlock(block, buffer, hashed) < part) return "lies past the package's end";
    if (used_.size() <= block) used_.resize(block + 1);
    if (used_[block]) return "uses a block twice or shares it with another file";
    used_[block] = true;
    bytes.insert(bytes.end(), buffer.begin(), buffer.begin() + part);
    block = entry.consecutive ? block + 1 : hashed.next_block();
  }
  return {};
}

std::string PackageReader::ReadFileTable(std::map<int, PackagedFile>& entries) {
  std::vector<uint8_t> bytes;
  std::string error = ReadFile({.start_block = LittleEndian(header_.table_start),
                                .size = LittleEndian(header_.table_blocks) * kBlockSize},
                               bytes);
  if (!error.empty()) return error;
  for (size_t i = 0; i < bytes.size() / sizeof(TableEntry); ++i) {
    TableEntry entry;
    std::memcpy(&entry, &bytes[i * sizeof entry], sizeof entry);
    const size_t length = entry.flags & TableEntry::kNameLength;
    if (length == 0) continue;
    entries[static_cast<int>(i)] = {
        .name{entry.name.data(), std::min(length, entry.name.size())},
        .consecutive = (entry.flags & TableEntry::kConsecutive) != 0,
        .directory = (entry.flags & TableEntry::kDirectory) != 0,
        .start_block = LittleEndian(entry.start_block),
        .size = entry.size,
        .parent = entry.parent,
    };
  }
  return {};
}

}  // namespace tavrin
