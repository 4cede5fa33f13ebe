/*
 * Turns operations of the effect language into GLSL text, working out their numbers beside it
 * where those of the operands are known. An operator first brings its operands to a common type
 * through SetShape, SetBase or Convert, then writes its text, and in many cases ends in Fold,
 * which puts a literal in place of a constant single number. Text that has to be named more than
 * once goes through Shorten, which declares a temporary in uses->temporaries and hands back an
 * assignment that the caller must place before the use. Impossible conversions and accesses end in
 * Fail.
 */
#include "runtime/gpu/effect_values.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <numeric>

namespace kiv::gpu::hlsl {
namespace {

// Deeper enforces this limit on nested text. Shorten and a folded literal set the depth back to 0,
// so what counts is the nesting since the last temporary.
constexpr int kMostDepth = 500;

// The list needs a space on both sides of every sign, its ends included. That way "<" is found in
// " < > <= " as a sign of its own, and not as the beginning of "<=".
bool IsSignOf(std::string_view signs, std::string_view sign) {
  const size_t place = signs.find(" " + std::string(sign) + " ");
  return place != signs.npos;
}

// Brings a number to what the base can hold: as an int, 3.7 becomes 3, -3.7 becomes -3 and 3e9
// becomes 2147483647. The clamp keeps later casts to int in range. A NaN passes through and is
// caught by the check in Fold.
double Round(double value, Base base) {
  if (base == Base::kBool) return value != 0;
  if (base == Base::kInt) return std::trunc(std::clamp(value, -2147483648.0, 2147483647.0));
  return static_cast<float>(value);
}

std::string Literal(double value, Base base) {
  if (base == Base::kBool) return value != 0 ? "true" : "false";
  const auto number = static_cast<float>(value);
  if (base == Base::kFloat && !std::isfinite(number))  // for which there is no word
    return "uintBitsToFloat(" + std::to_string(std::bit_cast<uint32_t>(number)) + "u)";
  char digits[40];
  const auto end = base == Base::kInt
                       ? std::to_chars(digits, std::end(digits), static_cast<int>(value)).ptr
                       : std::to_chars(digits, std::end(digits), number).ptr;
  std::string text(digits, end);
  // to_chars writes 2.0f as "2", which GLSL would read as an int, so it becomes "2.0". A text such
  // as "1e+20" is a float already.
  if (base == Base::kFloat && text.find_first_of(".e") == text.npos) text += ".0";
  // The parentheses keep a minus in front from joining the number's own into "--".
  return value < 0 ? "(" + text + ")" : text;
}

// Computes the numbers of a result one by one when those of all operands are known.
template <class Compute>
void Fold(Value& result, std::initializer_list<const Value*> operands, Compute compute) {
  // From here on empty numbers mean unknown. Each early return below leaves them so, and the text
  // that the caller has built stays in place.
  result.known.clear();
  result.is_constant = true;
  for (const Value* operand : operands) {
    if (operand->known.empty()) return;
    result.is_constant &= operand->is_constant;
  }
  std::vector<double> known;
  for (size_t i = 0; i < static_cast<size_t>(result.type.Count()); ++i) {
    double numbers[3] = {}, *number = numbers;
    // An operand with a single number lends it to every component: in float3 * 2, all three steps
    // read known[0] of the 2.
    for (const Value* operand : operands)
      *number++ = operand->known[operand->known.size() == 1 ? 0 : i];
    known.push_back(Round(compute(numbers[0], numbers[1], numbers[2]), result.type.base));
    // Infinity and NaN aren't kept as known numbers; the whole result counts as unknown and its
    // text stays as written.
    if (!std::isfinite(known.back())) return;
  }
  result.known = std::move(known);
  // Known isn't the same as constant: Name also gives the start value of a global that isn't
  // constant. Such numbers are carried along but must not replace the text, or a later change of
  // the variable would have no effect.
  if (!result.is_constant || !result.type.IsNumber()) return;
  result.code = Literal(result.known[0], result.type.base);
  result.is_short = true;
  result.depth = 0;
}

// Computes the result of two numbers; whole ones are rounded afterwards.
double ComputeBinary(std::string_view sign, bool whole, double a, double b) {
  switch (sign[0]) {
    case '+':
      return a + b;
    case '-':
      return a - b;
    case '*':
      return a * b;
    case '/':
      // For ints, 7 / 2 is 3.5 here and Round makes it 3. Division of an int by zero counts as 0,
      // whereas a float one gives infinity or NaN, at which Fold gives up.
      return whole && b == 0 ? 0 : a / b;
    case '%':
      return b == 0 ? 0 : std::fmod(a, b);
    case '=':
      return a == b;
    case '!':
      return a != b;
    case '&':
      return sign == "&&" ? a != 0 && b != 0 : static_cast<int>(a) & static_cast<int>(b);
    case '|':
      return sign == "||" ? a != 0 || b != 0 : static_cast<int>(a) | static_cast<int>(b);
    case '^':
      return static_cast<int>(a) ^ static_cast<int>(b);
    case '<':
      return sign == "<" ? a < b : sign == "<=" ? a <= b : std::ldexp(a, static_cast<int>(b) & 31);
    default:
      // The shift count is cut to its low five bits, so a shift by 33 is one by 1. The floor
      // matters below zero: -5 >> 1 is -2.5 and has to become -3, while the truncation in Round
      // would make it -2.
      return sign == ">"    ? a > b
             : sign == ">=" ? a >= b
                            : std::floor(std::ldexp(a, -(static_cast<int>(b) & 31)));
  }
}

}  // namespace

int Type::Count() const {
  int64_t count = int64_t{rows} * columns;
  if (structure) {
    count = 0;
    for (const Variable& member : structure->members) count += member.type.Count();
  }
  // The count is capped after each factor, so that the next product fits into 64 bits. A
  // float[2048][2048] therefore counts as 1048576 and not 4194304; for huge types this is a limit,
  // not the exact count.
  for (const int size : sizes) count = std::min<int64_t>(count * size, 1 << 20);
  return static_cast<int>(std::min<int64_t>(count, 1 << 20));
}

// Drops the outermost size: an element of float[2][3] is a float[3]. The type must be an array, as
// there has to be a first size to erase.
Type Type::Element() const {
  Type type = *this;
  type.sizes.erase(type.sizes.begin());
  return type;
}

// Pairs the members by position and compares their types, so the names of the structures play no
// part in it.
bool Type::HasSameMembers(const Type& other) const {
  return structure && other.structure && sizes == other.sizes &&
         std::ranges::equal(structure->members, other.structure->members, {}, &Variable::type,
                            &Variable::type);
}

std::string Type::Name() const {
  static constexpr const char* kNames[] = {"void",    "bool",    "int",    "float", "struct",
                                           "sampler", "texture", "shader", "string"};
  std::string name = structure ? structure->name : kNames[static_cast<int>(base)];
  if (rows > 1) name += std::to_string(rows) + "x";
  if (rows > 1 || columns > 1) name += std::to_string(columns);
  for (const int size : sizes) name += "[" + std::to_string(size) + "]";
  return name;
}

std::string Type::GlslName() const {
  static constexpr const char* kNames[] = {"void", "bool", "int", "float"};
  static constexpr const char* kVectors[] = {"", "bvec", "ivec", "vec"};
  std::string name = structure ? structure->code : "";
  // GLSL names the columns first, so a float4x3 becomes a mat4x3 with four columns of three. The
  // rows of the effect's matrices are thus GLSL's columns, and m[i] is row i in both languages;
  // Split, At and MatrixElements rely on it.
  if (rows > 1)
    name = "mat" + std::to_string(rows) + "x" + std::to_string(columns);
  else if (!structure && base <= Base::kFloat)
    name = columns > 1 ? kVectors[static_cast<int>(base)] + std::to_string(columns)
                       : kNames[static_cast<int>(base)];
  if (sizes.empty()) return name;
  // Arrays of arrays are laid out as one: float[2][3] becomes float[6]. At computes the matching
  // index.
  return name + "[" +
         std::to_string(std::accumulate(sizes.begin(), sizes.end(), 1, std::multiplies<>())) + "]";
}

int Expressions::Deeper(int depth) const {
  if (depth >= kMostDepth) Fail("this is too long for one expression");
  return depth + 1;
}

// The counter at the end keeps the names apart even if they were equal to begin with. For a count
// of 7, "a__b" gives "a_b_7", "a_" gives "a_7", and "gl_x" gives "xgl_x_7", because GLSL reserves
// the prefix gl_.
std::string Expressions::NewName(std::string_view name) {
  std::string result;
  for (const char c : name)
    if (c != '_' || !result.ends_with('_')) result += c;  // two of them are GLSL's own
  if (result.starts_with("gl_")) result.insert(0, "x");
  return result + (result.ends_with('_') ? "" : "_") + std::to_string(++names_);
}

Value Expressions::Number(double number, Base base) {
  Value value{.type = {.base = base}, .code = Literal(number, base), .is_short = true};
  value.known = {Round(number, base)};
  value.is_constant = true;
  return value;
}

Value Expressions::Name(Variable& variable) {
  Value value{.type = variable.type,
              .code = variable.code,
              .can_change = true,
              .is_short = true,
              .variable = &variable};
  // The numbers are those of the start value, and a variable that isn't constant may hold others
  // by the time the shader runs. Only a static constant whose start is constant too may be
  // replaced by its literal in Fold.
  if (variable.start && variable.is_global) {
    value.known = variable.start->known;
    value.is_constant = variable.is_static && variable.is_constant && variable.start->is_constant;
  }
  if (variable.is_global) AddOnce(uses->globals, &variable);
  return value;
}

// Moves a long text into a temporary, so that it can be named repeatedly but is computed once. For
// a vec3 "(a + b)" it declares "vec3 t_1;", returns "t_1 = (a + b), " and leaves "t_1" as the
// code. The caller has to put the returned text in front, inside parentheses, for GLSL's comma
// operator; if it is dropped, the temporary is never set. A short value returns an empty text.
std::string Expressions::Shorten(Value& value) {
  if (value.is_short) return "";
  const std::string name = NewName("t");
  uses->temporaries += value.type.GlslName() + " " + name + ";\n";
  std::string before = name + " = " + value.code + ", ";
  value.code = name;
  value.is_short = true;
  value.depth = 0;
  return before;
}

// Conversions

Value Expressions::SetShape(Value value, int rows, int columns) {
  const Type from = value.type;
  if (from.rows == rows && from.columns == columns) return value;
  Type to = from;
  to.rows = rows;
  to.columns = columns;
  if (rows > 1) to.base = Base::kFloat;
  const bool same_count = from.rows * from.columns == rows * columns;
  std::string& code = value.code;
  if (from.IsNumber()) {
    // A GLSL matrix made from one number has it on the diagonal alone. Adding the number to a
    // matrix of zeros puts it into every element.
    code = rows > 1 ? "(" + to.GlslName() + "(0.0) + float(" + code + "))"
                    : to.GlslName() + "(" + code + ")";
  } else if (from.IsMatrix() && rows * columns == 1) {
    code += "[0][0]";
  } else if (from.rows == 1 && rows == 1 && columns < from.columns) {
    code += "." + std::string("xyzw").substr(0, static_cast<size_t>(columns));
  } else if (from.IsMatrix() && rows == 1 && same_count) {
    const std::string before = Shorten(value);
    // A float2x2 becomes a vec4 row after row. The matrix is named twice, hence the Shorten.
    code = "(" + before + "vec4(" + code + "[0], " + code + "[1]))";
  } else if ((from.rows >= rows && from.columns >= columns && rows > 1) ||
             (from.rows == 1 && same_count)) {
    // Either a matrix is cut to its upper left corner, or a vector fills a type of the same count
    // in order, such as a vec4 a mat2x2.
    code = to.GlslName() + "(" + code + ")";
  } else {
    Fail(from.Name() + " can't become " + to.Name());
  }
  std::vector<double> known;
  for (int row = 0; row < rows && !value.known.empty(); ++row) {
    for (int column = 0; column < columns; ++column) {
      // Numbers are stored row by row. With equal counts the order stays as it is; when a float4x4
      // is cut to 3x3, row 1 and column 2 come from place 1 * 4 + 2 = 6.
      const int place = from.IsNumber() ? 0
                        : same_count    ? row * columns + column
                                        : row * from.columns + column;
      known.push_back(value.known[static_cast<size_t>(place)]);
    }
  }
  value.known = std::move(known);
  value.type = to;
  value.can_change = false;
  value.is_short &= !from.IsNumber() && rows == 1;
  return value;
}

Value Expressions::SetBase(Value value, Base base) {
  // A matrix comes back as it is, whatever base is asked for, because SetShape makes matrices of
  // floats.
  if (value.type.base == base || value.type.rows > 1) return value;
  // Fold clears the numbers of its result before it reads those of the operands, so the operand
  // has to be a copy.
  const Value from = value;
  value.type.base = base;
  value.code = value.type.GlslName() + "(" + value.code + ")";
  value.can_change = value.is_short = false;
  Fold(value, {&from}, [](double a, double, double) { return a; });
  return value;
}

Value Expressions::Convert(Value value, const Type& type) {
  // An index is still pending if At was given fewer indices than the array has sizes; the code
  // alone would then name the wrong thing.
  if (!value.index.empty()) Fail("a whole array of an array can't be used");
  if (value.type == type) return value;
  if (value.type.HasSameMembers(type)) return Construct(type, {std::move(value)});
  if (!value.type.IsNumeric() || !type.IsNumeric())
    Fail(value.type.Name() + " can't become " + type.Name());
  // The shape goes first, since SetBase leaves a matrix alone: a float2x2 becomes an int4 by way
  // of a vec4.
  return SetBase(SetShape(std::move(value), type.rows, type.columns), type.base);
}

// Goes beyond Convert in that it fills a structure or an array with copies of one number, as (S)0
// does. The number is shortened first, so that it is computed once for all copies, and the limit
// keeps the text from growing huge.
Value Expressions::Cast(Value value, const Type& type) {
  if (value.type == type || type.IsNumeric()) return Convert(std::move(value), type);
  const auto count = static_cast<size_t>(type.Count());
  if (!value.type.IsNumber()) return Construct(type, {std::move(value)});
  if (count > 4096) Fail(type.Name() + " is too large");
  const std::string before = Shorten(value);
  Value result = Construct(type, std::vector<Value>(count, value));
  if (!before.empty()) result.code = "(" + before + result.code + ")";
  return result;
}

Value Expressions::Zero(const Type& type) {
  // A literal zero is short and needs no temporary, so a fresh Expressions will do.
  return Expressions().Cast(Number(0, type.base == Base::kFloat ? Base::kFloat : Base::kInt), type);
}

// Takes a part down to vectors and numbers in the order in which Join uses them up: arrays by
// element, structures by member, matrices by row. A part is shortened before it is taken apart,
// because its text is repeated in every piece. Number indices are short as well, so an inner array
// whose index is still pending stays short and gets no temporary.
void Expressions::Split(Value part, const Type& type, Pieces* pieces) {
  if (!part.type.sizes.empty()) {
    pieces->before += Shorten(part);
    for (int i = 0; i < part.type.sizes[0]; ++i)
      Split(At(part, Number(i, Base::kInt)), type, pieces);
  } else if (part.type.structure) {
    pieces->before += Shorten(part);
    for (const Variable& member : part.type.structure->members)
      Split(Member(part, member.name), type, pieces);
  } else if (part.type.IsMatrix()) {
    pieces->before += Shorten(part);
    for (int i = 0; i < part.type.rows; ++i) Split(At(part, Number(i, Base::kInt)), type, pieces);
  } else if (part.type.IsNumeric()) {
    pieces->vectors.push_back(std::move(part));
  } else {
    Fail(part.type.Name() + " can't become a part of " + type.Name());
  }
}

std::string Expressions::Join(const Type& type, Pieces* pieces) {
  std::string code = type.GlslName() + "(";
  const char* comma = "";
  const auto put = [&](const std::string& text) {
    code.append(comma).append(text);
    comma = ", ";
  };
  if (!type.sizes.empty()) {
    Type element = type;
    element.sizes.clear();
    const int size = std::accumulate(type.sizes.begin(), type.sizes.end(), 1, std::multiplies<>());
    for (int i = 0; i < size; ++i) put(Join(element, pieces));
  } else if (type.structure) {
    for (const Variable& member : type.structure->members) put(Join(member.type, pieces));
  } else {
    // Takes numbers from the vectors in turn, with pieces->used counting those already gone from
    // the current one. From a vec3 v and a number n, two float2 members become "vec2(v.xy)" and
    // "vec2(v.z, n)". A vector used in portions is shortened, as it is named more than once. The
    // pieces must suffice, which Construct makes sure of by comparing the totals first.
    for (int left = type.rows * type.columns; left > 0;) {
      Value& vector = pieces->vectors[pieces->next];
      const int columns = vector.type.columns, used = pieces->used;
      const int taken = std::min(left, columns - used);
      if (taken < columns) pieces->before += Shorten(vector);
      put(taken < columns ? vector.code + "." + std::string("xyzw", used + taken).substr(used)
                          : vector.code);
      left -= taken;
      pieces->used = (used + taken) % columns;
      if (pieces->used == 0) ++pieces->next;
    }
  }
  return code + ")";
}

Value Expressions::Construct(const Type& type, std::vector<Value> parts) {
  // A lone part is converted, not counted: float3(1) spreads the number and float3 of a float4
  // cuts it, though neither has three numbers.
  if (type.IsNumeric() && parts.size() == 1) return Convert(std::move(parts[0]), type);
  Value result{.type = type};
  result.is_constant = std::ranges::all_of(parts, &Value::is_constant);
  const bool is_known =
      std::ranges::none_of(parts, [](const Value& part) { return part.known.empty(); });
  const auto is_place = [](const Value& part) {
    return part.can_change && part.type.IsNumeric() && !part.type.IsMatrix();
  };
  if (type.IsNumeric() && !type.IsMatrix() && std::ranges::all_of(parts, is_place)) {
    // A vector built of assignable ones can be assigned itself, and Assign then goes through these
    // places. They are copied here because the loop below moves the parts away.
    result.places = parts;
    result.can_change = true;
  }
  Pieces pieces;
  for (Value& part : parts) {
    if (is_known) result.known.insert(result.known.end(), part.known.begin(), part.known.end());
    Split(std::move(part), type, &pieces);
  }

  int total = 0;
  for (const Value& vector : pieces.vectors) {
    total += vector.type.columns;
    result.depth = std::max(result.depth, vector.depth);
  }
  const int count = type.Count();
  if (total != count)
    Fail(type.Name() + " takes " + std::to_string(count) + " numbers, not " +
         std::to_string(total));

  result.code = Join(type, &pieces);
  if (!pieces.before.empty()) result.code = "(" + pieces.before + result.code + ")";
  if (result.is_constant && result.type.IsNumber() && is_known)
    return Number(result.known[0], type.base);
  for (double& number : result.known)
    if (type.IsNumeric()) number = Round(number, type.base);
  return result;
}

// Operators

Type Expressions::CommonShape(const Value& a, const Value& b) const {
  for (const Value* value : {&a, &b})
    if (!value->type.IsNumeric()) Fail("no number, but " + value->type.Name());
  if (a.type.IsNumber()) return b.type;
  if (b.type.IsNumber()) return a.type;
  Type type = a.type;
  type.rows = std::min(a.type.rows, b.type.rows);
  type.columns = std::min(a.type.columns, b.type.columns);
  return type;
}

Value Expressions::Unary(std::string_view sign, Value value) {
  if (!value.type.IsNumeric()) Fail("no number, but " + value.type.Name());
  if (sign == "!") value = SetBase(std::move(value), Base::kBool);
  // GLSL has no arithmetic on bools, so they count as 0 or 1.
  if (sign != "!" && value.type.base == Base::kBool) value = SetBase(std::move(value), Base::kInt);
  if (sign == "~") value = SetBase(std::move(value), Base::kInt);
  const Value from = value;
  const bool is_not = sign == "!" && !value.type.IsNumber();
  // GLSL's ! takes a single bool, and a vector needs not().
  value.code = (is_not ? "not(" : "(" + std::string(sign)) + value.code + ")";
  value.can_change = value.is_short = false;
  value.depth = Deeper(value.depth);
  Fold(value, {&from}, [sign](double a, double, double) {
    return sign == "!" ? a == 0 : sign == "~" ? -a - 1 : sign == "-" ? -a : a;
  });
  return value;
}

Value Expressions::Binary(std::string_view sign, Value a, Value b) {
  Type type = CommonShape(a, b);
  // The bases are ordered bool, int, float, so the larger one can hold both.
  type.base = std::max(a.type.base, b.type.base);
  const bool is_logic = IsSignOf(" && || ", sign),
             is_comparison = IsSignOf(" < > <= >= == != ", sign);
  if (is_logic)
    type.base = Base::kBool;
  else if (IsSignOf(" & | ^ << >> ", sign))
    type.base = Base::kInt;
  else if (type.base == Base::kBool && !is_comparison)
    type.base = Base::kInt;

  // GLSL combines vectors and numbers only in arithmetic.
  const bool is_number = type.IsNumber();
  const bool mixes = IsSignOf(" + - * / ", sign);
  for (Value* value : {&a, &b}) {
    *value = SetBase(std::move(*value), type.base);
    if (!mixes || !value->type.IsNumber()) *value = Convert(std::move(*value), type);
  }

  Value result{.type = type};
  result.depth = Deeper(std::max(a.depth, b.depth));
  // This reads a and b when it is called, and so sees conversions made after this line.
  const auto call = [&](const char* name) { return name + ("(" + a.code) + ", " + b.code + ")"; };
  if (is_logic || is_comparison) result.type.base = Base::kBool;
  if (is_comparison && !is_number) {
    if (type.rows > 1) Fail("matrices can't be compared");
    if (type.base == Base::kBool) {
      a = SetBase(std::move(a), Base::kInt);
      b = SetBase(std::move(b), Base::kInt);
    }
    result.code = call(sign == "<"    ? "lessThan"
                       : sign == ">"  ? "greaterThan"
                       : sign == "<=" ? "lessThanEqual"
                       : sign == ">=" ? "greaterThanEqual"
                       : sign == "==" ? "equal"
                                      : "notEqual");
  } else if (is_logic && !is_number) {
    // Vectors of bools have no && in GLSL, so the ints are joined bit by bit with & or |. Both
    // sides were made bool above and are 0 or 1 here; straight from ints, 1 && 2 would become 1 &
    // 2, which is 0.
    a = SetBase(std::move(a), Base::kInt);
    b = SetBase(std::move(b), Base::kInt);
    result.code = type.GlslName() + "(" + a.code + " " + sign[0] + " " + b.code + ")";
  } else if (sign == "%" && type.base == Base::kFloat) {
    return Call("fmod", {std::move(a), std::move(b)});
  } else if (sign == "*" && a.type.IsMatrix() && b.type.IsMatrix()) {
    // The effect's * works element by element, while GLSL's * on two matrices is the matrix
    // product.
    result.code = call("matrixCompMult");
  } else if (sign == "/" && type.base == Base::kFloat && !type.IsMatrix() && !b.is_constant) {
    result.code = "(" + a.code + " * " + Call("rcp", {b}).code + ")";
  } else {
    // GLSL orders numbers but not bools; == and != work on bools as they are.
    if (is_comparison && type.base == Base::kBool && sign != "==" && sign != "!=") {
      a = SetBase(std::move(a), Base::kInt);
      b = SetBase(std::move(b), Base::kInt);
    }
    result.code = "(" + a.code + " ";
    result.code.append(sign).append(" ").append(b.code).append(")");
  }
  const bool whole = type.base == Base::kInt;
  // The operands are folded after their conversion, so that 2.7 & 3 is computed as 2 & 3.
  Fold(result, {&a, &b},
       [=](double a, double b, double) { return ComputeBinary(sign, whole, a, b); });
  return result;
}

Value Expressions::Select(Value condition, Value a, Value b) {
  Type type = a.type;
  if (a.type.IsNumeric() && b.type.IsNumeric()) {
    type = CommonShape(a, b);
    // A vector as condition shapes the result too: with a bool4, two single numbers give four.
    if (!type.IsMatrix()) type = CommonShape({.type = type}, condition);
    type.base = std::max(a.type.base, b.type.base);
  }
  a = Convert(std::move(a), type);
  b = Convert(std::move(b), type);
  Value result{.type = type};
  result.depth = Deeper(std::max({condition.depth, a.depth, b.depth}));
  if (condition.type.IsNumber() || type.rows > 1) {
    condition = Convert(std::move(condition), {.base = Base::kBool});
    result.code = "(" + condition.code + " ? " + a.code + " : " + b.code + ")";
  } else {
    Type floats = type, truths = type;
    floats.base = Base::kFloat;
    truths.base = Base::kBool;
    condition = Convert(std::move(condition), truths);
    // GLSL 3.30 has this mix for floats alone, so other bases go there and back. It picks its
    // second argument where the condition is true, which is why b stands before a.
    const Value first = SetBase(a, Base::kFloat), second = SetBase(b, Base::kFloat);
    result.code =
        type.GlslName() + "(mix(" + second.code + ", " + first.code + ", " + condition.code + "))";
  }
  if (type.IsNumeric())
    Fold(result, {&condition, &a, &b}, [](double c, double a, double b) { return c != 0 ? a : b; });
  return result;
}

Value Expressions::Assign(const Value& target, Value value) {
  if (!target.can_change) Fail("nothing can be assigned to this");
  // Member and At hand the variable on, so a write to a part of it is recorded as well.
  if (target.variable) target.variable->changes = true;
  value = Convert(std::move(value), target.type);
  Value result{.type = target.type};
  result.depth = value.depth + 1;
  if (target.places.empty()) {
    result.code = "(" + target.code + " = " + value.code + ")";
    return result;
  }
  // Gives out the value piece by piece. With float4(a.xy, b.xy) as the target and a long v, the
  // text is "(t_1 = v, (a.xy = t_1.xy), (b.xy = t_1.zw), t_1)"; the last name makes the value the
  // result of the whole.
  result.code = "(" + Shorten(value);
  std::string_view letters = "xyzw";
  for (const Value& place : target.places) {
    const auto columns = static_cast<size_t>(place.type.columns);
    result.code += Assign(place, Member(value, letters.substr(0, columns))).code + ", ";
    letters.remove_prefix(columns);
  }
  result.code += value.code + ")";
  return result;
}

Value Expressions::Step(std::string_view sign, const Value& target, bool gives_old) {
  const auto change = [&](const Value& from) {
    return Assign(target, Binary(sign.substr(1), from, Number(1, Base::kInt)));
  };
  if (!gives_old) return change(target);
  Value old = target;
  // Forces a copy even of a plain name, which would otherwise show the new value at the end. A
  // float x-- gives "(t_1 = x, (x = (t_1 - 1.0)), t_1)".
  old.is_short = false;
  const std::string before = Shorten(old);
  Value result = change(old);
  result.code = "(" + before + result.code + ", " + old.code + ")";
  return result;
}

// Parts

Value Expressions::MatrixElements(Value matrix, std::string_view name) {
  struct Element {
    int row, column;
  };
  std::vector<Element> elements;
  const int start = name.starts_with("_m") ? 0 : 1;  // _m00 is the same as _11
  const size_t length = start ? 3 : 4;
  // Eats one element at a time, four characters for _m00 and three for _11. It stops at a bad
  // index, a change of style or a fifth element, and what is left of the name then leads to the
  // error below.
  for (; name.size() >= length && name[0] == '_' && elements.size() < 4;
       name.remove_prefix(length)) {
    const int row = name[length - 2] - '0' - start, column = name[length - 1] - '0' - start;
    if (row < 0 || row >= matrix.type.rows || column < 0 || column >= matrix.type.columns) break;
    elements.push_back({row, column});
  }
  if (!name.empty() || elements.empty()) Fail(matrix.type.Name() + " has no such elements");

  Value result = matrix;
  result.type.rows = 1;
  result.type.columns = static_cast<int>(elements.size());
  result.known.clear();
  for (const auto& [row, column] : elements)
    if (!matrix.known.empty())
      result.known.push_back(matrix.known[static_cast<size_t>(row * matrix.type.columns + column)]);
  const int row = elements[0].row;
  // Elements of one row are a plain swizzle, such as "m[1].xz". A repeated letter can be read but
  // not assigned.
  if (std::ranges::all_of(elements, [&](const Element& e) { return e.row == row; })) {
    result.code += "[" + std::to_string(row) + "].";
    std::string letters;
    for (const Element& element : elements) {
      result.can_change &= letters.find("xyzw"[element.column]) == letters.npos;
      letters += "xyzw"[element.column];
    }
    result.code += letters;
    return result;
  }
  // Elements of several rows are named one by one: _11_22 becomes "(vec2(m[0][0], m[1][1]))", with
  // each kept as a place for Assign. The places carry no variable; the result keeps that of the
  // matrix, through which the change is recorded.
  const std::string before = Shorten(matrix);
  result.code = "(" + before + result.type.GlslName() + "(";
  for (const auto& [row, column] : elements) {
    Value& place = result.places.emplace_back(Value{.type = {.base = Base::kFloat}});
    place.code = matrix.code + "[" + std::to_string(row) + "][" + std::to_string(column) + "]";
    place.can_change = matrix.can_change;
    result.code += place.code + ", ";
  }
  result.code.resize(result.code.size() - 2);
  result.code += "))";
  result.is_short = false;
  return result;
}

Value Expressions::Member(Value value, std::string_view name) {
  if (!value.index.empty() || !value.type.sizes.empty()) Fail("an array has no " + Quoted(name));
  if (value.type.structure) {
    const auto& members = value.type.structure->members;
    const auto member = std::ranges::find(members, name, &Variable::name);
    if (member == members.end())
      Fail(Quoted(value.type.structure->name) + " has no " + Quoted(name));
    value.type = member->type;
    value.code += "." + member->code;
    value.known.clear();
    return value;
  }
  if (value.type.IsMatrix()) return MatrixElements(std::move(value), name);
  // The places describe the whole vector, so a part of it can't be assigned through them. At does
  // the same.
  value.can_change &= value.places.empty();
  constexpr std::string_view kLetters = "xyzwrgba";
  std::string letters;
  std::vector<double> known;
  for (const char c : name) {
    const size_t place = kLetters.find(c);
    // The remainder by 4 maps rgba onto xyzw, and the text uses the latter alone.
    if (place == kLetters.npos || static_cast<int>(place % 4) >= value.type.columns ||
        letters.size() == 4 || !value.type.IsNumeric())
      Fail(value.type.Name() + " has no " + Quoted(name));
    value.can_change &= letters.find(kLetters[place % 4]) == letters.npos;
    letters += kLetters[place % 4];
    if (!value.known.empty()) known.push_back(value.known[place % 4]);
  }
  value.known = std::move(known);
  // A number has no letters in GLSL 3.30, so x.xxx becomes "vec3(x)". A plain x.x comes back
  // unchanged and can still be assigned.
  if (value.type.IsNumber()) return SetShape(std::move(value), 1, static_cast<int>(letters.size()));
  value.type.columns = static_cast<int>(letters.size());
  value.code += "." + letters;
  return value;
}

Value Expressions::At(Value value, Value index) {
  index = Convert(std::move(index), {.base = Base::kInt});
  const bool is_array = !value.type.sizes.empty();
  const int size = is_array                ? value.type.sizes[0]
                   : value.type.IsMatrix() ? value.type.rows
                                           : value.type.columns;
  const int place = index.known.empty() ? 0 : static_cast<int>(index.known[0]);
  const bool is_inside = place >= 0 && place < size;
  if (!is_array && (!value.type.IsNumeric() || value.type.IsNumber()))
    Fail(value.type.Name() + " is no array");
  // An index that is known but not constant may yet change, so being outside only costs the
  // numbers below and is no error.
  if (!is_inside && index.is_constant) Fail("there is no element " + index.code);

  Type element = value.type;
  if (is_array)
    element = value.type.Element();
  else if (value.type.IsMatrix())
    element.rows = 1;
  else
    element.columns = 1;
  const auto count = static_cast<size_t>(element.Count());
  if (is_inside && !index.known.empty() && !value.known.empty())
    value.known = std::vector(value.known.begin() + static_cast<ptrdiff_t>(count) * place,
                              value.known.begin() + static_cast<ptrdiff_t>(count) * (place + 1));
  else
    value.known.clear();
  value.depth = Deeper(std::max(value.depth, index.depth));
  value.can_change &= value.places.empty();
  value.is_short &= index.is_short;
  value.is_constant &= index.is_constant;
  value.index += index.code;
  value.type = element;
  if (!element.sizes.empty()) {  // GLSL 3.30 has no arrays of arrays, so they are one
    // For float a[2][3], a[i][j] first leaves "(i) * 3 + " pending and then becomes "a[(i) * 3 +
    // j]". The parentheses make a third index multiply the whole sum before it. Until the last
    // index arrives the code still names the entire array, and Convert and Member refuse such a
    // value.
    value.index = "(" + value.index + ") * " + std::to_string(element.sizes[0]) + " + ";
    return value;
  }
  value.code += "[" + value.index + "]";
  value.index.clear();
  return value;
}

}  // namespace kiv::gpu::hlsl
