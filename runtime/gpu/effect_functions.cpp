/*
 * Turns function calls in HLSL expressions into GLSL text and, where the arguments are known,
 * works out the resulting numbers ahead. A call by name goes to Call with a string, which hands
 * texture reads, mul, transpose and determinant to methods of their own and looks up the rest in
 * kBuiltIns; calls of the effect's own functions take the overload with a Function. Arguments are
 * converted before their code is joined, and what the text relies on (functions, helpers,
 * samplers) is noted in the shared uses. Lend collects the copying that output parameters need in
 * an Around, and Surround must wrap the finished call with it.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "runtime/gpu/effect_values.h"

// Calls of the effect's functions and of HLSL's own.
namespace kiv::gpu::hlsl {
namespace {

// One degree in radians, about 0.01745: radians multiplies by it and degrees divides by it.
constexpr double kDegree = std::numbers::pi / 180;

// The first letter of types is the result and the others are the parameters, so "fTT" takes two
// vectors and gives one number. Call checks the number of arguments against this string. A formula
// in glsl names its parameters a, b and c, so an entry can have three at most.
struct BuiltIn {
  std::string_view name;
  // The types of the result and the parameters:
  //   T  as many numbers as the shortest vector has; B the same of truth values
  //   N  the same, and whole numbers stay whole
  //   O  the same, for a variable that gets a result
  //   f  one number; b one truth value; 3 and 4 that many numbers; I four whole ones; v nothing
  std::string_view types;
  // The name in GLSL, or what the function computes from a, b and c, which may be of type T. These
  // follow the console's chip: it ignores the sign of a number for roots, logarithms and powers,
  // and gives a vector without length no direction. For it, 0 times anything is 0, so nothing may
  // become infinite here.
  std::string_view glsl;
  // Works on one component at a time, and parameters that the function doesn't have arrive as 0.
  // Where it is null, Call tries ComputeWhole instead.
  double (*compute)(double a, double b, double c) = nullptr;  // for start values
};

// An entry whose glsl has neither a space nor a bracket is the plain name of a GLSL function and
// is called directly; anything else becomes the body of a helper. The lower bound 1e-37 keeps
// logarithms finite: log2 of it is about -123, where log2 of 0 would be infinite. The functions
// for start values don't have these bounds, because ComputeEach drops results that aren't finite.
// The order of min and max in clamp makes the upper limit win if the limits are reversed.
constexpr BuiltIn kBuiltIns[] = {
    {"abs", "NN", "abs", [](double a, double, double) { return std::abs(a); }},
    {"acos", "TT", "atan(sqrt(abs(1.0 - a * a)), a)",
     [](double a, double, double) { return std::atan2(std::sqrt(std::abs(1 - a * a)), a); }},
    {"all", "bB", "a == T(true)"},
    {"any", "bB", "a != T(false)"},
    {"asin", "TT", "atan(a, sqrt(abs(1.0 - a * a)))",
     [](double a, double, double) { return std::atan2(a, std::sqrt(std::abs(1 - a * a))); }},
    {"atan", "TT", "atan", [](double a, double, double) { return std::atan(a); }},
    {"atan2", "TTT", "atan", [](double a, double b, double) { return std::atan2(a, b); }},
    {"ceil", "TT", "ceil", [](double a, double, double) { return std::ceil(a); }},
    {"clamp", "NNNN", "clamp",
     [](double a, double b, double c) { return std::min(std::max(a, b), c); }},
    {"clip", "vT", "if (dot(min(a, 0.0), T(1.0)) < 0.0) discard"},
    {"cos", "TT", "cos", [](double a, double, double) { return std::cos(a); }},
    {"cosh", "TT", "cosh", [](double a, double, double) { return std::cosh(a); }},
    {"cross", "333", "cross"},
    {"D3DCOLORtoUBYTE4", "I4", "ivec4(a.zyxw * 255.002)"},
    {"ddx", "TT", "dFdx"},
    {"ddy", "TT", "dFdy"},
    {"degrees", "TT", "degrees", [](double a, double, double) { return a / kDegree; }},
    {"distance", "fTT", "distance"},
    {"dot", "fTT", "dot"},
    {"dst", "444", "vec4(1.0, a.y * b.y, a.z, b.w)"},
    {"exp", "TT", "exp", [](double a, double, double) { return std::exp(a); }},
    {"exp2", "TT", "exp2", [](double a, double, double) { return std::exp2(a); }},
    {"faceforward", "TTTT", "faceforward"},
    {"floor", "TT", "floor", [](double a, double, double) { return std::floor(a); }},
    {"fmod", "TTT", "a - b * trunc(a / b)",
     [](double a, double b, double) { return std::fmod(a, b); }},
    {"frac", "TT", "fract", [](double a, double, double) { return a - std::floor(a); }},
    {"frexp", "TTO", "(b = floor(log2(abs(a) + 1e-37)) + 1.0, a * exp2(-b))"},
    {"fwidth", "TT", "fwidth"},
    {"isfinite", "TT", "1.0 - max(T(isinf(a)), T(isnan(a)))"},
    {"isinf", "BT", "isinf"},
    {"isnan", "BT", "isnan"},
    {"ldexp", "TTT", "a * exp2(b)", [](double a, double b, double) { return a * std::exp2(b); }},
    {"length", "fT", "length"},
    {"lerp", "TTTT", "mix", [](double a, double b, double c) { return a + c * (b - a); }},
    {"lit", "4fff", "vec4(1.0, max(a, 0.0), a > 0.0 && b > 0.0 ? pow(b, c) : 0.0, 1.0)"},
    {"log", "TT", "log(max(abs(a), 1e-37))", [](double a, double, double) { return std::log(a); }},
    {"log10", "TT", "log2(max(abs(a), 1e-37)) * 0.30103",
     [](double a, double, double) { return std::log10(a); }},
    {"log2", "TT", "log2(max(abs(a), 1e-37))",
     [](double a, double, double) { return std::log2(a); }},
    {"mad", "TTTT", "a * b + c", [](double a, double b, double c) { return a * b + c; }},
    {"max", "NNN", "max", [](double a, double b, double) { return std::max(a, b); }},
    {"min", "NNN", "min", [](double a, double b, double) { return std::min(a, b); }},
    {"modf", "TTO", "(b = trunc(a), a - b)"},
    {"normalize", "TT", "a * inversesqrt(max(dot(a, a), 1e-37))"},
    {"pow", "TTT", "pow(max(abs(a), 1e-37), b)",
     [](double a, double b, double) { return std::pow(a, b); }},
    {"radians", "TT", "radians", [](double a, double, double) { return a * kDegree; }},
    {"rcp", "TT", "clamp(1.0 / a, -1e38, 1e38)", [](double a, double, double) { return 1 / a; }},
    {"reflect", "TTT", "reflect"},
    {"refract", "TTTf", "refract"},
    {"round", "TT", "round", [](double a, double, double) { return std::round(a); }},
    {"rsqrt", "TT", "inversesqrt(max(abs(a), 1e-37))",
     [](double a, double, double) { return 1 / std::sqrt(a); }},
    {"saturate", "TT", "clamp(a, 0.0, 1.0)",
     [](double a, double, double) { return std::clamp(a, 0.0, 1.0); }},
    {"sign", "NN", "sign", [](double a, double, double) { return double((a > 0) - (a < 0)); }},
    {"sin", "TT", "sin", [](double a, double, double) { return std::sin(a); }},
    {"sincos", "vTOO", "b = sin(a), c = cos(a)"},
    {"sinh", "TT", "sinh", [](double a, double, double) { return std::sinh(a); }},
    {"smoothstep", "TTTT", "smoothstep"},
    {"sqrt", "TT", "sqrt(abs(a))", [](double a, double, double) { return std::sqrt(a); }},
    {"step", "TTT", "step", [](double a, double b, double) { return double(b >= a); }},
    {"tan", "TT", "tan", [](double a, double, double) { return std::tan(a); }},
    {"tanh", "TT", "tanh", [](double a, double, double) { return std::tanh(a); }},
    {"trunc", "TT", "trunc", [](double a, double, double) { return std::trunc(a); }},
};

// Compares names exactly, with upper and lower case. The pointer leads into the constant table, so
// it stays valid; null means that the name isn't there.
const BuiltIn* FindBuiltIn(std::string_view name) {
  const auto* const found = std::ranges::find(kBuiltIns, name, &BuiltIn::name);
  return found == std::end(kBuiltIns) ? nullptr : found;
}

// No start is the beginning of another one, so the first that fits decides: "tex2Dlod" is
// accepted, and "tex2Dsize" is refused without trying the others.
bool IsTextureFunction(std::string_view name) {
  for (const std::string_view start : {"tex1D", "tex2D", "tex3D", "texCUBE"}) {
    if (!name.starts_with(start)) continue;
    const std::string_view rest = name.substr(start.size());
    return rest.empty() || rest == "lod" || rest == "bias" || rest == "grad" || rest == "proj";
  }
  return false;
}

// The search goes on behind the inserted text, so a replacement that contains the searched text
// isn't replaced again. The searched text must not be empty, or the loop would find it at every
// place without end.
std::string ReplaceAll(std::string text, std::string_view what, std::string_view with) {
  for (size_t at = 0; (at = text.find(what, at)) != text.npos; at += with.size())
    text.replace(at, what.size(), with);
  return text;
}

// Functions that make one number or direction from whole vectors, for start values.
std::vector<double> ComputeWhole(std::string_view name, const std::vector<Value>& arguments) {
  const auto dot = [](const std::vector<double>& a, const std::vector<double>& b) {
    double sum = 0;
    for (size_t i = 0; i < a.size(); ++i) sum += a[i] * b[i];
    return sum;
  };
  // For a function of one argument, back() is that same argument, so length and normalize pass the
  // comparison of sizes too.
  const std::vector<double>&a = arguments[0].known, &b = arguments.back().known;
  if (a.empty() || b.size() != a.size()) return {};
  if (name == "dot") return {dot(a, b)};
  if (name == "length") return {std::sqrt(dot(a, a))};
  if (name == "cross")
    return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
  // Other functions without compute, such as ddx or refract, end here and stay unknown. So does
  // the direction of a vector without length, which would need a division by 0.
  if (name != "normalize" || dot(a, a) == 0) return {};
  std::vector<double> direction = a;
  // The length is taken from a, which stays as it was; direction already changes during the loop.
  for (double& number : direction) number /= std::sqrt(dot(a, a));
  return direction;
}

// The same number by number; nothing when one of them can't be known.
std::vector<double> ComputeEach(double (*compute)(double, double, double),
                                const std::vector<Value>& arguments, int count) {
  std::vector<double> known;
  for (const Value& argument : arguments)
    if (argument.known.empty()) return {};
  // Gives 0 for parameters that the function doesn't have, so that one signature of compute serves
  // one to three arguments.
  const auto at = [&](size_t argument, int i) {
    return argument < arguments.size() ? arguments[argument].known[i] : 0;
  };
  for (int i = 0; i < count; ++i) {
    // Rounded to float, the precision that the value would have in a shader. The square root of -1
    // or the logarithm of 0 makes the whole result unknown rather than keeping a number that isn't
    // finite.
    known.push_back(static_cast<float>(compute(at(0, i), at(1, i), at(2, i))));
    if (!std::isfinite(known.back())) return {};
  }
  return known;
}

// The type that a letter of BuiltIn::types stands for, when T is this type.
Type TypeOf(char letter, Type type) {
  switch (letter) {
    case 'f':
      return {.base = Base::kFloat};
    case 'b':
      return {.base = Base::kBool};
    case 'v':
      return {.base = Base::kVoid};
    case 'I':
      return {.base = Base::kInt, .columns = 4};
    case '3':
    case '4':
      return {.base = Base::kFloat, .columns = letter - '0'};
    // Only the base changes, so isnan of three numbers gives three truth values.
    case 'B':
      type.base = Base::kBool;
      return type;
    // T, N and O are the common type as it is: TypeOfCall has already decided whether an N is
    // whole.
    default:
      return type;
  }
}

// A function in GLSL that computes a, b and c as BuiltIn::glsl says.
std::string DefineHelper(const std::string& name, std::string_view types, const Type& type,
                         std::string_view glsl) {
  // For saturate on a type that GLSL calls vec3, this writes "vec3 hlsl_saturate(vec3 a) { return
  // clamp(a, 0.0, 1.0); }". Parameters marked O are written as out, so the formula can assign to
  // them.
  const Type result = TypeOf(types[0], type);
  std::string definition = result.GlslName() + " " + name + "(";
  for (size_t i = 1; i < types.size(); ++i)
    definition += (i > 1 ? ", " : "") + std::string(types[i] == 'O' ? "out " : "") +
                  TypeOf(types[i], type).GlslName() + " " + "abc"[i - 1];
  // Without a result the formula stands as a statement of its own, which clip needs for its "if
  // (...) discard".
  definition += result.base == Base::kVoid ? ") { " : ") { return ";
  // T( in a formula becomes a constructor of the actual type. For all on a bvec3, "a == T(true)"
  // turns into "a == bvec3(true)", which compares the whole vectors and gives one truth value.
  return definition + ReplaceAll(std::string(glsl), "T(", type.GlslName() + "(") + "; }\n";
}

}  // namespace

// Prepares a variable for an output parameter. GLSL converts no types there, so the variable
// itself is passed only if its type is the same and no places are chosen from it; otherwise a copy
// is passed and assigned back after the call. The variable is marked as changed in both cases.
Value Expressions::Lend(Value variable, const Type& type, bool takes, Around* around) {
  if (!variable.can_change) Fail("a variable is needed for what a function gives back");
  if (variable.variable) variable.variable->changes = true;
  if (variable.type == type && variable.places.empty()) return variable;
  Value copy = takes ? Convert(variable, type) : Zero(type);
  // The copy has to be a real variable that the function can write to. Flags and known numbers
  // taken over from the original would describe the value before the call, so they go before
  // Shorten sees it.
  copy.is_short = copy.is_constant = false;
  copy.known.clear();
  around->before += Shorten(copy);
  around->after += ", " + Assign(variable, copy).code;
  return copy;
}

// Joins the copying and the call with comma operators, so that the whole remains one expression.
// With t as the copy of x and r as the kept result, f(x) becomes "(t = x, r = f(t), x = t, r)".
// Without a result the part with r is left out.
Value Expressions::Surround(Value call, const Around& around) {
  if (around.after.empty()) return call;
  std::string code = around.before, result;
  if (call.type.base != Base::kVoid) {
    code += Shorten(call);
    // Removes the ", " at the end of what Shorten wrote, as around.after begins with a comma of
    // its own.
    code.resize(code.size() - 2);
    result = ", " + call.code;
    call.is_short = false;
  } else {
    code += call.code;
  }
  call.code = "(" + code + around.after + result + ")";
  return call;
}

// Arguments are handled in the order of the parameters. One that the call leaves out gets the
// parameter's start value, or zero if there is none.
Value Expressions::Call(Function& function, std::vector<Value> arguments) {
  AddOnce(uses->functions, &function);
  Value result{.type = function.result, .code = function.code + "("};
  Around around;
  const char* comma = "";
  for (size_t i = 0; i < function.parameters.size(); ++i) {
    const Variable& parameter = function.parameters[i];
    Value argument = i < arguments.size() ? std::move(arguments[i])
                     : parameter.start    ? *parameter.start
                                          : Zero(parameter.type);
    result.depth = std::max(result.depth, Deeper(argument.depth));
    // Textures get no place in the GLSL call. The comma is set only after an argument has been
    // written, so a texture in first place leaves no stray one.
    if (parameter.type.base == Base::kTexture) continue;
    // What the function's body noted about its sampler parameter is passed on to the caller's
    // sampler, and so through several calls up to the global one.
    if (parameter.dimensions) NoteDimensions(argument, parameter.dimensions);
    argument = parameter.gives ? Lend(std::move(argument), parameter.type, parameter.takes, &around)
                               : Convert(std::move(argument), parameter.type);
    result.code.append(comma).append(argument.code);
    comma = ", ";
  }
  result.code += ")";
  return Surround(std::move(result), around);
}

// Has to accept the same names that Call treats specially before its search in kBuiltIns, as mul,
// transpose and determinant aren't in the table.
bool Expressions::IsFunction(std::string_view name) {
  return FindBuiltIn(name) || IsTextureFunction(name) || name == "mul" || name == "transpose" ||
         name == "determinant";
}

// A vector counts as a row before a matrix, and as a column behind it.
Value Expressions::Multiply(Value a, Value b) {
  for (Value* value : {&a, &b}) {
    if (!value->type.IsNumeric()) Fail("no number, but " + value->type.Name());
    *value = SetBase(std::move(*value), Base::kFloat);
  }
  if (a.type.IsNumber() || b.type.IsNumber()) return Binary("*", std::move(a), std::move(b));
  if (!a.type.IsMatrix() && !b.type.IsMatrix()) return Call("dot", {std::move(a), std::move(b)});
  // The sides that meet are cut to the shorter one. A matrix of 3 rows and 4 columns times a
  // vector of 3 numbers has an inner size of 3, so the matrix loses its last column and the result
  // has 3 numbers, one for each row.
  const int inner = std::min(a.type.columns, b.type.IsMatrix() ? b.type.rows : b.type.columns);
  a = SetShape(std::move(a), a.type.rows, inner);
  b = b.type.IsMatrix() ? SetShape(std::move(b), inner, b.type.columns)
                        : SetShape(std::move(b), 1, inner);
  Value result{.type = {.base = Base::kFloat}};
  result.type.rows = a.type.IsMatrix() && b.type.IsMatrix() ? a.type.rows : 1;
  result.type.columns = b.type.IsMatrix() ? b.type.columns : a.type.rows;
  // The order is reversed because a row in HLSL is a column in GLSL: the transpose of a product is
  // the product of the transposes in opposite order. Swapping the two back would multiply by the
  // transposed matrices.
  result.code = "(" + b.code + " * " + a.code + ")";
  result.depth = std::max(a.depth, b.depth) + 1;
  return result;
}

// A global sampler is noted in uses together with its dimensions, so one that is read in two ways
// gets two entries. A local one keeps the dimensions of its first use.
void Expressions::NoteDimensions(const Value& sampler, int dimensions) const {
  Variable* const variable = sampler.variable;
  if (variable && variable->is_global)
    AddOnce(uses->samplers, {variable, dimensions});
  else if (variable && !variable->dimensions)
    variable->dimensions = dimensions;
}

Value Expressions::CallTexture(std::string_view name, std::vector<Value>& arguments) {
  if (arguments.size() < 2 || arguments[0].type != Type{.base = Base::kSampler})
    Fail(Quoted(name) + " takes a sampler and a place");
  const bool is_cube = name.starts_with("texCUBE");
  std::string_view form = name.substr(is_cube ? 7 : 5);
  // Cubes are noted as 6 but are read with a direction of 3 numbers. tex1D counts as 2, since its
  // texture has a height as well.
  const int dimensions = is_cube ? 6 : std::max(name[3] - '0', 2), places = std::min(dimensions, 3);
  // tex2D with four arguments carries its own derivatives and is the same as tex2Dgrad.
  if (form.empty() && arguments.size() == 4) form = "grad";
  NoteDimensions(arguments[0], dimensions);

  const auto vector = [&](Value value, int columns) {
    // Pictures of one dimension are one texel high.
    if (name[3] == '1' && columns == 2)
      return Construct(
                 {.base = Base::kFloat, .columns = 2},
                 {Convert(std::move(value), {.base = Base::kFloat}), Number(0.5, Base::kFloat)})
          .code;
    return Convert(std::move(value), {.base = Base::kFloat, .columns = columns}).code;
  };
  Value result{.type = {.base = Base::kFloat, .columns = 4}};
  for (const Value& argument : arguments)
    result.depth = std::max(result.depth, Deeper(argument.depth));
  const std::string& picture = arguments[0].code;
  if (form.empty()) {
    result.code = "texture(" + picture + ", " + vector(arguments[1], places) + ")";
  } else if (form == "grad") {
    if (arguments.size() != 4) Fail(Quoted(name) + " takes four values");
    result.code = "textureGrad(" + picture;
    for (size_t i = 1; i < 4; ++i) result.code += ", " + vector(arguments[i], places);
    result.code += ")";
  } else {  // the fourth number says more about the place
    // The place is used twice, for the coordinates and for its w, so Shorten puts it into a
    // variable first and its expression runs once. For lod, w becomes the level, for bias the
    // third argument of texture, and for proj the coordinates are divided by it.
    Value place = Convert(arguments[1], {.base = Base::kFloat, .columns = 4});
    std::string before = Shorten(place);
    Value last = Member(place, "w"), first = place;
    if (form == "proj") first = Binary("/", std::move(first), last);
    before += Shorten(first);
    result.code = "(" + before + (form == "lod" ? "textureLod(" : "texture(") + picture + ", " +
                  vector(first, places) + (form == "proj" ? "" : ", " + last.code) + "))";
  }
  return result;
}

// GLSL has both functions under the same names. transpose swaps rows and columns in the type, so 3
// by 4 becomes 4 by 3, and determinant leaves the single number set at the start.
Value Expressions::CallOnMatrix(std::string_view name, Value matrix) {
  if (!matrix.type.IsMatrix()) Fail(Quoted(name) + " takes a matrix");
  Value result{.type = {.base = Base::kFloat}, .code = std::string(name) + "(" + matrix.code + ")"};
  result.depth = matrix.depth + 1;
  if (name == "transpose") {
    result.type.rows = matrix.type.columns;
    result.type.columns = matrix.type.rows;
  }
  return result;
}

// Finds what T stands for in this call. The number of arguments must have been checked before,
// because types is read at one place for each of them, behind the letter of the result.
Type Expressions::TypeOfCall(std::string_view types, const std::vector<Value>& arguments) const {
  Value common = Number(0, Base::kBool);
  for (size_t i = 0; i < arguments.size(); ++i) {
    const char letter = types[1 + i];
    const Base base = std::max(common.type.base, arguments[i].type.base);
    // Only capital letters shape the result. Parameters with a fixed size, such as the f in
    // refract or the 3 in cross, add just their base, which is taken before CommonShape can alter
    // it.
    if (letter < 'a' && letter > '9') common.type = CommonShape(common, arguments[i]);
    common.type.base = base;
  }
  Type type = common.type;
  // max(2, 3) stays whole because its parameters are N, while max(2, 3.5) and sqrt(4) are computed
  // as floats. Truth values given to an N count as whole numbers.
  type.base = types[1] == 'B'                                       ? Base::kBool
              : types[1] == 'N' && common.type.base != Base::kFloat ? Base::kInt
                                                                    : Base::kFloat;
  return type;
}

// Used for built-in functions on matrices, as GLSL has most of them for vectors only. Each
// argument is first put into a variable, since its code is repeated for every row. An argument
// that isn't a matrix goes whole into each call. The inner calls see vectors, so they don't come
// back here.
Value Expressions::CallByRows(std::string_view name, const Type& type,
                              std::vector<Value> arguments) {
  std::string before;
  for (Value& argument : arguments) before += Shorten(argument);
  std::vector<Value> rows;
  for (int row = 0; row < type.rows; ++row) {
    std::vector<Value> parts;
    for (const Value& argument : arguments)
      parts.push_back(argument.type.IsMatrix() ? At(argument, Number(row, Base::kInt)) : argument);
    rows.push_back(Call(name, std::move(parts)));
  }
  Value result = Construct(type, std::move(rows));
  result.code = "(" + before + result.code + ")";
  return result;
}

Value Expressions::Call(std::string_view name, std::vector<Value> arguments) {
  if (IsTextureFunction(name)) return CallTexture(name, arguments);
  if (name == "mul" && arguments.size() == 2)
    return Multiply(std::move(arguments[0]), std::move(arguments[1]));
  if ((name == "transpose" || name == "determinant") && arguments.size() == 1)
    return CallOnMatrix(name, std::move(arguments[0]));

  const BuiltIn* const found = FindBuiltIn(name);
  if (!found) Fail("there is no function " + Quoted(name));
  const std::string_view types = found->types.substr(1);
  if (arguments.size() != types.size())
    Fail(Quoted(name) + " takes " + std::to_string(types.size()) + " values, not " +
         std::to_string(arguments.size()));
  const Type type = TypeOfCall(found->types, arguments);
  Value result{.type = TypeOf(found->types[0], type)};
  // Functions that make one number or nothing from their arguments, such as dot or clip, can't be
  // split into rows and are refused.
  if (type.IsMatrix()) {
    if (!result.type.IsMatrix()) Fail(Quoted(name) + " takes no matrix");
    return CallByRows(name, type, std::move(arguments));
  }

  Around around;
  for (size_t i = 0; i < types.size(); ++i) {
    const Type wanted = TypeOf(types[i], type);
    Value& argument = arguments[i];
    argument = types[i] == 'O' ? Lend(std::move(argument), wanted, false, &around)
                               : Convert(std::move(argument), wanted);
    result.depth = std::max(result.depth, Deeper(argument.depth));
  }

  // A whole power keeps the sign, as if the number were multiplied with itself.
  const bool is_odd_power = name == "pow" && arguments[1].is_constant &&
                            !arguments[1].known.empty() &&
                            std::fmod(std::abs(arguments[1].known[0]), 2) == 1;
  // The entry for pow drops the sign, so pow(-2, 3) would give 8; here it is -2 * pow(2, 2) = -8.
  // An exponent that isn't a known constant takes the usual form.
  const std::string_view glsl = is_odd_power ? "a * pow(max(abs(a), 1e-37), b - 1.0)" : found->glsl;
  std::string called(glsl);
  // Helpers for different types may share a name, as GLSL tells functions apart by their
  // parameters. The form for odd powers has the same parameters as the usual one and therefore
  // needs its own name.
  if (glsl.find_first_of(" (") != glsl.npos) {
    called = "hlsl_" + std::string(name) + (is_odd_power ? "_odd" : "");
    AddOnce(uses->helpers, DefineHelper(called, found->types, type, glsl));
  }
  result.code = called + "(";
  for (size_t i = 0; i < arguments.size(); ++i) result.code += (i ? ", " : "") + arguments[i].code;
  result.code += ")";
  result.is_constant = std::ranges::all_of(arguments, &Value::is_constant);
  // An empty list means that the numbers aren't known; the GLSL code is complete without them.
  result.known = found->compute ? ComputeEach(found->compute, arguments, result.type.Count())
                                : ComputeWhole(name, arguments);
  return Surround(std::move(result), around);
}

}  // namespace kiv::gpu::hlsl
