/*
 * Turns the text of an effect file into one flat list of tokens, with directives followed and
 * macros replaced. Split cuts each file into tokens, ReadFile hands directives to Follow and the
 * stretches between them to Resolve, and Resolve appends what the macros stand for to the result.
 * Conditions of #if go through Resolve too, and are then calculated by Unary and Binary. Tokens
 * only point into the texts and file names that Keep stores, so they must not outlive the
 * EffectTokens that holds both.
 */
#include "runtime/gpu/effect_text.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <map>
#include <span>

namespace kiv::gpu::hlsl {
namespace {

// Macros in macros, and files in files, can become longer than any memory.
constexpr size_t kMostTokens = 500'000;
// One counter serves included files, macros in arguments and brackets in #if, so they share this
// limit.
constexpr int kMostDepth = 50;

bool IsDigit(char c) { return c >= '0' && c <= '9'; }
// Bytes above 127 are never letters, whatever the locale.
bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }

size_t NumberLength(std::string_view text) {
  // Reading past the end gives 0, which is neither digit nor letter, so the loops below stop
  // there.
  const auto at = [&](size_t i) { return i < text.size() ? text[i] : '\0'; };
  size_t i = 0;
  // The bit 32 turns a capital letter into a small one, so this matches 0x and 0X.
  if (at(0) == '0' && (at(1) | 32) == 'x') {
    for (i = 2; IsDigit(at(i)) || IsLetter(at(i));) ++i;
    return i;
  }
  while (IsDigit(at(i))) ++i;
  // 1.xxx is a vector of three.
  if (at(i) == '.' &&
      (!IsLetter(at(i + 1)) || std::string_view("eEfFhH").find(at(i + 1)) != text.npos))
    for (++i; IsDigit(at(i));) ++i;
  // Where the digits of an exponent would start: in "1e-5" the "e" is at 1 and the sign at 2, so
  // this is 3. Without a digit there, the "e" is taken as a suffix below.
  const size_t digit = i + 1 + (at(i + 1) == '-' || at(i + 1) == '+');
  if ((at(i) | 32) == 'e' && IsDigit(at(digit)))
    for (i = digit; IsDigit(at(i));) ++i;
  while (IsLetter(at(i))) ++i;  // 1.0f
  return i;
}

bool IsUtf8(std::string_view text) {
  int left = 0;  // bytes of a letter
  for (const char c : text) {
    // The leading ones of a byte tell its role: none for ASCII, one for a byte inside a letter,
    // two to four for a first byte. 0xE3 starts with three, so two more bytes have to follow.
    const int ones = std::countl_one(static_cast<uint8_t>(c));
    if (ones > 4 || (ones == 1) != (left > 0)) return false;
    left = left > 0 ? left - 1 : std::max(ones - 1, 0);
  }
  // A letter cut off by the end of the text isn't valid either.
  return left == 0;
}

// In Japanese files of that time, the second half of a letter may have the byte of a backslash.
// What such letters say doesn't matter.
std::string HideHalfLetters(std::string text) {
  // In UTF-8 no part of a longer letter looks like a backslash, so such text stays as it is.
  if (IsUtf8(text)) return text;
  // A byte above 127 is taken as the first half of a pair, and the step inside the condition
  // passes over the second. So 0x83 0x5C becomes 0x83 and "?". Left alone, the backslash could
  // hide a closing quote or join two lines.
  for (size_t i = 0; i + 1 < text.size(); ++i)
    if (static_cast<signed char>(text[i]) < 0 && text[++i] == '\\') text[i] = '?';
  return text;
}

// Up to the end of the line if the quote isn't closed: it may stand in text that is skipped.
size_t QuoteLength(std::string_view text) {
  size_t i = 1;
  while (i < text.size() && text[i] != '"' && text[i] != '\n') i += text[i] == '\\' ? 2 : 1;
  // A backslash as the very last byte moves i beyond the end, hence the limit.
  return std::min(i + (i < text.size() && text[i] == '"'), text.size());
}

size_t SignLength(std::string_view text) {
  // The first match wins, so "<<=" has to stand before "<<".
  for (const std::string_view sign :
       {"<<=", ">>=", "##", "==", "!=", "<=", ">=", "&&", "||", "++", "--",
        "+=",  "-=",  "*=", "/=", "%=", "&=", "|=", "^=", "<<", ">>", "::"})
    if (text.starts_with(sign)) return sign.size();
  return 1;
}

// Comments, spaces and line ends give no tokens, but leave their traces in the line number,
// starts_line and follows_space. The text and the file name have to stay in place as long as the
// tokens are used.
std::vector<Token> Split(const std::string& file, std::string_view text) {
  std::vector<Token> tokens;
  int line = 1;
  // A "#" is a directive only at the start of a line, and a "(" behind the name in #define opens
  // parameters only without a space before it.
  bool starts_line = true, follows_space = false;
  const size_t mark = text.starts_with("\xEF\xBB\xBF") ? 3 : 0;  // of UTF-8
  for (size_t i = mark, end = 0; i < text.size(); i = end) {
    const std::string_view rest = text.substr(i);
    const char c = rest[0];
    if (c == '\n') {
      ++line;
      starts_line = true;
      end = i + 1;
    } else if (rest.starts_with("\\\n") || rest.starts_with("\\\r\n")) {  // the line goes on
      // starts_line isn't set here, so a directive goes on in the next line.
      ++line;
      end = i + (rest[1] == '\r' ? 3 : 2);
      follows_space = true;
    } else if (static_cast<unsigned char>(c) <= ' ') {
      end = i + 1;
      follows_space = true;
    } else if (rest.starts_with("//")) {
      // Stops before the line end, so that the branch above counts the line and starts a new one.
      for (end = i; end < text.size() && text[end] != '\n'; ++end)
        if (text.substr(end, 2) == "\\\n") ++end, ++line;
    } else if (rest.starts_with("/*")) {
      end = text.find("*/", i + 2);
      if (end == text.npos) throw EffectError({&file, line}, "the comment has no end");
      end += 2;
      line += static_cast<int>(std::ranges::count(text.substr(i, end - i), '\n'));
      follows_space = true;
    } else {
      size_t length = 1;
      if (c == '"') {
        length = QuoteLength(rest);
      } else if (IsLetter(c)) {
        while (length < rest.size() && (IsLetter(rest[length]) || IsDigit(rest[length]))) ++length;
      } else if (IsDigit(c) || (c == '.' && rest.size() > 1 && IsDigit(rest[1]))) {
        length = NumberLength(rest);
      } else {
        length = SignLength(rest);
      }
      tokens.push_back({rest.substr(0, length), {&file, line}, starts_line, follows_space});
      // A quoted text can hold a line end behind a backslash. It is counted after the token got
      // its place, which is the line where it starts.
      line += static_cast<int>(std::ranges::count(tokens.back().text, '\n'));
      starts_line = follows_space = false;
      end = i + length;
    }
  }
  return tokens;
}

// Runs once, as Run gives its result away. Macros and open conditions are shared by the file and
// all that it includes.
class Preprocessor {
 public:
  explicit Preprocessor(const Includer& include) : include_(include) {}

