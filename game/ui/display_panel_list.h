#pragma once

#include "game/engine/named_object_base.h"

namespace tavrin {

// The service that keeps display panels up to date.
RefPtr<NamedObject> CreateDisplayUpdateService();

}  // namespace tavrin
