#pragma once

#include "game/core/types.h"

namespace tavrin {

struct PadVibrationObject;

// Chooses the pad that vibrates with the effects that start from now on.
void SetVibratingPad(uint32_t pad);
// One of the player's options.
void SetVibrationEnabled(bool enabled);
bool IsVibrationEnabled();

// Stops the motors of all pads, which belong to no effect then.
void PadStopAllVibration();

// The motors of a pad belong to the effect that took them last. It isn't kept alive for that.
uint32_t TakeMotors(const PadVibrationObject* effect);  // returns the pad
bool OwnsMotors(const PadVibrationObject* effect, uint32_t pad);
// Shares of their full speed.
void SetMotors(uint32_t pad, float left, float right);

}  // namespace tavrin
