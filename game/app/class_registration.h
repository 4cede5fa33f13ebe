#pragma once

namespace tavrin {

// Makes the game's classes known by name and number, before any object is made.
void RegisterClasses();
// What play screens need besides, and the render contexts with their cameras.
void CreateStartupObjects();

}  // namespace tavrin
