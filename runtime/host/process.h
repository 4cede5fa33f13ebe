#pragma once

#include <string>
#include <vector>

namespace kiv::host {

// What the program was called with, given what main got, and the environment as NAME=value. Both in
// UTF-8.
std::vector<std::string> GetArguments(int count, const char* const* arguments);
std::vector<std::string> GetEnvironment();

// Tells whoever has started the program something long: on the console, or in a window when there
// is no console, and then waits until it is closed.
void ShowText(const std::string& text);

// Starts the program from the beginning in place of this process. Returns only when it can't.
void StartAgain(const std::vector<std::string>& arguments);

// Software that draws takes and returns tens of megabytes of the host's heap for each frame. This
// keeps them from going back to the system every time, which would cost more than the drawing.
void KeepFreedMemory();

}  // namespace kiv::host
