#include "runtime/ui/keys.h"

#include <SDL2/SDL_keyboard.h>

#include <algorithm>
#include <memory>
#include <vector>

#include "runtime/flags.h"

namespace kiv::ui {
namespace {

struct BoundKey {
  std::string name;
  std::function<void()> action;
  cvar::Flag<std::string> key;
};

std::vector<std::unique_ptr<BoundKey>>& GetBinds() {
  static auto* const binds = new std::vector<std::unique_ptr<BoundKey>>;  // some stay until the end
  return *binds;
}

}  // namespace

int FindKey(std::string_view name) {
  // Keyboards without Latin letters have them where the American one does.
  if (name.size() == 1 && name[0] >= 'A' && name[0] <= 'Z') {
    if (const int code = SDL_GetScancodeFromKey(name[0] - 'A' + SDLK_a)) return code;
  }
  // Keys that SDL calls by other names.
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

bool IsKeyOrNone(const std::string& name) { return name.empty() || FindKey(name); }

void RegisterBind(const Bind& bind, std::function<void()> action) {
  for (const auto& bound : GetBinds()) {
    if (bound->name != bind.name) continue;
    bound->action = std::move(action);
    return;
  }
  GetBinds().emplace_back(new BoundKey{
      bind.name,
      std::move(action),
      {bind.name, "Keys", bind.description, bind.default_key, {.accepts = IsKeyOrNone}}});
}

void UnregisterBind(const Bind& bind) {
  std::erase_if(GetBinds(), [&](const auto& bound) { return bound->name == bind.name; });
}

bool ProcessKeyEvent(const KeyEvent& event) {
  if (!event.scan_code) return false;  // an unknown key isn't that of the binds without one
  for (const auto& bind : GetBinds()) {
    if (FindKey(bind->key.Get()) != event.scan_code) continue;
    // The action may unregister its own bind.
    if (const auto action = bind->action; action && event.down && !event.repeated) action();
    return true;
  }
  return false;
}

}  // namespace kiv::ui
