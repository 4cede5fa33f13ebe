#include "console/system.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "guest/function.h"
#include "runtime/flags.h"

namespace console {
namespace {

kiv::cvar::Flag<std::string> language{
    "language", "Game", "en, ja, de, fr, es, it, ko, zh or pt; empty for the system's language",
    ""};

constexpr std::string_view kLanguages[] = {"en", "ja", "de", "fr", "es", "it", "ko", "zh", "pt"};

std::string SystemLocale() {
  for (const char* const name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    if (const char* const value = std::getenv(name); value && *value) return value;
  }
  return {};
}

}  // namespace

Language GetSystemLanguage() {
  static const std::string system_locale = SystemLocale();
  const std::string set = language;
  const auto begins = [&](std::string_view code) {
    return (set.empty() ? system_locale : set).starts_with(code);
  };
  const auto found = std::ranges::find_if(kLanguages, begins);
  const auto index = found == std::end(kLanguages) ? 0 : found - std::begin(kLanguages);
  return static_cast<Language>(index + 1);
}

GUEST_FUNCTION(0x8216E170, GetSystemLanguage);

}  // namespace console
