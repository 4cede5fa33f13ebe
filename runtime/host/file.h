#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <system_error>

namespace kiv::host {

// An open file of the disk. Reads and writes name their place, so threads can share one.
class File {
 public:
  File() = default;
  explicit File(int descriptor) : file_(descriptor) {}
  File(File&& other) noexcept;
  File& operator=(File&& other) noexcept;
  ~File();

  enum class Mode {
    kRead,   // a file that exists
    kWrite,  // reading too; creates the file when it is missing and keeps what is in it
  };
  static File Open(const std::filesystem::path& path, Mode mode, std::error_code& error);

  explicit operator bool() const { return file_ >= 0; }
  int descriptor() const { return file_; }
  uint64_t size() const;

  // Both return how many bytes were moved: fewer at the end of the file and after an error.
  size_t Read(uint64_t offset, void* to, size_t count, std::error_code& error) const;
  size_t Write(uint64_t offset, const void* from, size_t count, std::error_code& error) const;

 private:
  int file_ = -1;
};

// Gives a file new contents, and makes its folder when that is missing. Even if the process or the
// machine stops meanwhile, the file has all of the old bytes or all of the new ones.
std::error_code ReplaceFile(const std::filesystem::path& path, std::string_view bytes);

// Gives a file or folder another name, in place of a file that has it. Windows refuses that while
// another program reads the file, as virus scanners do, so this keeps trying for some seconds.
std::error_code Rename(const std::filesystem::path& from, const std::filesystem::path& to);

// The contents of a file. Empty, without an error, when there is no file. Only for small files:
// more than 16 MB is an error.
std::string ReadWholeFile(const std::filesystem::path& path, std::error_code& error);

// When a file or folder was changed last, as exactly as the disk keeps it.
std::chrono::system_clock::time_point GetWriteTime(const std::filesystem::path& path,
                                                   std::error_code& error);

// Makes sure that a file or folder, as it was written, survives a failure of the machine.
std::error_code Flush(const std::filesystem::path& path);
// The same with everything in a folder.
std::error_code FlushAll(const std::filesystem::path& folder);

// Locks a file for this process as long as the result lives, and makes it when it is missing. When
// another process has the lock, the error is device_or_resource_busy. On a disk without locks,
// every process gets one.
File LockFile(const std::filesystem::path& path, std::error_code& error);

}  // namespace kiv::host
