#pragma once

#include <fmt/format.h>

#include <string>
#include <string_view>

namespace kiv {

// The languages of games, in the console's order.
inline constexpr std::string_view kLanguages[] = {"en", "ja", "de", "fr", "es",
                                                  "it", "ko", "zh", "pt"};
// The place of the player's language among them: from the setting "language", or else from the
// system, or else English.
size_t GetLanguage();

// A text of the program in the player's language. As it is where there is no translation.
std::string Translate(std::string_view text);
// The same with values in place of its {}.
template <class... Values>
std::string Translate(std::string_view text, const Values&... values) {
  return fmt::vformat(Translate(text), fmt::make_format_args(values...));
}

}  // namespace kiv
