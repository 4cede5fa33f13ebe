#pragma once

#include "game/screens/play/tutorial_screen.h"

// How the player moves through the lessons.
namespace tavrin {

// Starts the current lesson, or leaves the screen after the last one.
void TutorialStartLesson(TutorialScreen* screen);
// Called once a frame: goes on when the player has done what the step asks for.
void TutorialScreenAdvanceSteps(TutorialScreen* screen);
// For the shoulder buttons.
void TutorialNextStep(TutorialScreen* screen);
void TutorialPreviousStep(TutorialScreen* screen);
// Removes everything that steps show, and stops their voices.
void EndAllSteps(TutorialScreen* screen);

void TutorialScreenGoBack(TutorialScreen* screen);

}  // namespace tavrin
