#include "runtime/gpu/effect_reader.h"

#include <algorithm>
#include <charconv>
#include <utility>

namespace kiv::gpu {
namespace {

// The compilers call themselves for what stands inside something else. Within these bounds their
// stack is deep enough.
constexpr int kMostBrackets = 100;        // in each other
constexpr int kLongestFunction = 30'000;  // in words and signs

struct Token {
  std::string_view text;
  int line;
};

bool IsWordCharacter(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}
bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Words, numbers, texts in quotes and single characters. The last token is empty.
std::vector<Token> SplitTokens(std::string_view text) {
  std::vector<Token> tokens;
  int line = 1, brackets = 0;
  size_t end;
  for (size_t i = 0; i < text.size(); i = end) {
    const char c = text[i];
    end = i + 1;
    if (c == '\n') {
      ++line;
    } else if (c == '#') {  // a directive for the compiler; #line tells the number of the next line
      end = std::min(text.find('\n', i), text.size());
      const std::string_view directive = text.substr(i, end - i);
      if (directive.starts_with("#line ")) {
        std::from_chars(directive.data() + 6, directive.data() + directive.size(), line);
        --line;
      }
    } else if (c != ' ' && c != '\t' && c != '\r') {
      if (c == '"') {
        end = std::min(text.find('"', end), text.size() - 1) + 1;
      } else if (IsDigit(c) || (c == '.' && end < text.size() && IsDigit(text[end]))) {
        const bool hexadecimal = text.substr(i, 2) == "0x" || text.substr(i, 2) == "0X";
        while (end < text.size() && (IsWordCharacter(text[end]) || text[end] == '.' ||
                                     (!hexadecimal && (text[end] == '-' || text[end] == '+') &&
                                      (text[end - 1] == 'e' || text[end - 1] == 'E'))))
          ++end;
      } else if (IsWordCharacter(c)) {
        while (end < text.size() && IsWordCharacter(text[end])) ++end;
      } else if (c == '(' || c == '[' || c == '{') {
        if (++brackets > kMostBrackets) throw EffectError(line, "too many brackets in each other");
      } else if (c == ')' || c == ']' || c == '}') {
        --brackets;
      }
      tokens.push_back({text.substr(i, end - i), line});
      line += static_cast<int>(std::ranges::count(tokens.back().text, '\n'));
    }
  }
  tokens.push_back({text.substr(text.size()), line});
  return tokens;
}

std::string Quoted(std::string_view text) { return "'" + std::string(text) + "'"; }

class Reader {
 public:
  explicit Reader(const std::string& text)
      : tokens_(SplitTokens(text)), copied_(text.data()), end_(text.data() + text.size()) {}

  EffectText Read() {
    while (!AtEnd()) {
      if (Is("technique"))
        ReadTechnique();
      else
        ReadDeclaration();
    }
    effect_.shaders.append(copied_, end_).append(entries_);
    return std::move(effect_);
  }

 private:
  // A function's result begins at `first`, its parameters at `open` with a bracket, its body at
  // `body`.
  struct Function {
    const Token *first, *open, *close, *body;
  };

  bool AtEnd() const { return next_->text.empty(); }
  const Token& Next() { return AtEnd() ? *next_ : *next_++; }
  bool Is(std::string_view text) const { return IsSameWord(next_->text, text); }
  bool IsWord() const { return !AtEnd() && IsWordCharacter(next_->text[0]); }
  bool Take(std::string_view text) {
    const bool taken = Is(text);
    next_ += taken;
    return taken;
  }

  [[noreturn]] void Fail(const std::string& expected) const {
    throw EffectError(next_->line, expected + " expected " +
                                       (AtEnd() ? "before the end of the file"
                                                : "instead of " + Quoted(next_->text)));
  }
  void Expect(std::string_view text) {
    if (!Take(text)) Fail(Quoted(text));
  }
  const Token& ExpectWord(const char* what) {
    if (!IsWord()) Fail(what);
    return Next();
  }
  void Warn(const Token& place, const std::string& message) {
    effect_.warnings.emplace_back(place.line, message);
  }

