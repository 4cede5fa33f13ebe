#pragma once

#include "game/core/map.h"
#include "game/core/ref_counted_object.h"
#include "guest/lock.h"

namespace tavrin {

struct GpuSurface;

// Pictures of players, also of those at other machines, by their ids.
struct PictureCache {
  guest::CriticalSection lock;
  Map<Be<uint64_t>, RefPtr<GpuSurface>> pictures;  // null for one that couldn't be read
};
GUEST_SIZE(PictureCache, 40);

// Reads a player's picture and keeps it. Null when there is none.
RefPtr<GpuSurface> LoadGamerPicture(uint64_t player);
// The same without reading it: null unless it is kept already.
RefPtr<GpuSurface> FindCachedPicture(uint64_t player);
void ForgetCachedPicture(uint64_t player);

// Guards these pictures and the records of players.
guest::CriticalSection& PlayerLock();

}  // namespace tavrin
