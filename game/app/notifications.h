#pragma once

namespace tavrin {

// From now on, the game is notified of changes to sign-in, storage, connection and music.
void StartNotifications();
// Reacts to notifications, first thing in a frame. Some reactions wait for a second, so that
// several notifications cause only one.
void NotificationPump();
// Runs the reactions that are due, at the end of a frame.
void RunDelayedReactions();

}  // namespace tavrin
