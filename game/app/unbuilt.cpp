#include "game/app/class_registration.h"
#include "game/app/key_commands.h"
#include "guest/log.h"

// What other files call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void SetupRenderContexts() { UNBUILT(); }
[[gnu::weak]] void ProcessKeyCommands() { UNBUILT(); }

}  // namespace tavrin