  EffectTokens Run(const std::string& name, std::string_view text) {
    // Tokens keep pointers to this name, so the stored texts must not move when more are added.
    const std::string* const file = &Keep(name);
    ReadFile(*file, std::string(text));
    const int end = 1 + static_cast<int>(std::ranges::count(text, '\n'));
    // The empty token marks the end, so readers can look at the next token without checking a
    // size.
    result_.tokens.push_back({{}, {file, end}});
    return std::move(result_);
  }

 private:
  using Tokens = std::vector<Token>;
  using Line = std::span<const Token>;
  struct Macro {
    // Kept apart from the list, which is empty both for "#define F() x" and for "#define F x".
    bool takes_arguments = false;
    std::vector<std::string_view> parameters;
    Tokens body;
    bool open = false;  // while it is replaced, its own name stays
  };
  struct Condition {
    Place place;
    bool outside, now, done;  // whether the text around it, this branch, and one before count
  };

  const std::string& Keep(std::string text) { return result_.texts.emplace_back(std::move(text)); }
  // The innermost condition is enough, as its branch can count only if the text around it does.
  bool Counts() const { return conditions_.empty() || conditions_.back().now; }

  void ReadFile(const std::string& file, std::string text) {
    if (++depth_ > kMostDepth) throw EffectError({&file, 1}, "too many files include each other");
    const Tokens tokens = Split(file, Keep(HideHalfLetters(std::move(text))));
    // Only conditions opened in this file have to be closed at its end; those of the including
    // file are still open.
    const size_t outside = conditions_.size();
    const auto is_directive = [](const Token& t) { return t.starts_line && t.text == "#"; };
    const auto starts_line = [](const Token& t) { return t.starts_line; };
    for (auto token = tokens.begin(); token != tokens.end();) {
      const auto start = token;
      if (is_directive(*token)) {
        // The search starts one further on, as the "#" starts a line itself.
        token = std::find_if(token + 1, tokens.end(), starts_line);
        Follow({start + 1, token}, *start);
      } else {
        // The whole stretch up to the next directive is resolved at once, so the arguments of a
        // macro can go over several lines. Macros defined further down don't affect it.
        token = std::find_if(token, tokens.end(), is_directive);
        if (Counts()) Resolve({start, token}, result_.tokens);
      }
    }
    if (conditions_.size() > outside)
      throw EffectError(conditions_.back().place, "#if without #endif");
    --depth_;
  }

