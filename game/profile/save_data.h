#pragma once

namespace tavrin {

// Reads the saved progress of the active user, if there is one.
void LoadProfileAtStartup();
// Whether the player has to be asked about progress that couldn't be saved.
bool IsSavePromptPending();

}  // namespace tavrin
