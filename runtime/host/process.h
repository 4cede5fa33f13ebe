#pragma once

#include <string>
#include <vector>

namespace kiv::host {

// The program's arguments, from those of main, and the environment as NAME=value. Both in
// UTF-8.
std::vector<std::string> GetArguments(int count, const char* const* arguments);
std::vector<std::string> GetEnvironment();

// Shows a long text to the person who has started the program: on the console, or, if there is
// none, in a window, until that is closed.
void ShowText(const std::string& text);

// Starts the program from the beginning in place of this process. Returns only when it can't.
void StartAgain(const std::vector<std::string>& arguments);

// Software that draws takes and returns tens of megabytes of the host's heap for each frame. This
// keeps them from going back to the system every time, which would cost more than the drawing.
void KeepFreedMemory();

}  // namespace kiv::host
