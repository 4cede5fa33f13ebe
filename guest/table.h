#pragma once

#include <initializer_list>

#include "guest/function.h"

namespace guest {

// A place in a virtual table: its number, and the result and parameters of the functions there
// without their object. The class that brings it declares it once, for callers and for tables:
//   static constexpr Slot<6, void(int32_t layer)> kSetLayer{};
//   void SetLayer(int32_t layer) { Virtual(kSetLayer, layer); }
template <int kIndex, class Signature>
struct Slot {};

// The object and the signature of a function as its slot sees them.
template <class F>
struct InSlot;
template <class R, class T, class... A>
struct InSlot<R (*)(T*, A...)> {
  using Object = T;
  using Signature = R(A...);
};
template <class R, class T, class... A>
struct InSlot<R (T::*)(A...)> : InSlot<R (*)(T*, A...)> {};
template <class R, class T, class... A>
struct InSlot<R (T::*)(A...) const> : InSlot<R (*)(const T*, A...)> {};

// One function of the virtual table of T.
template <class T>
struct TableEntry {
  template <int kIndex, class Signature, auto F>
  constexpr TableEntry(Slot<kIndex, Signature>, FunctionName<F>)
      : index(kIndex), function(&Callable<F>::Entry()) {
    static_assert(std::is_same_v<typename InSlot<decltype(F)>::Signature, Signature>,
                  "the slot has another result or other parameters");
    static_assert(std::is_convertible_v<T*, typename InSlot<decltype(F)>::Object*>,
                  "the function takes objects of another class");
  }
  // A function that is only called by address.
  template <auto F>
  constexpr TableEntry(int index, FunctionName<F>)
      : index(index), function(&Callable<F>::Entry()) {}
  int index;
  Function* function;
};

// The virtual table of a class in guest memory: the address of one function for each slot. Slots
// that a class doesn't name come from its base.
class VirtualTable {
 public:
  constexpr VirtualTable(VirtualTable* base, int delete_slot, Function* destructor)
      : base_(base), destructor_(destructor), size_(delete_slot + 1) {
    if (delete_slot >= 0) slots_[delete_slot] = destructor;
  }

  // Says where the title has the table, or 0, and what the class adds or changes.
  template <class T>
  void Describe(const char* name, Address address, std::initializer_list<TableEntry<T>> entries) {
    Describe(name, address);
    for (const TableEntry<T>& entry : entries) Set(entry.index, entry.function);
  }
  Address address() {
    if (!__atomic_load_n(&written_, __ATOMIC_ACQUIRE)) [[unlikely]]
      Write();
    return address_;
  }

  // Completes the tables of the title's image, which has just been loaded. An address that is there
  // stays when the function table knows it. Where it differs from ours, the log says so. Returns
  // how many do.
  static int WriteAll();

  const char* name() const { return name_; }
  void Describe(const char* name, Address address);
  const VirtualTable* next() const { return next_; }
  static const VirtualTable* first();

 private:
  static constexpr int kSlots = 72;

  void Set(int slot, Function* function);
  int Write();
  bool IsOther(Address address, const Function* theirs, int slot) const;

