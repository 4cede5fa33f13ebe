#pragma once

#include "game/engine/named_object_base.h"

namespace tavrin {

// The fonts of the sample title have signs for a pad's buttons, and for the keys in their places.
// This shows those that the player uses.
struct ButtonSigns : Extends<ButtonSigns, NamedObjectBase> {};

}  // namespace tavrin
