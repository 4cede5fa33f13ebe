#include "runtime/host/user.h"

#include <cstdlib>
#include <initializer_list>

#include "runtime/host/file.h"

namespace kiv::host {
namespace {

std::string Read(std::initializer_list<const char*> names) {
  for (const char* const name : names) {
    if (const char* const value = std::getenv(name); value && *value) return value;
  }
  return {};
}

}  // namespace

std::string GetLoginName() { return Read({"USER"}); }
std::string GetLocale() { return Read({"LC_ALL", "LC_MESSAGES", "LANG"}); }

std::filesystem::path GetDataFolder() {
  const std::filesystem::path data = Read({"XDG_DATA_HOME"});
  return data.is_absolute() ? data : std::filesystem::path(Read({"HOME"})) / ".local" / "share";
}

std::string GetMachineId() {
  std::error_code error;
  return ReadWholeFile("/etc/machine-id", error);
}

}  // namespace kiv::host
