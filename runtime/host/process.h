#pragma once

#include <string>
#include <vector>

namespace kiv::host {

// What the program was called with, given what main got, and the environment as NAME=value. Both in
// UTF-8.
std::vector<std::string> GetArguments(int count, const char* const* arguments);
std::vector<std::string> GetEnvironment();

// Starts the program from the beginning in place of this process. Returns only when it can't.
void StartAgain(const std::vector<std::string>& arguments);

// Software that draws takes and returns tens of megabytes of the host's heap for each frame. This
// keeps them from going back to the system every time, which would cost more than the drawing.
void KeepFreedMemory();

}  // namespace kiv::host
