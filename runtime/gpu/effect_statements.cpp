/*
 * Translates HLSL statements and expressions into GLSL while going through the tokens once,
 * without building a tree. ReadStatement chooses by the first token and appends the text to code_,
 * while the expression methods return a Value that carries its own code and type, put together by
 * make_. Expressions descend from loose to tight binding: ReadExpression, ReadAssignment,
 * ReadChoice, ReadBinary, ReadUnary, ReadParts, ReadPrimary. Brackets, indices and arguments lead
 * back up, so the Level taken in statements, assignments and unary operators bounds the recursion.
 */
#include <algorithm>
#include <charconv>

#include "runtime/gpu/effect_shader_reader.h"

namespace kiv::gpu::hlsl {
namespace {

// Longer code would keep the driver busy for minutes.
constexpr size_t kLongestFunction = 1 << 20;

// ReadAssignment cuts off the last "=" to get the operator, so "<<=" becomes "<<".
constexpr std::string_view kAssignments[] = {
    "=", "+=", "-=", "*=", "/=", "%=", "&=", "|=", "^=", "<<=", ">>="};
// A higher rank binds tighter. Ranks start at 1, so ReadBinary(0) takes every operator here.
constexpr struct {
  std::string_view sign;
  int rank;
} kOperators[] = {{"||", 1}, {"&&", 2}, {"|", 3}, {"^", 4},  {"&", 5},  {"==", 6},
                  {"!=", 6}, {"<", 7},  {">", 7}, {"<=", 7}, {">=", 7}, {"<<", 8},
                  {">>", 8}, {"+", 9},  {"-", 9}, {"*", 10}, {"/", 10}, {"%", 10}};

// How much a conversion loses; -1 when it isn't possible.
int ConversionCost(const Type& from, const Type& to) {
  if (from == to) return 0;
  if (from.HasSameMembers(to)) return 1;
  if (!from.IsNumeric() || !to.IsNumeric()) return -1;
  // A change of base adds 1 to the cost of the change in shape: int to float costs 1, int to
  // float4 11, float4 to float2 100 and float4 to int2 101.
  const int base = from.base != to.base;
  if (from.rows == to.rows && from.columns == to.columns) return base;
  if (from.IsNumber()) return base + 10;
  if (to.IsNumber() ||
      (from.rows >= to.rows && from.columns >= to.columns && from.IsMatrix() == to.IsMatrix()))
    return base + 100;
  // What is left would need members that aren't there, as float2 to float3 does, or would mix
  // vectors with matrices.
  return -1;
}

}  // namespace

// Statements

void ShaderReader::ReadBlock() {
  Expect("{");
  code_ += "{\n";
  // Names declared inside vanish with this scope at the closing bracket.
  scopes_.emplace_back();
  while (!Take("}")) {
    // Next() stays on the empty token at the end of the text, so the end has to be noticed here.
    if (AtEnd()) Expected("'}'");
    ReadStatement();
  }
  scopes_.pop_back();
  code_ += "}\n";
}

Value ShaderReader::ReadCondition() {
  Expect("(");
  // GLSL accepts only a bool as a condition, while HLSL also takes numbers, as in if (count).
  Value value = make_.Convert(ReadExpression(), {.base = Base::kBool});
  Expect(")");
  return value;
}

void ShaderReader::ReadStatement() {
  const Level level(*this);
  if (code_.size() > kLongestFunction) make_.Fail("the function is too long");
  while (Is("[")) SkipBrackets();  // [unroll] and other advice
  // The brackets are needed even for one statement: a lone ";" writes nothing, and without them
  // the statement after it would become the body.
  const auto read_inside = [&] {
    code_ += "{\n";
    ReadStatement();
    code_ += "}\n";
  };
  if (Is("{")) return ReadBlock();
  if (Take(";")) return;
  if (Take("if")) {
    code_ += "if (" + ReadCondition().code + ") ";
    read_inside();
    if (!Take("else")) return;
    code_ += "else ";
    return read_inside();
  }
  if (Take("for")) return ReadFor();
  if (Take("while")) {
    code_ += "while (" + ReadCondition().code + ") ";
    return read_inside();
  }
  if (Take("do")) {
    code_ += "do ";
    read_inside();
    Expect("while");
    code_ += "while (" + ReadCondition().code + ");\n";
    return Expect(";");
  }
  if (Take("switch")) return ReadSwitch();
  if (Is("asm")) throw EffectError(next_->place, "assembly can't be translated");
  if (Take("return")) {
    code_ += "return";
    // GLSL converts less by itself than HLSL does, so the value gets the declared type of the
    // function here.
    if (!Is(";")) code_ += " " + make_.Convert(ReadExpression(), result_).code;
    code_ += ";\n";
    return Expect(";");
  }
  if (Is("break") || Is("continue") || Is("discard")) {
    code_.append(Next().text).append(";\n");
    return Expect(";");
  }

  Variable model;
  // A type with "(" behind it is a constructor such as float3(1, 2, 3), which starts an
  // expression. Looking one token further is possible because the empty token follows the last
  // real one.
  if (TakeModifiers(model) || (IsType() && next_[1].text != "(")) {
    model.type = ReadType();
    // Modifiers may also stand behind the type, as in "float const x". A type with only ";" behind
    // it, such as a struct, declares no variable.
    TakeModifiers(model);
    if (!Take(";")) ReadVariables(model, ExpectWord("a name").text);
    return;
  }
  code_ += ReadExpression().code + ";\n";
  Expect(";");
}

// Variables that are declared in the brackets still exist after the loop.
void ShaderReader::ReadFor() {
  Expect("(");
  // This reads the start of the loop with its ";" and writes it ahead of the loop, which is why
  // the "for" that follows begins with an empty part.
  ReadStatement();
  code_ += "for (; ";
  if (!Is(";")) code_ += make_.Convert(ReadExpression(), {.base = Base::kBool}).code;
  Expect(";");
  code_ += "; ";
  if (!Is(")")) code_ += ReadExpression().code;
  Expect(")");
  code_ += ") {\n";
  ReadStatement();
  code_ += "}\n";
}

void ShaderReader::ReadSwitch() {
  Expect("(");
  code_ += "switch (" + make_.Convert(ReadExpression(), {.base = Base::kInt}).code + ") {\n";
  Expect(")");
  Expect("{");
  while (!Take("}")) {
    if (Take("default")) {
      code_ += "default:\n";
      Expect(":");
    } else if (Take("case")) {
      // ReadChoice leaves out commas and assignments, and takes a ":" only after its own "?", so
      // the one that ends the label is still there.
      code_ += "case " + make_.Convert(ReadChoice(), {.base = Base::kInt}).code + ":\n";
      Expect(":");
    } else {
      ReadStatement();
    }
  }
  code_ += "}\n";
}

// Expressions

Value ShaderReader::ReadExpression() {
  Value value = ReadAssignment();
  while (Take(",")) {
    Value next = ReadAssignment();
    // The last value gives the type, and the earlier ones live on only in the code: "a, b, c"
    // becomes "((a, b), c)". The result can't be assigned to, and is constant only if all its
    // parts are.
    next.code = "(" + value.code + ", " + next.code + ")";
    next.depth = std::max(value.depth, next.depth) + 1;
    next.can_change = next.is_short = false;
    next.is_constant &= value.is_constant;
    value = std::move(next);
  }
  return value;
}

Value ShaderReader::ReadAssignment() {
  const Level level(*this);
  Value target = ReadChoice();
  const auto* const found = std::ranges::find(kAssignments, next_->text);
  if (found == std::end(kAssignments)) return target;
  Next();
  // The call to itself groups from the right: a = b = c is a = (b = c).
  Value value = ReadAssignment();
  // a += b is written as a = a + b, so the target is used twice and must not be moved from here.
  if (*found != "=")
    value = make_.Binary(found->substr(0, found->size() - 1), target, std::move(value));
  return make_.Assign(target, std::move(value));
}

Value ShaderReader::ReadChoice() {
  Value condition = ReadBinary(0);
  if (!Take("?")) return condition;
  Value first = ReadAssignment();
  Expect(":");
  return make_.Select(std::move(condition), std::move(first), ReadAssignment());
}

Value ShaderReader::ReadBinary(int least_rank) {
  Value value = ReadUnary();
  for (;;) {
    const auto* const found =
        std::ranges::find(kOperators, next_->text, [](const auto& o) { return o.sign; });
    // Stopping at an equal rank groups from the left. In 8 - 3 - 2 the right side is read with
    // rank 9, gets 3 and stops at the second "-", which makes (8 - 3) - 2. In 1 + 2 * 3 the "*"
    // has rank 10, so the right side takes 2 * 3.
    if (found == std::end(kOperators) || found->rank <= least_rank) return value;
    Next();
    value = make_.Binary(found->sign, std::move(value), ReadBinary(found->rank));
  }
}

Value ShaderReader::ReadUnary() {
  const Level level(*this);
  for (const std::string_view sign : {"-", "+", "!", "~"})
    if (Take(sign)) return make_.Unary(sign, ReadUnary());
  if (Is("++") || Is("--")) {
    const std::string_view sign = Next().text;
    return make_.Step(sign, ReadUnary(), false);
  }
  if (Is("(")) {  // (float3)x
    ++next_;
    if (IsType()) {
      Token* const start = next_;
      Type type = ReadType();
      ReadSizes(type);
      // The cast binds tighter than binary operators: (float3)x * 2 converts only x.
      if (Take(")")) return make_.Cast(ReadUnary(), type);
      next_ = start;  // float3(1, 2, 3) in brackets
    }
    // ReadPrimary expects to see the bracket itself.
    --next_;
  }
  return ReadParts(ReadPrimary());
}

Value ShaderReader::ReadParts(Value value) {
  for (;;) {
    if (Take(".")) {
      value = make_.Member(std::move(value), ExpectWord("a name").text);
    } else if (Take("[")) {
      Value index = ReadExpression();
      Expect("]");
      value = make_.At(std::move(value), std::move(index));
    } else if (Is("++") || Is("--")) {
      value = make_.Step(Next().text, value, true);
    } else {
      return value;
    }
  }
}

Value ShaderReader::ReadPrimary() {
  if (Take("(")) {
    Value value = ReadExpression();
    Expect(")");
    return value;
  }
  if (next_->IsNumber()) {
    const std::string_view text = Next().text;
    const char* const end = text.data() + text.size();
    if (text.starts_with("0x") || text.starts_with("0X")) {
      // Reading the bits without a sign lets 0xFFFFFFFF through, which becomes -1.
      uint32_t bits = 0;
      std::from_chars(text.data() + 2, end, bits, 16);
      return Expressions::Number(static_cast<int32_t>(bits), Base::kInt);
    }
    double number = 0;
    std::from_chars(text.data(), end, number);
    // "3" is an int, while "3.0", "3f" and "1e3" are floats. The conversion above stops by itself
    // at a suffix.
    const bool is_whole = text.find_first_of(".eEfFhH") == text.npos;
    return Expressions::Number(number, is_whole ? Base::kInt : Base::kFloat);
  }
  if (Is("true") || Is("false")) return Expressions::Number(Next().text == "true", Base::kBool);
  if (IsType()) {  // float3(1, 2, 3)
    const Type type = ReadType();
    return make_.Construct(type, ReadArguments());
  }
  const Token& name = ExpectWord("a value");
  if (Is("(")) return ReadCall(name.text);
  if (Variable* const variable = Find(name.text)) return make_.Name(*variable);
  // Other spellings such as TRUE come after the variables, so a variable with that name wins.
  if (IsSameWord(name.text, "true") || IsSameWord(name.text, "false"))
    return Expressions::Number(IsSameWord(name.text, "true"), Base::kBool);
  throw EffectError(name.place, Quoted(name.text) + " is unknown");
}

std::vector<Value> ShaderReader::ReadArguments() {
  std::vector<Value> arguments;
  Expect("(");
  while (!Take(")")) {
    arguments.push_back(ReadAssignment());
    if (!Take(",") && !Is(")")) Expected("')'");
  }
  return arguments;
}

Value ShaderReader::ReadCall(std::string_view name) {
  // Reading the arguments moves the place, and errors should point to the call.
  const Place place = make_.place;
  std::vector<Value> arguments = ReadArguments();
  Function* best = nullptr;
  int best_cost = 0;
  bool has_name = false;
  // Picks the function whose arguments lose least, and the earlier one on a tie. With an int,
  // f(float) costs 1 and wins over f(float3) at 11. A missing argument is free if its parameter
  // has a start value, and rules the function out otherwise.
  for (Function& function : effect_.functions) {
    if (function.name != name) continue;
    has_name = true;
    const auto& parameters = function.parameters;
    if (arguments.size() > parameters.size()) continue;
    int cost = 0;
    for (size_t i = 0; i < parameters.size() && cost >= 0; ++i) {
      const int one = i < arguments.size()  ? ConversionCost(arguments[i].type, parameters[i].type)
                      : parameters[i].start ? 0
                                            : -1;
      cost = one < 0 ? -1 : cost + one;
    }
    if (cost < 0 || (best && cost >= best_cost)) continue;
    best = &function;
    best_cost = cost;
  }
  make_.place = place;
  if (best) return make_.Call(*best, std::move(arguments));
  // A function of the file doesn't hide a built-in one of the same name: when none of its versions
  // fits, the built-in one is tried.
  if (!has_name || Expressions::IsFunction(name)) return make_.Call(name, std::move(arguments));
  std::string types;
  for (const Value& argument : arguments)
    types += (types.empty() ? "" : ", ") + argument.type.Name();
  make_.Fail("no " + Quoted(name) + " takes (" + types + ")");
}

}  // namespace kiv::gpu::hlsl
