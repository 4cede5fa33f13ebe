#pragma once

#include "game/core/tracked_memory.h"
#include "game/core/types.h"

namespace tavrin {

enum class StreamMode : uint32_t { kRead, kWrite };
enum class SeekOrigin : uint32_t { kStart, kEnd, kCurrent };

// Base of everything that reads or writes bytes.
struct Stream : TrackedObject {
  static constexpr int kDeleteSlot = 0;
  static constexpr Slot<1, uint32_t()> kTell{};
  static constexpr Slot<2, uint32_t()> kGetSize{};
  static constexpr Slot<3, StreamMode()> kGetMode{};
  static constexpr Slot<4, uint32_t(void*, uint32_t)> kRead{};
  static constexpr Slot<5, uint32_t(const void*, uint32_t)> kWrite{};
  static constexpr Slot<6, int32_t(int32_t, SeekOrigin)> kSeek{};

  Be<guest::Address> table;

  Stream() { table = guest::virtual_table<Stream>.address(); }
  void SetTable(guest::Address address) { table = address; }

  uint32_t Tell() { return Virtual(kTell); }
  uint32_t GetSize() { return Virtual(kGetSize); }
  StreamMode GetMode() { return Virtual(kGetMode); }
  // Both return how many bytes they moved.
  uint32_t Read(void* to, uint32_t size) { return Virtual(kRead, to, size); }
  uint32_t Write(const void* from, uint32_t size) { return Virtual(kWrite, from, size); }
  // The new place, or -1.
  int32_t Seek(int32_t offset, SeekOrigin origin) { return Virtual(kSeek, offset, origin); }

 private:
  template <int kIndex, class R, class... A>
  R Virtual(Slot<kIndex, R(A...)> slot, std::type_identity_t<A>... arguments) {
    return guest::CallSlot(table, slot, this, std::forward<A>(arguments)...);
  }
};
GUEST_SIZE(Stream, 4);

}  // namespace tavrin
