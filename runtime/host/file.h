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

  // Both tell how many bytes were moved: fewer at the end of the file and after an error.
  size_t Read(uint64_t offset, void* to, size_t count, std::error_code& error) const;
  size_t Write(uint64_t offset, const void* from, size_t count, std::error_code& error) const;

 private:
  int file_ = -1;
};

// Gives a file new contents, and makes its folder when that is missing. Whenever the process or the
// machine stops, the file holds the old bytes or the new ones, whole.
std::error_code ReplaceFile(const std::filesystem::path& path, std::string_view bytes);

// Gives a file or folder another name, in place of a file that has it. Windows lets nobody do that
// while another program looks at it, as virus scanners do: it's tried for some seconds then.
std::error_code Rename(const std::filesystem::path& from, const std::filesystem::path& to);

// All that a file holds. Nothing, and no error, when there is no file. Those that are read in one
// piece are small: one of more than 16 MB is an error.
std::string ReadWholeFile(const std::filesystem::path& path, std::error_code& error);

// When a file or folder was changed last, as exactly as the disk keeps it.
std::chrono::system_clock::time_point GetWriteTime(const std::filesystem::path& path,
                                                   std::error_code& error);

// Makes what was written to a file or folder outlast a failure of the machine.
std::error_code Flush(const std::filesystem::path& path);
// The same with everything in a folder.
std::error_code FlushAll(const std::filesystem::path& folder);

// Holds a file for this process as long as the answer lives, and makes it when it is missing. When
// another process holds it, the error is device_or_resource_busy. Where the disk has no locks, every
// process gets it.
File LockFile(const std::filesystem::path& path, std::error_code& error);

}  // namespace kiv::host
