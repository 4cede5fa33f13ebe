#include "console/format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <span>
#include <string_view>

#include "guest/log.h"

namespace console {
namespace {

constexpr int kMaxPrecision = 512;

// What stands between a percent sign and the letter of the conversion.
struct Conversion {
  enum Flag { kLeft = 1, kPlus = 2, kBlank = 4, kAlternative = 8, kZeros = 16 };

  bool operator[](Flag flag) const { return flags & flag; }

  int flags = 0;
  int width = 0;
  int precision = -1;  // none given
  int bits = 32;       // of a whole number
};
constexpr std::u16string_view kFlags = u"-+ #0";  // in the order of the bits

// A positive number as 0.ddd times a power of ten.
struct Digits {
  explicit Digits(double value) {
    if (value == 0) return;
    if (!std::isfinite(value)) {
      const std::string_view name = std::isinf(value) ? "1#INF" : "1#QNAN";
      count = static_cast<int>(name.copy(first, sizeof text));
      power = 1;
      return;
    }
    // The console knows 17 digits; zeros follow. The text is d.dddde+xx.
    count = 17;
    char* const end =
        std::to_chars(text, std::end(text), value, std::chars_format::scientific, count - 1).ptr;
    *++first = text[0];
    const char* const exponent = first + count + 1;
    std::from_chars(exponent + (*exponent == '+'), end, power);
    ++power;
  }

  // Rounds to `keep` digits. A half always goes up.
  void Round(int keep) {
    if (keep >= count) return;
    const bool up = keep >= 0 && first[keep] >= '5';
    count = std::max(keep, 0);
    if (!up) return;
    while (count && first[count - 1] == '9') --count;
    if (count) {
      ++first[count - 1];
    } else {
      first[count++] = '1';
      ++power;
    }
  }
  char operator[](int place) const { return place >= 0 && place < count ? first[place] : '0'; }

  char text[32];
  char* first = text;
  int count = 0, power = 0;
};

// The text of a number that is being put together.
class Body {
 public:
  void operator+=(char c) { text_[size_++] = c; }
  operator std::string_view() const { return {text_, size_}; }
  void DropZeros() {
    while (size_ && text_[size_ - 1] == '0') --size_;
    if (size_ && text_[size_ - 1] == '.') --size_;
  }

 private:
  char text_[kMaxPrecision + 320];
  size_t size_ = 0;
};

void AddFixed(Body& body, Digits& digits, int precision, bool point) {
  digits.Round(digits.power + precision);
  if (digits.power <= 0) body += '0';
  for (int i = 0; i < digits.power; ++i) body += digits[i];
  if (precision || point) body += '.';
  for (int i = 0; i < precision; ++i) body += digits[digits.power + i];
}

void AddFraction(Body& body, Digits& digits, int precision, bool point) {
  digits.Round(precision + 1);
  body += digits[0];
  if (precision || point) body += '.';
  for (int i = 1; i <= precision; ++i) body += digits[i];
}

void AddExponent(Body& body, const Digits& digits, char letter) {
  const int exponent = digits.count ? digits.power - 1 : 0;
  body += letter;
  body += exponent < 0 ? '-' : '+';
  for (int unit = 100; unit; unit /= 10)
    body += static_cast<char>('0' + std::abs(exponent) / unit % 10);
}

void AddFloat(Body& body, double value, char letter, const Conversion& conversion) {
  int precision = conversion.precision < 0 ? 6 : conversion.precision;
  const bool point = conversion[Conversion::kAlternative];
  Digits digits(value);
  switch (letter) {
    case 'f':
      return AddFixed(body, digits, precision, point);
    case 'e':
    case 'E':
      AddFraction(body, digits, precision, point);
      return AddExponent(body, digits, letter);
  }
  precision = std::max(precision, 1);
  digits.Round(precision);
  const int exponent = digits.count ? digits.power - 1 : 0;
  const bool fixed = exponent >= -4 && exponent < precision;
  if (fixed)
    AddFixed(body, digits, precision - 1 - exponent, point);
  else
    AddFraction(body, digits, precision - 1, point);
  if (!point && std::string_view(body).find('.') != std::string_view::npos) body.DropZeros();
  if (!fixed) AddExponent(body, digits, letter == 'g' ? 'e' : 'E');
}

uint64_t AsInteger(const FormatArgument& argument) {
  if (argument.kind == FormatArgument::kInteger) return argument.integer;
  const bool fits = argument.kind == FormatArgument::kDouble && std::abs(argument.number) < 9e18;
  return fits ? static_cast<uint64_t>(static_cast<int64_t>(argument.number)) : 0;
}

double AsDouble(const FormatArgument& argument) {
  return argument.kind == FormatArgument::kDouble
             ? argument.number
             : static_cast<double>(static_cast<int64_t>(AsInteger(argument)));
}

template <class Unit>
class Formatter {
 public:
  Formatter(Unit* to, size_t size, const Unit* format, const FormatArgument* arguments,
            size_t count)
      : to_(to), size_(size), format_(format), arguments_(arguments), left_(count) {}

