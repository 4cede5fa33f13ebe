#pragma once

namespace tavrin {

// The game's main function, on the title's main thread: starts its services, runs frames until the
// end is requested, and stops the services.
int Main();

// Tells the console layer to run this game.
void InstallTitle();

}  // namespace tavrin
