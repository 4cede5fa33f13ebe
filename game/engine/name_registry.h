#pragma once

#include "game/engine/named_object_base.h"

namespace tavrin {

// The object that lives under a name, or a new one of the class called so, which the frame worker
// of this index keeps up to date.
RefPtr<NamedObjectBase> GetOrCreateRegisteredObject(const char* name, uint32_t worker);

}  // namespace tavrin
