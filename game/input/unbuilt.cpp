#include "game/input/motors.h"
#include "guest/log.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void PadStopAllVibration() { UNBUILT(); }

}  // namespace tavrin
