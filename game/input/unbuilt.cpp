#include "game/input/input_component.h"
#include "game/input/motors.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void InputComponentSetTarget(InputComponent*, BoardBase*) { UNBUILT(); }
[[gnu::weak]] void InputSetPadMode(uint32_t) { UNBUILT(); }
[[gnu::weak]] void SetVibrationEnabled(bool) { UNBUILT(); }
[[gnu::weak]] void PadStopAllVibration() { UNBUILT(); }

}  // namespace tavrin
