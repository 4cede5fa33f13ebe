#include "game/screens/match/match_play_screen.h"

#include <mutex>

#include "console/text.h"
#include "game/board/match_messages.h"
#include "game/board/play_board.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/match/match_cues.h"
#include "game/match/match_player_record.h"
#include "game/match/match_session.h"
#include "game/profile/save_data.h"
#include "game/scene/definition.h"
#include "game/screens/match/match_lobby_screen.h"
#include "game/screens/play/game_screen_parts.h"

namespace tavrin {
namespace {

using Screen = MatchPlayScreen;
using console::SessionState;

constexpr title::Text kRunningValue{0x8200F600}, kTurnValue{0x8200F5F8}, kIntroValue{0x8200F5E8};
constexpr title::Text kLeaveQuestion{0x8200F3F8};
constexpr title::Text kLeaveCommand{0x8200F41C};
// Whether the others play on while this player is out, or has opened a page over the board.
constexpr char kGoesOnValue[] = "match_goes_on";
constexpr uint32_t kPresence = 4;
constexpr int32_t kMatchLeaderboard = 8;
constexpr double kLongestWait = 10;  // for the others' statistics, in seconds

void LeaveSession(const Screen* screen) {
  if (screen->match && screen->match->engine) screen->match->engine->Leave();
}

MatchPlayerRecord* GetPlayer(const Screen* screen) {
  return screen->match ? screen->match->FindLocalPlayer() : nullptr;
}

void HideValues(Screen* screen) {
  for (const auto& value : {screen->running_value, screen->turn_value, screen->intro_value,
                            GetOrCreateTuningValue(kGoesOnValue)})
    SetValue(value, false);
}

void MatchPlayScreenSetUpPlay(Screen* screen) {
  GameScreenSetUpPlay(screen);
  screen->won_effect = FindDefinition(kMatchCues[kMatchWonCue]);
  screen->lost_effect = FindDefinition(kMatchCues[kMatchLostCue]);
  screen->running_value = GetOrCreateTuningValue(kRunningValue);
  screen->turn_value = GetOrCreateTuningValue(kTurnValue);
  screen->intro_value = GetOrCreateTuningValue(kIntroValue);
  SetValue(screen->intro_value, false);
  if (!screen->match) return;
  screen->match->board = screen->board;
  screen->takes_junk = screen->match->exchanges_junk;
}

// Counts the result in the statistics of this game and of all games.
void CountResult(Screen* screen, bool won) {
  MatchSession* const match = screen->match.get();
  if (!match->engine || (won && match->GetMemberCount() <= 1)) return;
  StatTable* const statistics = &screen->board->statistics;
  const bool standard = match->GetContext(kGameTypeContext) == kStandardMatch;
  if (won) {
    statistics->Add(standard ? kStatWins : kStatRankedWins, 1);
    standard ? CountWin() : CountRankedWin();
  } else {
    statistics->Add(standard ? kStatLosses : kStatRankedLosses, 1);
    standard ? CountLoss() : CountRankedLoss();
  }
}

bool MatchPlayScreenIsBusy(Screen* screen) {
  return screen->match && screen->match->GetState() == SessionState::kMatch;
}

// A result counts once the game is over. When boards fill up together, only the match knows who has
// won, and names the places a moment later.
void TellResult(Screen* screen) {
  const MatchPlayerRecord* const player = GetPlayer(screen);
  if (!screen->result_due || !player || player->place == 0) return;
  screen->result_due = false;
  const bool won = player->place == 1;
  CountResult(screen, won);
  PlayEffect(won ? screen->won_effect : screen->lost_effect);
}

void ShowGameOver(Screen* screen) {
  // The board may fill up while the screen still fades out behind a player who has left.
  if (!MatchPlayScreenIsBusy(screen)) return;
  if (GetShownScreen().get() != screen) {
    screen->CloseChildren();
    ShowScreen(screen);
  } else if (screen->CurrentChild()) {
    screen->CloseChildren();
  }
}

void MatchPlayScreenOnStateChanged(Screen* screen, PlayState now) {
  if (screen->match) screen->match->SetPlayState(now);
  if (now == PlayState::kClosing) ShowGameOver(screen);
  if (now != PlayState::kResults) screen->result_due = now == PlayState::kClosing;
  TellResult(screen);
  SetValue(screen->intro_value, now == PlayState::kReady && screen->active);
  screen->ShowState();
}

void MatchPlayScreenPostPlace(Screen* screen) {
  const RefPtr<PlayerStatsRecord> message = new PlayerStatsRecord;
  const MatchPlayerRecord* const player = GetPlayer(screen);
  if (!message || !player) return;
  message->subject = player->player_id;
  message->place = player->place;
  message->statistics = screen->board->statistics;
  PostToListener(message.get());
}

void MatchPlayScreenOnEnter(Screen* screen) {
  GameScreenOnEnter(screen);
  *kLeaderboardOfGame = kMatchLeaderboard;
}

void MatchPlayScreenReadyStep(Screen* screen, uint32_t frame) {
  GameScreenReadyStep(screen, frame);
  if (!screen->IsActive()) return;
  const PadState* const pad = GetActivePadState();
  if (pad->Pressed(kPadB) || pad->Pressed(kPadBack)) screen->OpenChild(kLeaveQuestion);
}

void MatchPlayScreenOnLeave(Screen* screen) {
  GameScreenOnLeave(screen);
  HideValues(screen);
}

void MatchPlayScreenTransitionOut(Screen* screen, float progress) {
  HideValues(screen);
  GameScreenTransitionOut(screen, progress);
}

void MatchPlayScreenResultsStep(Screen* screen, uint32_t frame) {
  if (!screen->ended || !screen->IsActive()) return GameScreenResultsStep(screen, frame);
  LeaveSession(screen);
  GameScreenQuitToMenu(screen);
}

void MatchPlayScreenShowState(Screen* screen) {
  SetValue(screen->running_value, screen->state == PlayState::kPlaying);
}

void MatchPlayScreenQuit(Screen* screen) {
  LeaveSession(screen);
  ShowScreenByName(kMatchMenuScreen);
}

void MatchPlayScreenOnCommand(Screen* screen, const char* command) {
  if (console::CompareNoCase(command, kLeaveCommand) == 0) {
    LeaveSession(screen);
    return screen->PopChild();
  }
  if (console::CompareNoCase(command, kLeaveMatchCommand) == 0) return MatchPlayScreenQuit(screen);
  GameScreenOnCommand(screen, command);
}

// The player has signed out.
void MatchPlayScreenOnSignInChanged(Screen* screen) {
  if (screen->state == PlayState::kPlaying || screen->state == PlayState::kDealing) {
    PostPlayerOut();
    screen->SetState(PlayState::kClosing);
  }
  screen->ended = true;
  screen->CloseChildren();
}

void TakeResult(Screen* screen, const MatchPlayerRecord* player) {
  StatTable& statistics = screen->board->statistics;
  const bool is_new = statistics[kStatPlace] == 0 && player->place != 0;
  statistics[kStatPlace] = player->place;
  if (!is_new) return;
  if (statistics[kStatResult] == kResultOpen && player->place != 1)
    statistics[kStatResult] = kResultLost;
  TellResult(screen);
  MatchPlayScreenPostPlace(screen);
}

// Takes over what the match says about this player.
void TakeFromMatch(Screen* screen) {
  MatchSession* const match = screen->match.get();
  if (!match) return;
  PlayBoard* const board = screen->board;
  if (board && match->round_started) {
    board->preset_seed = match->start_time;
    screen->Restart();
  }
  const MatchPlayerRecord* const player = match->FindLocalPlayer();
  if (board && player) {
    board->SetScore(player->amount);
    TakeResult(screen, player);
    if (screen->takes_junk) board->AddJunkRows(match->junk_rows);
  }
  if (player && screen->state == PlayState::kPlaying &&
      (player->amount == 0 || player->place == 1)) {
    if (player->place == 0) PostPlayerOut();
    screen->SetState(PlayState::kClosing);
  }
  // The match ends when everybody's statistics have come, or when there was enough time for them.
  const bool is_late = TimerNowSeconds() - match->open_until > kLongestWait;
  if (screen->state == PlayState::kResults && (match->HasAllStatistics() || is_late)) {
    screen->return_target = false;
    match->RequestEnd();
  }
}

void BackToLobby(Screen* screen) {
  MatchSession* const match = screen->match.get();
  screen->return_target = false;
  const RefPtr<ScreenBase> lobby = CreateScreenByName(kLobbyScreen);
  if (!lobby) return;
  auto* const page = static_cast<MatchLobbyScreen*>(lobby.get());
  page->has_results = !match->others.empty();
  page->has_places = match->GetContext(kGameTypeContext) != kRankedMatch;
  ShowScreen(lobby);
  if (match->GetMemberCount() == 1) lobby->OpenChild(kLastPlayerScreen);
}

// Returns whether the match is still being played.
bool FollowSession(Screen* screen) {
  if (!screen->match || GetShownScreen().get() != screen) return true;
  std::scoped_lock guard(screen->match->lock);
  const SessionState state = screen->match->GetState();
  if (state == SessionState::kLobby) BackToLobby(screen);
  return state != SessionState::kLobby && state != SessionState::kAfterMatch;
}

void MatchPlayScreenUpdate(Screen* screen, uint32_t frame) {
  if (!FollowSession(screen)) return;
  TakeFromMatch(screen);
  GameScreenUpdate(screen, frame);
  // The board has added its hands to the score, but only what the match has settled counts.
  if (const MatchPlayerRecord* const player = GetPlayer(screen); player && screen->board)
    screen->board->SetScore(player->amount);
  SetValue(GetOrCreateTuningValue(kGoesOnValue),
           MatchPlayScreenIsBusy(screen) && screen->match->active_count > 1 &&
               (screen->state == PlayState::kResults || screen->CurrentChild()));
  if (!screen->IsActive()) return;
  SetValue(screen->turn_value, screen->match && screen->state == PlayState::kPlaying &&
                                   screen->match->IsLocalPlayersTurn());
}

}  // namespace

MatchPlayScreen::MatchPlayScreen() : match(FindMatchSession()) { presence_value = kPresence; }
MatchPlayScreen::~MatchPlayScreen() {
  if (match && match->board == board) match->board = nullptr;
}

GUEST_ALIAS(0x82144CF8, CreateMatchPlayScreen, Create<MatchPlayScreen>);
GUEST_ALIAS(0x82144268, MatchPlayScreenCtor, guest::Construct<MatchPlayScreen>);
GUEST_ALIAS(0x82144478, MatchPlayScreenDtor, guest::Destruct<MatchPlayScreen>);
GUEST_ALIAS(0x82144D90, MatchPlayScreenDelete, guest::Delete<MatchPlayScreen>);
GUEST_ALIAS(0x82144468, MatchPlayScreenDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x82144658, MatchPlayScreenSetUpPlay);
GUEST_ALIAS(0x821448A0, MatchPlayScreenStateEntered, MatchPlayScreenOnStateChanged);
GUEST_FUNCTION(0x82144B28, MatchPlayScreenPostPlace);
GUEST_ALIAS(0x82143DF0, MatchPlayScreenEnter, MatchPlayScreenOnEnter);
GUEST_ALIAS(0x82143E38, MatchPlayScreenRaiseOverlay, MatchPlayScreenReadyStep);
GUEST_ALIAS(0x82143EF8, MatchPlayScreenLeave, MatchPlayScreenOnLeave);
GUEST_ALIAS(0x82143F70, MatchPlayScreenCloseFade, MatchPlayScreenTransitionOut);
GUEST_ALIAS(0x82144000, MatchPlayScreenAnimate, MatchPlayScreenResultsStep);
GUEST_ALIAS(0x821440A0, MatchPlayScreenSyncWaitValue, MatchPlayScreenShowState);
GUEST_FUNCTION(0x821440D8, MatchPlayScreenQuit);
GUEST_ALIAS(0x82144148, MatchPlayScreenCommand, MatchPlayScreenOnCommand);
GUEST_ALIAS(0x82144200, MatchPlayScreenMemberInState6, MatchPlayScreenIsBusy);
GUEST_ALIAS(0x82144C08, MatchPlayScreenEndPlay, MatchPlayScreenOnSignInChanged);
GUEST_ALIAS(0x82144DE8, MatchPlayScreenSyncSession, TakeFromMatch);
GUEST_FUNCTION(0x82144FA8, MatchPlayScreenUpdate);
GUEST_TABLE(MatchPlayScreen, 0x8200F430, {kStart, Fn<MatchPlayScreenSetUpPlay>},
            {kUpdate, Fn<MatchPlayScreenUpdate>}, {kOnEnter, Fn<MatchPlayScreenOnEnter>},
            {kOnLeave, Fn<MatchPlayScreenOnLeave>},
            {kTransitionOut, Fn<MatchPlayScreenTransitionOut>},
            {kOnSignInChanged, Fn<MatchPlayScreenOnSignInChanged>},
            {kOnCommand, Fn<MatchPlayScreenOnCommand>}, {kIsBusy, Fn<MatchPlayScreenIsBusy>},
            {kResultsStep, Fn<MatchPlayScreenResultsStep>},
            {kReadyStep, Fn<MatchPlayScreenReadyStep>},
            {kOnStateChanged, Fn<MatchPlayScreenOnStateChanged>},
            {kShowState, Fn<MatchPlayScreenShowState>}, {kQuit, Fn<MatchPlayScreenQuit>});

}  // namespace tavrin
