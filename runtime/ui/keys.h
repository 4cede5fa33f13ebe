#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>

// Keys by name, and what they do in the program. All on the window's thread.
namespace kiv::ui {

// The SDL scan code of a key that the settings name: "A", "1", "F1", "Return", "Backtick", "Left"
// ... 0 when there is none. Letters are where the player's keyboard has them.
int FindKey(std::string_view name);
// Whether a setting can name this key: one that exists, or none.
bool IsKeyOrNone(const std::string& name);

// A key that does something in the program. The player can choose another one under the name in the
// settings, or none.
struct Bind {
  const char *name, *default_key, *description;
};
// A second call for the same bind changes the action.
void RegisterBind(const Bind& bind, std::function<void()> action);
void UnregisterBind(const Bind& bind);

// Binds that get their actions later, as an object that is made before main: --help names them.
struct DeclaredBinds {
  DeclaredBinds(std::initializer_list<Bind> binds) {
    for (const Bind& bind : binds) RegisterBind(bind, {});
  }
};

struct KeyEvent {
  int scan_code;
  bool down, repeated;
};
// Runs the action of a key that was just pressed. Returns true when the key is bound: the event
// then needs no one else.
bool ProcessKeyEvent(const KeyEvent& event);

}  // namespace kiv::ui
