#include "game/display/graphics_startup.h"
#include "guest/log.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void InitGraphics() { UNBUILT(); }

}  // namespace tavrin
