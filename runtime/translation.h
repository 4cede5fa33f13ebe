#pragma once

#include <fmt/format.h>

#include <string>
#include <string_view>

namespace kiv {

// A text of the program in the player's language, which the setting "language" or else the system
// tells. As it is where there is no translation.
std::string Translate(std::string_view text);
// The same with values in place of its {}.
template <class... Values>
std::string Translate(std::string_view text, const Values&... values) {
  return fmt::vformat(Translate(text), fmt::make_format_args(values...));
}

}  // namespace kiv
