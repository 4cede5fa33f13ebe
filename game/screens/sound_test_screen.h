#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct SoundGroup;
struct SoundObject;
struct TextElement;
struct WaveResource;

// Lists all music and sounds, and plays the chosen one. Made for developers, but players like it
// too.
struct SoundTestScreen : Extends<SoundTestScreen, ScreenBase> {
  static constexpr uint32_t kRows = 5;
  static constexpr title::Double kNever{0x82004E38};

  SoundTestScreen();
  ~SoundTestScreen();

  Vector<RefPtr<SoundGroup>> groups;   // +4896
  Vector<RefPtr<WaveResource>> waves;  // +4912
  RefPtr<SoundObject> sound;           // +4928: the wave that plays
  RefPtr<TextElement> rows[kRows];     // +4932
  Be<uint32_t> selected, first_row;    // +4952
  Be<double> move_time = kNever;       // +4960: of the last move of a stick
  Be<float> selected_size, row_size;   // +4968: of the texts
  Be<uint32_t> shows_waves;            // +4976: 1 or 0
  RefPtr<SoundGroup> group;            // +4980: the one that was started last
};
GUEST_SIZE(SoundTestScreen, 4984);

}  // namespace tavrin
