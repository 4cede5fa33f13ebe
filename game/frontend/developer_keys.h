#pragma once

#include "game/core/types.h"

namespace tavrin {

// Developers' keys on some screens: they end the title, step through a pause, list what is loaded,
// show what keeps the game busy, read changed files again, and switch to wireframes.
void DebugKeyHandler(uint32_t key, uint32_t flags);

// Switches between drawing only edges and drawing everything. Each screen has its own switch.
void ToggleWireframe(Be<bool>* on);

}  // namespace tavrin
