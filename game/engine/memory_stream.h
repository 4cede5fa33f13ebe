#pragma once

#include "game/core/vector.h"
#include "game/engine/stream.h"

namespace tavrin {

// Bytes in memory as a stream. It writes into memory of its own, which grows, or reads bytes that
// belong to its user.
struct MemoryStream : Extends<MemoryStream, Stream> {
  MemoryStream() = default;  // for writing
  MemoryStream(const void* data, uint32_t size) { SetBuffer(data, size); }

  // Reads this from now on.
  void SetBuffer(const void* buffer, uint32_t buffer_size);
  // Forgets all its bytes.
  void Reset();

  Ptr<uint8_t> data;  // +4
  Be<uint32_t> size;
  Be<uint32_t> position;                     // +12: may lie past the end
  Be<StreamMode> mode = StreamMode::kWrite;  // +16
  Vector<uint8_t> bytes;                     // what was written
};
GUEST_SIZE(MemoryStream, 36);

}  // namespace tavrin