  void Follow(Line line, const Token& sign) {
    if (line.empty()) return;
    const std::string_view name = line[0].text;
    line = line.subspan(1);
    const auto fail = [&](const std::string& message) {
      throw EffectError(sign.place, "#" + std::string(name) + message);
    };
    const auto word = [&] {
      if (line.empty() || !line[0].IsWord()) fail(" without a name");
      return line[0].text;
    };
    if (name == "if" || name == "ifdef" || name == "ifndef") {
      const bool outside = Counts();
      // In text that is skipped, the condition isn't looked at, so it can't cause errors. It is
      // still put on the list, so that its #endif finds its partner.
      const bool now = outside && (name == "if" ? Evaluate(line, sign)
                                                : macros_.contains(word()) == (name == "ifdef"));
      conditions_.push_back({sign.place, outside, now, now});
    } else if (name == "elif" || name == "else" || name == "endif") {
      if (conditions_.empty()) fail(" without #if");
      Condition& condition = conditions_.back();
      // At most one branch counts. With #if 0, #elif 1, #elif 1, the first #elif sets done, and
      // the second isn't even evaluated.
      condition.now = condition.outside && !condition.done &&
                      (name == "else" || (name == "elif" && Evaluate(line, sign)));
      condition.done |= condition.now;
      if (name == "endif") conditions_.pop_back();
    } else if (!Counts()) {
      // Directives in skipped text do nothing, even unknown ones.
      return;
    } else if (name == "define") {
      Define(word(), line.subspan(1), sign);
    } else if (name == "undef") {
      macros_.erase(word());
    } else if (name == "include") {
      std::string file;
      // A name in angle brackets was split into tokens, so "<a.fxh>" is put together again from
      // "<", "a", ".", "fxh" and ">". Spaces in it are lost, but those in quotes remain.
      for (const Token& token : line) file += token.text;
      if (file.size() > 2) file = file.substr(1, file.size() - 2);  // the quotes
      const auto text = include_ ? include_(file) : std::nullopt;
      if (!text) fail(": there is no file " + Quoted(file));
      // The name is kept because the places of all tokens of that file point to it.
      ReadFile(Keep(file), *text);
    } else if (name == "error") {
      std::string message = ":";
      for (const Token& token : line) message.append(" ").append(token.text);
      fail(message);
    } else if (name == "pragma") {  // pack_matrix(row_major)
      if (line.size() > 2 && line[0].text == "pack_matrix")
        result_.matrices_by_rows = line[2].text == "row_major";
    } else if (name != "line") {
      fail(" is unknown");
    }
  }

