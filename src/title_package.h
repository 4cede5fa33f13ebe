#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "guest/scalar.h"
#include "runtime/host/file.h"

namespace tavrin {

// A file or folder in a package.
struct PackagedFile {
  std::string name = {};
  bool consecutive = false;  // its blocks follow each other; otherwise they form a chain
  bool directory = false;
  uint32_t start_block = 0;
  uint32_t size = 0;
  int parent = -1;  // key of the folder that holds it; -1 for the root
};

// Reads a package: the file format in which the console stores a title. It is made of blocks of
// 4096 bytes. Tables between them hold an entry for each block: its hash, and the next block of the
// same file.
class PackageReader {
 public:
  // False when the file can't be read or isn't a package.
  bool OpenPackage(const std::filesystem::path& path);

  uint32_t title_id() const { return header_.title_id; }
  uint32_t content_type() const { return header_.content_type; }
  // Blocks read so far whose bytes don't match their hash.
  uint32_t hash_failures() const { return hash_failures_; }

  // Reads the file of an entry, or returns a few words on why that can't be done: its blocks must
  // lie inside the package and belong to no other file.
  std::string ReadFile(const PackagedFile& entry, std::vector<uint8_t>& bytes);
  // Reads the tree of files, keyed by their places in the file table.
  std::string ReadFileTable(std::map<int, PackagedFile>& entries);

 private:
  static constexpr uint32_t kBlockSize = 4096;
  using Block = std::array<uint8_t, kBlockSize>;
  using Hash = std::array<uint8_t, 20>;

  struct HashEntry {
    Hash sha1 = {};
    uint8_t status = 0;
    std::array<uint8_t, 3> next = {};

    uint32_t next_block() const { return next[0] << 16 | next[1] << 8 | next[2]; }
  };

  struct Header {
    std::array<char, 4> magic;
    uint8_t unused_4[0x33C];
    guest::Packed<uint32_t> size;          // +0x340
    guest::Packed<uint32_t> content_type;  // +0x344
    uint8_t unused_348[0x18];
    guest::Packed<uint32_t> title_id;  // +0x360
    uint8_t unused_364[0x17];
    uint8_t block_separation;             // +0x37B: bit 0 set when each hash table exists once
    std::array<uint8_t, 2> table_blocks;  // +0x37C, little-endian like the next
    std::array<uint8_t, 3> table_start;   // +0x37E
    uint8_t unused_381[0x147F];
  };
  static_assert(sizeof(Header) == 6144);

  uint64_t BlockOffset(uint32_t block) const;
  uint64_t HashEntryOffset(uint32_t block) const;
  // Fills up with zeros where the package ends, as the next one does.
  size_t ReadAt(uint64_t offset, void* bytes, size_t size);
  // Also checks the hash, and counts failures.
  size_t ReadBlock(uint32_t block, Block& bytes, HashEntry& entry);
  HashEntry ReadHashEntry(uint32_t block, const Hash& hash);

  kiv::host::File file_;
  uint64_t file_size_ = 0;
  Header header_ = {};
  uint64_t data_start_ = 0;
  // Each hash table takes 1 << table_shift_ blocks; a full one and its data take table_step_.
  uint32_t table_shift_ = 0, table_step_ = 0;
  uint32_t hash_failures_ = 0;
  std::vector<bool> used_;  // the blocks that ReadFile has found in a file
};

}  // namespace tavrin
