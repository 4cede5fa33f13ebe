#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// The text of an effect file as words and signs, with its macros resolved.
namespace kiv::gpu::hlsl {

inline std::string Quoted(std::string_view text) { return "'" + std::string(text) + "'"; }

// Where something stands.
struct Place {
  const std::string* file = nullptr;
  int line = 0;
};

// An error in an effect, and where it is.
struct EffectError : std::runtime_error {
  EffectError(const Place& place, const std::string& message)
      : std::runtime_error((place.file ? *place.file : "") + ":" + std::to_string(place.line) +
                           ": " + message) {}
};

struct Token {
  std::string_view text;  // a word, a number, a text in quotes or a sign; empty at the end
  Place place = {};
  bool starts_line = false, follows_space = false;

  bool IsWord() const;
  bool IsNumber() const;
};

struct EffectTokens {
  std::vector<Token> tokens;      // the last one is empty
  std::deque<std::string> texts;  // what they point into
  bool matrices_by_rows = false;  // see Variable::by_rows
};

// Returns the text of an included file.
using Includer = std::function<std::optional<std::string>(const std::string& name)>;

// Throws EffectError.
EffectTokens ReadEffectText(const std::string& name, std::string_view text,
                            const Includer& include);

}  // namespace kiv::gpu::hlsl
