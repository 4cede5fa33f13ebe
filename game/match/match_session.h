#pragma once

#include "game/engine/named_object_base.h"

namespace tavrin {

RefPtr<NamedObject> CreateMatchSession();

}  // namespace tavrin
