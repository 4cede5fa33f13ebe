#pragma once

namespace tavrin {

// Registers the game's classes by name and number, before any object is created.
void RegisterClasses();
// Creates the front end's render context, the options of a match, and the makers of play screens.
void CreateStartupObjects();

}  // namespace tavrin
