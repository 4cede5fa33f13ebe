#include "src/controller_keys.h"

#include <vector>

namespace tavrin {
namespace {

std::vector<std::string> MakeKeyNameTable() {
  std::vector<std::string> table;
  for (char letter = 'A'; letter <= 'Z'; ++letter) table.push_back({letter});
  for (char digit = '0'; digit <= '9'; ++digit) table.push_back({digit});
  table.insert(table.end(),
               {"Up",        "Down",   "Left",     "Right", "Return", "Space",    "Tab",
                "Backspace", "Shift",  "Control",  "Alt",   "Insert", "Delete",   "Home",
                "End",       "PageUp", "PageDown", "Minus", "Plus",   "LBracket", "RBracket"});
  return table;
}

}  // namespace

std::span<const std::string> EnsureKeyNameTable() {
  static const std::vector<std::string> table = MakeKeyNameTable();
  return table;
}

void ApplyKeyboardDefaults(SetFlag* set) {
  for (const auto& flag : kiv::cvar::ListFlags())
    if (flag.name.starts_with("keybind_")) set(flag.name, flag.default_text);
}

std::string GetKeyLabel(const ControllerKey& key) {
  const std::string name = kiv::cvar::Query<std::string>(key.flag);
  if (name.empty()) return "(none)";
  return name == "Return" ? "Enter" : name;
}

}  // namespace tavrin