  int Run() {
    while (const char16_t unit = Next()) {
      if (unit == '%')
        Convert();
      else
        Put(unit);
    }
    if (size_) to_[length_] = Unit();
    return static_cast<int>(length_);
  }

 private:
  static char16_t Plain(char c) { return static_cast<unsigned char>(c); }
  static char16_t Plain(char16_t unit) { return unit; }

  char16_t Peek() const { return Plain(*format_); }
  char16_t Next() {
    const char16_t unit = Peek();
    if (unit) ++format_;
    return unit;
  }
  bool Skip(char16_t unit) {
    if (Peek() != unit) return false;
    ++format_;
    return true;
  }

  // Arguments that the format asks for and that aren't there are 0.
  const FormatArgument& Argument() { return left_ ? --left_, *arguments_++ : *arguments_; }

  int Number() {
    constexpr int kMost = 1 << 20;
    if (Skip('*')) return std::clamp(static_cast<int>(AsInteger(Argument())), -kMost, kMost);
    int number = 0;
    while (Peek() >= '0' && Peek() <= '9') number = std::min(number * 10 + (Next() - '0'), kMost);
    return number;
  }

  Conversion ReadConversion() {
    Conversion conversion;
    for (size_t flag; (flag = kFlags.find(Peek())) != kFlags.npos; ++format_)
      conversion.flags |= 1 << flag;
    conversion.width = Number();
    if (conversion.width < 0) {
      conversion.flags |= Conversion::kLeft;
      conversion.width = -conversion.width;
    }
    if (Skip('.')) conversion.precision = std::clamp(Number(), -1, kMaxPrecision);
    for (;;) {
      if (Skip('h')) {
        conversion.bits = 16;
      } else if (Skip('l')) {
        if (Skip('l')) conversion.bits = 64;
      } else if (Skip('I')) {  // I32 and I64
        if (Skip('6') && Skip('4')) conversion.bits = 64;
        if (Skip('3')) Skip('2');
      } else if (!Skip('L') && !Skip('w')) {
        return conversion;
      }
    }
  }

  void Convert() {
    Conversion conversion = ReadConversion();
    const char16_t letter = Next();
    switch (letter) {
      case 'd':
      case 'i':
      case 'u':
      case 'o':
      case 'x':
      case 'X':
        return PutInteger(static_cast<char>(letter), conversion);
      case 'f':
      case 'e':
      case 'E':
      case 'g':
      case 'G': {
        const double value = AsDouble(Argument());
        Body body;
        AddFloat(body, std::abs(value), static_cast<char>(letter), conversion);
        const bool minus = std::signbit(value) && !std::isnan(value);
        return PutPadded(Sign(minus, conversion), std::string_view(body), conversion);
      }
      case 'c':
      case 'C': {
        const char16_t unit = Plain(static_cast<Unit>(AsInteger(Argument())));
        return PutPadded("", std::u16string_view(&unit, 1), conversion);
      }
      case 's':
      case 'S':
        return PutText(Argument(), conversion);
      case 0:
        return;
      default:
        Put(letter);  // above all the second percent sign
    }
  }

