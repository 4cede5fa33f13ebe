#pragma once

#include "game/engine/disk_file.h"
#include "game/engine/memory_stream.h"

namespace tavrin {

// One of the game's own files, for reading: from a package, which is unpacked whole, or from disk.
struct GameFile : Extends<GameFile, Stream> {
  ~GameFile();

  // After a failure nothing may be read.
  bool Open(const char* path);
  // A file from a package stays readable.
  void Close();
  const char* name() const { return key.c_str(); }

  DiskFile disk;        // +4
  Be<bool> in_memory;   // +280: what was opened last came from a package
  PathBuffer key;       // +281: its path key
  MemoryStream memory;  // +544
  Ptr<void> unpacked;   // +580: what the memory stream reads
};
GUEST_SIZE(GameFile, 584);

// All bytes of such a file, and a zero after them. A file that can't be opened is logged.
class FileContent {
 public:
  explicit FileContent(const char* path);
  FileContent(const FileContent&) = delete;
  FileContent& operator=(const FileContent&) = delete;
  ~FileContent() { TrackedDelete(data_); }

  const char* data() const { return data_; }  // null when it can't be read
  uint32_t size() const { return size_; }

 private:
  char* data_ = nullptr;
  uint32_t size_ = 0;
};

}  // namespace tavrin
