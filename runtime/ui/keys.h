#pragma once

#include <functional>
#include <string>
#include <string_view>

// Keys by name, and what they do in the program. All on the window's thread.
namespace kiv::ui {

// The SDL scan code of a key that the settings name: "A", "1", "F1", "Return", "Backtick", "Left"
// ... 0 when there is none.
int FindKey(std::string_view name);

// Binds a key to an action. The player can choose another key under the name in the settings, or
// none. A second call with the same name changes the action.
void RegisterBind(std::string name, const char* default_key, const char* description,
                  std::function<void()> action);
void UnregisterBind(std::string_view name);

struct KeyEvent {
  int scan_code;
  bool down, repeated;
};
// Runs the action of a key that was just pressed. True when the key is bound, so that nobody else
// needs to look at the event.
bool ProcessKeyEvent(const KeyEvent& event);

}  // namespace kiv::ui
