#pragma once

#include <new>
#include <utility>

#include "guest/log.h"
#include "guest/scalar.h"

// Functions that are reached by address: through virtual tables, as callbacks, factories and thread
// entries. Game code that knows the function just calls it.
namespace guest {

// The console's registers, as far as calls use them.
struct Registers {
  uint64_t r[32];
  double f[32];
};

// Where the title's code lies, and the addresses of functions that it doesn't name. Nothing reads
// memory at the latter.
inline constexpr Range kCode{0x820E'0000, 0x8269'6C7C};
inline constexpr Range kOwnCode{kImage.end, kImage.end + 0x4'0000};
static_assert(kFunctionTable.size() >= (kOwnCode.end - kCode.start) * 2);

template <class Signature>
class FunctionPtr;
template <class T>
inline constexpr bool kCallback = false;
template <class Signature>
inline constexpr bool kCallback<FunctionPtr<Signature>> = true;

// How arguments travel when a function is called by address: pointers and references as host
// pointers, whole numbers and the addresses of callbacks widened to 64 bits, floats as doubles, and
// counted pointers and other classes by address.
template <class T>
inline constexpr bool kWhole = std::is_integral_v<T> || std::is_enum_v<T> || kCallback<T>;
template <class T>
using Wide = std::conditional_t<kWhole<T>, uint64_t,
                                std::conditional_t<std::is_floating_point_v<T>, double, void*>>;
template <class R>
using WideResult = std::conditional_t<std::is_void_v<R>, uint64_t, Wide<R>>;

template <class T>
Wide<T> Widen(std::remove_reference_t<T>& value) {
  if constexpr (kCallback<T>)
    return value.address();
  else if constexpr (std::is_class_v<T> || std::is_reference_v<T>)
    return (void*)__builtin_addressof(value);
  else
    return (Wide<T>)value;
}

template <class T>
T Narrow(Wide<T> value) {
  if constexpr (std::is_reference_v<T>)
    return *(std::remove_reference_t<T>*)value;
  else if constexpr (kCallback<T>)
    return T(static_cast<Address>(value));
  else if constexpr (std::is_class_v<T>)
    return std::move(*(T*)value);  // now the callee's
  else if constexpr (std::is_same_v<T, bool>)
    return static_cast<uint8_t>(value) != 0;
  else
    return (T)value;
}

class Function {
 public:
  using ByRegisters = void(const Function&, Registers&);
  using StartsAt = bool(const void* code);

  constexpr Function(ByRegisters* by_registers, StartsAt* starts_at)
      : by_registers(by_registers), starts_at(starts_at) {}

  // Its guest address. A function that GUEST_FUNCTION doesn't place gets one outside the title.
  Address address();

  // Calls it with arguments from registers. There is one of these for all functions whose result
  // and parameters are of the same kinds, so it also tells whether a caller knows the kinds.
  ByRegisters* const by_registers;
  StartsAt* const starts_at;  // whether its host code does
  const char* name = "?";

 private:
  friend void EnterFunctions();

  Address address_ = 0;
};

// Reads arguments from registers, and those past the eighth place from the caller's frame. A float
// also uses up the place of a whole number.
class RegisterReader {
 public:
  explicit RegisterReader(const Registers& registers) : registers_(registers) {}

  template <class W>
  W Next() {
    const int place = place_++;
    if constexpr (std::is_same_v<W, double>) return registers_.f[1 + floats_++];
    const uint64_t word = place < 8 ? registers_.r[3 + place] : InFrame(place - 8);
    if constexpr (std::is_same_v<W, void*>)
      return ToHost(static_cast<Address>(word));
    else
      return word;
  }

 private:
  uint64_t InFrame(int place) {
    return static_cast<Be<uint64_t>*>(ToHost(static_cast<Address>(registers_.r[1]) + 80))[place];
  }

  const Registers& registers_;
  int place_ = 0, floats_ = 0;
};

template <class R, class... W>
class DirectFunction : public Function {
 public:
  constexpr DirectFunction(R (*call)(W...), StartsAt* starts_at)
      : Function(&CallByRegisters, starts_at), call(call) {}

  static void CallByRegisters(const Function& function, Registers& registers) {
    RegisterReader reader(registers);
    struct InOrder {
      InOrder(R (*call)(W...), W... arguments) : result(call(arguments...)) {}
      R result;
    };
    const R result =
        InOrder{static_cast<const DirectFunction&>(function).call, reader.Next<W>()...}.result;
    if constexpr (std::is_same_v<R, double>)
      registers.f[1] = result;
    else if constexpr (std::is_same_v<R, void*>)
      registers.r[3] = ToGuest(result);
    else
      registers.r[3] = result;
  }

  R (*const call)(W...);
};

// A result that is a class is made in a place that the caller passes ahead of the arguments.
template <auto F, class R, class... A>
R* MakeInto(R* room, A... arguments) {
  return ::new (room) R(F(std::forward<A>(arguments)...));
}

// A member function takes its object as the first argument.
template <auto F, class R, class T, class... A>
R CallMember(T* object, A... arguments) {
  return (object->*F)(std::forward<A>(arguments)...);
}

template <auto F>
struct Callable;

template <class R, class T, class... A, R (T::*F)(A...)>
struct Callable<F> : Callable<&CallMember<F, R, T, A...>> {};
template <class R, class T, class... A, R (T::*F)(A...) const>
struct Callable<F> : Callable<&CallMember<F, R, const T, A...>> {};

template <class R, class... A, R (*F)(A...)>
struct Callable<F> {
  static constexpr Function& Entry() {
    static_assert(!kCallback<R>);
    if constexpr (std::is_class_v<R>)
      return Callable<&MakeInto<F, R, A...>>::Entry();
    else
      return entry;
  }

 private:
  static WideResult<R> Call(Wide<A>... arguments) {
    if constexpr (std::is_void_v<R>)
      return F(Narrow<A>(arguments)...), 0;
    else if constexpr (std::is_reference_v<R>)
      return (void*)&F(Narrow<A>(arguments)...);
    else
      return (WideResult<R>)F(Narrow<A>(arguments)...);
  }

  static bool StartsAt(const void* code) {
    return code == reinterpret_cast<const void*>(F) || code == reinterpret_cast<const void*>(&Call);
  }

  static inline constinit DirectFunction<WideResult<R>, Wide<A>...> entry{&Call, &StartsAt};
};

// The function at an address, or null.
inline Function* FindFunction(Address address) {
  const uint32_t offset = address - kCode.start;
  if (offset >= kOwnCode.end - kCode.start || offset % 4) return nullptr;
  return *reinterpret_cast<Function**>(kBase + kFunctionTable.start + size_t{offset} * 2);
}

// The slow way to call, seldom needed: the caller expects other kinds of parameters or results than
// the function has. Ends the process when there is no function at the address.
[[gnu::cold]] void CallByRegisters(Address target, Function* function, Registers& registers);

template <class R, class... W>
[[gnu::cold, gnu::noinline]] R CallByRegisters(Address target, Function* function, W... arguments) {
  Registers registers{};
  Be<uint64_t> frame[2 + sizeof...(W)];  // holds those past the eighth place
  if constexpr (sizeof...(W) > 8) registers.r[1] = ToGuest(frame);
  int place = 0, floats = 1;
  [[maybe_unused]] const auto put = [&](auto value) {
    uint64_t word = 0;
    if constexpr (std::is_same_v<decltype(value), double>)
      registers.f[floats++] = value;
    else if constexpr (std::is_same_v<decltype(value), void*>)
      word = ToGuest(value);
    else
      word = value;
    registers.r[3 + place] = word;
    frame[2 + place] = word;
    ++place;
  };
  (put(arguments), ...);
  CallByRegisters(target, function, registers);
  if constexpr (std::is_same_v<R, double>)
    return registers.f[1];
  else if constexpr (std::is_same_v<R, void*>)
    return ToHost(static_cast<Address>(registers.r[3]));
  else
    return registers.r[3];
}

// Calls the function at an address with typed arguments.
template <class R = void, class... A>
R Call(Address target, A... arguments) {
  if constexpr (std::is_class_v<R>) {
    R result{};  // empty, so nothing is lost when the callee makes one in its place
    Call<void*, void*, A...>(target, &result, std::forward<A>(arguments)...);
    return result;
  } else {
    Function* const function = FindFunction(target);
    using Direct = DirectFunction<WideResult<R>, Wide<A>...>;
    if (function && function->by_registers == &Direct::CallByRegisters) [[likely]]
      return (R) static_cast<const Direct*>(function)->call(Widen<A>(arguments)...);
    return (R)CallByRegisters<WideResult<R>>(target, function, Widen<A>(arguments)...);
  }
}

// Names a function where its address is wanted: `node->pre_draw = Fn<OnDraw>;`
template <auto F>
struct FunctionName {};
template <auto F>
inline constexpr FunctionName<F> Fn;

// A field or argument that holds the address of a function.
template <class Signature>
class FunctionPtr;

template <class R, class... A>
class FunctionPtr<R(A...)> {
 public:
  constexpr FunctionPtr() = default;
  constexpr FunctionPtr(std::nullptr_t) {}
  explicit constexpr FunctionPtr(Address address) : address_(address) {}
  template <auto F>
  FunctionPtr(FunctionName<F>) : address_(Callable<F>::Entry().address()) {}

  explicit operator bool() const { return address_ != 0u; }
  Address address() const { return address_; }
  R operator()(A... arguments) const {
    return Call<R, A...>(address_, std::forward<A>(arguments)...);
  }

 private:
  Be<Address> address_;
};

// One line of the function table. Objects of this class are made before main, in any order.
class FunctionEntry {
 public:
  FunctionEntry(Address address, const char* name, Function& function);

  const Address address;
  const char* const name;
  Function& function;
  const FunctionEntry* const next;

  static const FunctionEntry* first();
};

// Fills the table in guest memory from all entries.
void EnterFunctions();

}  // namespace guest

#define GUEST_JOIN(a, b) GUEST_JOIN_AGAIN(a, b)
#define GUEST_JOIN_AGAIN(a, b) a##b

// Enters a function into the table at its address in the title:
//   GUEST_FUNCTION(0x820E01F0, AddRefIfLive);
#define GUEST_FUNCTION(address, ...)                                            \
  static const ::guest::FunctionEntry GUEST_JOIN(function_entry_, __COUNTER__)( \
      address, #__VA_ARGS__, ::guest::Callable<&__VA_ARGS__>::Entry())

// Enters one that has no definition of its own, such as an instance of a template, under the name
// by which it is known:
//   GUEST_ALIAS(0x8221BA10, PtrVectorPushBack, Vector<Ptr<RefCountedObject>>::push_back);
#define GUEST_ALIAS(address, name, ...)                                         \
  static const ::guest::FunctionEntry GUEST_JOIN(function_entry_, __COUNTER__)( \
      address, #name, ::guest::Callable<&__VA_ARGS__>::Entry())
