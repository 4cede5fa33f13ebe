#pragma once

namespace tavrin {

// Stops the motors of all pads and forgets what they were set to.
void PadStopAllVibration();

}  // namespace tavrin
