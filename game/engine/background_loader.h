#pragma once

#include "game/engine/resource.h"
#include "guest/lock.h"

namespace tavrin {

// Does the first half of loading on a thread of its own: it belongs to frame worker 10. Each pass
// works through one queue while the other receives requests.
struct BackgroundLoader : Extends<BackgroundLoader, NamedObjectBase> {
  Be<uint32_t> working;                // +136: the queue of the next pass
  Vector<RefPtr<Resource>> queues[2];  // +140
  guest::CriticalSection lock;         // +172
  Atomic<bool> busy;                   // +200: something waits

  void Enqueue(RefPtr<Resource> resource);
};
GUEST_SIZE(BackgroundLoader, 204);

// Makes the game's loader. Until then, resources are loaded at once.
void CreateResourceLoader();
BackgroundLoader* GetBackgroundLoader();
bool IsLoaderBusy();

}  // namespace tavrin
