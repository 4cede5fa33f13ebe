#pragma once

#include "game/core/types.h"

namespace tavrin {

struct PadVibrationObject;

// The pad that trembles with the effects that start from now on.
void InputSetPadMode(uint32_t pad);
// An option of the player's.
void SetVibrationEnabled(bool enabled);
bool IsVibrationEnabled();

// Stops the motors of all pads, which belong to no effect then.
void PadStopAllVibration();

// The motors of a pad belong to the effect that took them last. It isn't kept alive for that.
uint32_t TakeMotors(const PadVibrationObject* effect);  // answers the pad
bool OwnsMotors(const PadVibrationObject* effect, uint32_t pad);
// Shares of their full speed.
void SetMotors(uint32_t pad, float left, float right);

}  // namespace tavrin
