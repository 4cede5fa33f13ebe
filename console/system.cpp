#include "console/system.h"

#include <algorithm>
#include <string>

#include "guest/function.h"
#include "runtime/flags.h"
#include "runtime/host/user.h"

namespace console {
namespace {

constexpr std::string_view kLanguages[] = {"en", "ja", "de", "fr", "es", "it", "ko", "zh", "pt"};

// The language of a locale such as "de_DE.UTF-8"; null if the game doesn't have it.
const std::string_view* FindLanguage(std::string_view locale) {
  const auto found = std::ranges::find_if(
      kLanguages, [&](std::string_view code) { return locale.starts_with(code); });
  return found == std::end(kLanguages) ? nullptr : found;
}

kiv::cvar::Flag<std::string> language{
    "language",
    "Game",
    "en, ja, de, fr, es, it, ko, zh or pt; empty for the system's language",
    "",
    {.accepts = [](const std::string& name) { return name.empty() || FindLanguage(name); }}};

}  // namespace

Language GetSystemLanguage() {
  static const std::string system_locale = kiv::host::GetLocale();
  const std::string set = language;
  const std::string_view* const found = FindLanguage(set.empty() ? system_locale : set);
  return static_cast<Language>(found ? found - kLanguages + 1 : 1);
}

GUEST_FUNCTION(0x8216E170, GetSystemLanguage);

}  // namespace console