  VirtualTable* const base_;
  const Function* const destructor_;
  VirtualTable* next_ = nullptr;
  const char* name_ = "?";
  Address title_address_ = 0, address_ = 0;
  bool written_ = false;
  int size_;  // in slots, with those of the base
  Function* slots_[kSlots] = {};
};

// The operation that destroys an object whose class the caller doesn't know. Bit 0 of the flags
// also frees its memory.
template <class T>
T* Delete(T* object, uint32_t flags) {
  object->~T();
  if (flags & 1) T::operator delete(object);
  return object;
}

// The kDeleteSlot of a class that nobody destroys through its table.
inline constexpr int kNoDeleteSlot = -1;
template <class T>
constexpr Function* Destructor() {
  if constexpr (T::kDeleteSlot != kNoDeleteSlot) return &Callable<&Delete<T>>::Entry();
  return nullptr;
}

template <class T>
constexpr VirtualTable* BaseTable();
template <class T>
inline constinit VirtualTable virtual_table{BaseTable<T>(), T::kDeleteSlot, Destructor<T>()};
template <class T>
constexpr VirtualTable* BaseTable() {
  if constexpr (requires { typename T::Base; }) {
    if constexpr (!std::is_same_v<typename T::Base, T>) return &virtual_table<typename T::Base>;
  }
  return nullptr;
}

// A class may have a second base with a virtual table, which it names as Second. Each class that
// derives from it has a table of its own for that part, too, with the same contents.
template <class T>
struct SecondPart {
  using Base = typename T::Second;
  static constexpr int kDeleteSlot = kNoDeleteSlot;
};
template <class T>
inline constexpr bool kHasSecond = requires {
  typename T::Second;
};

// Where the title has the tables of a class. The second one mostly lies just before the first.
struct TablePlaces {
  constexpr TablePlaces(Address first) : first(first), second(first ? first - 8 : 0) {}
  constexpr TablePlaces(Address first, Address second) : first(first), second(second) {}
  Address first, second;
};

template <class T>
bool DescribeTables(const char* name, TablePlaces places,
                    std::initializer_list<TableEntry<T>> entries) {
  virtual_table<T>.template Describe<T>(name, places.first, entries);
  if constexpr (kHasSecond<T>) virtual_table<SecondPart<T>>.Describe(name, places.second);
  return true;
}

// Whether a derived class begins after T's last byte. Our compiler puts its fields into padding at
// the end of T; the console's didn't.
template <class T>
struct Behind : T {
  char first;
};
template <class T>
inline constexpr bool kIsFull = offsetof(Behind<T>, first) == sizeof(T);

// Base of every class with a virtual table of its own; its objects point at that table while they
// are a T:
//   struct SceneNode : Extends<SceneNode, RefCountedObject> {
template <class T, class Parent>
struct Extends : Parent {
  using Base = Parent;

  template <class... A>
  explicit(sizeof...(A) == 1) Extends(A&&... arguments) : Parent(std::forward<A>(arguments)...) {
    static_assert(kIsFull<Parent>, "the padding at the end of the base class needs a name");
    SetTables<T>();
  }
  ~Extends() { SetTables<Parent>(); }

 private:
  template <class Part>
  void SetTables() {
    Parent::SetTable(virtual_table<Part>.address());
    if constexpr (kHasSecond<Parent>)
      Parent::Second::SetTable(virtual_table<SecondPart<Part>>.address());
  }
};

// Calls an object's own function in a slot of its table.
template <int kIndex, class R, class... A>
R CallSlot(Address table, Slot<kIndex, R(A...)>, void* object,
           std::type_identity_t<A>... arguments) {
  const auto* functions = reinterpret_cast<const Be<Address>*>(kBase + table);
  return Call<R, void*, A...>(functions[kIndex], object, std::forward<A>(arguments)...);
}

// Constructor and destructor under their addresses in the title:
//   GUEST_FUNCTION(0x821F5418, guest::Construct<SceneNode>);
template <class T>
T* Construct(void* storage) {
  return ::new (storage) T;
}
template <class T>
void Destruct(T* object) {
  object->~T();
}

}  // namespace guest

// Lists what a class adds to or changes in the virtual table of its base; a class that does neither
// needs no entry. Slots are named as in the class:
//   GUEST_TABLE(SceneNode, 0x8202C700, {kDraw, Fn<SceneNodeDraw>}, ...);
#define GUEST_TABLE(type, address, ...) GUEST_TABLE_AS(__COUNTER__, type, address, __VA_ARGS__)
#define GUEST_TABLE_AS(number, type, address, ...)                                     \
  namespace {                                                                          \
  struct GUEST_JOIN(TableOf, number) : type {                                          \
    static bool Describe() {                                                           \
      return ::guest::DescribeTables<type>(#type, address, {__VA_ARGS__});             \
    }                                                                                  \
  };                                                                                   \
  const bool GUEST_JOIN(described_, number) = GUEST_JOIN(TableOf, number)::Describe(); \
  }
