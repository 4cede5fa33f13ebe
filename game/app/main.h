#pragma once

namespace tavrin {

// The game's main function: starts its services, runs frames until somebody asks for the end, and
// stops the services. On the title's main thread.
int Main();

// Makes the game the one that the program runs.
void InstallTitle();

}  // namespace tavrin
