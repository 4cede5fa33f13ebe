#pragma once

#include "game/core/types.h"

namespace tavrin {

// What keys do for developers on some screens: end the title, step through a pause, list what is
// loaded, show what keeps the game busy, read changed files again, and a switch of the renderer.
void DebugKeyHandler(uint32_t key, uint32_t flags);

// Draws only the edges of everything, or all of it again. Each screen keeps its own switch.
void ToggleWireframe(Be<bool>* on);

}  // namespace tavrin
