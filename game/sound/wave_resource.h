#pragma once

#include "game/engine/resource.h"
#include "game/sound/wave_file.h"

namespace tavrin {

// The samples of a sound, plain or compressed. Found by the name of its file:
// GetOrLoadResource<WaveResource>(path, load_now).
struct WaveResource : Extends<WaveResource, Resource> {
  static constexpr int32_t kKind = 11;
  enum class Storage : uint32_t { kNone, kPlain, kCompressed };

  ~WaveResource();

  Be<Storage> storage;
  Be<uint32_t> size;          // +92: in bytes
  Ptr<uint8_t> data;          // +96: null when the file can't be played
  WaveFormat format;          // +100: of plain samples
  Ptr<XmaFormat> xma_format;  // +140: of compressed ones
};
GUEST_SIZE(WaveResource, 144);

}  // namespace tavrin
