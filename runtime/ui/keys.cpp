#include "runtime/ui/keys.h"

#include <SDL2/SDL_keyboard.h>

#include <algorithm>
#include <memory>
#include <vector>

#include "runtime/flags.h"

namespace kiv::ui {
namespace {

struct Bind {
  std::string name;
  std::function<void()> action;
  cvar::Flag<std::string> key;
};

std::vector<std::unique_ptr<Bind>>& GetBinds() {
  static auto* const binds = new std::vector<std::unique_ptr<Bind>>;  // some stay until the end
  return *binds;
}

}  // namespace

int FindKey(std::string_view name) {
  // Those that SDL calls otherwise.
  constexpr struct {
    std::string_view name;
    SDL_Scancode code;
  } kNames[] = {
      {"Alt", SDL_SCANCODE_LALT},
      {"Backtick", SDL_SCANCODE_GRAVE},
      {"Control", SDL_SCANCODE_LCTRL},
      {"LBracket", SDL_SCANCODE_LEFTBRACKET},
      {"Minus", SDL_SCANCODE_MINUS},
      {"Plus", SDL_SCANCODE_EQUALS},
      {"RBracket", SDL_SCANCODE_RIGHTBRACKET},
      {"Shift", SDL_SCANCODE_LSHIFT},
  };
  for (const auto& key : kNames) {
    if (key.name == name) return key.code;
  }
  return SDL_GetScancodeFromName(std::string(name).c_str());
}

void RegisterBind(std::string name, const char* default_key, const char* description,
                  std::function<void()> action) {
  for (const auto& bind : GetBinds()) {
    if (bind->name != name) continue;
    bind->action = std::move(action);
    return;
  }
  GetBinds().emplace_back(
      new Bind{name, std::move(action), {name, "Keys", description, default_key}});
}

void UnregisterBind(std::string_view name) {
  std::erase_if(GetBinds(), [&](const auto& bind) { return bind->name == name; });
}

bool ProcessKeyEvent(const KeyEvent& event) {
  if (!event.scan_code) return false;  // an unknown key isn't that of the binds without one
  for (const auto& bind : GetBinds()) {
    if (FindKey(bind->key.Get()) != event.scan_code) continue;
    // The action may unregister its own bind.
    if (const auto action = bind->action; event.down && !event.repeated) action();
    return true;
  }
  return false;
}

}  // namespace kiv::ui
