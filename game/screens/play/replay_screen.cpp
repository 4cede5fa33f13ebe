#include "game/screens/play/replay_screen.h"

#include <algorithm>

#include "game/board/board_replay.h"
#include "game/board/play_board.h"
#include "game/core/conversion.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/data/theme_record.h"
#include "game/engine/active_user.h"
#include "game/engine/memory_stream.h"
#include "game/engine/screen_registry.h"
#include "game/frontend/screen_manager.h"
#include "game/input/motors.h"
#include "game/input/pad_state.h"
#include "game/profile/catalogue.h"
#include "game/scene/game_object.h"
#include "game/scene/screen_context.h"
#include "game/screens/play/game_screen_parts.h"
#include "game/ui/item_list.h"

namespace tavrin {
namespace {

constexpr title::Text kSign{0x8200F86C}, kShownValue{0x8200FA68}, kGameValue{0x8200FA5C};
constexpr title::Text kBadRecordingScreen{0x8200FA40}, kSolutionsScreen{0x8200F850};
constexpr uint32_t kPresence = 11;
constexpr title::Float kSignPlace{0x8200CE90};

bool Runs(const ReplayScreen* screen) {
  return screen->state == PlayState::kDealing || screen->state == PlayState::kPlaying;
}

void ShowValues(ReplayScreen* screen, bool shown) {
  SetValue(screen->shown_value, shown);
  if (!shown || screen->mode != PlayMode::kPuzzles) SetValue(screen->game_value, shown);
}

void LoadRecording(ReplayScreen* screen) {
  PlayBoard* const board = screen->board;
  switch (screen->source) {
    case ReplayScreen::Source::kContent:
      return board->LoadRecordingFromContent(&screen->content);
    case ReplayScreen::Source::kMemory: {
      MemoryStream stream(screen->recording, screen->recording_size);
      return board->LoadRecordingFromStream(&stream);
    }
    case ReplayScreen::Source::kPuzzle:
      board->LoadRecordingFromGameFile(screen->puzzle->recording_file.c_str());
      return board->SetPuzzle(screen->puzzle->stage_number);
  }
}

void ReplayScreenSetUpPlay(ReplayScreen* screen) {
  if (screen->source == ReplayScreen::Source::kPuzzle)
    screen->parameter = screen->puzzle->stage_number;
  const RefPtr<ScreenBase> before = screen->return_screen;  // the set-up forgets it
  GameScreenSetUpPlay(screen);
  screen->return_screen = before;
  if (Runs(screen)) return;

  LoadRecording(screen);
  screen->shown_value = GetOrCreateTuningValue(kShownValue);
  screen->game_value = GetOrCreateTuningValue(kGameValue);
  const BoardReplay* const replay = screen->board->replay.get();
  if (replay && !replay->IsIncomplete()) return;
  screen->return_target = false;
  if (!before) return GameScreenQuitToMenu(screen);
  ShowScreen(before);
  before->OpenChild(kBadRecordingScreen);
}

// Brings the screen up to date after the viewer has jumped.
void FollowRecording(ReplayScreen* screen) {
  PlayBoard* const board = screen->board;
  const double opening_end = board->start_time + GetSettings()->opening_time;
  if (screen->state == PlayState::kPlaying && TimerGetTime() < opening_end) {
    screen->SetState(PlayState::kDealing);
  } else if (screen->state == PlayState::kDealing &&
             TimerGetTime() - TimerGetDelta() >= opening_end) {
    screen->SetState(PlayState::kPlaying);
    RestCamera(screen->scene_camera.get(), screen->theme);
    board->SetTextAlpha(1);
  }
  screen->theme_end_time = +board->end_time;
  const double themes = (board->end_time - board->start_time) / GetGameConfig()->stage_period;
  const uint32_t number = std::max(ToInt(themes + 0.5), 1) - 1;
  if (number % std::max(GetThemeCount(), 1u) != static_cast<uint32_t>(screen->theme_number))
    GameScreenShowTheme(screen, number);
}

void ReplayScreenUpdate(ReplayScreen* screen, uint32_t frame) {
  const bool ran = Runs(screen);
  if (ran) FollowRecording(screen);
  const RefPtr<ScreenContext> effects = ran ? screen->board->objects : nullptr;
  const double last_time = ran ? +effects->last_time : 0;
  GameScreenUpdate(screen, frame);
  // When the clock has gone back, all effects have ended. Rain and the like begin again.
  if (ran && effects->last_time < last_time && screen->scenery)
    screen->scenery->respawn_pending = true;
  if (!ran && Runs(screen)) return;  // START may just have begun the recording
  // The recording provides its own pad, so this asks for the viewer's.
  if (screen->IsActive() && GetUserPadState(GetActiveUserIndex())->Pressed(kPadStart))
    screen->Pause();
}

void ReplayScreenPlayingStep(ReplayScreen* screen, uint32_t frame) {
  if (!GetTimeSource()) return screen->SetState(PlayState::kClosing);
  if (screen->mode != PlayMode::kPuzzles)  // a game against the clock
    screen->board->statistics[kStatBestScore] = +screen->board->score;
  GameScreenPlayingStep(screen, frame);
}

void ReplayScreenInput(ReplayScreen* screen) {
  const PadState* const pad = GetActivePadState();
  // Only the recorded pad plays, and only the viewer can pause.
  if (Runs(screen) && (!GetTimeSource() || pad->Pressed(kPadStart))) return;
  if (screen->state != PlayState::kResults) return GameScreenHandlePad(screen);
  if (pad->Accepts()) screen->Restart();
  if (!pad->Refuses()) return;
  HideResults(screen);
  ShowScreenByName(kRecordingsScreen);
}

void ReplayScreenClosingStep(ReplayScreen* screen, uint32_t frame) {
  if (!screen->active) return;  // the viewer has left
  if (screen->mode != PlayMode::kPuzzles) return GameScreenClosingStep(screen, frame);
  const bool solved = screen->board->end_frame == screen->state.frame;
  // The last points are still flying.
  if (solved && !ClearBoard(screen->board, screen->state)) return;
  if (screen->IsActive()) ShowScreenByName(kSolutionsScreen);
}

void ReplayScreenActivate(ReplayScreen* screen) {
  GameScreenOnEnter(screen);
  ShowSigns(true);
  if (Runs(screen)) ShowValues(screen, true);
}

void ReplayScreenDeactivate(ReplayScreen* screen) {
  GameScreenOnLeave(screen);
  ShowValues(screen, false);
  // The recorded pad must not go on in the menus.
  if (!IsInReturnChain(GetShownScreen().get(), screen)) screen->SetState(PlayState::kResults);
}

void ReplayScreenStateChanged(ReplayScreen* screen, PlayState now) {
  if (now == PlayState::kDealing) screen->board->RestartPlayback();
  // A screen is updated once more after the player has left it.
  if (now == PlayState::kDealing || now == PlayState::kPlaying)
    return ShowValues(screen, screen->active);
  if (now == PlayState::kResults || now == PlayState::kReady) PadStopAllVibration();
  if (screen->board) screen->board->StopPlayback();
  ShowValues(screen, false);
}

void ReplayScreenDealingStep(ReplayScreen* screen, uint32_t frame) {
  GameScreenDealingStep(screen, frame);
  if (screen->mode == PlayMode::kPuzzles || !screen->sign_effect || screen->sign) return;
  screen->sign = screen->sign_effect->Spawn({kSignPlace, 0.5f, 0});
}

void DropSign(ReplayScreen* screen) {
  if (screen->sign) screen->sign->Deactivate();
  screen->sign.Reset();
}

void ReplayScreenResultsStep(ReplayScreen* screen, uint32_t frame) {
  GameScreenResultsStep(screen, frame);
  DropSign(screen);
}

void ReplayScreenSetContent(ReplayScreen* screen, const console::ContentRecord* content) {
  screen->source = ReplayScreen::Source::kContent;
  screen->content = *content;
}

bool IsReplayUncounted(ReplayScreen*) { return true; }
void KeepResultsToOneself(ReplayScreen*) {}

}  // namespace

ReplayScreen::ReplayScreen() : sign_effect(FindDefinition(kSign)) { presence_value = kPresence; }
ReplayScreen::~ReplayScreen() {
  TrackedDelete(recording);
  DropSign(this);
}

void ReplayScreen::SetRecording(uint8_t* recording, uint32_t size) {
  TrackedDelete(this->recording);
  source = Source::kMemory;
  this->recording = recording;
  recording_size = size;
}

void ReplayScreen::SetPuzzle(PuzzleRecord* puzzle) {
  SetMode(PlayMode::kPuzzles);
  source = Source::kPuzzle;
  this->puzzle = puzzle;
}

GUEST_ALIAS(0x82145ED8, CreateReplayScreen, Create<ReplayScreen>);
GUEST_ALIAS(0x821457B8, PlayScreenCtorM, guest::Construct<ReplayScreen>);
GUEST_ALIAS(0x82145970, ReplayScreenDtor, guest::Destruct<ReplayScreen>);
GUEST_ALIAS(0x82145F70, ReplayScreenDelete, guest::Delete<ReplayScreen>);
GUEST_ALIAS(0x82145960, ReplayScreenDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x821454B0, ReplayScreenSetContent);
GUEST_ALIAS(0x82145728, ReplayScreenSetBuffer, ReplayScreen::SetRecording);
GUEST_ALIAS(0x821454C8, ReplayScreenSetFileEntry, ReplayScreen::SetPuzzle);
GUEST_FUNCTION(0x82145B28, ReplayScreenSetUpPlay);
GUEST_ALIAS(0x82145328, ReplayScreenFrameUpdate, ReplayScreenPlayingStep);
GUEST_ALIAS(0x82145D80, ReplayScreenAnimate, ReplayScreenResultsStep);
GUEST_ALIAS(0x82145DE8, ReplayScreenIntroStep, ReplayScreenDealingStep);
GUEST_FUNCTION(0x82145228, ReplayScreenUpdate);
GUEST_FUNCTION(0x821453E0, ReplayScreenInput);
GUEST_ALIAS(0x82145380, ReplayScreenStartStep, ReplayScreenClosingStep);
GUEST_FUNCTION(0x82145510, ReplayScreenActivate);
GUEST_FUNCTION(0x82145598, ReplayScreenDeactivate);
GUEST_FUNCTION(0x82145620, ReplayScreenStateChanged);
GUEST_ALIAS(0x82145320, ReplayScreenWaitForLoad, GameScreenLoadingStep);
GUEST_ALIAS(0x82145220, ReplayScreenCloseFade, GameScreenTransitionOut);
GUEST_TABLE(ReplayScreen, 0x8200F8A0, {kStart, Fn<ReplayScreenSetUpPlay>},
            {kUpdate, Fn<ReplayScreenUpdate>}, {kOnEnter, Fn<ReplayScreenActivate>},
            {kOnLeave, Fn<ReplayScreenDeactivate>}, {kHandlePad, Fn<ReplayScreenInput>},
            {kResultsStep, Fn<ReplayScreenResultsStep>},
            {kDealingStep, Fn<ReplayScreenDealingStep>},
            {kPlayingStep, Fn<ReplayScreenPlayingStep>},
            {kClosingStep, Fn<ReplayScreenClosingStep>}, {kOfferResults, Fn<KeepResultsToOneself>},
            {kOnStateChanged, Fn<ReplayScreenStateChanged>}, {kIsUncounted, Fn<IsReplayUncounted>},
            {kSetContent, Fn<ReplayScreenSetContent>});

}  // namespace tavrin