  // Goes behind the bracket that closes the one ahead.
  void SkipBrackets() {
    const Token& open = *next_;
    int depth = 0;
    do {
      if (AtEnd()) throw EffectError(open.line, Quoted(open.text) + " is never closed");
      const char c = Next().text[0];
      depth += (c == '(' || c == '[' || c == '{') - (c == ')' || c == ']' || c == '}');
    } while (depth > 0);
  }
  // Goes to the end of one item of a list.
  void SkipItem() {
    while (!AtEnd() && !Is(",") && !Is(";") && !Is(")") && !Is("}")) {
      if (Is("(") || Is("[") || Is("{"))
        SkipBrackets();
      else
        Next();
    }
  }
  // Notes for other tools: < string Name = "..."; >. What stands in vector<float, 4> is none.
  void SkipAnnotations() {
    if (!Is("<")) return;
    const Token* sign = next_ + 1;
    while (sign->text != "=" && sign->text != ">" && !sign->text.empty()) ++sign;
    if (sign->text == ">" && sign != next_ + 1) return;
    while (!AtEnd() && !Is(">")) Next();
    Expect(">");
  }
  void SkipSemantic() {
    if (!Take(":")) return;
    Next();
    if (Is("(")) SkipBrackets();  // register(c0)
  }

  // Puts something else in the place of the tokens since `first`. The lines after it don't move.
  void Replace(const Token* first, std::string_view with) {
    const char* const begin = first->text.data();
    const char* const end = next_ > first ? next_[-1].text.data() + next_[-1].text.size() : begin;
    effect_.shaders.append(copied_, begin).append(with);
    effect_.shaders.append(std::count(begin, end, '\n'), '\n');
    copied_ = end;
  }

  // What the hardware takes or gives by itself, under the names that the shader compiler knows.
  static std::string_view SemanticName(std::string_view name) {
    if (IsSameWord(name, "POSITION") || IsSameWord(name, "POSITION0") || IsSameWord(name, "VPOS"))
      return "SV_Position";
    if (IsSameWord(name, "DEPTH") || IsSameWord(name, "DEPTH0")) return "SV_Depth";
    constexpr std::string_view kCentroid = "_centroid";  // where edges are smoothed; not here
    return name.ends_with(kCentroid) ? name.substr(0, name.size() - kCentroid.size()) : name;
  }
  void RenameSemantic() {
    if (!Take(":")) return;
    const std::string_view name = Next().text, better = SemanticName(name);
    if (better != name) Replace(next_ - 1, better);
  }
  // Does so up to the bracket that closes the one ahead.
  void RenameSemantics() {
    const Token* const open = next_;
    SkipBrackets();
    const Token* const end = std::exchange(next_, open);
    while (next_ < end) {
      if (Is(":"))
        RenameSemantic();
      else
        Next();
    }
  }

  void ReadDeclaration() {
    const Token* const first = next_;
    bool parameter = true;
    while (Is("uniform") || Is("extern") || Is("shared") || Is("const") || Is("static"))
      parameter &= !IsSameWord(Next().text, "static");
    for (const char* type : {"texture", "texture1D", "texture2D", "texture3D", "textureCUBE"})
      if (Is(type)) return ReadTextures(first);
    for (const char* type : {"sampler", "sampler1D", "sampler2D", "sampler3D", "samplerCUBE"})
      if (Is(type)) return ReadSamplers();
    if (Is("string")) return SkipText(first);

    std::string_view name;
    while (!AtEnd() && !Take(";")) {
      const Token* const start = next_;
      if (Is("{")) {  // of a structure
        RenameSemantics();
      } else if (Is("(")) {
        return ReadFunction(name, first);
      } else if (Is("[")) {
        SkipBrackets();
      } else if (Is(":") || Is("<")) {
        SkipSemantic();
        SkipAnnotations();
        if (next_ == start)
          Next();
        else
          Replace(start, "");
      } else if (Take("=")) {
        std::vector<double> values;
        const bool is_known = ReadNumbers(values) && (Is(",") || Is(";"));
        if (parameter && is_known)
          effect_.start_values[std::string(name)] = std::move(values);
        else if (parameter)
          Warn(*start, "the start value of " + Quoted(name) + " is no number; 0 is used");
        SkipItem();
        if (Is(")") || Is("}")) Fail("';'");
      } else if (IsWord()) {
        name = Next().text;
      } else {
        Next();
      }
    }
  }