  void Define(std::string_view name, Line line, const Token& sign) {
    Macro macro;
    // "#define A (x)" makes A stand for "(x)", while "#define A(x)" gives it a parameter.
    if (!line.empty() && line[0].text == "(" && !line[0].follows_space) {
      macro.takes_arguments = true;
      size_t i = 1;
      for (; i < line.size() && line[i].text != ")"; ++i)
        if (line[i].text != ",") macro.parameters.push_back(line[i].text);
      if (i == line.size()) throw EffectError(sign.place, "#define: ')' expected");
      line = line.subspan(i + 1);
    }
    macro.body.assign(line.begin(), line.end());
    // A later definition replaces the earlier one. This can't happen while Resolve holds a pointer
    // to a macro, as directives are only followed between its calls.
    macros_[name] = std::move(macro);
  }

  // Replaces macros by their text. The next token is the last of `rest`, as a macro may stand for
  // the name of another one whose arguments follow.
  void Resolve(Line line, Tokens& output) {
    struct Item {
      Token token;
      Macro* closed = nullptr;  // in place of a token: here ends what this macro stood for
    };
    std::vector<Item> rest;
    // Puts tokens on in reverse, so that the first of them is the last in the list and comes next.
    const auto add = [&](const auto& tokens) {
      for (auto token = tokens.rbegin(); token != tokens.rend(); ++token) rest.push_back({*token});
    };
    add(line);
    const auto next = [&]() -> const Token* {  // skips the ends of macros
      for (; !rest.empty(); rest.pop_back()) {
        if (!rest.back().closed) return &rest.back().token;
        // All the text of this macro is used up, so from here on its name is replaced again.
        rest.back().closed->open = false;
      }
      return nullptr;
    };
    while (next()) {
      // A copy, as the next line destroys the original.
      const Token token = *next();
      rest.pop_back();
      const auto found = token.IsWord() ? macros_.find(token.text) : macros_.end();
      // With "#define x x + 1", the x inside the replacement stays as it is, since the macro is
      // still open. Otherwise this would go on without end.
      if (found == macros_.end() || found->second.open) {
        output.push_back(token);
        continue;
      }
      Macro& macro = found->second;
      std::vector<Tokens> arguments;
      if (macro.takes_arguments) {
        // Without brackets behind it, the name of such a macro is an ordinary word. The bracket
        // may also come from the text behind the macro that gave this name.
        if (!next() || next()->text != "(") {
          output.push_back(token);
          continue;
        }
        rest.pop_back();
        arguments.emplace_back();
        // Only commas outside inner brackets separate: F(a, g(b, c)) has the two arguments "a" and
        // "g(b, c)". F() has one that is empty.
        for (int brackets = 1;;) {
          if (!next())
            throw EffectError(token.place, "')' expected for '" + std::string(token.text) + "'");
          const Token argument = *next();
          rest.pop_back();
          brackets += (argument.text == "(") - (argument.text == ")");
          if (brackets == 0) break;
          if (argument.text == "," && brackets == 1)
            arguments.emplace_back();
          else
            arguments.back().push_back(argument);
        }
      }
      macro.open = true;
      // This lies below the text added next, so it is reached only after all of that text.
      rest.push_back({{}, &macro});
      add(Substitute(macro, arguments, token));
    }
  }

