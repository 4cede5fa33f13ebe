#include "runtime/language.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "runtime/flags.h"
#include "runtime/host/user.h"

namespace kiv {
namespace {

// In the console's order.
constexpr std::string_view kLanguages[] = {"en", "ja", "de", "fr", "es", "it", "ko", "zh", "pt"};

// The language of a locale such as "de_DE.UTF-8"; null if games don't have it.
const std::string_view* FindLanguage(std::string_view locale) {
  const auto found = std::ranges::find_if(
      kLanguages, [&](std::string_view code) { return locale.starts_with(code); });
  return found == std::end(kLanguages) ? nullptr : found;
}

cvar::Flag<std::string> language{
    "language",
    "Game",
    "en, ja, de, fr, es, it, ko, zh or pt; empty for the system's language",
    "",
    {.accepts = [](const std::string& name) { return name.empty() || FindLanguage(name); }}};

}  // namespace

size_t GetLanguage() {
  static const std::string system_locale = host::GetLocale();
  const std::string set = language;
  const std::string_view* const found = FindLanguage(set.empty() ? system_locale : set);
  return found ? found - kLanguages : 0;
}

}  // namespace kiv
