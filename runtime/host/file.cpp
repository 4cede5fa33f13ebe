#include "runtime/host/file.h"

namespace kiv::host {

std::string ReadWholeFile(const std::filesystem::path& path, std::error_code& error) {
  const File file = File::Open(path, File::Mode::kRead, error);
  if (error == std::errc::no_such_file_or_directory) error.clear();
  if (!file) return {};
  constexpr uint64_t kLargest = 16 << 20;
  if (file.size() > kLargest) {
    error = std::make_error_code(std::errc::file_too_large);
    return {};
  }
  std::string bytes(file.size(), '\0');
  bytes.resize(file.Read(0, bytes.data(), bytes.size(), error));
  return bytes;
}

std::error_code FlushAll(const std::filesystem::path& folder) {
  std::error_code error;
  for (std::filesystem::recursive_directory_iterator i(folder, error), end; !error && i != end;
       i.increment(error)) {
    if (const auto failed = Flush(i->path())) return failed;
  }
  return error ? error : Flush(folder);
}

}  // namespace kiv::host
