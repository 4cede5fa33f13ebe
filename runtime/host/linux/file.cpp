#include "runtime/host/file.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <utility>

namespace kiv::host {
namespace {

std::error_code LastError() { return {errno, std::generic_category()}; }

// Moves bytes until all are moved, the file ends or an error comes.
template <class Move>
size_t MoveAll(size_t count, std::error_code& error, Move move) {
  error.clear();
  size_t done = 0;
  while (done < count) {
    const ssize_t moved = move(done, count - done);
    if (moved > 0) {
      done += static_cast<size_t>(moved);
    } else if (moved == 0) {
      break;
    } else if (errno != EINTR) {
      error = LastError();
      break;
    }
  }
  return done;
}

// Opens a file that only one writer has at a time, be it another thread or another process. The one
// before may have given the file another name by the time that its lock is free.
int OpenAlone(const std::filesystem::path& path) {
  for (;;) {
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666);
    if (file < 0) return file;
    flock(file, LOCK_EX);
    struct stat here, there;
    if (!fstat(file, &here) && !stat(path.c_str(), &there) && here.st_ino == there.st_ino)
      return file;
    close(file);
  }
}

}  // namespace

File::File(File&& other) noexcept : file_(std::exchange(other.file_, -1)) {}
File& File::operator=(File&& other) noexcept {
  std::swap(file_, other.file_);
  return *this;
}
File::~File() {
  if (file_ >= 0) close(file_);
}

File File::Open(const std::filesystem::path& path, Mode mode, std::error_code& error) {
  File file;
  file.file_ =
      // A pipe would wait here for its other end.
      open(path.c_str(),
           (mode == Mode::kWrite ? O_RDWR | O_CREAT : O_RDONLY) | O_CLOEXEC | O_NONBLOCK, 0666);
  struct stat status;
  if (file.file_ < 0 || fstat(file.file_, &status)) {
    error = LastError();
    return {};
  }
  if (!S_ISREG(status.st_mode)) {
    error = std::make_error_code(std::errc::is_a_directory);
    return {};
  }
  error.clear();
  return file;
}

uint64_t File::size() const {
  struct stat status;
  return fstat(file_, &status) ? 0 : static_cast<uint64_t>(status.st_size);
}

size_t File::Read(uint64_t offset, void* to, size_t count, std::error_code& error) const {
  return MoveAll(count, error, [&](size_t done, size_t left) {
    return pread(file_, static_cast<char*>(to) + done, left, static_cast<off_t>(offset + done));
  });
}

size_t File::Write(uint64_t offset, const void* from, size_t count, std::error_code& error) const {
  return MoveAll(count, error, [&](size_t done, size_t left) {
    return pwrite(file_, static_cast<const char*>(from) + done, left,
                  static_cast<off_t>(offset + done));
  });
}

std::error_code ReplaceFile(const std::filesystem::path& path, std::string_view bytes) {
  std::error_code error;
  const auto folder = path.has_parent_path() ? path.parent_path() : ".";
  std::filesystem::create_directories(folder, error);
  const std::filesystem::path fresh = path.native() + ".new";
  const int descriptor = OpenAlone(fresh);
  if (descriptor < 0) return LastError();
  const File file(descriptor);
  if (ftruncate(descriptor, 0)) return LastError();
  if (file.Write(0, bytes.data(), bytes.size(), error) < bytes.size()) return error;
  if (fsync(descriptor)) return LastError();
  error = Rename(fresh, path);
  return error ? error : Flush(folder);
}

std::error_code Rename(const std::filesystem::path& from, const std::filesystem::path& to) {
  return rename(from.c_str(), to.c_str()) ? LastError() : std::error_code();
}

std::error_code Flush(const std::filesystem::path& path) {
  const int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (descriptor < 0) return LastError();
  const File file(descriptor);
  return fsync(descriptor) ? LastError() : std::error_code();
}

std::chrono::system_clock::time_point GetWriteTime(const std::filesystem::path& path,
                                                   std::error_code& error) {
  return std::chrono::file_clock::to_sys(std::filesystem::last_write_time(path, error));
}

File LockFile(const std::filesystem::path& path, std::error_code& error) {
  File file = File::Open(path, File::Mode::kWrite, error);
  if (!file || !flock(file.descriptor(), LOCK_EX | LOCK_NB) || errno != EWOULDBLOCK) return file;
  error = std::make_error_code(std::errc::device_or_resource_busy);
  return {};
}

}  // namespace kiv::host
