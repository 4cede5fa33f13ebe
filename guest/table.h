#pragma once

#include <initializer_list>

#include "guest/function.h"

namespace guest {

// The virtual table of a class in guest memory: the address of one function for each slot. Slots
// that a class doesn't name come from its base.
class VirtualTable {
 public:
  struct Slot {
    template <auto F>
    constexpr Slot(int index, FunctionName<F>) : index(index), function(&Callable<F>::Entry()) {}
    int index;
    Function* function;
  };

  constexpr VirtualTable(VirtualTable* base, Slot destructor)
      : base_(base), destructor_(destructor.function) {
    slots_[destructor.index] = destructor.function;
    size_ = destructor.index + 1;
  }

  // Says where the title has the table, or 0, and what the class adds or changes.
  void Describe(const char* name, Address address, std::initializer_list<Slot> slots);
  Address address() {
    if (!__atomic_load_n(&written_, __ATOMIC_ACQUIRE)) [[unlikely]]
      Write();
    return address_;
  }

  // Completes the tables of the title's image, which has just been loaded. An address that is there
  // stays when the function table knows it. Where it differs from ours, the log tells. Answers how
  // many do.
  static int WriteAll();

  const char* name() const { return name_; }
  Address title_address() const { return title_address_; }
  const VirtualTable* next() const { return next_; }
  static const VirtualTable* first();

 private:
  static constexpr int kSlots = 72;

  int Write();
  bool IsOther(Address address, const Function* theirs, int slot) const;

  VirtualTable* const base_;
  const Function* const destructor_;
  VirtualTable* next_ = nullptr;
  const char* name_ = "?";
  Address title_address_ = 0, address_ = 0;
  bool written_ = false;
  int size_ = 0;  // in slots, with those of the base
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

template <class T>
constexpr VirtualTable* BaseTable();
template <class T>
inline constinit VirtualTable virtual_table{BaseTable<T>(), {T::kDeleteSlot, Fn<&Delete<T>>}};
template <class T>
constexpr VirtualTable* BaseTable() {
  if constexpr (requires { typename T::Base; }) {
    if constexpr (!std::is_same_v<typename T::Base, T>) return &virtual_table<typename T::Base>;
  }
  return nullptr;
}

// Whether what derives from T begins behind T's last byte. The compiler would fill padding at the
// end of T, which the console's didn't.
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
    Parent::SetTable(virtual_table<T>.address());
  }
  ~Extends() { Parent::SetTable(virtual_table<Parent>.address()); }
};

// Calls a slot of the table at an address.
template <class R, class... A>
R CallSlot(Address table, int slot, A... arguments) {
  const auto* slots = reinterpret_cast<const Be<Address>*>(kBase + table);
  return Call<R, A...>(slots[slot], std::forward<A>(arguments)...);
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

struct DescribedTable {
  DescribedTable(VirtualTable& table, const char* name, Address address,
                 std::initializer_list<VirtualTable::Slot> slots) {
    table.Describe(name, address, slots);
  }
};

}  // namespace guest

// Lists what a class adds to or changes in the virtual table of its base; a class that does neither
// needs no entry:
//   GUEST_TABLE(SceneNode, 0x8202C700, {2, Fn<SceneNodeDraw>}, {3, Fn<SceneNodeDrawContent>});
#define GUEST_TABLE(type, address, ...)                                           \
  static const ::guest::DescribedTable GUEST_JOIN(described_table_, __COUNTER__)( \
      ::guest::virtual_table<type>, #type, address, {__VA_ARGS__})
