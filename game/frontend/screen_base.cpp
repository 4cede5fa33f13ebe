#include "game/frontend/screen_base.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "game/core/field.h"
#include "game/data/settings_object.h"
#include "game/engine/active_user.h"
#include "game/engine/app_state.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/screen_steps.h"
#include "game/input/motors.h"
#include "game/input/pad_state.h"
#include "game/scene/definition.h"
#include "game/scene/resource_node.h"
#include "game/scene/screen_context.h"
#include "game/sound/sound_group.h"
#include "game/ui/item_list.h"
#include "game/ui/menu.h"

namespace tavrin {
namespace {

constexpr title::Text kVanish{0x8201FEF8};  // the animation of a scene that goes

void OnScreenActivated(ScreenBase* screen) {
  ItemList* const list = screen->item_list.get();
  if (!list) return;
  list->SetAnimation(kAppear);
  const RefPtr<ScreenContext> before = GetCurrentScreenContext();
  screen->InstallContext();
  list->RespawnObjects();
  SetCurrentScreenContext(before);
}

void OnScreenDeactivated(ScreenBase* screen) {
  if (ItemList* const list = screen->item_list.get()) {
    list->ReleaseObjects();
    list->SetAnimation(kVanish);
  }
  for (uint32_t i = 0; i < screen->children.size(); ++i)
    if (const RefPtr<ScreenBase> child = screen->children[i]) SetScreenActive(child.get(), false);
}

// The list that the player sees: the active screen's, or else that of the shown one.
ItemList* GetListInView(ScreenBase* shown, ScreenBase* active) {
  if (active && active->item_list) return active->item_list.get();
  return shown && shown != active ? shown->item_list.get() : nullptr;
}

void SelectMenuByStick(ScreenBase* screen) {
  if (screen->menus.empty()) return;
  for (uint32_t pad = 0; pad < kUserCount; ++pad) {
    if (!TakesPad(screen, pad)) continue;
    const float x = GetPadState(pad)->left_stick.x;
    if (!Pushed(x)) continue;
    if (!(TimerNowSeconds() - screen->stick_time > Menu::kRepeatDelay)) continue;
    if (x > 0)
      SelectNextMenu(screen);
    else
      SelectPreviousMenu(screen);
    screen->stick_time = TimerNowSeconds();
  }
}

// The buttons for left and right do what the stick does, unless the screen has another use for
// them.
void MoveSidewaysByButtons(ScreenBase* screen) {
  const auto selected = static_cast<uint32_t>(+screen->selected_menu);
  if (selected >= screen->menus.size()) return;
  const RefPtr<Menu> menu = screen->menus[selected];
  for (uint32_t pad = 0; pad < kUserCount; ++pad) {
    const PadState* const state = GetPadState(pad);
    const bool left = state->buttons & kPadLeft, right = state->buttons & kPadRight;
    if (!TakesPad(screen, pad) || left == right) continue;
    const PadButton button = right ? kPadRight : kPadLeft;
    if (screen->buttons[std::countr_zero<uint32_t>(button)].action != ButtonAction::kNone) continue;
    const bool pressed = state->Pressed(button);
    const double now = TimerNowSeconds();
    if (!pressed && !(now - screen->stick_time > Menu::kRepeatDelay)) continue;
    screen->stick_time = now;
    if ((menu && menu->ChangeValue(right ? 1 : -1)) || !pressed) continue;
    if (right)
      SelectNextMenu(screen);
    else
      SelectPreviousMenu(screen);
  }
}

void UpdateActiveScreen(ScreenBase* screen) {
  SetValue(screen->needs_player, screen->any_player ? 0 : 1);
  ScreenHandleInput(screen);
  if (screen->free_camera) screen->UpdateStickCamera();
  const auto selected = static_cast<uint32_t>(+screen->selected_menu);
  if (selected < screen->menus.size())
    if (const RefPtr<Menu> menu = screen->menus[selected]) menu->Update(screen->any_player);
  SelectMenuByStick(screen);
  MoveSidewaysByButtons(screen);
}

// Drops children that the player went back from, once they have faded out.
void DropClosedChildren(ScreenBase* screen) {
  auto& children = screen->children;
  const RefPtr<ScreenBase> active = GetActiveScreen();
  Vector<RefPtr<ScreenBase>> closed;
  for (uint32_t i = screen->current_child + 1; i < children.size();) {
    const RefPtr<ScreenBase> child = children[i];
    if (child && (child->fade != 0.0f || child == active)) {
      ++i;
      continue;
    }
    children.erase(children.begin() + i);
    closed.push_back(child);
  }
  if (!closed.empty()) LeaveScreens(screen, std::move(closed));
}

// The same with the title's result.
RefPtr<ScreenBase> GetTopScreen(ScreenBase* screen) { return screen->GetCurrentChildOrSelf(); }
bool ScreenHasCurrentChild(ScreenBase* screen) { return screen->current_child != -1; }

void Ignore(ScreenBase*) {}
void IgnoreNotification(ScreenBase*, uint32_t, uint32_t) {}
void IgnoreCommand(ScreenBase*, const char*) {}
bool No(ScreenBase*) { return false; }

}  // namespace

ScreenBase::ScreenBase() {
  context = new ScreenContext;
  if (context) context->SetClock(Clock::kInterface);
  back_effect = FindDefinition(GetSettings()->back_effect.c_str());
}

// Play screens keep their children when they leave.
ScreenBase::~ScreenBase() {
  if (IsRunning() && !children.empty()) LeaveScreens(this, std::exchange(children, {}));
}

bool ScreenBase::IsActive() const { return GetActiveScreen().get() == this; }

void SetScreenActive(ScreenBase* screen, bool active) {
  for (; screen; screen = screen->CurrentChild()) {
    if (screen->active == active) continue;
    screen->activation_time = TimerNowSeconds();
    screen->active = active;
    if (active)
      OnScreenActivated(screen);
    else
      OnScreenDeactivated(screen);
  }
}

bool MayReturnTo(ScreenBase* screen) {
  while (ScreenBase* const child = screen->CurrentChild()) screen = child;
  return screen->return_target;
}

void ScreenBase::InstallContext() { SetCurrentScreenContext(context); }
void ClearScreenContext() { SetCurrentScreenContext(nullptr); }

ScreenBase* ScreenBase::GetCurrentChildOrSelf() {
  ScreenBase* const child = CurrentChild();
  return child ? child : this;
}

bool ScreenBase::IsReady() const {
  if (item_list && !item_list->HasAllItems()) return false;
  if (sound_group && !sound_group->IsReady()) return false;
  return std::ranges::all_of(menus,
                             [](const RefPtr<Menu>& menu) { return !menu || menu->IsReady(); });
}

void OnScreenEntered(ScreenBase* screen) {
  if (ItemList* const list = screen->item_list.get()) {
    list->SetShown(true);
    list->ApplyLights();
  }
  const auto selected = static_cast<uint32_t>(+screen->selected_menu);
  for (uint32_t i = 0; i < screen->menus.size(); ++i) {
    Menu* const menu = screen->menus[i].get();
    if (!menu) continue;
    if (i == selected) menu->SetVisible(true);
    menu->SelectItem(0);
    menu->SetLayer(GetMenuLayer(screen));
  }
  if (const RefPtr<ScreenBase> child = screen->CurrentChild()) {
    child->parent = screen;  // another screen may have had it open since
    child->OnEnter();
  }
  if (screen->sound_group) screen->sound_group->Continue();
  screen->OnShown();
}

// Leaves alone whatever the screen shares with the next one.
void ScreenBaseOnLeave(ScreenBase* screen) {
  screen->free_camera = false;
  PadStopAllVibration();
  const RefPtr<ScreenBase> shown = GetShownScreen();
  RefPtr<ScreenBase> active = GetActiveScreen();
  if (active.get() == screen) active = shown;  // a child that another one replaces
  ItemList* const list = screen->item_list.get();
  if (list && GetListInView(shown.get(), active.get()) != list) list->SetShown(false);
  HideMenus(screen);
  if (screen->focus_marker) screen->focus_marker->visible = false;
  screen->current_child = -1;
  LeaveScreens(screen, std::exchange(screen->children, {}));
  if (screen->sound_group && !(active && active->sound_group == screen->sound_group))
    screen->sound_group->Stop(1);
}

void ScreenBaseUpdate(ScreenBase* screen, uint32_t /*frame*/) {
  const RefPtr<ScreenContext> before = GetCurrentScreenContext();
  if (screen->context) screen->context->Update();
  if (screen->active || screen->fade != 0.0f) PlaceMenus(screen);
  if (screen->IsActive()) UpdateActiveScreen(screen);
  if (screen->item_list && screen->item_list->shown) screen->item_list->Update();
  if (before) SetCurrentScreenContext(before);
  DropClosedChildren(screen);
}

void ScreenBase::FadeStep() {
  const auto step = static_cast<float>(TimerGetUnpausedDelta());
  if (active && fade != 1.0f) {
    fade = std::min(1.0f, fade + step);
    TransitionIn(fade);
  } else if (!active && fade != 0.0f) {
    fade = std::max(0.0f, fade - step);
    TransitionOut(1 - fade);
  }
  for (uint32_t i = 0; i < children.size(); ++i)
    if (children[i] && !IsRepeatedChild(this, i)) children[i]->FadeStep();
}

GUEST_ALIAS(0x821A1CB8, ScreenBaseCtor, guest::Construct<ScreenBase>);
GUEST_ALIAS(0x821A21F0, ScreenBaseDtor, guest::Destruct<ScreenBase>);
GUEST_ALIAS(0x821A2D20, ScreenBaseDelete, guest::Delete<ScreenBase>);
GUEST_ALIAS(0x821A21E0, ScreenBaseDeleteThunk, DeleteByName);
GUEST_ALIAS(0x821A2C88, ScreenBaseFactory, Create<ScreenBase>);
GUEST_ALIAS(0x821A0FD0, GetScreenContext, GetField<&ScreenBase::context>);
GUEST_ALIAS(0x821A1010, GetScreenSoundObject, GetField<&ScreenBase::sound_group>);
GUEST_ALIAS(0x821A0088, GetScreenItemList, GetField<&ScreenBase::item_list>);
GUEST_ALIAS(0x82145770, GetPreviousScreen, GetField<&ScreenBase::return_screen>);
GUEST_FUNCTION(0x821A0F50, GetTopScreen);
GUEST_ALIAS(0x821A01C0, IsActiveScreen, ScreenBase::IsActive);
GUEST_FUNCTION(0x821A0978, SetScreenActive);
GUEST_FUNCTION(0x821A0110, OnScreenActivated);
GUEST_FUNCTION(0x8219E790, OnScreenDeactivated);
GUEST_ALIAS(0x821A1050, InstallScreenContext, ScreenBase::InstallContext);
GUEST_FUNCTION(0x821A1090, ClearScreenContext);
GUEST_ALIAS(0x8219F358, IsScreenReady, ScreenBase::IsReady);
GUEST_ALIAS(0x8219F5F0, GetTopChildReturnFlag, MayReturnTo);
GUEST_FUNCTION(0x8219E508, ScreenHasCurrentChild);
GUEST_FUNCTION(0x8219E5E0, OnScreenEntered);
GUEST_FUNCTION(0x821A27E8, ScreenBaseOnLeave);
GUEST_FUNCTION(0x821A4D70, ScreenBaseUpdate);
GUEST_ALIAS(0x8219E830, UpdateScreenTransition, ScreenBase::FadeStep);
GUEST_TABLE(ScreenBase, 0x82020680, {kStart, Fn<SetUpScreenCamera>},
            {kUpdate, Fn<ScreenBaseUpdate>}, {kOnEnter, Fn<OnScreenEntered>},
            {kOnLeave, Fn<ScreenBaseOnLeave>}, {kOnKey, Fn<ScreenOnKey>},
            {kTransitionIn, Fn<ApplyMenuTransitionIn>},
            {kTransitionOut, Fn<ApplyMenuTransitionOut>}, {kOnCovered, Fn<Ignore>},
            {kOnUncovered, Fn<Ignore>}, {kOnNotification, Fn<IgnoreNotification>},
            {kOnShown, Fn<UpdateScreenPresence>}, {kOnSignInChanged, Fn<Ignore>},
            {kOnConnectionChanged, Fn<Ignore>}, {kPause, Fn<Ignore>},
            {kOnCommand, Fn<IgnoreCommand>}, {kIsBusy, Fn<No>}, {kKeepsScene, Fn<No>},
            {kKeepsLegend, Fn<No>});

}  // namespace tavrin
