#include "game/engine/active_user.h"
#include "game/engine/app_state.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/screen_steps.h"
#include "game/input/pad_state.h"
#include "game/scene/definition.h"
#include "game/ui/menu.h"

namespace tavrin {
namespace {

void MakeActive(uint32_t pad) {
  if (pad != GetInputFocusPad() && pad != GetActiveUserIndex()) SetActiveUserIndex(pad);
}

// From a child to the screen that it covers, otherwise to the screen that was shown before.
void GoBack(ScreenBase* screen) {
  PlayEffect(screen->back_effect);
  const RefPtr<ScreenBase> shown = GetShownScreen();
  if (!shown || shown.get() == screen)
    ShowScreen(screen->return_screen);
  else
    shown->PopChild();
}

void ActivateSelectedItem(ScreenBase* screen, uint32_t pad) {
  const auto selected = static_cast<uint32_t>(+screen->selected_menu);
  if (selected >= screen->menus.size()) return;
  const RefPtr<Menu> menu = screen->menus[selected];
  if (!menu || !menu->IsReady()) return;
  MenuItem* const item = menu->CurrentItem();
  if (!item) return;
  const RefPtr<ScreenBase> shown = GetShownScreen();
  if (item->action == MenuAction::kCommand) {
    RunScreenCommand(pad, item->target.c_str(), item->parameter);
  } else if (shown) {
    switch (item->action) {
      case MenuAction::kOpenChild:
        shown->OpenChild(item->target.c_str(), item->parameter);
        break;
      case MenuAction::kBack:
        shown->PopChild();
        break;
      case MenuAction::kForward:
        shown->ForwardChild();
        break;
      case MenuAction::kClose:
        shown->CloseChildren();
        break;
      default:
        return;
    }
  }
  item->SpawnActivateObject();
}

// Returns whether the screen goes on with its input.
bool RunButton(ScreenBase* screen, uint32_t pad, const ButtonBinding& binding) {
  switch (binding.action) {
    case ButtonAction::kCommand:
      MakeActive(pad);
      RunScreenCommand(pad, binding.target.c_str(), 0);
      return false;
    case ButtonAction::kQuit:
      RequestQuit();
      return true;
    case ButtonAction::kChoose:
      MakeActive(pad);
      ActivateSelectedItem(screen, pad);
      return true;
    case ButtonAction::kBack:
    case ButtonAction::kBackToo:
      GoBack(screen);
      return true;
    case ButtonAction::kTellScreen:
      if (const RefPtr<ScreenBase> shown = GetShownScreen(); shown && shown.get() != screen)
        shown->OnCommand(binding.target.c_str());
      return true;
    default:
      return true;
  }
}

bool HandlePad(ScreenBase* screen, uint32_t pad) {
  const PadState* const state = GetPadState(pad);
  if (state->Pressed(kPadLeftShoulder))
    SelectPreviousMenu(screen);
  else if (state->Pressed(kPadRightShoulder))
    SelectNextMenu(screen);
  const uint32_t pressed = state->buttons & ~state->previous_buttons;
  for (int i = 0; i < 16; ++i)
    if (pressed >> i & 1 && !RunButton(screen, pad, screen->buttons[i])) return false;
  return true;
}

}  // namespace

bool TakesPad(const ScreenBase* screen, uint32_t pad) {
  return screen->any_player || pad == GetActiveUserIndex() || pad == GetInputFocusPad();
}

void ScreenHandleInput(ScreenBase* screen) {
  for (uint32_t pad = 0; pad < kUserCount; ++pad)
    if (TakesPad(screen, pad) && !HandlePad(screen, pad)) return;
  const auto& keys = *GetKeyDownList();
  for (uint32_t i = 0; i < keys.size(); ++i) screen->OnKey(keys[i].key, keys[i].flags);
}

GUEST_FUNCTION(0x821A4990, ScreenHandleInput);
GUEST_FUNCTION(0x821A4808, ActivateSelectedItem);

}  // namespace tavrin
