/*
 * Reads the text of an effect into an EffectText: declarations through the ShaderReader it builds
 * on, and samplers, shader variables and techniques by itself. Read goes through the whole text
 * once, noting the names of the techniques and skipping their bodies, and then returns to the
 * first technique, because its passes may name functions, shaders and start values declared behind
 * it. A shader that can't be resolved ends the reading with an EffectError, while an unknown state
 * or value only leaves a warning and is skipped.
 */
#include "runtime/gpu/effect_reader.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <utility>

#include "runtime/gpu/effect_shader_reader.h"

namespace kiv::gpu::hlsl {
namespace {

class EffectReader : ShaderReader {
 public:
  explicit EffectReader(EffectText& effect) : ShaderReader(effect) {}

  void Read() {
    Token* first_technique = nullptr;  // is read when everything else is known
    while (!AtEnd()) {
      // The word opens a technique only if a name, a body or annotations follow; otherwise it is
      // read as part of a declaration.
      const bool is_named = next_[1].IsWord() || next_[1].text == "{" || next_[1].text == "<";
      if (IsAnyCase("technique") && is_named) {
        if (!first_technique) first_technique = next_;
        Next();
        effect_.techniques.emplace_back(next_->IsWord() ? next_->text : "");
        SkipTechnique();
      } else if ((IsAnyCase("technique10") || IsAnyCase("technique11")) && is_named) {
        SkipTechnique();  // for other hardware
      } else {
        ReadDeclaration();
      }
    }
    if (!first_technique) return;
    // Goes back to the word "technique" itself, which ReadTechnique steps over first.
    next_ = first_technique;
    ReadTechnique();
  }

 private:
  // ReadSamplers takes the "=" by itself, as a sampler may also have its states directly in
  // braces. A shader variable without "=" reaches the last branch and stays without an entry in
  // shaders_.
  void ReadObject(Variable& variable) override {
    if (variable.type.base == Base::kSampler)
      ReadSamplers(variable);
    else if (variable.type.base == Base::kShader && Take("="))
      ReadShaders(variable);
    else if (Take("=") || Is("{"))
      SkipItem();  // texts are notes for other tools, and state objects are for other hardware
  }

  void ReadSamplers(Variable& variable) {
    std::vector<EffectText::SamplerStates>& samplers = effect_.samplers[&variable];
    Type& type = variable.type;
    if (Take("=")) {
      const bool is_list = Take("{");
      do {
        // Allows an empty list and a comma behind the last element.
        if (is_list && Is("}")) break;
        if (!IsAnyCase("sampler_state")) Expected("'sampler_state'");
        Next();
        ReadSamplerStates(samplers.emplace_back());
      } while (is_list && Take(","));
      if (is_list) Expect("}");
    } else if (Is("{")) {
      ReadSamplerStates(samplers.emplace_back());
    }
    // An array declared without a size has 0 here and gets the number of elements just read. The
    // order matters, as the next step relies on the final count.
    if (!type.sizes.empty() && type.sizes[0] == 0)
      type.sizes[0] = static_cast<int>(samplers.size());
    // Makes the list as long as the declaration says: with a size of 4 and two blocks of states,
    // the last two samplers have default states.
    samplers.resize(static_cast<size_t>(type.Count()));
  }

  void ReadSamplerStates(EffectText::SamplerStates& sampler) {
    Expect("{");
    while (!Take("}")) {
      const Token& name = ExpectWord("a state of the sampler");
      if (Is("[")) SkipBrackets();
      Expect("=");
      if (!ReadSamplerState(name, sampler)) {
        Warn(name.place, "the sampler state " + Quoted(name.text) + " is ignored");
        SkipItem();
      }
      Expect(";");
    }
  }

  // False for an unknown one.
  bool ReadSamplerState(const Token& name, EffectText::SamplerStates& sampler) {
    if (IsSameWord(name.text, "Texture")) {
      const bool bracket = Take("<") || Take("(");
      // The text is taken before the token is consumed. No texture, written as 0 or NULL, becomes
      // an empty name, and an element of an array keeps its index in the name, as in "Picture[2]".
      sampler.texture = Is("0") ? "" : next_->text;
      if (!Take("0")) ExpectWord("the name of a texture");
      if (Take("[")) {
        sampler.texture.append("[").append(Next().text).append("]");
        Expect("]");
      }
      if (IsSameWord(sampler.texture, "NULL")) sampler.texture.clear();
      if (bracket && !Take(">")) Expect(")");
    } else if (const int state = FindSamplerState(name.text); state >= 0) {
      // If the value means nothing, ReadValue has already warned and skipped it, so the state
      // still counts as known and the caller doesn't warn a second time.
      if (const auto value = ReadValue(name, KindOfSamplerState(state)))
        sampler.changes.push_back({static_cast<uint8_t>(state), *value});
    } else if (IsSameWord(name.text, "AddressW")) {
      SkipItem();  // textures are flat
    } else {
      return false;
    }
    return true;
  }

