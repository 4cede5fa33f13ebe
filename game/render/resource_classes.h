#pragma once

#include "game/engine/named_object_base.h"

namespace tavrin {

// Resources that are also made by the name of their class, when a file holds several of them.
RefPtr<NamedObject> CreateRenderObject();
RefPtr<NamedObject> CreateFont();

}  // namespace tavrin
