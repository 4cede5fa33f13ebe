#include "game/input/input_component.h"
#include "game/input/motors.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] RefPtr<NamedObject> CreateInputComponent() { return UNBUILT(); }
[[gnu::weak]] void PadStopAllVibration() { UNBUILT(); }

}  // namespace tavrin
