#pragma once

#include <functional>
#include <map>

#include "runtime/gpu/effect_reader.h"

namespace kiv::gpu::hlsl {

// Reads the HLSL in an effect, and writes its functions as GLSL.
class ShaderReader {
 protected:
  explicit ShaderReader(EffectText& effect);

  // Tokens

  bool AtEnd() const { return next_->text.empty(); }
  const Token& Next() {
    make_.place = next_->place;
    return AtEnd() ? *next_ : *next_++;
  }
  bool Is(std::string_view text) const { return next_->text == text; }
  bool IsAnyCase(std::string_view text) const { return IsSameWord(next_->text, text); }
  bool Take(std::string_view text) {
    const bool taken = Is(text);
    if (taken) Next();
    return taken;
  }
  [[noreturn]] void Expected(const std::string& what) const;
  void Expect(std::string_view text);
  const Token& ExpectWord(const char* what);
  void Warn(const Place& place, const std::string& message) {
    effect_.warnings.emplace_back(place, message);
  }
  void SkipBrackets();  // goes behind the bracket that closes the one ahead
  void SkipItem();      // goes to the end of one item of a list
  // Notes for other tools: < string Name = "..."; >.
  void SkipAnnotations();

  // Declarations

  // Reads what stands at the top of a file, except techniques.
  void ReadDeclaration();
  // The values of samplers, textures and other objects have a form of their own.
  virtual void ReadObject(Variable& variable) = 0;

  Variable* Find(std::string_view name) const;
  Function* FindFunction(std::string_view name) const;
  Value ReadAssignment();  // an expression without commas

  EffectText& effect_;
  Expressions& make_;
  Token* next_;

 private:
  // Counts how deep the reader is in nested statements and expressions.
  struct Level {
    explicit Level(ShaderReader& reader) : reader(reader) {
      if (++reader.level_ > 150) reader.make_.Fail("too many brackets in each other");
    }
    ~Level() { --reader.level_; }
    ShaderReader& reader;
  };
  using Scope = std::map<std::string_view, Variable*>;

  bool TakeModifiers(Variable& variable);
  bool IsType() const;
  Type ReadType();
  Type ReadStruct();
  void ReadSizes(Type& type);
  void ReadSemantic(Variable& variable);
  void ReadVariables(const Variable& model, std::string_view first_name);
  Variable* ReadVariable(const Variable& model, std::string_view name);
  Variable* ReadKnownObject(const Type& type);
  Value ReadStart(Type& type);
  void ReadParts(std::vector<Value>& parts);
  void ReadFunction(const Variable& model, std::string_view name);
  void ReadParameters(Function& function);
  void ReadBody(Function& function);

  void ReadStatement();
  void ReadBlock();
  void ReadFor();
  void ReadSwitch();
  Value ReadCondition();

  Value ReadExpression();
  Value ReadChoice();
  Value ReadBinary(int least_rank);
  Value ReadUnary();
  Value ReadParts(Value value);
  Value ReadPrimary();
  Value ReadCall(std::string_view name);
  std::vector<Value> ReadArguments();

  std::map<std::string_view, Type> types_;
  std::vector<Scope> scopes_{1};
  std::string code_;  // of the function that is read
  Type result_;       // and what it returns
  Uses unused_;
  int level_ = 0;
};

}  // namespace kiv::gpu::hlsl
