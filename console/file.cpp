#include "console/file.h"

#include <chrono>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <string>
#include <vector>

#include "console/content.h"
#include "guest/function.h"
#include "runtime/file_system.h"
#include "runtime/host/file.h"

namespace console {
namespace {

namespace fs = std::filesystem;
using kiv::filesystem::GetFileSystem;
using kiv::host::File;

Status ToStatus(std::error_code error) {
  if (!error) return kSuccess;
  if (error == std::errc::no_such_file_or_directory || error == std::errc::not_a_directory)
    return kFileNotFound;
  if (error == std::errc::no_space_on_device) return kDiskFull;
  if (error == std::errc::too_many_files_open) return kTooManyOpenFiles;
  if (error == std::errc::io_error) return kDeviceError;
  return kAccessDenied;
}

struct OpenFile : HandleObject {
  OpenFile(fs::path path, File file) : path(std::move(path)), file(std::move(file)) {}
  const fs::path path;
  const File file;
  std::mutex mutex;
  uint64_t position = 0;
};

// Reads or writes at the caller's place: that of the block, or the file's position.
template <class Move>
bool Transfer(Handle handle, uint32_t* transferred, AsyncFileBlock* block, Move move) {
  uint32_t done = 0;
  std::error_code error;
  const auto file = FindHandle<OpenFile>(handle);
  Status status = GetLastErrorCode();
  if (file && block) {
    const uint64_t place = uint64_t{block->offset_high} << 32 | block->offset_low;
    done = static_cast<uint32_t>(move(file->file, place, error));
    status = ToStatus(error);
  } else if (file) {
    std::scoped_lock lock(file->mutex);
    done = static_cast<uint32_t>(move(file->file, file->position, error));
    file->position += done;
    status = ToStatus(error);
  }
  if (transferred) *transferred = done;
  if (block) {
    block->transferred = done;
    block->status = status;
  }
  SetLastErrorCode(status);
  return status == kSuccess;
}

// False when the file has gone meanwhile.
bool Describe(const fs::path& path, FindData* data) {
  std::error_code error;
  const fs::directory_entry entry(path, error);
  const auto time = kiv::host::GetWriteTime(path, error);
  if (error) return false;
  const bool folder = entry.is_directory(error);
  const uint64_t size = folder ? 0 : entry.file_size(error);
  *data = {};
  data->attributes = folder ? FindData::kDirectory : FindData::kNormal;
  data->creation_time = data->last_access_time = data->last_write_time =
      ToFileTime(std::chrono::nanoseconds(time.time_since_epoch()).count());
  data->size_high = static_cast<uint32_t>(size >> 32);
  data->size_low = static_cast<uint32_t>(size);
  const std::string name = path.filename().string();
  std::memcpy(data->name, name.data(), std::min(name.size(), sizeof data->name - 1));
  return true;
}

struct Search : HandleObject {
  bool Next(FindData* data) {
    std::scoped_lock lock(mutex);
    while (next < paths.size())
      if (Describe(paths[next++], data)) return true;
    return false;
  }

  std::vector<fs::path> paths;
  std::mutex mutex;
  size_t next = 0;
};

}  // namespace

Handle OpenOrCreateFile(const char* path, FileMode mode) {
  const fs::path place = GetFileSystem().Resolve(path);
  std::error_code error = std::make_error_code(std::errc::no_such_file_or_directory);
  File file;
  if (!place.empty())
    file =
        File::Open(place, mode == FileMode::kWrite ? File::Mode::kWrite : File::Mode::kRead, error);
  SetLastErrorCode(ToStatus(error));
  return file ? AddHandle(std::make_shared<OpenFile>(place, std::move(file))) : kInvalidHandle;
}

bool ReadFileData(Handle handle, void* buffer, uint32_t count, uint32_t* transferred,
                  AsyncFileBlock* block) {
  return Transfer(handle, transferred, block,
                  [&](const File& file, uint64_t place, std::error_code& error) {
                    return file.Read(place, buffer, count, error);
                  });
}

bool WriteFileData(Handle handle, const void* buffer, uint32_t count, uint32_t* transferred,
                   AsyncFileBlock* block) {
  const bool written = Transfer(handle, transferred, block,
                                [&](const File& file, uint64_t place, std::error_code& error) {
                                  return file.Write(place, buffer, count, error);
                                });
  if (written) return true;
  const Status status = GetLastErrorCode();
  if (const auto file = FindHandle<OpenFile>(handle))
    ReportFailedWrite(file->path.string().c_str());
  SetLastErrorCode(status);
  return false;
}

int64_t SeekFile(Handle handle, int64_t distance, SeekFrom from) {
  const auto file = FindHandle<OpenFile>(handle);
  if (!file) return -1;
  std::scoped_lock lock(file->mutex);
  if (from == SeekFrom::kCurrent) distance += file->position;
  if (from == SeekFrom::kEnd) distance += file->file.size();
  if (distance < 0) {
    SetLastErrorCode(kNegativeSeek);
    return -1;
  }
  file->position = distance;
  return distance;
}

int64_t QueryFileSize(Handle handle) {
  const auto file = FindHandle<OpenFile>(handle);
  return file ? file->file.size() : -1;
}

std::vector<std::byte> ReadWholeFile(const char* path) {
  std::vector<std::byte> data;
  const Handle file = OpenOrCreateFile(path, FileMode::kRead);
  if (file == kInvalidHandle) {
    guest::LogError("%s can't be opened", path);
    return data;
  }
  constexpr int64_t kLargest = 512 << 20;  // all of the console's memory
  const int64_t size = QueryFileSize(file);
  if (size > kLargest) guest::LogError("%s is too large", path);
  data.resize(size > kLargest ? 0 : static_cast<size_t>(std::max<int64_t>(size, 0)));
  uint32_t read = 0;
  ReadFileData(file, data.data(), static_cast<uint32_t>(data.size()), &read);
  data.resize(read);
  CloseSystemHandle(file);
  return data;
}

Handle FindFirstFile(const char* pattern, FindData* data) {
  const std::string_view name = pattern;
  const auto search = std::make_shared<Search>();
  if (name.ends_with("\\*") || name.ends_with("/*")) {
    const std::string_view folder = name.substr(0, name.size() - 2);
    const fs::path place = GetFileSystem().Resolve(folder);
    for (const std::string& found : GetFileSystem().List(folder))
      search->paths.push_back(place / found);
  } else if (const fs::path place = GetFileSystem().Resolve(name); !place.empty()) {
    search->paths.push_back(place);
  }
  const bool found = search->Next(data);
  SetLastErrorCode(found ? kSuccess : kFileNotFound);
  return found ? AddHandle(search) : kInvalidHandle;
}

bool FindNextFile(Handle handle, FindData* data) {
  const auto search = FindHandle<Search>(handle);
  if (!search) return false;
  const bool found = search->Next(data);
  SetLastErrorCode(found ? kSuccess : kNoMoreFiles);
  return found;
}

GUEST_FUNCTION(0x8216DFF8, FindFirstFile);

}  // namespace console
