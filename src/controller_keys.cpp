#include "src/controller_keys.h"

#include <vector>

#include "runtime/ui/keys.h"

namespace tavrin {
namespace {

// Buttons that the game doesn't need and the player isn't offered.
constexpr const char* kClearedFlags[] = {
    "keybind_lstick_up",    "keybind_lstick_down",  "keybind_lstick_left", "keybind_lstick_right",
    "keybind_lstick_press", "keybind_rstick_press", "keybind_guide",
};

std::vector<NamedKey> MakeKeyNameTable() {
  std::vector<NamedKey> table;
  const auto add = [&](std::string name) { table.push_back({kiv::ui::FindKey(name), name}); };
  for (char letter = 'A'; letter <= 'Z'; ++letter) add({letter});
  for (char digit = '0'; digit <= '9'; ++digit) add({digit});
  for (const char* const name :
       {"Up",        "Down",   "Left",     "Right", "Return", "Space",    "Tab",
        "Backspace", "Shift",  "Control",  "Alt",   "Insert", "Delete",   "Home",
        "End",       "PageUp", "PageDown", "Minus", "Plus",   "LBracket", "RBracket"})
    add(name);
  return table;
}

}  // namespace

std::span<const NamedKey> EnsureKeyNameTable() {
  static const std::vector<NamedKey> table = MakeKeyNameTable();
  return table;
}

void ApplyKeyboardDefaults(SetFlag* set) {
  for (const ControllerKey& key : kControllerKeyTable) set(key.flag, key.default_key);
  for (const char* const flag : kClearedFlags) set(flag, "");
}

std::string GetKeyLabel(const ControllerKey& key) {
  const std::string name = kiv::cvar::Query<std::string>(key.flag);
  if (name.empty()) return "(none)";
  return name == "Return" ? "Enter" : name;
}

}  // namespace tavrin
