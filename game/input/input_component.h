#pragma once

#include "game/engine/named_object_base.h"

namespace tavrin {

// Reads the pads once a frame.
RefPtr<NamedObject> CreateInputComponent();

}  // namespace tavrin
