#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace tests {

// Makes package files as the console stores them, sound or damaged. Change a field before Write.
struct PackageBuilder {
  struct Entry {
    std::string name;
    std::string content = {};
    bool directory = false;
    int parent = -1;                    // its place in `entries`
    std::vector<uint32_t> blocks = {};  // where the content goes; the next free ones when empty
    std::optional<uint32_t> size = {};  // what the file table says in place of the true size
  };

  std::string magic = "LIVE";
  uint32_t title_id = 0x5A5A0001, content_type = 0xD0000;
  bool tables_once = true;  // or each hash table twice, of which one is in use
  bool flag_is_wrong = false;
  enum class FirstTables { kInUse, kEmpty, kOutdated } first_tables = FirstTables::kInUse;
  std::vector<Entry> entries = {};
  std::map<uint32_t, uint32_t> next = {};  // wrong block numbers to follow others
  std::vector<uint32_t> spoiled = {};      // blocks whose bytes change after they were hashed

  void Write(const std::filesystem::path& path) const;
};

}  // namespace tests
