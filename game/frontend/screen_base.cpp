#include "game/frontend/screen_base.h"

#include "game/engine/tuning_value.h"

namespace tavrin {

ScreenBase::ScreenBase() = default;
ScreenBase::~ScreenBase() = default;

}  // namespace tavrin
