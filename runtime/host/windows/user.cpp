#include "runtime/host/user.h"

#include <windows.h>

#include <iterator>

namespace kiv::host {
namespace {

std::filesystem::path Read(const wchar_t* name) {
  const wchar_t* const value = _wgetenv(name);
  return value ? value : L"";
}

}  // namespace

std::string GetLoginName() { return Read(L"USERNAME").string(); }

std::string GetLocale() {
  wchar_t name[LOCALE_NAME_MAX_LENGTH];
  return GetUserDefaultLocaleName(name, std::size(name)) ? std::filesystem::path(name).string()
                                                         : std::string();
}

std::filesystem::path GetDataFolder() { return Read(L"LOCALAPPDATA"); }

std::string GetMachineId() {
  wchar_t id[64];
  DWORD size = sizeof id;
  const bool found = !RegGetValueW(HKEY_LOCAL_MACHINE, L"SOFTWARE\\Microsoft\\Cryptography",
                                   L"MachineGuid", RRF_RT_REG_SZ, nullptr, id, &size);
  return found ? std::filesystem::path(id).string() : std::string();
}

}  // namespace kiv::host
