#pragma once

namespace kiv::host {

// Starts the program from the beginning in place of this process. Returns only when it can't. The
// arguments are those of main.
void StartAgain(const char* const* arguments);

// Software that draws takes and returns tens of megabytes of the host's heap for each frame. This
// keeps them from going back to the system every time, which would cost more than the drawing.
void KeepFreedMemory();

}  // namespace kiv::host
