#include "game/frontend/screen_manager.h"

#include <algorithm>

#include "console/dialogs.h"
#include "console/time.h"
#include "console/user.h"
#include "game/core/globals.h"
#include "game/core/pointer_set.h"
#include "game/core/vector_routines.h"
#include "game/engine/active_user.h"
#include "game/engine/app_state.h"
#include "game/engine/background_loader.h"
#include "game/engine/name_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_steps.h"
#include "game/profile/player_record.h"
#include "game/profile/player_refresh.h"
#include "game/render/frame.h"

namespace tavrin {
namespace {

constexpr title::Global<Be<uint64_t>> kLastUser{0x82702DE8};
constexpr title::Global<WeakPtr<ScreenBase>> kActiveScreen{0x82702DF0}, kShownScreen{0x82702E0C};
// Screens that were shown and haven't faded out yet, by address.
constexpr title::Global<PointerSet<ScreenBase>> kShownScreens{0x82702DFC};
constexpr title::Global<RefPtr<TuningValue>> kPlayerScore{0x82702E18};
constexpr title::Text kPrivilegeScreen{0x82020F68};
constexpr uint32_t kMultiplayerPrivilege = 254, kPanes = 4;
constexpr double kLongestStandstill = 0.5;  // seconds in which nothing is loaded

bool MayRetire(ScreenBase* screen, const ScreenBase* shown) {
  return screen != shown && !screen->IsBusy() && screen->fade == 0.0f &&
         TimerNowSeconds() > screen->activation_time;
}

void RetireScreens(const ScreenBase* shown) {
  auto& screens = *kShownScreens;
  // A copy, as a screen that leaves may show others. Those are updated from the next frame on.
  for (const auto& screen : Vector<RefPtr<ScreenBase>>(screens)) {
    screen->FadeStep();
    if (!MayRetire(screen.get(), shown)) continue;
    screen->OnLeave();
    DetachFromFrameWorkers(screen);
    screens.erase(std::ranges::find(screens, screen));
  }
}

void RefreshPlayerValues() {
  const uint64_t user = GetActiveUserXuid();
  if (!user || user == *kLastUser) return;
  *kLastUser = user;
  PublishActivePlayerInfo();
}

// Whether the player may see the screen. If not, the system or another screen says why.
bool MayShow(ScreenBase* screen) {
  const uint32_t user = GetActiveUserIndex();
  if (screen->needs_online && console::GetUserSignInState(user) != console::SignInState::kOnline) {
    console::ShowSignInDialog(kPanes, console::kOnlineSignIn);
    return false;
  }
  if (screen->needs_multiplayer) {
    Be<uint32_t> granted;
    console::XamUserCheckPrivilege(user, kMultiplayerPrivilege, &granted);
    if (!granted) {
      if (const auto shown = GetShownScreen()) shown->OpenChild(kPrivilegeScreen);
      return false;
    }
  }
  return screen->any_player || RequireSignedInUser();
}

// A file that can't be loaded doesn't keep the player waiting.
void WaitUntilReady(ScreenBase* screen) {
  double last_load = TimerNowSeconds();
  while (!screen->IsReady() && IsRunning()) {
    const double now = TimerNowSeconds();
    if (IsLoaderBusy() || IsRendererFinishingLoads()) last_load = now;
    if (now - last_load > kLongestStandstill)
      return guest::LogError("%s is shown without all of its files", screen->name());
    console::SleepMilliseconds(1);
  }
}

void AdoptPendingRef(ScreenBase* screen, RefPtr<ScreenBase>* source) {
  screen->return_screen = std::move(*source);
}

const PointerSet<TuningValue>& CollectScreenTuningValues(ScreenBase* screen) {
  auto& values = screen->all_tuning_values;
  values = screen->tuning_values;
  if (ScreenBase* const child = screen->CurrentChild())
    for (const auto& value : CollectScreenTuningValues(child)) PtrSetInsert(&values, value.get());
  return values;
}

// The same with the title's parameters.
void SwitchValues(RefPtr<ScreenBase> screen, RefPtr<ScreenBase> before) {
  SwitchScreenTuningValues(screen.get(), before.get());
}

}  // namespace

const Vector<RefPtr<ScreenBase>>& GetShownScreens() { return *kShownScreens; }

bool IsInReturnChain(ScreenBase* screen, RefPtr<ScreenBase> target) {
  for (; screen; screen = screen->return_screen.get())
    if (screen == target.get()) return true;
  return false;
}

void SwitchScreenTuningValues(ScreenBase* screen, ScreenBase* before) {
  const PointerSet<TuningValue> values = CollectScreenTuningValues(screen);
  if (before) {
    for (const auto& value : PointerSet<TuningValue>(CollectScreenTuningValues(before)))
      if (!PtrSetContains(&values, value.get())) value->Set(0);
  }
  for (const auto& value : values) value->Set(1);
}

void ShowScreen(RefPtr<ScreenBase> screen, uint32_t parameter) {
  if (!screen) return;
  if (!MayShow(screen.get())) {
    if (!IsScreenOpen(screen.get())) DetachFromFrameWorkers(screen);
    return;
  }
  WaitUntilReady(screen.get());
  const RefPtr<ScreenBase> before = GetShownScreen();
  if (before == screen) return;
  if (before) {
    SetScreenActive(before.get(), false);
    if (MayReturnTo(before.get()) && !IsInReturnChain(before.get(), screen))
      screen->return_screen = before;
  }
  SwitchScreenTuningValues(screen.get(), before.get());
  *kShownScreen = screen.get();
  screen->parent = nullptr;
  screen->parameter = parameter;
  screen->OnEnter();
  // A game keeps its child, which another screen may have opened and closed since.
  if (const RefPtr<ScreenBase> child = screen->CurrentChild();
      child && child->parent != screen.get()) {
    child->parent = screen.get();
    child->OnEnter();
    RegisterAndAttachObject(child, 0);
  }
  screen->OnShown();
  SetScreenActive(screen.get(), true);
  RegisterAndAttachObject(screen, 0);
  PtrSetInsert(kShownScreens.get(), screen.get());
}

void ShowScreenByName(const char* name, uint32_t parameter) {
  ShowScreen(GetOrCreateScreenByName(name), parameter);
}

void QuitToMainMenu(ScreenBase* game) {
  game->return_target = false;
  ShowScreenByName(kMainScreen);
  if (const RefPtr<ScreenBase> shown = GetShownScreen()) shown->return_screen.Reset();
}

void ScreenBase::OpenChild(const char* name, uint32_t parameter) {
  const RefPtr<ScreenBase> screen = GetOrCreateScreenByName(name);
  if (!screen) return;
  screen->parameter = parameter;
  WaitUntilReady(screen.get());
  PushChildScreen(this, screen);
}

void OpenNotice(const char* name) {
  const RefPtr<ScreenBase> shown = GetShownScreen();
  if (!shown) return;
  shown->return_screen.Reset();
  shown->OpenChild(name);
}

void ScreenBase::ReplaceChild(const char* name) {
  const RefPtr<ScreenBase> screen = GetOrCreateScreenByName(name);
  if (!screen) return;
  WaitUntilReady(screen.get());
  ReplaceCurrentChildScreen(this, screen);
}

RefPtr<ScreenBase> GetShownScreen() { return kShownScreen->Lock(); }
RefPtr<ScreenBase> GetActiveScreen() { return kActiveScreen->Lock(); }

bool IsScreenChanging() {
  const RefPtr<ScreenBase> shown = GetShownScreen();
  return GetActiveScreen().get() != (shown ? shown->GetCurrentChildOrSelf() : nullptr);
}

void ScreenManagerUpdate() {
  const RefPtr<ScreenBase> shown = GetShownScreen(), before = GetActiveScreen();
  *kActiveScreen = shown ? shown->GetCurrentChildOrSelf() : nullptr;
  if (const auto active = GetActiveScreen(); active && active != before)
    guest::Log("page %s", active->name());
  RetireScreens(shown.get());
  RefreshPlayerValues();
  if (!*kPlayerScore) *kPlayerScore = GetOrCreateTuningValue(kPlayerScoreValue);
  SetValue(*kPlayerScore, GetPlayerScore(GetActiveUserIndex()));
}

void NotifyShownScreen(uint32_t id, uint32_t parameter) {
  if (const auto screen = GetShownScreen()) screen->OnNotification(id, parameter);
}

RELEASE_AT_END(ResetGlobal(kActiveScreen); ResetGlobal(kShownScreen); ResetGlobal(kShownScreens);
               ResetGlobal(kPlayerScore));
GUEST_FUNCTION(0x821A5820, ScreenManagerUpdate);
GUEST_FUNCTION(0x821A5700, GetActiveScreen);
GUEST_FUNCTION(0x821A5740, GetShownScreen);
GUEST_ALIAS(0x821A53D8, RefPtrFromHolder, WeakPtr<ScreenBase>::Lock);
GUEST_FUNCTION(0x821A5788, NotifyShownScreen);
GUEST_FUNCTION(0x821A5F98, ShowScreen);
GUEST_ALIAS(0x821A6428, ShowScreenRef, ShowScreen);
GUEST_FUNCTION(0x821A6388, ShowScreenByName);
GUEST_ALIAS(0x821A4578, OpenChildScreenByName, ScreenBase::OpenChild);
GUEST_ALIAS(0x821A4640, ReplaceChildScreenByName, ScreenBase::ReplaceChild);
GUEST_FUNCTION(0x82102F20, AdoptPendingRef);
GUEST_FUNCTION(0x821A10C8, IsInReturnChain);
GUEST_ALIAS(0x821A5420, SwitchScreenTuningValues, SwitchValues);
GUEST_FUNCTION(0x821A3050, CollectScreenTuningValues);
GUEST_ALIAS(0x821A5260, PtrSetLowerBound, PointerSetRoutines<ScreenBase>::LowerBound);
GUEST_ALIAS(0x821A52D0, PtrSetFind, PointerSetRoutines<ScreenBase>::Find);
GUEST_ALIAS(0x821A5E98, PtrSetInsert, PointerSetRoutines<ScreenBase>::Insert);

}  // namespace tavrin
