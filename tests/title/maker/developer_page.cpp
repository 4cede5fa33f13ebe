#include <initializer_list>
#include <string>

#include "tests/title/maker/file.h"

// The page behind the key L in a game, where all_settings.cfg lets developers use the keyboard: it
// leads to screens that are hard to reach otherwise.
namespace tests {
namespace {

// These are asked over another screen.
std::string MakeMenu(std::initializer_list<const char*> screens) {
  std::string text =
      "// Questions and notices.\n\n"
      "render_context = \"FrontEndTop\"\nspacing = 0.0611\n"
      "text_colour = (0.973 0.945 0.878 1)\nselected_colour = (1 0.796 0.278 1)\n\nitems = {\n";
  int index = 0;
  for (const std::string screen : screens)
    text += "  " + std::to_string(index++) + " = { label_key = \"" + screen +
            ".scr\" font_name = \"data\\fonts\\text.fnt\" label_size = 0.00139 selected_size = 1.2 "
            "action = 1 target = \"data\\screens\\" +
            screen + ".scr\" }\n";
  return text + "}\n";
}

TITLE_FILE("data/dev.scr", R"(// For developers.

sound_group = "data\cues\menu.cue"
menu_items = {
  0 = "data\menus\dev_game.mnu"
  1 = "data\menus\dev_match.mnu"
}
item_list = "data\lists\page_winter.lst"

menu_target_position = (0.117 0.5 0)
menu_base_position   = (0.742 0.5 0)
menu_item_step       = (0 0 0)
selected_item_scale  = 1
other_item_scale     = 1

tuning_values = { 0 = "signs_page" }

b_a = { action = 4 }  // choose
start = { action = 4 }
b_b = { action = 1 target = "data\screens\main.scr" }
)");
TITLE_FILE("data/menus/dev_game.mnu",
           MakeMenu({"purchase", "reset_options", "erase_recording", "device", "saveask", "saving",
                     "bad_replay", "pause_level", "level_back", "level_skip"}));
TITLE_FILE("data/menus/dev_match.mnu",
           MakeMenu({"leave_match", "last_player", "session_start", "match_gone", "connection_lost",
                     "offline", "online_error", "privilege_needed", "sign_in", "signed_out"}));

}  // namespace
}  // namespace tests
