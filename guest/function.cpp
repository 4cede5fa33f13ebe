#include "guest/function.h"

#include <unwind.h>

#include <atomic>
#include <mutex>
#include <set>

namespace guest {
namespace {

constinit const FunctionEntry* first_entry = nullptr;
constinit std::atomic<Address> next_own_address{kOwnCode.start};

Function*& TableEntry(Address address) {
  return *reinterpret_cast<Function**>(kBase + kFunctionTable.start +
                                       size_t{address - kCode.start} * 2);
}

void Enter(Address address, Function* function, const char* name) {
  if (address % 4 || !(kCode.Contains(address) || kOwnCode.Contains(address))) {
    LogError("%s has the address %08X, where no code can be", name, address);
    return Trap(0);
  }
  Function*& entry = TableEntry(address);
  if (entry && entry != function) {
    LogError("%08X is taken by %s and %s", address, entry->name, name);
    return Trap(0);
  }
  entry = function;
}

// The guest address of the innermost function on the stack that has one, or 0.
Address FindCaller() {
  Address found = 0;
  _Unwind_Backtrace(
      [](_Unwind_Context* context, void* found) {
        void* const place = reinterpret_cast<void*>(_Unwind_GetIP(context) - 1);
        const void* const code = _Unwind_FindEnclosingFunction(place);
        for (const auto* entry = first_entry; entry; entry = entry->next) {
          if (!entry->function.starts_at(code)) continue;
          *static_cast<Address*>(found) = entry->address;
          return _URC_END_OF_STACK;
        }
        return _URC_NO_REASON;
      },
      &found);
  return found;
}

}  // namespace

FunctionEntry::FunctionEntry(Address address, const char* name, Function& function)
    : address(address), name(name), function(function), next(first_entry) {
  first_entry = this;
}

const FunctionEntry* FunctionEntry::first() { return first_entry; }

void EnterFunctions() {
  for (const auto* entry = first_entry; entry; entry = entry->next) {
    entry->function.name = entry->name;
    entry->function.address_ = entry->address;
    Enter(entry->address, &entry->function, entry->name);
  }
}

Address Function::address() {
  std::atomic_ref<Address> place(address_);
  Address address = place;
  if (address) return address;
  const Address own = next_own_address.fetch_add(4);
  Enter(own, this, name);  // first: other threads may call it as soon as they see the address
  return place.compare_exchange_strong(address, own) ? own : address;
}

void CallByRegisters(Address target, Function* function, Registers& registers) {
  if (!function) Fail("[FATAL] Unresolved call from %08X to %08X", FindCaller(), target);
  static std::mutex mutex;
  static std::set<Address> told;
  if (std::scoped_lock lock(mutex); told.insert(target).second)
    LogWarning("%08X (%s) is called with the wrong kinds of arguments or result", target,
               function->name);
  function->by_registers(*function, registers);
}

}  // namespace guest
