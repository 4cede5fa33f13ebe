#pragma once

#include "game/core/ref_counted_object.h"
#include "game/data/screen_looks.h"
#include "game/input/pad_state.h"

namespace tavrin {

struct Carousel;
struct Definition;
struct Layout;
struct Visual;

// What pages with several entries have in common.

// Comes in from below, to where SlideIn brings it. The window is as that of a carousel.
RefPtr<Carousel> MakeCarousel(const CarouselPlace& look, float window);

// Turns a carousel, and starts the effect at the new place unless it was at its end already.
void TurnCarousel(Carousel* carousel, void (*turn)(Carousel*), const RefPtr<Definition>& effect);

// What an entry stands on: its first picture, or null.
Visual* GetEntryBand(Layout* entry);
// It takes the colour, and keeps its opacity.
void TintEntry(Layout* entry, Colour colour);
// The same with white for entries that aren't chosen. Those don't show the next two pictures
// either.
void MarkEntry(Layout* entry, bool chosen, Colour highlight);

// Moves a list, whose place is a number of rows, while the player pushes up or down. Answers whether
// it did.
bool ScrollByPad(Be<float>* place, const PadState* pad, float rows_per_second);

// The pads of the player and, if there is any, of the second one.
template <class Handle>
void ForEachPad(Handle handle) {
  handle(GetActivePadState());
  if (GetInputFocusPad() != kNoPad) handle(GetPadStateChecked(GetInputFocusPad()));
}

}  // namespace tavrin
