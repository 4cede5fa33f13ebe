#pragma once

#include <cstddef>
#include <vector>

#include "console/handle.h"
#include "console/time.h"
#include "guest/scalar.h"

namespace console {

// Files of the title's devices. A name is a path such as "game:\data\start.pak", in any letter
// case. A function that fails leaves a code for GetLastErrorCode; one that succeeds clears it.

enum class FileMode {
  kRead,   // a file that exists
  kWrite,  // creates the file when it is missing, and keeps what is in it
};
// Returns kInvalidHandle on failure.
Handle OpenOrCreateFile(const char* path, FileMode mode);

// Where an asynchronous request begins, and how it went.
struct AsyncFileBlock {
  guest::Be<uint32_t> status;
  guest::Be<uint32_t> transferred;
  guest::Be<uint32_t> offset_low, offset_high;
  guest::Be<uint32_t> event;
};
GUEST_SIZE(AsyncFileBlock, 20);

// Moves bytes at the file's position and advances it, or at the place in the block and leaves the
// position alone. Requests with a block are done when the call returns. At the end of the file, 0
// bytes are read with success. The count is stored whenever there is a place for it.
bool ReadFileData(Handle file, void* buffer, uint32_t count, uint32_t* transferred,
                  AsyncFileBlock* block = nullptr);
bool WriteFileData(Handle file, const void* buffer, uint32_t count, uint32_t* transferred,
                   AsyncFileBlock* block = nullptr);

enum class SeekFrom { kBegin, kCurrent, kEnd };
// The new position from the start, or -1.
int64_t SeekFile(Handle file, int64_t distance, SeekFrom from);
// The size, or -1.
int64_t QueryFileSize(Handle file);
// The contents of a file; empty, with a line in the log, when it can't be opened.
std::vector<std::byte> ReadWholeFile(const char* path);

struct FindData {
  static constexpr uint32_t kDirectory = 0x10, kNormal = 0x80;

  guest::Be<uint32_t> attributes;
  FileTime creation_time, last_access_time, last_write_time;
  guest::Be<uint32_t> size_high, size_low;
  guest::Be<uint32_t> reserved[2];
  char name[260];  // +44
  [[maybe_unused]] char short_name[14];
};
GUEST_SIZE(FindData, 320);

// Finds a file or folder by its name, or what a folder holds by "folder\*", in alphabetical order.
// Returns kInvalidHandle when there is nothing.
Handle FindFirstFile(const char* pattern, FindData* data);
// False when there is no further one.
bool FindNextFile(Handle search, FindData* data);

}  // namespace console
