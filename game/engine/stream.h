#pragma once

#include "game/core/tracked_memory.h"
#include "game/core/types.h"

namespace tavrin {

enum class StreamMode : uint32_t { kRead, kWrite };
enum class SeekOrigin : uint32_t { kStart, kEnd, kCurrent };

// Base of everything that reads or writes bytes.
struct Stream : TrackedObject {
  static constexpr int kDeleteSlot = 0;

  Be<guest::Address> table;

  Stream() { table = guest::virtual_table<Stream>.address(); }
  void SetTable(guest::Address address) { table = address; }

  uint32_t Tell() { return Virtual<uint32_t>(1); }
  uint32_t GetSize() { return Virtual<uint32_t>(2); }
  StreamMode GetMode() { return Virtual<StreamMode>(3); }
  // Both answer how many bytes they moved.
  uint32_t Read(void* to, uint32_t size) { return Virtual<uint32_t>(4, to, size); }
  uint32_t Write(const void* from, uint32_t size) { return Virtual<uint32_t>(5, from, size); }
  void Seek(int32_t offset, SeekOrigin origin) { Virtual<uint32_t>(6, offset, origin); }

 private:
  template <class R, class... A>
  R Virtual(int slot, A... arguments) {
    return guest::CallSlot<R, void*, A...>(table, slot, this, arguments...);
  }
};
GUEST_SIZE(Stream, 4);

}  // namespace tavrin
