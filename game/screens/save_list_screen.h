#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct Carousel;
struct Definition;
struct Layout;

// Lets players put together a list of themes, which a game then goes through.
struct SaveListScreen : Extends<SaveListScreen, ScreenBase> {
  SaveListScreen();
  ~SaveListScreen();

  Be<uint32_t> unused_4896[2];
  Be<double> step_time;   // +4904: of the last step or change, on the program's clock
  RefPtr<Carousel> rows;  // +4912: one for each theme of the list
  Be<uint32_t> unused_4916[4];
  RefPtr<Layout> layout, row_template;  // +4932
  RefPtr<Definition> step_effect;       // +4940
  RefPtr<Definition> add_effect;        // +4944
  RefPtr<Definition> remove_effect;     // +4948
  RefPtr<Definition> change_effect;     // +4952
  Be<uint32_t> unused_4956[5];
};
GUEST_SIZE(SaveListScreen, 4976);

}  // namespace tavrin
