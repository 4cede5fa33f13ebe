#pragma once

#include "console/handle.h"
#include "guest/scalar.h"

namespace console {

// The system's messages to the running title. The bits from 25 on name the area; a listener hears
// of the areas in its mask.
enum class Notification : uint32_t {
  kSystemUi = 0x00000009,  // 1 when a dialog of the system appears, 0 when it goes
  kSignIn = 0x0000000A,    // bit mask of the users who are signed in
  kStorageDevices = 0x0000000B,
  kProfileSettings = 0x0000000E,
  kInputDevices = 0x00000012,
  kConnection = 0x02000001,  // a connection code
  kContentInstalled = 0x02000007,
  kFriendAdded = 0x04000002,
  kFriendRemoved = 0x04000003,
  kMusic = 0x0A000003,  // 1 when the game may play its own music, 0 while the player's runs
};

// Tells every listener, from any thread. The game reacts to most of them by reading things again,
// or by leaving the screen that is shown, so only post real changes.
void PostNotification(Notification id, uint32_t parameter = 0);

// Makes a listener for notifications that are posted from now on, until the handle is closed.
Handle CreateNotificationListener(uint64_t areas);

// Takes the oldest notification, or the oldest of one kind (0 for any). Never waits.
bool XNotifyGetNext(Handle listener, uint32_t kind, guest::Be<uint32_t>* id,
                    guest::Be<uint32_t>* parameter);

// Where the system shows its messages. Here, overlays have their own place.
inline void XNotifyPositionUI(uint32_t /*position*/) {}

}  // namespace console
