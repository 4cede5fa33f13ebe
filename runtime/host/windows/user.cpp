#include "runtime/host/user.h"

#include <windows.h>

#include <iterator>

namespace kiv::host {
namespace {

std::filesystem::path Read(const wchar_t* name) {
  wchar_t value[MAX_PATH];
  const DWORD length = GetEnvironmentVariableW(name, value, std::size(value));
  return length < std::size(value) ? std::wstring(value, length) : std::wstring();
}

}  // namespace

std::string GetLoginName() { return Read(L"USERNAME").string(); }

std::string GetLocale() {
  wchar_t name[LOCALE_NAME_MAX_LENGTH];
  return GetUserDefaultLocaleName(name, std::size(name)) ? std::filesystem::path(name).string()
                                                         : std::string();
}

std::filesystem::path GetDataFolder() { return Read(L"LOCALAPPDATA"); }

}  // namespace kiv::host
