#include "runtime/folders.h"

#include <SDL2/SDL_filesystem.h>
#include <SDL2/SDL_stdinc.h>

#include <cstdlib>
#include <utility>

namespace kiv {
namespace {

PathConfig paths;

}  // namespace

const PathConfig& GetPaths() { return paths; }
void SetPaths(PathConfig to) { paths = std::move(to); }

namespace filesystem {

std::filesystem::path GetExecutableFolder() {
  char* const folder = SDL_GetBasePath();
  if (!folder) return std::filesystem::current_path();
  const std::filesystem::path path = std::filesystem::path(folder).parent_path();
  SDL_free(folder);
  return path;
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