  // Puts the arguments into the body. Macros named in the body itself aren't replaced here, but
  // when Resolve comes to them in its list.
  Tokens Substitute(const Macro& macro, const std::vector<Tokens>& arguments, const Token& use) {
    if (++depth_ > kMostDepth) throw EffectError(use.place, "too many macros in each other");
    Tokens result;
    // Gives null for a token that is no parameter, and for a parameter that got no argument.
    const auto argument_of = [&](const Token& token) -> const Tokens* {
      const auto found = std::ranges::find(macro.parameters, token.text);
      const auto index = static_cast<size_t>(found - macro.parameters.begin());
      return index < std::min(macro.parameters.size(), arguments.size()) ? &arguments[index]
                                                                         : nullptr;
    };
    for (size_t i = 0; i < macro.body.size(); ++i) {
      const Token& token = macro.body[i];
      const bool joins = token.text == "##" && i + 1 < macro.body.size();
      if (token.text == "#" && i + 1 < macro.body.size() && argument_of(macro.body[i + 1])) {
        std::string text = "\"";
        // The tokens are joined without spaces: a + b becomes "a+b".
        for (const Token& t : *argument_of(macro.body[++i])) text += t.text;
        result.push_back({Keep(text + "\"")});
      } else if (joins) {
        const Token& after = macro.body[++i];
        const Tokens* const argument = argument_of(after);
        Tokens added = argument ? *argument : Tokens{after};
        // Only the two tokens that touch are joined: with "Tex##n" and 0 for n, they become Tex0.
        // When one side is empty, the other stays as it is.
        if (!added.empty() && !result.empty()) {
          const std::string& joined =
              Keep(std::string(result.back().text) + std::string(added[0].text));
          const Tokens words = Split(*use.place.file, joined);  // two, when a name meets a dot
          result.pop_back();
          result.insert(result.end(), words.begin(), words.end());
          added.erase(added.begin());
        }
        result.insert(result.end(), added.begin(), added.end());
      } else if (const Tokens* const argument = argument_of(token)) {
        // Beside "##" the argument goes in as written, so that its own name is joined and not what
        // it stands for. Anywhere else its macros are replaced first.
        if (i + 1 < macro.body.size() && macro.body[i + 1].text == "##")
          result.insert(result.end(), argument->begin(), argument->end());
        else
          Resolve(*argument, result);
      } else {
        result.push_back(token);
      }
    }
    // Errors should point to where the macro is used, and joined or quoted tokens need a place
    // anyway.
    for (Token& token : result) token.place = use.place;
    // The sum covers the whole run. Macros that each hold the one before twice reach 2^20 tokens,
    // over a million, after 20 steps.
    if ((count_ += result.size()) > kMostTokens)
      throw EffectError(use.place, "the macros stand for too much");
    --depth_;
    return result;
  }

  // The condition of #if.
  bool Evaluate(Line line, const Token& sign) {
    Tokens tokens;
    for (size_t i = 0; i < line.size(); ++i) {
      // This has to come before Resolve, which would replace the name by what it stands for.
      if (line[i].text != "defined") {
        tokens.push_back(line[i]);
        continue;
      }
      const bool bracket = i + 1 < line.size() && line[i + 1].text == "(";
      // Goes to the name: in "defined(X)" with "defined" at 0, X is at 2. The step at the end of
      // the loop body then passes the closing bracket.
      i += bracket ? 2 : 1;
      const bool defined = i < line.size() && macros_.contains(line[i].text);
      tokens.push_back({defined ? "1" : "0", sign.place});
      i += bracket;
    }
    Tokens resolved;
    Resolve(tokens, resolved);
    // Unary and Binary look at the next token without a size, and stop at this empty one.
    resolved.push_back({{}, sign.place});
    const Token* next = resolved.data();
    const int64_t value = Binary(next, 0);
    // Something is left over, such as the second number in "1 2".
    if (!next->text.empty())
      throw EffectError(sign.place, Quoted(next->text) + " in the condition of #if");
    return value != 0;
  }

  int64_t Unary(const Token*& next) {
    const Token& token = *next;
    if (token.text.empty()) throw EffectError(token.place, "#if without a whole condition");
    if (++depth_ > kMostDepth) throw EffectError(token.place, "too many brackets in each other");
    ++next;
    int64_t value = 0;
    if (token.text == "!") {
      value = !Unary(next);
    } else if (token.text == "~") {
      value = ~Unary(next);
    } else if (token.text == "-") {
      // Negated without a sign, as the smallest number has no positive counterpart and would
      // overflow.
      value = int64_t(-uint64_t(Unary(next)));
    } else if (token.text == "(") {
      value = Binary(next, 0);
      if (next->text != ")") throw EffectError(token.place, "')' expected");
      ++next;
    } else if (token.IsNumber()) {
      const bool hexadecimal = token.text.size() > 2 && (token.text[1] | 32) == 'x';
      // Stops at a suffix, so "1L" is 1.
      std::from_chars(token.text.data() + (hexadecimal ? 2 : 0),
                      token.text.data() + token.text.size(), value, hexadecimal ? 16 : 10);
    }
    --depth_;
    return value;  // unknown names are 0
  }

