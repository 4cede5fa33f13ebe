#pragma once

#include "game/core/vector3.h"

namespace tavrin {

struct FramePresenter;

// Each of two players bends the picture around a point: slot 0 and 1. The point moves there with
// the player's clock; it is given from 0 to 1 across the screen, the strength from 0 to 1.
void SetEffectTarget(uint32_t slot, const Vector2& target);
float SetEffectStrength(uint32_t slot, float strength);
// On halves of the screen or on all of it.
void ShowEffectVisuals(bool halves);

// Moves the effects on. The presenter's thread.
void UpdateScreenEffects(FramePresenter* presenter);

}  // namespace tavrin