  static std::string_view Sign(bool minus, const Conversion& conversion) {
    if (minus) return "-";
    return conversion[Conversion::kPlus] ? "+" : conversion[Conversion::kBlank] ? " " : "";
  }

  void PutInteger(char letter, Conversion conversion) {
    const int unused = 64 - conversion.bits;
    uint64_t value = AsInteger(Argument()) << unused;
    std::string_view prefix;
    if (letter == 'd' || letter == 'i') {
      const bool minus = static_cast<int64_t>(value) < 0;
      prefix = Sign(minus, conversion);
      value = (minus ? -value : value) >> unused;
    } else {
      value >>= unused;
    }
    const int base = letter == 'o' ? 8 : letter == 'x' || letter == 'X' ? 16 : 10;
    char digits[24];
    int count = 0;
    if (value || conversion.precision)
      count = static_cast<int>(std::to_chars(digits, std::end(digits), value, base).ptr - digits);
    if (letter == 'X')
      std::transform(digits, digits + count, digits, [](char c) { return c < 'a' ? c : c - 32; });
    int zeros = std::max(conversion.precision - count, 0);
    if (conversion[Conversion::kAlternative]) {
      if (base == 8 && !zeros && !(count && digits[0] == '0')) zeros = 1;
      if (base == 16 && value) prefix = letter == 'x' ? "0x" : "0X";
    }
    if (conversion.precision >= 0) conversion.flags &= ~Conversion::kZeros;
    Body body;
    while (zeros--) body += '0';
    for (int i = 0; i < count; ++i) body += digits[i];
    PutPadded(prefix, std::string_view(body), conversion);
  }

  void PutText(const FormatArgument& argument, const Conversion& conversion) {
    const size_t most = conversion.precision < 0 ? size_t{1} << 30 : conversion.precision;
    if (argument.kind == FormatArgument::kWideText && argument.wide_text) {
      size_t length = 0;
      while (length < most && argument.wide_text[length] != u'\0') ++length;
      PutPadded("", std::span(argument.wide_text, length), conversion);
    } else {
      const bool known = argument.kind == FormatArgument::kText && argument.text;
      const char* const text = known ? argument.text : "(null)";
      PutPadded("", std::string_view(text, strnlen(text, most)), conversion);
    }
  }

  // Zeros are put before texts, too, as on the console.
  template <class Text>
  void PutPadded(std::string_view prefix, const Text& text, const Conversion& conversion) {
    const int padding = conversion.width - static_cast<int>(prefix.size() + text.size());
    const bool left = conversion[Conversion::kLeft], zeros = conversion[Conversion::kZeros];
    if (!left && !zeros) Fill(' ', padding);
    for (char c : prefix) Put(c);
    if (!left && zeros) Fill('0', padding);
    for (auto unit : text) Put(Plain(unit));
    if (left) Fill(' ', padding);
  }

  void Fill(char c, int count) {
    for (; count > 0; --count) Put(c);
  }

  void Put(char16_t unit) {
    if (length_ + 1 >= size_) return;
    if constexpr (sizeof(Unit) == 1)
      to_[length_++] = static_cast<char>(unit < 0x100 ? unit : '?');
    else
      to_[length_++] = unit;
  }

  Unit* const to_;
  const size_t size_;
  size_t length_ = 0;
  const Unit* format_;
  const FormatArgument* arguments_;
  size_t left_;
};

}  // namespace

int FormatTo(char* buffer, size_t size, const char* format, const FormatArgument* arguments,
             size_t count) {
  return Formatter(buffer, size, format, arguments, count).Run();
}
int FormatTo(WideUnit* buffer, size_t size, const WideUnit* format, const FormatArgument* arguments,
             size_t count) {
  return Formatter(buffer, size, format, arguments, count).Run();
}

void PrintText(const char* text) {
  const size_t length = std::strlen(text);
  guest::Log("%.*s", static_cast<int>(length && text[length - 1] == '\n' ? length - 1 : length),
             text);
}

}  // namespace console
