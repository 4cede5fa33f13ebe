#pragma once

#include "game/core/tracked_memory.h"
#include "game/core/types.h"

namespace tavrin {

// Owns a copy of a name, in lower case and with single backslashes.
struct StringHolder {
  static constexpr int kDeleteSlot = 0;
  static constexpr Slot<kDeleteSlot, void*(uint32_t)> kDelete{};
  static constexpr Slot<1, void(const char*)> kSetName{};

  Be<guest::Address> name_table;
  Ptr<char> text;

  StringHolder() { name_table = guest::virtual_table<StringHolder>.address(); }
  StringHolder(const StringHolder&) = delete;
  StringHolder& operator=(const StringHolder&) = delete;
  ~StringHolder();
  void SetTable(guest::Address address) { name_table = address; }
  static void operator delete(void* memory) { TrackedDelete(memory); }

  // Empty when there is none, never null.
  const char* name() const;
};
GUEST_SIZE(StringHolder, 8);

// Null takes the name away. The text that the holder has already stays as it is.
void StringHolderSet(StringHolder* holder, const char* text);

}  // namespace tavrin
