#pragma once

#include <type_traits>

#include "console/text.h"

// Formatted text as the console's C library makes it. Formats come from the title's data, so the
// host's printf never sees one.
//   console::Format(line, sizeof line, kPathFormat, package->drive, path);
//   console::Format(name, kBoardFileFormat, number);  // an array, Text or WideText knows its size
namespace console {

// A number or text to print: a plain value, one in guest memory, or anything with c_str().
class FormatArgument {
 public:
  template <class T>
  constexpr FormatArgument(const T& value) {
    if constexpr (std::is_convertible_v<const T&, const char*>) {
      kind = kText;
      text = value;
    } else if constexpr (std::is_convertible_v<const T&, const WideUnit*>) {
      kind = kWideText;
      wide_text = value;
    } else if constexpr (requires { value.c_str(); }) {
      *this = FormatArgument(value.c_str());
    } else if constexpr (std::is_floating_point_v<decltype(+value)>) {
      kind = kDouble;
      number = +value;
    } else {
      static_assert(std::is_integral_v<decltype(+value)>, "no number and no text");
      integer = static_cast<uint64_t>(+value);
    }
  }

  enum { kInteger, kDouble, kText, kWideText } kind = kInteger;
  union {
    uint64_t integer = 0;
    double number;
    const char* text;
    const WideUnit* wide_text;
  };
};

// Writes the text and a zero at its end, and returns its length. Text that doesn't fit is cut. The
// buffer itself may be the first argument, to add to what is in it.
int FormatTo(char* buffer, size_t size, const char* format, const FormatArgument* arguments,
             size_t count);
int FormatTo(WideUnit* buffer, size_t size, const WideUnit* format, const FormatArgument* arguments,
             size_t count);

template <class Unit, class... A>
int Format(Unit* buffer, size_t size, const std::type_identity_t<Unit>* format,
           const A&... arguments) {
  const FormatArgument list[] = {arguments..., 0};
  return FormatTo(buffer, size, format, list, sizeof...(A));
}
template <size_t N, class Unit, class... A>
int Format(Unit (&buffer)[N], const std::type_identity_t<Unit>* format, const A&... arguments) {
  return Format(buffer, N, format, arguments...);
}
template <class Text, class... A>
int Format(Text& text, decltype(text.c_str()) format, const A&... arguments) {
  return Format(text.data(), text.capacity(), format, arguments...);
}

// printf: a line for the log.
void PrintText(const char* text);
template <class... A>
void Print(const char* format, const A&... arguments) {
  char line[512];
  Format(line, format, arguments...);
  PrintText(line);
}

}  // namespace console
