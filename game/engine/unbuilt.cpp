#include "game/engine/name_registry.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] RefPtr<NamedObjectBase> GetOrCreateRegisteredObject(const char*, uint32_t) {
  return UNBUILT();
}

}  // namespace tavrin
