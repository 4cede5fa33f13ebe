#include "runtime/folders.h"

#include <cstdlib>
#include <iterator>
#include <utility>

#include "runtime/host/host.h"

namespace kiv {
namespace {

PathConfig paths;

}  // namespace

const PathConfig& GetPaths() { return paths; }
void SetPaths(PathConfig to) { paths = std::move(to); }

namespace filesystem {

std::filesystem::path GetExecutableFolder() {
  host::PathChar path[host::kMaxPath];
  const size_t length = host::GetModuleFileNameW(path, std::size(path));
  if (length == 0 || length == std::size(path)) return std::filesystem::current_path();
  return std::filesystem::path(path).parent_path();
}

std::filesystem::path GetUserFolder() {
  const auto read = [](const char* name) {
    const char* const value = std::getenv(name);
    return std::filesystem::path(value ? value : "");
  };
#ifdef _WIN32
  return read("LOCALAPPDATA");
#else
  const auto data = read("XDG_DATA_HOME");
  return data.is_absolute() ? data : read("HOME") / ".local" / "share";
#endif
}

}  // namespace filesystem
}  // namespace kiv