  // Values of states

  // An expression, or the name of a parameter in < >, which counts with its start value.
  std::vector<double> ReadNumbers() {
    // An expression that can't be read counts as an unknown value. The position may then be
    // anywhere inside it, which ReadValue mends by going back to its start.
    try {
      if (!Take("<")) return ReadAssignment().known;
      const Variable* const variable = Find(Next().text);
      Expect(">");
      return variable && variable->start ? variable->start->known : std::vector<double>{};
    } catch (const EffectError&) {
      return {};
    }
  }

  std::optional<double> ReadSingleValue(StateKind kind) {
    if (const auto value = FindStateValue(kind, next_->text)) {
      Next();
      return value;
    }
    const std::vector<double> numbers = ReadNumbers();
    // Packs the channels with alpha in the highest byte. Red 1, green 0.5, blue 0 and alpha 1 give
    // 0xFFFF8000, as 0.5 * 255 + 0.5 is 128, or 0x80.
    if (numbers.size() == 4 && kind == StateKind::kColour) {  // red, green, blue, alpha
      const auto channel = [&](size_t i) {
        return static_cast<uint32_t>(std::clamp(numbers[i], 0.0, 1.0) * 255 + 0.5);
      };
      return channel(3) << 24 | channel(0) << 16 | channel(1) << 8 | channel(2);
    }
    return numbers.size() == 1 ? FindStateValue(kind, numbers[0]) : std::nullopt;
  }

  // Several may be joined by |. When one means nothing the state stays as it is, and the rest of
  // the effect is good.
  std::optional<double> ReadValue(const Token& state, StateKind kind) {
    Token* const start = next_;
    // Only a single word in brackets, such as (LINEAR), is unwrapped here. The bracket in (1 + 2)
    // * 3 belongs to the expression and must stay for ReadNumbers. Take comes last, so nothing is
    // consumed unless the rest fits.
    const bool bracket = Is("(") && next_[1].IsWord() && next_[2].text == ")" && Take("(");
    std::optional<double> result = ReadSingleValue(kind);
    while (result && Take("|")) {
      const auto more = ReadSingleValue(kind);
      result = more ? std::optional(static_cast<int64_t>(*result) | static_cast<int64_t>(*more))
                    : std::nullopt;
    }
    if (result) {
      if (bracket) Expect(")");
      return result;
    }
    Warn(start->place, Quoted(start->text) + " is no value of " + Quoted(state.text));
    // A failed attempt may have stopped in the middle of the value, so skipping starts again from
    // its first token and ends before the ";" that the caller expects.
    next_ = start;
    SkipItem();
    return result;
  }
  template <class T>
  void ReadValue(const Token& state, StateKind kind, T& value) {
    // Without a usable value the variable keeps what it had, which for a pass can come from the
    // pass before.
    if (const auto read = ReadValue(state, kind)) value = static_cast<T>(*read);
  }

  // Techniques

  void SkipTechnique() {
    while (!Is("{") && !Is("<") && !AtEnd()) Next();
    SkipAnnotations();
    if (!Is("{")) Expected("'{'");
    int depth = 0;  // what isn't closed is found where it is read
    // The first token is the opening brace, which raises depth to 1; the loop ends behind the
    // brace that brings it back to 0.
    do {
      if (AtEnd()) return;
      depth += Is("{") - Is("}");
      Next();
    } while (depth > 0);
  }

  // Only the first technique is ever drawn. Of the others, only the names are needed.
  void ReadTechnique() {
    Next();
    if (next_->IsWord()) Next();  // its name
    SkipAnnotations();
    Expect("{");
    while (!Take("}")) {
      if (Take(";")) continue;
      EffectText::Pass pass;
      // A pass takes over the shaders, textures and opacity test of the one before it. The lists
      // of states and sampler changes are emptied, as they hold only what this pass sets itself.
      if (!effect_.passes.empty()) pass = effect_.passes.back();
      pass.states.clear();
      for (EffectText::SamplerStates& sampler : pass.samplers) sampler.changes.clear();
      pass.place = next_->place;
      if (!IsAnyCase("pass")) Expected("'pass'");
      Next();
      if (next_->IsWord()) Next();  // its name
      SkipAnnotations();
      Expect("{");
      while (!Take("}")) ReadPassState(pass);
      effect_.passes.push_back(std::move(pass));
    }
  }

