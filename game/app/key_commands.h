#pragma once

namespace tavrin {

// What developers do by key.
void ProcessKeyCommands();

}  // namespace tavrin
