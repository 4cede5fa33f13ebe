#pragma once

#include "game/core/ref_counted_object.h"
#include "game/data/screen_looks.h"
#include "game/input/pad_state.h"

namespace tavrin {

struct Carousel;
struct Layout;
struct TextGridRowFormat;
struct Visual;

// What pages with several entries have in common.

// Makes a carousel that starts below the picture, for SlideIn. `window` is the carousel's.
RefPtr<Carousel> MakeCarousel(const CarouselPlace& look, float window);

// Whether a notification of the system means that packages may have come or gone.
bool MayChangeContent(uint32_t notification);

// The picture behind an entry, which is its first, or null.
Visual* GetEntryBand(Layout* entry);
// Colours that picture, whose opacity stays.
void TintEntry(Layout* entry, Colour colour);
// Highlights the chosen entry, and shows its two arrows. Others are white and without arrows.
void MarkEntry(Layout* entry, bool chosen, Colour highlight);

// How tables show a statistic: results have words.
TextGridRowFormat GetStatFormat(uint32_t statistic);

// Moves a list, whose place is a number of rows, while the player pushes up or down. Returns
// whether it did.
bool ScrollByPad(Be<float>* place, const PadState* pad, float rows_per_second);

// The directions that a player holds on a page. They take effect when more than `delay` seconds
// have passed since the page's last step, whose time the page notes itself; so there is one at a
// time.
class HeldSteps {
 public:
  HeldSteps(const PadState* pad, const Be<double>& last_step, double delay)
      : held_(pad->GetDirections()), last_step_(last_step), delay_(delay) {}

  bool up() const { return held_.up && IsDue(); }
  bool down() const { return held_.down && IsDue(); }
  bool left() const { return held_.left && IsDue(); }
  bool right() const { return held_.right && IsDue(); }

 private:
  bool IsDue() const;

  const PadDirections held_;
  const Be<double>& last_step_;
  const double delay_;
};

// Calls handle(pad) for the player's pad, and for the second player's if there is one.
template <class Handle>
void ForEachPad(Handle handle) {
  handle(GetActivePadState());
  if (GetInputFocusPad() != kNoPad) handle(GetPadStateChecked(GetInputFocusPad()));
}

}  // namespace tavrin