  // Both sides are always calculated, even behind && and ||. Division by 0 therefore gives 0
  // instead of stopping the program, shifts use only the low six bits of their distance, and sums
  // wrap around.
  int64_t Binary(const Token*& next, int least_rank) {
    static constexpr struct {
      std::string_view sign;
      int rank;
      int64_t (*apply)(int64_t a, int64_t b);
    } kOperators[] = {
        {"||", 1, [](int64_t a, int64_t b) -> int64_t { return a || b; }},
        {"&&", 2, [](int64_t a, int64_t b) -> int64_t { return a && b; }},
        {"|", 3, [](int64_t a, int64_t b) { return a | b; }},
        {"^", 4, [](int64_t a, int64_t b) { return a ^ b; }},
        {"&", 5, [](int64_t a, int64_t b) { return a & b; }},
        {"==", 6, [](int64_t a, int64_t b) -> int64_t { return a == b; }},
        {"!=", 6, [](int64_t a, int64_t b) -> int64_t { return a != b; }},
        {"<", 7, [](int64_t a, int64_t b) -> int64_t { return a < b; }},
        {">", 7, [](int64_t a, int64_t b) -> int64_t { return a > b; }},
        {"<=", 7, [](int64_t a, int64_t b) -> int64_t { return a <= b; }},
        {">=", 7, [](int64_t a, int64_t b) -> int64_t { return a >= b; }},
        {"<<", 8, [](int64_t a, int64_t b) { return int64_t(uint64_t(a) << (b & 63)); }},
        {">>", 8, [](int64_t a, int64_t b) { return a >> (b & 63); }},
        {"+", 9, [](int64_t a, int64_t b) { return int64_t(uint64_t(a) + uint64_t(b)); }},
        {"-", 9, [](int64_t a, int64_t b) { return int64_t(uint64_t(a) - uint64_t(b)); }},
        {"*", 10, [](int64_t a, int64_t b) { return int64_t(uint64_t(a) * uint64_t(b)); }},
        {"/", 10, [](int64_t a, int64_t b) { return b > 0 ? a / b : 0; }},
        {"%", 10, [](int64_t a, int64_t b) { return b > 0 ? a % b : 0; }},
    };
    int64_t value = Unary(next);
    for (;;) {
      const auto* const found =
          std::ranges::find(kOperators, next->text, [](const auto& o) { return o.sign; });
      // An equal rank ends the right side, so 8 - 3 - 2 is (8 - 3) - 2.
      if (found == std::end(kOperators) || found->rank <= least_rank) return value;
      ++next;
      value = found->apply(value, Binary(next, found->rank));
    }
  }

  // A reference, so the caller's function has to exist until Run is done.
  const Includer& include_;
  EffectTokens result_;
  // The names are views of kept texts, so a macro can outlast the reading of the file that defines
  // it.
  std::map<std::string_view, Macro> macros_;
  std::vector<Condition> conditions_;
  size_t count_ = 0;
  int depth_ = 0;
};

}  // namespace

bool Token::IsWord() const { return !text.empty() && IsLetter(text[0]); }
bool Token::IsNumber() const {
  // A lone "." is a sign. Split makes a longer token that starts with a dot only when a digit
  // follows, as in ".5".
  return !text.empty() && (IsDigit(text[0]) || (text.size() > 1 && text[0] == '.'));
}

EffectTokens ReadEffectText(const std::string& name, std::string_view text,
                            const Includer& include) {
  return Preprocessor(include).Run(name, text);
}

}  // namespace kiv::gpu::hlsl
