/*
 * Keeps the program's one set of paths, which SetPaths replaces and GetPaths hands out by
 * reference, and finds the folder of the executable.
 */
#include "runtime/folders.h"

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
  // A full buffer counts as a cut-off path.
  if (length == 0 || length == std::size(path)) return std::filesystem::current_path();
  return std::filesystem::path(path).parent_path();
}

}  // namespace filesystem
}  // namespace kiv