  // Texts are notes for other tools, like annotations.
  void SkipText(const Token* first) {
    while (!AtEnd() && !Take(";")) {
      SkipAnnotations();
      if (!Is(";")) Next();
    }
    Replace(first, "");
  }

  void ReadFunction(std::string_view name, const Token* first) {
    Function function{.first = first, .open = next_, .close = nullptr, .body = nullptr};
    RenameSemantics();
    function.close = next_ - 1;
    RenameSemantic();
    function.body = next_;
    if (Is("{"))
      SkipBrackets();
    else
      Expect(";");
    if (next_ - function.body > kLongestFunction)
      throw EffectError(first->line, Quoted(name) + " is too long");
    functions_[name] = function;
  }

  // Numbers of a start value, without regard to how they are grouped. False when there is something
  // else.
  bool ReadNumbers(std::vector<double>& values) {
    if (!ReadProduct(values)) return false;
    while (Is("+") || Is("-")) {
      const bool minus = Next().text == "-";
      std::vector<double> other;
      if (!ReadProduct(other) || other.size() != 1 || values.empty()) return false;
      values.back() += minus ? -other[0] : other[0];
    }
    return true;
  }
  bool ReadProduct(std::vector<double>& values) {
    if (!ReadNumber(values)) return false;
    while (Is("*") || Is("/")) {
      const bool over = Next().text == "/";
      std::vector<double> other;
      if (!ReadNumber(other) || other.size() != 1 || values.empty()) return false;
      values.back() = over ? values.back() / other[0] : values.back() * other[0];
    }
    return true;
  }
  bool ReadNumber(std::vector<double>& values) {
    const bool minus = Take("-");
    if (IsWord() && next_[1].text == "(") Next();  // float4(...)
    if (Is("(") || Is("{")) {
      const char* const close = Next().text == "(" ? ")" : "}";
      while (!Take(close))  // a comma may stand behind the last one
        if (!ReadNumbers(values) || !(Take(",") || Is(close))) return false;
      if (minus && !values.empty()) values.back() = -values.back();
      return true;
    }
    const std::string_view text = next_->text;
    const char* const end = text.data() + text.size();
    double value = 0;
    if (text.starts_with("0x") || text.starts_with("0X")) {
      uint32_t bits = 0;
      std::from_chars(text.data() + 2, end, bits, 16);
      value = bits;
    } else if (IsSameWord(text, "true") || IsSameWord(text, "false")) {
      value = IsSameWord(text, "true");
    } else if (std::from_chars(text.data(), end, value).ec != std::errc()) {
      return false;
    }
    Next();
    values.push_back(minus ? -value : value);
    return true;
  }

  void ReadTextures(const Token* first) {
    do {
      Next();
      effect_.textures.emplace_back(ExpectWord("the name of a texture").text);
      SkipSemantic();
      SkipAnnotations();
    } while (Is(","));
    Expect(";");
    Replace(first, "");
  }

  void ReadSamplers() {
    do {
      Next();
      EffectText::Sampler sampler;
      sampler.name = ExpectWord("the name of a sampler").text;
      const Token* const start = next_;
      SkipSemantic();
      SkipAnnotations();
      if (Take("=")) {
        Expect("sampler_state");
        Expect("{");
        ReadSamplerStates(sampler);
      }
      Replace(start, "");
      effect_.samplers.push_back(std::move(sampler));
    } while (Is(","));
    Expect(";");
  }

