#pragma once

namespace tavrin {

// Runs the commands that developers have on keys.
void ProcessKeyCommands();

}  // namespace tavrin
