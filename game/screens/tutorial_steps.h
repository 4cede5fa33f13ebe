#pragma once

#include "game/screens/tutorial_screen.h"

// How the player goes through the lessons.
namespace tavrin {

// From the beginning of the current one, or out of the lessons after the last.
void TutorialStartLesson(TutorialScreen* screen);
// Once a frame: goes on when the player has done what the step asks for.
void TutorialScreenAdvanceSteps(TutorialScreen* screen);
// By the shoulder buttons.
void TutorialNextStep(TutorialScreen* screen);
void TutorialPreviousStep(TutorialScreen* screen);
// Takes away what the steps show and say.
void EndAllSteps(TutorialScreen* screen);

void TutorialScreenGoBack(TutorialScreen* screen);

}  // namespace tavrin