  void ReadSamplerStates(EffectText::Sampler& sampler) {
    Sampler& states = sampler.states;
    uint8_t anisotropy = 1;
    bool anisotropic = false;
    while (!Take("}")) {
      const Token& name = ExpectWord("a state of the sampler");
      const auto is = [&](const char* state) { return IsSameWord(name.text, state); };
      Expect("=");
      if (is("Texture")) {
        const bool bracket = Take("<") || Take("(");
        sampler.texture = ExpectWord("the name of a texture").text;
        if (bracket && !Take(">")) Expect(")");
      } else if (is("MinFilter")) {
        anisotropic = Is("Anisotropic");
        ReadValue(name, StateKind::kFilter, states.minify);
      } else if (is("MagFilter")) {
        ReadValue(name, StateKind::kFilter, states.magnify);
      } else if (is("MipFilter")) {
        ReadValue(name, StateKind::kFilter, states.levels);
      } else if (is("AddressU")) {
        ReadValue(name, StateKind::kWrap, states.u);
      } else if (is("AddressV")) {
        ReadValue(name, StateKind::kWrap, states.v);
      } else if (is("MaxAnisotropy")) {
        ReadNumberWithin(1, 16, name, anisotropy);
      } else if (is("MipMapLodBias")) {
        ReadNumberWithin(-16, 16, name, states.level_bias);
      } else if (is("BorderColor")) {
        ReadNumberWithin(0, 0xFFFFFFFF, name, states.border);
      } else {
        Warn(name, "the sampler state " + Quoted(name.text) + " is ignored");
        SkipItem();
      }
      Expect(";");
    }
    states.minify = std::max(states.minify, Filter::kPoint);
    states.magnify = std::max(states.magnify, Filter::kPoint);
    if (anisotropic) states.anisotropy = anisotropy;
  }

  // Takes one of the words of a kind, or several that are joined by |. Truth values and channels
  // may also be numbers.
  template <class T>
  void ReadValue(const Token& state, StateKind kind, T& value) {
    int result = 0;
    do {
      const Token& first = *next_;
      const bool may_be_number = kind == StateKind::kTruth || kind == StateKind::kChannel;
      std::vector<double> numbers;
      if (const int* const meaning = FindStateValue(kind, first.text)) {
        Next();
        result |= *meaning;
      } else if (may_be_number && ReadNumbers(numbers) && numbers.size() == 1) {
        result |= static_cast<int>(std::clamp(numbers[0], 0.0, 15.0));
      } else {
        return IgnoreValue(state, first);
      }
    } while (Take("|"));
    value = static_cast<T>(result);
  }
  template <class T>
  void ReadNumberWithin(double low, double high, const Token& state, T& value) {
    const Token& first = *next_;
    std::vector<double> numbers;
    if (!ReadNumbers(numbers) || numbers.size() != 1) return IgnoreValue(state, first);
    value = static_cast<T>(std::clamp(numbers[0], low, high));
  }
  // The state stays as it is, and the rest of the effect is good.
  void IgnoreValue(const Token& state, const Token& value) {
    Warn(value, Quoted(value.text) + " is no value of " + Quoted(state.text));
    next_ = &value;
    SkipItem();
  }

  // Only the first technique is ever drawn. Of the others, the name counts.
  void ReadTechnique() {
    const Token* const first = next_++;
    effect_.techniques.emplace_back(IsWord() ? Next().text : "");
    SkipAnnotations();
    if (!Is("{")) Fail("'{'");
    if (effect_.techniques.size() > 1) {
      SkipBrackets();
    } else {
      Next();
      while (!Take("}")) ReadPass();
    }
    Replace(first, "");
  }

  void ReadPass() {
    EffectText::Pass pass;
    pass.line = next_->line;
    Expect("pass");
    if (IsWord()) Next();  // its name
    SkipAnnotations();
    Expect("{");
    while (!Take("}")) ReadPassState(pass);
    effect_.passes.push_back(std::move(pass));
  }