  void ReadPassState(EffectText::Pass& pass) {
    if (Take(";")) return;
    const Token& name = ExpectWord("a state of the pass");
    const std::string_view index = Is("[") ? next_[1].text : "0";
    if (Is("[")) SkipBrackets();
    // std::from_chars leaves unit alone when the index is no number, so it stays out of range and
    // a sampler state is then ignored with a warning instead of reaching beyond pass.samplers.
    // Without brackets the index is "0", the first unit.
    size_t unit = kTextureUnits;
    std::from_chars(index.data(), index.data() + index.size(), unit);
    Expect("=");
    const int state = FindPassState(name.text);
    if (IsSameWord(name.text, "VertexShader")) {
      pass.vertex = ReadShader();
    } else if (IsSameWord(name.text, "PixelShader")) {
      pass.pixel = ReadShader();
    } else if (IsSameWord(name.text, "AlphaTestEnable")) {
      ReadValue(name, StateKind::kTruth, pass.tests_opacity);
    } else if (IsSameWord(name.text, "AlphaFunc")) {
      ReadValue(name, StateKind::kCompare, pass.opacity_function);
    } else if (IsSameWord(name.text, "AlphaRef")) {
      ReadValue(name, StateKind::kOpacity, pass.opacity);
    } else if (state >= 0) {
      if (const auto value = ReadValue(name, KindOfPassState(state)))
        pass.states.push_back({static_cast<uint8_t>(state), static_cast<uint8_t>(*value)});
    } else if (unit >= kTextureUnits || !ReadSamplerState(name, pass.samplers[unit])) {
      Warn(name.place, "the pass state " + Quoted(name.text) + " is ignored");
      SkipItem();
    }
    Expect(";");
  }

  // compile vs_3_0 Entry(values), NULL, or a variable that holds one of these.
  Shader ReadShader() {
    const bool bracket = Take("(") || Take("<");
    Shader shader;
    shader.place = next_->place;
    if (IsAnyCase("asm")) throw EffectError(next_->place, "assembly can't be translated");
    if (IsAnyCase("compile")) {
      Next();
      ExpectWord("the kind of shader");
      const Token& name = ExpectWord("the name of a function");
      shader.place = name.place;
      shader.function = FindFunction(name.text);
      if (!shader.function)
        throw EffectError(name.place, "there is no function " + Quoted(name.text));
      // While the arguments are read, the functions and samplers they need are noted for this
      // shader; afterwards the former target is put back.
      Uses* const outside = std::exchange(make_.uses, &shader.uses);
      for (Expect("("); !Take(")");) {
        shader.arguments.push_back(ReadAssignment());
        if (!Take(",") && !Is(")")) Expected("')'");
      }
      make_.uses = outside;
    } else if (!IsAnyCase("NULL") && !Is("0")) {
      const Token& name = ExpectWord("'compile' or 'NULL'");
      // shaders_ has only variables whose declaration was read before, which is one reason why the
      // technique comes last.
      const auto found = shaders_.find(Find(name.text));
      if (found == shaders_.end())
        throw EffectError(name.place, Quoted(name.text) + " is no shader");
      std::vector<double> index;
      if (Take("[")) {
        index = ReadNumbers();
        Expect("]");
      }
      if (index.empty()) index = {0};  // as of a parameter without a start value
      const std::vector<Shader>& all = found->second;
      // The range is checked on the double before it becomes an index. A fraction is then cut off,
      // so 1.5 chooses the second shader.
      if (index.size() != 1 || index[0] < 0 || index[0] >= static_cast<double>(all.size()))
        throw EffectError(name.place, Quoted(name.text) + " has no such element");
      shader = all[static_cast<size_t>(index[0])];
    } else {
      Next();
    }
    if (bracket && !Take(">")) Expect(")");
    return shader;
  }

  void ReadShaders(Variable& variable) {
    std::vector<Shader>& shaders = shaders_[&variable];
    const bool is_list = Take("{");
    do {
      if (is_list && Is("}")) break;
      shaders.push_back(ReadShader());
    } while (is_list && Take(","));
    if (is_list) Expect("}");
    // The size becomes the number of shaders read, whatever was declared, and several dimensions
    // become one.
    if (!variable.type.sizes.empty()) variable.type.sizes = {static_cast<int>(shaders.size())};
  }

  // Keyed by the address of the variable, so variables must stay where they are while the effect
  // is read. ReadShaders fills it, and ReadShader copies from it when a pass or another shader
  // variable names an entry.
  std::map<const Variable*, std::vector<Shader>> shaders_;
};

}  // namespace

void ReadEffect(EffectText& effect) { EffectReader(effect).Read(); }

}  // namespace kiv::gpu::hlsl
