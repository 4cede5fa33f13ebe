#pragma once

namespace tavrin {

struct TutorialScreen;

// The screen that follows the last lesson, in place of the one before.
void TutorialScreenSetExitScreen(TutorialScreen* screen, const char* name);

}  // namespace tavrin
