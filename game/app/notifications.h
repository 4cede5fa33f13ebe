#pragma once

namespace tavrin {

// Hears what the system tells from now on: sign-in, storage, connection, music.
void StartNotifications();
// Reacts to it, first thing in a frame. Some reactions come a second later, once for all that came
// meanwhile.
void NotificationPump();
// Does what has become due, at the end of a frame.
void RunDelayedReactions();

}  // namespace tavrin
