/*
 * Reads HLSL declarations token by token and turns them into variables, structures and functions
 * of the effect, writing GLSL text for locals on the way. ReadDeclaration takes one item at the
 * outer level and hands the rest to ReadVariables or ReadFunction, which share the readers for
 * array sizes, semantics and start values. They move one cursor, next_, so each has to leave it
 * right behind what it took. Names enter scopes_ and types_ as they are declared, and lookups see
 * only what came before. Errors travel as EffectError; those in function bodies and in global
 * start values are caught here so that reading can go on.
 */
#include <algorithm>
#include <charconv>
#include <utility>

#include "runtime/gpu/effect_shader_reader.h"

namespace kiv::gpu::hlsl {
namespace {

// Limits one dimension of an array. Multiples of it limit whole types: 4 * 4096 = 16384 for a
// structure and 16 * 4096 = 65536 for a type with sizes, as Type::Count counts.
constexpr int kLargestArray = 4096;

// float, half3, int4x4, vector: in any case, as all types
std::optional<Type> FindNumericType(std::string_view name) {
  static constexpr struct {
    std::string_view name;
    Base base;
  } kBases[] = {{"float", Base::kFloat}, {"half", Base::kFloat}, {"double", Base::kFloat},
                {"int", Base::kInt},     {"uint", Base::kInt},   {"dword", Base::kInt},
                {"bool", Base::kBool}};
  if (IsSameWord(name, "vector")) return Type{.base = Base::kFloat, .columns = 4};
  if (IsSameWord(name, "matrix")) return Type{.base = Base::kFloat, .rows = 4, .columns = 4};
  for (const auto& [start, base] : kBases) {
    // Only the front of the name is compared, and what is left has to be a size: float4x3 leaves
    // 4x3, which gives 4 rows and 3 columns. A name like floats leaves an s and matches nothing.
    if (!IsSameWord(name.substr(0, start.size()), start)) continue;
    const std::string_view size = name.substr(start.size());
    const auto digit = [&](size_t i) { return size[i] >= '1' && size[i] <= '4'; };
    const bool is_matrix = size.size() == 3 && digit(0) && size[1] == 'x' && digit(2);
    if (!size.empty() && !is_matrix && !(size.size() == 1 && digit(0))) continue;
    Type type{.base = base};
    if (!size.empty()) type.columns = size.back() - '0';
    if (is_matrix) type.rows = size[0] - '0';
    // float4x1 has 4 rows and 1 column here and becomes a plain vector of 4.
    if (type.columns == 1) std::swap(type.rows, type.columns);  // a column is no different here
    // GLSL has no matrices of integers or bools. This comes after the swap, so int4x1 stays an
    // integer vector while int3x3 turns into floats.
    if (type.rows > 1) type.base = Base::kFloat;
    return type;
  }
  return std::nullopt;
}

std::optional<Type> FindObjectType(std::string_view name) {
  static constexpr struct {
    std::string_view name;
    Base base;
  } kObjects[] = {{"texture", Base::kTexture},        {"texture1D", Base::kTexture},
                  {"texture2D", Base::kTexture},      {"texture3D", Base::kTexture},
                  {"textureCUBE", Base::kTexture},    {"sampler", Base::kSampler},
                  {"sampler1D", Base::kSampler},      {"sampler2D", Base::kSampler},
                  {"sampler3D", Base::kSampler},      {"samplerCUBE", Base::kSampler},
                  {"SamplerState", Base::kSampler},   {"string", Base::kText},
                  {"pixelshader", Base::kShader},     {"vertexshader", Base::kShader},
                  {"pixelfragment", Base::kShader},   {"vertexfragment", Base::kShader},
                  {"stateblock", Base::kText},        {"RasterizerState", Base::kText},
                  {"DepthStencilState", Base::kText}, {"BlendState", Base::kText}};
  for (const auto& [word, base] : kObjects)
    if (IsSameWord(name, word)) return Type{.base = base};
  return std::nullopt;
}

// Takes the word as written, because Type only keeps that it is a sampler. 6 marks a cube; 0 means
// that the word doesn't settle it, as for sampler, sampler1D or a type that is no sampler.
int SamplerDimensions(std::string_view type) {
  if (IsSameWord(type, "sampler3D")) return 3;
  if (IsSameWord(type, "samplerCUBE")) return 6;
  return IsSameWord(type, "sampler2D") ? 2 : 0;
}

Semantic ReadSemanticName(std::string_view text) {
  static constexpr struct {
    std::string_view name, same;
  } kNames[] = {{"SV_POSITION", "POSITION"},
                {"POSITIONT", "POSITION"},
                {"SV_TARGET", "COLOR"},
                {"SV_DEPTH", "DEPTH"},
                {"COLOUR", "COLOR"}};
  constexpr std::string_view kCentroid = "_centroid";  // where edges are smoothed; not here
  if (text.size() > kCentroid.size() &&
      IsSameWord(text.substr(text.size() - kCentroid.size()), kCentroid))
    text.remove_suffix(kCentroid.size());
  Semantic semantic;
  // TEXCOORD3_centroid has lost its ending by now, so the digits are last: the name is TEXCOORD
  // and the index 3. Without digits from_chars fails and the index keeps its default. A text of
  // digits only gives npos + 1, which is 0, and so an empty name.
  const size_t digits = text.find_last_not_of("0123456789") + 1;
  std::from_chars(text.data() + digits, text.data() + text.size(), semantic.index);
  for (const char c : text.substr(0, digits))
    semantic.name += c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
  // The table is in capitals, so this has to follow the loop above: sv_target1 becomes SV_TARGET
  // with index 1, then COLOR with index 1.
  for (const auto& [name, same] : kNames)
    if (semantic.name == name) semantic.name = same;
  return semantic;
}

}  // namespace

ShaderReader::ShaderReader(EffectText& effect)
    : effect_(effect), make_(effect.expressions), next_(effect.tokens.tokens.data()) {
  // Takes the uses noted outside of functions and global start values, so that make_ has somewhere
  // to write from the beginning. ReadBody goes back to it at its end.
  make_.uses = &unused_;
}

// Tokens

void ShaderReader::Expected(const std::string& what) const {
  // Throws in every case, so callers such as ExpectWord can go on as if the token were right.
  throw EffectError(next_->place, what + " expected " +
                                      (AtEnd() ? "before the end of the file"
                                               : "instead of " + Quoted(next_->text)));
}
void ShaderReader::Expect(std::string_view text) {
  if (!Take(text)) Expected(Quoted(text));
}
const Token& ShaderReader::ExpectWord(const char* what) {
  if (!next_->IsWord()) Expected(what);
  return Next();
}

// The cursor must be on the opening bracket, and ends behind the closing one. All kinds share one
// depth: for { a[2] } it runs 1, 1, 2, 2, 1, 0.
void ShaderReader::SkipBrackets() {
  const Token& open = *next_;
  int depth = 0;
  do {
    if (AtEnd()) throw EffectError(open.place, Quoted(open.text) + " is never closed");
    const char c = Next().text[0];
    depth += (c == '(' || c == '[' || c == '{') - (c == ')' || c == ']' || c == '}');
  } while (depth > 0);
}
// Stops in front of the comma or bracket that ends the item. Inner brackets are skipped whole, so
// the comma in float2(1, 2) doesn't count.
void ShaderReader::SkipItem() {
  while (!AtEnd() && !Is(",") && !Is(";") && !Is(")") && !Is("}")) {
    if (Is("(") || Is("[") || Is("{"))
      SkipBrackets();
    else
      Next();
  }
}
void ShaderReader::SkipAnnotations() {
  if (!Is("<")) return;
  const Token& open = Next();
  while (!next_->text.starts_with('>')) {
    if (AtEnd()) throw EffectError(open.place, "'<' is never closed");
    Next();
  }
  if (Is(">"))
    ++next_;
  else
    next_->text.remove_prefix(1);  // from >=
}

// Types

bool ShaderReader::TakeModifiers(Variable& variable) {
  const Token* const start = next_;
  // Remembers an "in" from this call, so that "in out" both takes and gives, while "out" alone
  // only gives.
  bool takes = false;
  // The first token that is no modifier ends the loop, and the result says whether there was one
  // before it. Words without a flag here are taken and dropped, so "unsigned int" reads as int.
  for (;; Next()) {
    if (Is("static")) {
      variable.is_static = true;
    } else if (Is("const")) {
      variable.is_constant = true;
    } else if (Is("uniform")) {
      variable.is_uniform = true;
    } else if (Is("row_major") || Is("column_major")) {
      variable.by_rows = Is("row_major");
    } else if (Is("in")) {
      variable.takes = takes = true;
    } else if (Is("out")) {
      variable.takes = takes;
      variable.gives = true;
    } else if (Is("inout")) {
      variable.gives = true;
    } else if (!Is("extern") && !Is("shared") && !Is("volatile") && !Is("inline") &&
               !Is("precise") && !Is("nointerpolation") && !Is("noperspective") &&
               !Is("centroid") && !Is("linear") && !Is("unsigned")) {
      return next_ != start;
    }
  }
}

// The names of types count in any case, so variables and functions may have one of them too.
bool ShaderReader::IsType() const {
  // A variable in scope hides a type of the same name. For objects the next token must also be a
  // word, as in "texture t", since their names are often used for other things.
  if (!next_->IsWord() || Find(next_->text)) return false;
  return Is("struct") || Is("void") || types_.contains(next_->text) ||
         (FindNumericType(next_->text) && !FindFunction(next_->text)) ||
         (next_[1].IsWord() && FindObjectType(next_->text));
}

Type ShaderReader::ReadType() {
  if (Is("struct")) return ReadStruct();
  const Token& name = ExpectWord("a type");
  if (name.text == "void") return {};
  const auto found = types_.find(name.text);
  // Declared names come before the built-in ones, so a typedef may replace one of those.
  if (found != types_.end()) return found->second;
  if ((IsSameWord(name.text, "vector") || IsSameWord(name.text, "matrix")) && Take("<")) {
    std::string word(ExpectWord("a type").text);
    // Builds the short spelling: matrix<float, 4, 3> gives float, then 4, then x3, which is
    // float4x3. The first number gets no x, so vector<float, 3> gives float3.
    for (const char* sign = ""; Take(","); sign = "x") word.append(sign).append(Next().text);
    Expect(">");
    if (const auto type = FindNumericType(word)) return *type;
    make_.Fail("there is no type " + Quoted(word));
  }
  if (const auto type = FindNumericType(name.text)) return *type;
  if (const auto type = FindObjectType(name.text)) return *type;
  throw EffectError(name.place, "there is no type " + Quoted(name.text));
}

Type ShaderReader::ReadStruct() {
  Next();
  const std::string_view name = next_->IsWord() ? Next().text : "structure";
  // Without a body this only refers to a structure declared earlier, as in "struct Light a".
  if (!Is("{")) {
    const auto found = types_.find(name);
    if (found == types_.end()) make_.Fail("there is no structure " + Quoted(name));
    return found->second;
  }
  const Level level(*this);
  Next();
  Struct structure{.name = std::string(name), .code = make_.NewName(name), .members = {}};
  while (!Take("}")) {
    Variable model;
    model.by_rows = effect_.tokens.matrices_by_rows;
    TakeModifiers(model);
    const Type type = ReadType();
    do {
      // Each name starts from a fresh copy, so in "float a[2], b" the size and semantic of a don't
      // reach b.
      Variable member = model;
      member.type = type;
      member.name = ExpectWord("a name").text;
      member.code = make_.NewName(member.name);
      ReadSizes(member.type);
      ReadSemantic(member);
      if (type.structure) structure.depth = std::max(structure.depth, type.structure->depth + 1);
      if (structure.depth > 50) make_.Fail("too many structures in each other");
      structure.members.push_back(std::move(member));
    } while (Take(","));
    Expect(";");
  }
  if (structure.members.empty())  // which GLSL doesn't know
    structure.members.push_back({.name = "", .code = "unused", .type = {.base = Base::kFloat}});
  // Type points into effect_.structs, so that container must not move its elements when it grows.
  // The name is entered only after the members are read, so a structure can't find itself among
  // its own members.
  Type type{.base = Base::kStruct,
            .structure = &effect_.structs.emplace_back(std::move(structure))};
  if (type.Count() > kLargestArray * 4) make_.Fail(Quoted(name) + " is too large");
  types_[name] = type;
  return type;
}

void ShaderReader::ReadSizes(Type& type) {
  while (Take("[")) {
    int size = 0;  // as many as there are start values
    if (!Is("]")) {
      const Value value = make_.Convert(ReadAssignment(), {.base = Base::kInt});
      if (value.known.empty()) make_.Fail("the size of an array must be a constant");
      size = static_cast<int>(value.known[0]);
      if (size < 1 || size > kLargestArray) make_.Fail("an array of " + std::to_string(size));
    }
    Expect("]");
    type.sizes.push_back(size);
    // Checked after each size, so a long row of them stops early: float a[4096][17] comes to 69632
    // and fails at the second.
    if (type.Count() > kLargestArray * 16) make_.Fail(type.Name() + " is too large");
  }
}

// : NAME, : register(c0) and the like
void ShaderReader::ReadSemantic(Variable& variable) {
  while (Take(":")) {
    const std::string_view name = ExpectWord("a semantic").text;
    if (!Is("(")) {
      variable.semantic = ReadSemanticName(name);
      continue;
    }
    // The word before the bracket doesn't matter; only tokens inside that start with s do.
    // register(s3) sets 3, register(c0) changes nothing, and from_chars leaves the register alone
    // when no number follows the s.
    const Token* token = next_;
    for (SkipBrackets(); token != next_; ++token)
      if (token->text.starts_with('s'))
        std::from_chars(token->text.data() + 1, token->text.data() + token->text.size(),
                        variable.sampler_register);
  }
  SkipAnnotations();
}

// Declarations

Variable* ShaderReader::Find(std::string_view name) const {
  // From the innermost scope outwards, so a local hides a global.
  for (auto scope = scopes_.rbegin(); scope != scopes_.rend(); ++scope) {
    const auto found = scope->find(name);
    if (found != scope->end()) return found->second;
  }
  return nullptr;
}
Function* ShaderReader::FindFunction(std::string_view name) const {
  Function* found = nullptr;
  // A declaration without a body is only returned while no complete function has the name; among
  // complete ones the last wins. Parameters aren't compared, so this doesn't choose between
  // overloads.
  for (Function& function : effect_.functions)
    if (function.name == name && (!found || function.is_complete)) found = &function;
  return found;
}

void ShaderReader::ReadDeclaration() {
  if (Take(";")) return;
  if (Is("[")) return SkipBrackets();
  if (Take("typedef")) {
    Variable variable;
    TakeModifiers(variable);
    Type type = ReadType();
    const std::string_view name = ExpectWord("a name").text;
    ReadSizes(type);
    types_[name] = type;
    return Expect(";");
  }
  if (Take("cbuffer") || Take("tbuffer")) {
    while (!AtEnd() && !Is("{")) Next();
    // The members become ordinary globals. At the end of the file the inner call throws, so a
    // missing bracket can't keep the loop going.
    for (Expect("{"); !Take("}");) ReadDeclaration();
    return;
  }
  Variable model;
  model.is_global = true;
  model.by_rows = effect_.tokens.matrices_by_rows;
  TakeModifiers(model);
  if (!IsType()) Expected("a declaration");
  model.type = ReadType();
  TakeModifiers(model);
  // Nothing but a type was declared, as after the body of a structure.
  if (Take(";")) return;
  const std::string_view name = ExpectWord("a name").text;
  if (Is("("))
    ReadFunction(model, name);
  else
    ReadVariables(model, name);
}

// The rest of a declaration, from behind the first name.
void ShaderReader::ReadVariables(const Variable& model, std::string_view first_name) {
  std::string_view name = first_name;
  for (;; name = ExpectWord("a name").text) {
    const bool is_known = !model.is_global && model.type.base >= Base::kSampler;
    Variable* const variable = is_known ? ReadKnownObject(model.type) : ReadVariable(model, name);
    // Entered after the start value is read, so in "float x = x;" the right side means an outer x.
    scopes_.back()[name] = variable;
    if (!Take(",")) break;
  }
  Expect(";");
}

// In a function, an object is another name for one from outside.
Variable* ShaderReader::ReadKnownObject(const Type& type) {
  const Value value = Take("=") ? ReadAssignment() : Value{};
  // The code must be that of the variable alone, so an element or a computed value is refused. No
  // GLSL is written; the new name leads to the outer variable itself.
  if (value.type != type || !value.variable || value.code != value.variable->code)
    make_.Fail("this can't stand in a function");
  return value.variable;
}

Variable* ShaderReader::ReadVariable(const Variable& model, std::string_view name) {
  Variable& variable = effect_.variables.emplace_back(model);
  variable.name = name;
  variable.code = make_.NewName(name);
  variable.place = make_.place;
  ReadSizes(variable.type);
  ReadSemantic(variable);
  // What the start value of a global uses is noted with that variable. For a local it stays with
  // the function being read.
  Uses* const outside = make_.uses;
  if (variable.is_global) make_.uses = &variable.uses;
  if (variable.type.base >= Base::kSampler) {
    ReadObject(variable);
  } else if (Take("=")) {
    Token* const start = next_;
    try {
      variable.start = ReadStart(variable.type);
    } catch (const EffectError& error) {
      // In a function the error goes on to ReadBody, which keeps it for the whole function. For a
      // global, reading resumes at the comma or semicolon behind the bad value.
      if (!variable.is_global) throw;
      variable.error = error;
      next_ = start;
      SkipItem();
    }
    // Such a variable is set from outside and needs plain numbers to start with. A static one may
    // keep an expression, or its error, instead.
    if (variable.is_global && !variable.is_static &&
        (variable.error || variable.start->known.empty())) {
      Warn(variable.place, "the start value of " + Quoted(name) + " is no number; 0 is used");
      variable.start.reset();
      variable.error.reset();
    }
  }
  make_.uses = outside;
  // Nobody counts texts and the like.
  if (variable.type.base <= Base::kSampler && std::ranges::count(variable.type.sizes, 0))
    make_.Fail(Quoted(name) + " has no size");
  if (variable.type.base == Base::kVoid) make_.Fail(Quoted(name) + " can't be void");
  if (!variable.is_global) {
    // GLSL leaves locals without a start value undefined, so smaller ones get zeros: float a[256]
    // does, float a[257] doesn't.
    const bool is_large = variable.type.Count() > 256;  // then nobody relies on zeros
    code_ += variable.type.GlslName() + " " + variable.code;
    if (variable.start)
      code_ += " = " + variable.start->code;
    else if (!is_large)
      code_ += " = " + Expressions::Zero(variable.type).code;
    code_ += ";\n";
    // A local that isn't const can change later, so its start value must not be taken for its
    // value from here on.
    if (!variable.is_constant) variable.start.reset();
  }
  return &variable;
}

// An expression, or a list of them in brackets whose numbers fill the type.
Value ShaderReader::ReadStart(Type& type) {
  if (!Is("{")) return make_.Cast(ReadAssignment(), type);
  std::vector<Value> parts;
  ReadParts(parts);
  // The size was left open as in float2 a[] = {1, 2, 3, 4}: 4 numbers, 2 for each element, make 2
  // elements. The inner max prevents a division by zero.
  if (!type.sizes.empty() && type.sizes[0] == 0) {
    int count = 0;
    for (const Value& part : parts) count += part.type.Count();
    type.sizes[0] = std::clamp(count / std::max(type.Element().Count(), 1), 1, kLargestArray);
  }
  if (parts.size() == 1) return make_.Cast(std::move(parts[0]), type);
  return make_.Construct(type, std::move(parts));
}
// Inner brackets add to the same list, so {{1, 2}, {3, 4}} gives 1, 2, 3, 4 and only the type
// decides how they are grouped.
void ShaderReader::ReadParts(std::vector<Value>& parts) {
  const Level level(*this);
  Expect("{");
  while (!Take("}")) {  // a comma may stand behind the last one
    if (Is("{"))
      ReadParts(parts);
    else
      parts.push_back(ReadAssignment());
    if (!Take(",") && !Is("}")) Expected("'}'");
  }
}

void ShaderReader::ReadFunction(const Variable& model, std::string_view name) {
  Function function{.name = std::string(name), .code = "", .result = model.type};
  ReadParameters(function);
  Variable result;
  ReadSemantic(result);
  function.semantic = result.semantic;

  Function* known = nullptr;  // what was declared before
  for (Function& other : effect_.functions)
    if (other.name == name && !other.is_complete &&
        std::ranges::equal(other.parameters, function.parameters, {}, &Variable::type,
                           &Variable::type))
      known = &other;
  // A body takes the GLSL name of its earlier declaration, so calls written in between still fit.
  // Overloads differ in parameter types and get names of their own.
  function.code = known ? known->code : make_.NewName(name);
  // Stored before the body is read, because ReadBody puts pointers to the parameters into the
  // scope and a later move of the function could break them.
  if (known)
    *known = std::move(function);
  else
    known = &effect_.functions.emplace_back(std::move(function));
  if (!Take(";")) ReadBody(*known);
}

void ShaderReader::ReadParameters(Function& function) {
  Expect("(");
  if (Is("void") && next_[1].text == ")") Next();
  while (!Take(")")) {
    Variable parameter;
    parameter.by_rows = effect_.tokens.matrices_by_rows;
    TakeModifiers(parameter);
    // Has to come before ReadType, which takes the word away.
    parameter.dimensions = SamplerDimensions(next_->text);
    parameter.type = ReadType();
    TakeModifiers(parameter);
    if (next_->IsWord()) parameter.name = Next().text;
    parameter.code = make_.NewName(parameter.name);
    ReadSizes(parameter.type);
    ReadSemantic(parameter);
    if (Take("=")) parameter.start = ReadStart(parameter.type);
    function.parameters.push_back(std::move(parameter));
    if (!Take(",") && !Is(")")) Expected("')'");
  }
}

// An error in a function only matters when something calls it.
void ShaderReader::ReadBody(Function& function) {
  Token* const start = next_;
  const int level = level_;
  if (!Is("{")) Expected("'{'");
  make_.uses = &function.uses;
  code_.clear();
  result_ = function.result;
  scopes_.emplace_back();
  for (Variable& parameter : function.parameters) scopes_.back()[parameter.name] = &parameter;
  try {
    ReadBlock();
  } catch (const EffectError& error) {
    // Goes back to the opening bracket and skips the body as a whole, so the next declaration is
    // read as usual. If the brackets don't match either, the first error is the one thrown.
    function.error = error;
    next_ = start;
    try {
      SkipBrackets();
    } catch (const EffectError&) {  // where the function ends nobody knows
      throw *function.error;
    }
  }
  level_ = level;
  // An error can leave several scopes open; only the global one stays.
  scopes_.resize(1);
  make_.uses = &unused_;
  function.body = std::move(code_);
  // Also set after an error, so the function counts as defined and function.error tells what is
  // wrong with it.
  function.is_complete = true;
}

}  // namespace kiv::gpu::hlsl
