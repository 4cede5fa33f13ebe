#include "runtime/host/file.h"

#include <fcntl.h>
#include <io.h>
#include <windows.h>
#undef ReplaceFile

#include <algorithm>
#include <mutex>
#include <utility>

namespace kiv::host {
namespace {

constexpr DWORD kShared = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;

std::error_code LastError() {
  const auto kind = [] {
    switch (GetLastError()) {
      case ERROR_FILE_NOT_FOUND:
      case ERROR_PATH_NOT_FOUND:
      case ERROR_INVALID_NAME:
      case ERROR_BAD_PATHNAME:
        return std::errc::no_such_file_or_directory;
      case ERROR_SHARING_VIOLATION:
      case ERROR_LOCK_VIOLATION:
        return std::errc::device_or_resource_busy;
      case ERROR_DISK_FULL:
      case ERROR_HANDLE_DISK_FULL:
        return std::errc::no_space_on_device;
      case ERROR_TOO_MANY_OPEN_FILES:
        return std::errc::too_many_files_open;
      case ERROR_ACCESS_DENIED:
      case ERROR_WRITE_PROTECT:
        return std::errc::permission_denied;
      default:
        return std::errc::io_error;
    }
  };
  return std::make_error_code(kind());
}

HANDLE HandleOf(int file) { return reinterpret_cast<HANDLE>(_get_osfhandle(file)); }

int OpenShared(const std::filesystem::path& path, DWORD access, DWORD creation, DWORD share) {
  const HANDLE handle =
      CreateFileW(path.c_str(), access, share, nullptr, creation, FILE_ATTRIBUTE_NORMAL, nullptr);
  if (handle == INVALID_HANDLE_VALUE) return -1;
  return _open_osfhandle(reinterpret_cast<intptr_t>(handle), _O_BINARY);
}

// Moves bytes until all are moved, the file ends or an error comes.
template <class Bytes, class Move>
size_t MoveAll(int file, uint64_t offset, Bytes* bytes, size_t count, std::error_code& error,
               Move* move) {
  error.clear();
  size_t done = 0;
  while (done < count) {
    OVERLAPPED place = {};
    place.Offset = static_cast<DWORD>(offset + done);
    place.OffsetHigh = static_cast<DWORD>((offset + done) >> 32);
    const auto part = static_cast<DWORD>(std::min<size_t>(count - done, 1 << 30));
    DWORD moved = 0;
    if (!move(HandleOf(file), bytes + done, part, &moved, &place)) {
      if (GetLastError() != ERROR_HANDLE_EOF) error = LastError();
      break;
    }
    if (moved == 0) break;
    done += moved;
  }
  return done;
}

// Virus scanners, indexers and backups open files for a moment and keep others from changing them.
// So this tries again for some seconds, also when the error is `busy`.
template <class Attempt>
bool Insist(Attempt attempt, DWORD busy = ERROR_SHARING_VIOLATION) {
  constexpr int kAttempts = 300;
  for (int i = 0; !attempt(); ++i, Sleep(10)) {
    const DWORD error = GetLastError();
    if (i == kAttempts || (error != ERROR_SHARING_VIOLATION && error != busy)) return false;
  }
  return true;
}

int OpenPatiently(const std::filesystem::path& path, DWORD access, DWORD creation) {
  int file = -1;
  Insist([&] { return (file = OpenShared(path, access, creation, kShared)) >= 0; });
  return file;
}

}  // namespace

File::File(File&& other) noexcept : file_(std::exchange(other.file_, -1)) {}
File& File::operator=(File&& other) noexcept {
  std::swap(file_, other.file_);
  return *this;
}
File::~File() {
  if (file_ >= 0) _close(file_);
}

File File::Open(const std::filesystem::path& path, Mode mode, std::error_code& error) {
  const bool write = mode == Mode::kWrite;
  File file(OpenPatiently(path, write ? GENERIC_READ | GENERIC_WRITE : GENERIC_READ,
                          write ? OPEN_ALWAYS : OPEN_EXISTING));
  error = file ? std::error_code() : LastError();
  if (std::error_code unused; std::filesystem::is_directory(path, unused))
    error = std::make_error_code(std::errc::is_a_directory);
  return file;
}

uint64_t File::size() const {
  LARGE_INTEGER size;
  return GetFileSizeEx(HandleOf(file_), &size) ? static_cast<uint64_t>(size.QuadPart) : 0;
}

size_t File::Read(uint64_t offset, void* to, size_t count, std::error_code& error) const {
  return MoveAll(file_, offset, static_cast<char*>(to), count, error, ::ReadFile);
}
size_t File::Write(uint64_t offset, const void* from, size_t count, std::error_code& error) const {
  return MoveAll(file_, offset, static_cast<const char*>(from), count, error, ::WriteFile);
}

std::error_code ReplaceFile(const std::filesystem::path& path, std::string_view bytes) {
  static std::mutex mutex;  // one writer at a time; the player's folder has only one program
  std::scoped_lock lock(mutex);
  std::error_code error;
  if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path(), error);
  std::filesystem::path fresh = path;
  fresh += ".new";
  {
    const int descriptor = OpenPatiently(fresh, GENERIC_WRITE, CREATE_ALWAYS);
    if (descriptor < 0) return LastError();
    const File file(descriptor);
    if (file.Write(0, bytes.data(), bytes.size(), error) < bytes.size()) return error;
    if (!FlushFileBuffers(HandleOf(descriptor))) return LastError();
  }
  return Rename(fresh, path);
}

// A folder can't have another name while one of its files is open.
std::error_code Rename(const std::filesystem::path& from, const std::filesystem::path& to) {
  const auto rename = [&] {
    return MoveFileExW(from.c_str(), to.c_str(),
                       MOVEFILE_REPLACE_EXISTING | MOVEFILE_WRITE_THROUGH);
  };
  return Insist(rename, ERROR_ACCESS_DENIED) ? std::error_code() : LastError();
}

// The system keeps its folders by itself.
std::error_code Flush(const std::filesystem::path& path) {
  std::error_code error;
  if (std::filesystem::is_directory(path, error)) return {};
  const int descriptor = OpenPatiently(path, GENERIC_WRITE, OPEN_EXISTING);
  if (descriptor < 0) return LastError();
  const File file(descriptor);
  return FlushFileBuffers(HandleOf(descriptor)) ? std::error_code() : LastError();
}

// The standard library counts whole seconds here. The system's steps are of 100 ns, since 1601.
std::chrono::system_clock::time_point GetWriteTime(const std::filesystem::path& path,
                                                   std::error_code& error) {
  WIN32_FILE_ATTRIBUTE_DATA data = {};
  error = GetFileAttributesExW(path.c_str(), GetFileExInfoStandard, &data) ? std::error_code()
                                                                           : LastError();
  const FILETIME& time = data.ftLastWriteTime;
  const int64_t steps = static_cast<int64_t>(time.dwHighDateTime) << 32 | time.dwLowDateTime;
  return std::chrono::system_clock::time_point((steps - 116444736000000000) *
                                               std::chrono::nanoseconds(100));
}

File LockFile(const std::filesystem::path& path, std::error_code& error) {
  File file(OpenShared(path, GENERIC_READ | GENERIC_WRITE, OPEN_ALWAYS, 0));
  error = file ? std::error_code() : LastError();
  return file;
}

}  // namespace kiv::host
