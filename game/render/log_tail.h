#pragma once

namespace tavrin {

// Keeps the end of the game's log, at most 50 lines, for a developer to see on the screen. Reads on
// where the last call has stopped. Does nothing without the font that it would be shown in. The
// argument is of no use.
void UpdateLogTail(void* object);

}  // namespace tavrin
