#pragma once

namespace tavrin {

// Keeps the end of the game's log, at most 50 lines, for a developer to see on the screen. Reads on
// from where the last call stopped. Does nothing without the font for showing it. The argument
// isn't used.
void UpdateLogTail(void* object);

}  // namespace tavrin
