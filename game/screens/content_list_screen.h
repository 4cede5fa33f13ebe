#pragma once

#include "game/frontend/screen_base.h"

namespace tavrin {

struct DisplayPanel;

// Shows a panel with a long text, which either player can scroll.
struct ContentListScreen : Extends<ContentListScreen, ScreenBase> {
  ContentListScreen();
  ~ContentListScreen();

  RefPtr<DisplayPanel> panel;  // +4896: null for a screen without one
  Be<uint32_t> item;           // +4900: which of the panel's texts it is
  Be<double> step_time;        // +4904: of the last step, on the program's clock

  // Shows another text, from its start.
  void SelectItem(uint32_t item);
};
GUEST_SIZE(ContentListScreen, 4912);

}  // namespace tavrin
