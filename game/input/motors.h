#pragma once

#include "game/core/types.h"

namespace tavrin {

struct PadVibrationObject;

// The pad that trembles with the effects that start from now on.
void InputSetPadMode(uint32_t pad);
// An option of the player's.
void SetVibrationEnabled(bool enabled);
bool IsVibrationEnabled();

// Stops the motors of all pads and forgets what they were set to.
void PadStopAllVibration();

// A pad's motors belong to the effect that took them last.
uint32_t TakePadMotors(const PadVibrationObject* effect);
bool OwnsPadMotors(const PadVibrationObject* effect, uint32_t pad);

}  // namespace tavrin
