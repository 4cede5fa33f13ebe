#pragma once

namespace tavrin {

// Whether the player has to be asked for a storage device.
bool IsDevicePromptPending();
void ClearSelectedDevice();

// Looks for the packages that the players have, and opens those that are new.
void RefreshContentPackages();
void MountContentPackages();

}  // namespace tavrin
