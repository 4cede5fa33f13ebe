#pragma once

namespace kiv::host {

// Starts the program from the beginning in place of this process. Returns only when it can't. The
// arguments are those of main.
void StartAgain(const char* const* arguments);

}  // namespace kiv::host
