#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "runtime/gpu/effect_text.h"

// Expressions of HLSL as text of GLSL. They differ in this:
// - HLSL converts by itself: a number becomes a vector, and a long vector a short one.
// - Where HLSL counts rows, OpenGL counts columns. So a float4x3 is a mat4x3 here, which has its
//   rows as columns, M[2] means the same, and products change their order.
// - HLSL's operators and functions take whole vectors where GLSL's take numbers.
namespace kiv::gpu::hlsl {

enum class Base : uint8_t {
  kVoid,
  kBool,
  kInt,
  kFloat,
  kStruct,
  kSampler,
  kTexture,
  kShader,
  kText,
};

struct Struct;

struct Type {
  Base base = Base::kVoid;
  int rows = 1, columns = 1;  // a vector has one row, and a number one of each
  const Struct* structure = nullptr;
  std::vector<int> sizes = {};  // of an array, from outside

  bool operator==(const Type&) const = default;
  bool IsNumeric() const {
    return sizes.empty() && (base == Base::kBool || base == Base::kInt || base == Base::kFloat);
  }
  bool IsNumber() const { return IsNumeric() && rows * columns == 1; }
  bool IsMatrix() const { return IsNumeric() && rows > 1; }
  int Count() const;                             // of numbers in it
  Type Element() const;                          // of an array
  bool HasSameMembers(const Type& other) const;  // two structures
  std::string Name() const;                      // for messages
  std::string GlslName() const;                  // float[3] for an array
};

// COLOR is the same as COLOR0.
struct Semantic {
  std::string name;
  int index = 0;
};

struct Function;
struct Variable;

// Everything that a piece of code uses.
struct Uses {
  std::vector<Function*> functions;
  std::vector<Variable*> globals;
  std::vector<std::string> helpers;  // functions in GLSL that take the place of HLSL's own
  std::string temporaries;           // declarations
  // Samplers that it reads, and the dimensions of their textures.
  std::vector<std::pair<Variable*, int>> samplers;
};

struct Value {
  Type type = {};
  std::string code = {};
  bool can_change = false;         // whether something can be assigned to it
  bool is_short = false;           // costs nothing when it is repeated
  Variable* variable = nullptr;    // the one that it is or is a part of
  std::vector<double> known = {};  // its numbers, if the effect tells them
  bool is_constant = false;        // and nothing can change them
  std::string index = {};          // into an array of arrays, so far
  std::vector<Value> places = {};  // what an assignment goes to when that is several
  int depth = 0;
};

struct Variable {
  std::string name, code;
  Type type;
  Place place = {};
  Semantic semantic = {};
  bool by_rows = false;  // how the matrix of a vertex comes
  bool is_global = false, is_static = false, is_constant = false;
  bool changes = false;       // a shader assigns something to it
  int dimensions = 0;         // of textures, for a parameter; 6 for a cube, 0 unless known
  int sampler_register = -1;  // that the file names
  std::optional<Value> start = {};
  Uses uses = {};                         // of the start value
  std::optional<EffectError> error = {};  // in it, to be thrown when somebody wants the variable
  bool takes = true, gives = false;       // parameters: in and out
  bool is_uniform = false;                // and their value stands where the pass names the shader
};

struct Struct {
  std::string name, code;
  std::vector<Variable> members;
  int depth = 0;  // of structures in it
};

struct Function {
  std::string name, code;
  Type result;
  Semantic semantic = {};
  std::vector<Variable> parameters = {};
  std::string body = {};
  Uses uses = {};
  std::optional<EffectError> error = {};  // to be thrown when somebody wants it
  bool is_complete = false;
  bool is_open = false;  // while the program that needs it is put together
};

class Expressions {
 public:
  Uses* uses = nullptr;  // where to note what is used
  Place place;           // of what is read now

  [[noreturn]] void Fail(const std::string& message) const { throw EffectError(place, message); }
  // The depth of an expression around one of this depth. Drivers can't compile very deep ones.
  int Deeper(int depth) const;
  // A name that isn't used yet.
  std::string NewName(std::string_view name);

  static Value Number(double number, Base base);
  static Value Zero(const Type& type);
  Value Name(Variable& variable);
  Value Convert(Value value, const Type& type);
  // A cast such as (float3)x, which can also fill structures.
  Value Cast(Value value, const Type& type);
  // float4(a, b, c) or { a, b, c }: the numbers of all parts fill the type one after another.
  Value Construct(const Type& type, std::vector<Value> parts);
  Value Unary(std::string_view sign, Value value);
  Value Binary(std::string_view sign, Value a, Value b);
  Value Select(Value condition, Value a, Value b);
  Value Assign(const Value& target, Value value);
  // ++ and --, before the value or behind it.
  Value Step(std::string_view sign, const Value& target, bool gives_old);
  Value Member(Value value, std::string_view name);
  Value At(Value value, Value index);
  Value Call(Function& function, std::vector<Value> arguments);
  // One of HLSL's own functions.
  Value Call(std::string_view name, std::vector<Value> arguments);
  static bool IsFunction(std::string_view name);

 private:
  // Changes a value so that its code may be repeated. The result goes in front of that code.
  std::string Shorten(Value& value);
  Value SetShape(Value value, int rows, int columns);
  Value SetBase(Value value, Base base);
  Type CommonShape(const Value& a, const Value& b) const;
  // The vectors and numbers that a value is made of, and how many have been used.
  struct Pieces {
    std::vector<Value> vectors;
    size_t next = 0;
    int used = 0;        // columns of the next vector
    std::string before;  // code that goes first
  };
  void Split(Value part, const Type& type, Pieces* pieces);
  std::string Join(const Type& type, Pieces* pieces);
  Value MatrixElements(Value matrix, std::string_view name);
  Value Multiply(Value a, Value b);
  // Code that goes before and behind a call.
  struct Around {
    std::string before, after;
  };
  // What a function writes to in place of a variable that has another type or lies in parts. The
  // result is copied there afterwards.
  Value Lend(Value variable, const Type& type, bool takes, Around* around);
  Value Surround(Value call, const Around& around);
  void NoteDimensions(const Value& sampler, int dimensions) const;
  Value CallTexture(std::string_view name, std::vector<Value>& arguments);
  Value CallOnMatrix(std::string_view name, Value matrix);
  // The type that T stands for in a call of a function with these types.
  Type TypeOfCall(std::string_view types, const std::vector<Value>& arguments) const;
  // For functions that know no matrices.
  Value CallByRows(std::string_view name, const Type& type, std::vector<Value> arguments);

  int names_ = 0;
};

template <class T>
void AddOnce(std::vector<T>& list, const T& element) {
  for (const T& other : list)
    if (other == element) return;
  list.push_back(element);
}

}  // namespace kiv::gpu::hlsl
