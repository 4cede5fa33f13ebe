#include "game/screens/two_player_join_screen.h"

#include "console/dialogs.h"
#include "console/gamepad.h"
#include "console/user.h"
#include "game/board/board_base.h"
#include "game/engine/active_user.h"
#include "game/engine/screen_registry.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/profile/player_record.h"
#include "game/render/gpu_surface.h"
#include "game/screens/play/versus_screen.h"

namespace tavrin {
namespace {

using Screen = TwoPlayerJoinScreen;

constexpr title::Text kFull{0x82014E70}, kRunning{0x82005DC0};
constexpr title::Text kFreeNames[] = {{0x82014E64}, {0x82014E58}};
constexpr title::Text kTakenNames[] = {{0x82014E4C}, {0x82014E40}};
constexpr title::Text kNames[] = {{0x82005D98}, {0x82005D88}};
constexpr title::Text kPictures[] = {{0x82005D74}, {0x82005D60}};
constexpr title::Text kBackScreen{0x82015048};
constexpr uint32_t kPanes = 4;
constexpr uint32_t kPresence = 5;

bool IsSignedIn(uint32_t pad) {
  return console::GetUserSignInState(pad) != console::SignInState::kSignedOut;
}
bool IsFull(const Screen* screen) {
  return screen->pads[0] != Screen::kFree && screen->pads[1] != Screen::kFree;
}
bool IsEmpty(const Screen* screen) {
  return screen->pads[0] == Screen::kFree && screen->pads[1] == Screen::kFree;
}

void TwoPlayerJoinScreenStartGame(Screen* screen) {
  const RefPtr<VersusScreen> game = new VersusScreen;
  if (!game) return;
  game->presence_value = kPresence;
  game->SetUsers(screen->pads[0], screen->pads[1]);
  ShowScreen(game.get());
}

// Gives a free seat to a pad, unless it already has one.
void TakeSeat(Screen* screen, int32_t pad) {
  for (int i = 0; i < Screen::kSeats; ++i) {
    if (screen->pads[i] != Screen::kFree) continue;
    if (screen->pads[1 - i] != pad) screen->pads[i] = pad;
    return;
  }
}

void SignIn() {
  console::ShowSignInDialog(kPanes, console::kLocalSignIn);
  RefreshUserXuids();
  RefreshPlayerRecords();
}

void TwoPlayerJoinScreenHandleInput(Screen* screen) {
  for (int32_t i = 0; i < static_cast<int32_t>(kUserCount); ++i) {
    const PadState* const pad = GetPadState(i);
    const bool accepts = pad->Accepts(), refuses = pad->Refuses();
    if (accepts && !IsSignedIn(i)) SignIn();
    if (accepts && IsSignedIn(i) && !IsFull(screen)) return TakeSeat(screen, i);
    if (refuses && IsEmpty(screen) && static_cast<uint32_t>(i) == GetActiveUserIndex())
      return ShowScreenByName(kBackScreen);
    if (screen->pads[0] != i && screen->pads[1] != i) continue;
    if (refuses)
      screen->pads[screen->pads[0] == i ? 0 : 1] = Screen::kFree;
    else if (accepts && IsFull(screen))
      return TwoPlayerJoinScreenStartGame(screen);
  }
}

void ShowSeat(Screen* screen, int seat) {
  if (!screen->taken_values[seat]) return;
  const int32_t pad = screen->pads[seat];
  const bool taken = pad != Screen::kFree;
  screen->taken_values[seat]->Set(taken);
  screen->free_values[seat]->Set(!taken);
  if (!taken) return;
  screen->name_values[seat]->SetText(GetPlayerName(pad).c_str());
  screen->picture_values[seat]->SetObject(GetPlayerPicture(pad).get());
}

void TwoPlayerJoinScreenUpdate(Screen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (!screen->IsActive()) return;
  TwoPlayerJoinScreenHandleInput(screen);
  for (int i = 0; i < Screen::kSeats; ++i) ShowSeat(screen, i);
  SetValue(screen->full_value, IsFull(screen));
}

void TwoPlayerJoinScreenSetUp(Screen* screen) {
  SetUpScreenCamera(screen);
  console::SetPlayers(screen, console::Players::kTwoMeet);
  screen->full_value = GetOrCreateTuningValue(kFull);
  screen->unused_4908 = GetOrCreateTuningValue(kRunning);
  for (int i = 0; i < Screen::kSeats; ++i) {
    screen->pads[i] = Screen::kFree;
    screen->free_values[i] = GetOrCreateTuningValue(kFreeNames[i]);
    screen->taken_values[i] = GetOrCreateTuningValue(kTakenNames[i]);
    screen->name_values[i] = GetOrCreateTuningValue(kNames[i]);
    screen->picture_values[i] = GetOrCreateTuningValue(kPictures[i]);
  }
  SetValue(GetOrCreateTuningValue(kStartLevel), 1);
}

void HideSeats(Screen* screen) {
  const RefPtr<TuningValue>* const taken = screen->taken_values;
  const RefPtr<TuningValue>* const free = screen->free_values;
  for (const auto& value : {taken[0], taken[1], free[0], free[1], screen->full_value})
    SetValue(value, false);
}
void TwoPlayerJoinScreenHide(Screen* screen) {
  ScreenBaseOnLeave(screen);
  HideSeats(screen);
  console::SetPlayers(screen, console::Players::kOne);
}
void TwoPlayerJoinScreenShowStep(Screen* screen, float progress) {
  ApplyMenuTransitionOut(screen, progress);
  HideSeats(screen);
}

void TwoPlayerJoinScreenDropSignedOut(Screen* screen) {
  for (auto& pad : screen->pads)
    if (pad != Screen::kFree && !IsSignedIn(pad)) pad = Screen::kFree;
}

}  // namespace

GUEST_ALIAS(0x82160880, CreateTwoPlayerJoinScreen, Create<TwoPlayerJoinScreen>);
GUEST_ALIAS(0x82160038, TwoPlayerJoinScreenCtor, guest::Construct<TwoPlayerJoinScreen>);
GUEST_ALIAS(0x821600C8, TwoPlayerJoinScreenDtor, guest::Destruct<TwoPlayerJoinScreen>);
GUEST_ALIAS(0x82160918, TwoPlayerJoinScreenDelete, guest::Delete<TwoPlayerJoinScreen>);
GUEST_ALIAS(0x821600B8, TwoPlayerJoinScreenDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x82160390, TwoPlayerJoinScreenSetUp);
GUEST_FUNCTION(0x8215FEF8, TwoPlayerJoinScreenHide);
GUEST_FUNCTION(0x8215FF98, TwoPlayerJoinScreenShowStep);
GUEST_FUNCTION(0x82160BB8, TwoPlayerJoinScreenUpdate);
GUEST_FUNCTION(0x8215FE78, TwoPlayerJoinScreenDropSignedOut);
GUEST_FUNCTION(0x82160968, TwoPlayerJoinScreenHandleInput);
GUEST_FUNCTION(0x82160790, TwoPlayerJoinScreenStartGame);
GUEST_TABLE(TwoPlayerJoinScreen, 0x82014D00, {kStart, Fn<TwoPlayerJoinScreenSetUp>},
            {kUpdate, Fn<TwoPlayerJoinScreenUpdate>}, {kOnLeave, Fn<TwoPlayerJoinScreenHide>},
            {kTransitionOut, Fn<TwoPlayerJoinScreenShowStep>},
            {kOnSignInChanged, Fn<TwoPlayerJoinScreenDropSignedOut>});

}  // namespace tavrin