  void ReadPassState(EffectText::Pass& pass) {
    const Token& name = ExpectWord("a state of the pass");
    if (Is("[")) SkipBrackets();
    Expect("=");
    const int state = FindPassState(name.text);
    if (IsSameWord(name.text, "VertexShader")) {
      pass.vertex_entry = ReadShader();
    } else if (IsSameWord(name.text, "PixelShader")) {
      pass.pixel_entry = ReadShader();
    } else if (IsSameWord(name.text, "AlphaTestEnable")) {
      ReadValue(name, StateKind::kTruth, pass.tests_opacity);
    } else if (IsSameWord(name.text, "AlphaFunc")) {
      ReadValue(name, StateKind::kCompare, pass.opacity_function);
    } else if (IsSameWord(name.text, "AlphaRef")) {
      ReadNumberWithin(0, 255, name, pass.opacity);
    } else if (state >= 0) {
      int value = -1;
      ReadValue(name, KindOfPassState(state), value);
      if (value >= 0)
        pass.states.push_back({static_cast<uint8_t>(state), static_cast<uint8_t>(value)});
    } else {
      Warn(name, "the pass state " + Quoted(name.text) + " is ignored");
      SkipItem();
    }
    Expect(";");
  }

  static bool IsUniform(const Token& token) { return token.text == "uniform"; }

  // compile vs_3_0 Entry(values)
  std::string ReadShader() {
    Expect("compile");
    ExpectWord("the kind of shader");
    const Token& name = ExpectWord("the name of a function");
    const auto function = functions_.find(name.text);
    if (function == functions_.end())
      throw EffectError(name.line, "there is no function " + Quoted(name.text));
    std::vector<std::string> values;
    Expect("(");
    while (!Is(")")) {
      const Token* const first = next_;
      SkipItem();
      values.push_back(Join(first, next_));
      if (!Take(",")) break;
    }
    Expect(")");
    const auto& [first, open, close, body] = function->second;
    if (std::none_of(open, close, IsUniform) && values.empty()) return std::string(name.text);
    return AddEntry(name, function->second, values);
  }

  // Adds a function that calls another one with values for its uniform parameters.
  std::string AddEntry(const Token& name, const Function& function,
                       const std::vector<std::string>& values) {
    std::string parameters, arguments;
    size_t used = 0;
    const Token* const back = std::exchange(next_, function.open + 1);
    while (next_ < function.close) {
      const Token* const first = next_;
      SkipItem();
      if (std::any_of(first, next_, IsUniform)) {
        arguments += (used < values.size() ? values[used] : "") + ",";
        ++used;
      } else {
        const Token* const after_name = std::find_if(first, next_, [](const Token& t) {
          return t.text == ":" || t.text == "[" || t.text == "=";
        });
        parameters += Join(first, next_) + ",";
        arguments.append(after_name[-1].text).append(",");
      }
      Next();
    }
    next_ = back;
    if (used != values.size())
      throw EffectError(name.line, Quoted(name.text) + " has " + std::to_string(used) +
                                       " uniform parameters, but " + std::to_string(values.size()) +
                                       " values");
    for (std::string* list : {&parameters, &arguments})
      if (!list->empty()) list->pop_back();

    const std::string entry = std::string(name.text) + "_" + std::to_string(++entry_count_);
    const std::string result = Join(function.first, function.open - 1);
    entries_ += "\n#line " + std::to_string(name.line) + "\n" + result + entry + "(" + parameters +
                ")" + Join(function.close + 1, function.body) +
                (result == "void " ? "{ " : "{ return ") + std::string(name.text) + "(" +
                arguments + "); }";
    return entry;
  }

  std::string Join(const Token* first, const Token* end) const {
    std::string text;
    for (const Token* t = first; t < end; ++t)
      text.append(t > first && t[-1].text == ":" ? SemanticName(t->text) : t->text).append(" ");
    return text;
  }

  const std::vector<Token> tokens_;
  const Token* next_ = tokens_.data();
  const char *copied_, *const end_;  // of the text, what isn't in `shaders` yet
  std::map<std::string_view, Function> functions_;
  std::string entries_;
  int entry_count_ = 0;
  EffectText effect_;
};

}  // namespace

EffectText ReadEffect(const std::string& text) { return Reader(text).Read(); }

}  // namespace kiv::gpu
