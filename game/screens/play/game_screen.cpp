#include "game/screens/play/game_screen.h"

#include <algorithm>

#include "game/board/chip_piles.h"
#include "game/board/match_messages.h"
#include "game/board/play_board.h"
#include "game/core/cubic_curve.h"
#include "game/data/settings_object.h"
#include "game/display/frame_presenter.h"
#include "game/engine/active_user.h"
#include "game/engine/app_state.h"
#include "game/engine/background_loader.h"
#include "game/engine/event_listener.h"
#include "game/engine/name_registry.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/input/input_component.h"
#include "game/input/motors.h"
#include "game/match/match_session.h"
#include "game/profile/achievements.h"
#include "game/profile/save_data.h"
#include "game/render/camera.h"
#include "game/render/context_names.h"
#include "game/render/render_context.h"
#include "game/scene/collision_mesh.h"
#include "game/scene/definition.h"
#include "game/scene/resource_node.h"
#include "game/scene/screen_context.h"
#include "game/screens/play/game_screen_parts.h"
#include "game/sound/sound_group.h"
#include "game/ui/item_list.h"
#include "game/ui/text_grid.h"

// How a game goes from state to state.
namespace tavrin {
namespace {

constexpr title::Text kSavingScreen{0x82012FB8};

constexpr double kLongSaving = 1;                 // seconds
constexpr double kIdleHandInterval = 175 / 60.0;  // seconds

void ShowWarning(GameScreen* screen) {
  const bool may_warn = screen->mode == PlayMode::kClassic || screen->IsMatch();
  const bool warns = may_warn && screen->board->IsInDanger();
  if (screen->warning_marker) screen->warning_marker->visible = warns;
  SetValue(screen->warning_value, warns);
}

void EndGame(GameScreen* screen) {
  ShowContext(kCursorContext, false);
  if (screen->board) {
    screen->board->Stop();
    ShowWarning(screen);
    screen->board->StopRecording();
  }
  if (screen->mode == PlayMode::kClassic || screen->mode == PlayMode::kPuzzles)
    screen->OfferResults();
  if (screen->music) screen->music->Stop(1);
}

bool IsBestGame(const GameScreen* screen) {
  const uint32_t score = screen->board->score;
  return score != 0 && score >= (*GetBestGameStatistics())[kStatScore];
}

void ShowResults(GameScreen* screen) {
  screen->results_context->enabled = true;
  if (ItemList* const list = screen->results_list.get()) {
    list->SetShown(true);
    list->SetAnimation(kAppear);
    list->respawn_pending = true;
    if (screen->statistics) screen->statistics->SetOpacity(1);
    screen->SetViewVisible(false);
  }
  SetValue(screen->results_value, true);
  SetValue(GetOrCreateTuningValue(kBestGameValue), IsBestGame(screen));
  ShowContext(kCursorContext, false);
  if (screen->scenery) screen->scenery->SetShown(false);
  screen->board->SetTextAlpha(1);
  screen->score_chips->SetValue(0);
}
void MergeStatistics(GameScreen* screen) {
  if (screen->mode != PlayMode::kClassic || screen->IsUncounted()) return;
  MergeSaveStats(screen->board->statistics);
  RecordBestGameStats(screen->board->statistics);
}

// Tells the player when awards have been waiting to be saved for too long.
void TellLongSaving(GameScreen* screen) {
  if (CountWaitingAwards() == 0) return;
  const double queued = GetLastRefusalTime(), now = TimerGetTime(Clock::kInterface);
  if (queued == 0) return;
  const double due = queued + kLongSaving;
  if (due > now - TimerGetDelta(Clock::kInterface) && now >= due) screen->OpenChild(kSavingScreen);
}

void StartMusic(GameScreen* screen) {
  if (screen->music) screen->music->Stop(0);
  screen->music = screen->theme->music_group;
  if (!screen->music) return;
  screen->music->clock = Clock::kGame;
  screen->music->Start();
}

void UpdateRunningGame(GameScreen* screen, uint32_t frame) {
  // The frame number doesn't change during a pause, which must not start the music again.
  if (frame == static_cast<uint32_t>(screen->theme_frame + 1) && !TimerIsPaused())
    StartMusic(screen);
  GameScreenApplyLights(screen);
  if (screen->score_chips)
    screen->score_chips->SetValue(static_cast<int32_t>(+screen->board->score));
  GameScreenUpdateTheme(screen);
}

void CarryOutRequests(GameScreen* screen) {
  if (screen->pause_requested) GameScreenPause(screen);
  if (screen->resume_requested) {
    TimerResume();
    screen->resume_requested = false;
  }
  if (screen->offer_requested) {
    screen->OpenChild(kOfferScreen);
    screen->offer_requested = false;
  }
}

bool IsGameUncounted(GameScreen*) { return false; }

}  // namespace

GameScreen::GameScreen() {
  SetState(PlayState::kResults);
  ShowPresenterOverlay();
  scene_camera = FindResource<Camera>(kSceneCamera);
  input = static_cast<InputComponent*>(FindRegisteredObject(kInputComponent).get());
}

GameScreen::~GameScreen() {
  if (board) board->Delete(1);
  if (GetActiveGameScreen() == this) SetActiveGameScreen(nullptr);
}

void GameScreen::RunStep(uint32_t frame) {
  switch (state) {
    case PlayState::kResults:
      return Virtual(kResultsStep, frame);
    case PlayState::kLoading:
      return Virtual(kLoadingStep, frame);
    case PlayState::kDealing:
      return Virtual(kDealingStep, frame);
    case PlayState::kPlaying:
      return Virtual(kPlayingStep, frame);
    case PlayState::kClosing:
      return Virtual(kClosingStep, frame);
    case PlayState::kReady:
      return Virtual(kReadyStep, frame);
  }
}

void GameScreen::SetMode(PlayMode mode) {
  this->mode = mode;
  if (IsMatch()) needs_online = needs_multiplayer = true;
}

void GameScreen::SetState(PlayState state) {
  const bool changes = this->state != state;
  this->state.value = state;
  if (state == PlayState::kClosing) EndGame(this);
  ShowState();
  if (changes) OnStateChanged(this->state);
  this->state.Set(state);  // only now, as a recording may have changed the clock
}

void GameScreenLoadingStep(GameScreen* screen, uint32_t) {
  if (IsLoaderBusy() || IsSceneInUse(screen)) return;
  if (screen->next_scenery && !screen->next_scenery->HasAllItems()) return;
  screen->SetState(PlayState::kReady);
  screen->board->SetTextAlpha(0);
}

void GameScreenReadyStep(GameScreen* screen, uint32_t) {
  if (screen->IsMatch()) return;
  SetValue(screen->ready_value, screen->active);  // no longer while the screen fades out
  ShowPresenterOverlayModel(false);
}

void GameScreenDealingStep(GameScreen* screen, uint32_t) {
  const float progress = screen->state.Seconds() / GetSettings()->opening_time;
  if (progress < 1) {
    UpdateBoardIntro(screen->board, progress);
    if (screen->mode == PlayMode::kPuzzles)
      RestCamera(screen->scene_camera.get(), screen->theme);
    else
      FlyCamera(screen->scene_camera.get(), screen->eye_path, screen->target_path, screen->theme,
                progress);
  } else {
    RestCamera(screen->scene_camera.get(), screen->theme);
    screen->SetState(PlayState::kPlaying);
  }
  if (screen->scenery) screen->scenery->Update();
}

void GameScreenPlayingStep(GameScreen* screen, uint32_t frame) {
  if (screen->scenery) screen->scenery->Update();
  PlayBoard* const board = screen->board;
  // Not everything on the board depends on time, so it must not be updated during a pause.
  if (TimerGetRawDelta() != 0) board->Update(frame);
  ShowWarning(screen);
  if (board->end_frame == TimerGetFrameCount()) {
    PostPlayerOut();
    screen->SetState(PlayState::kClosing);
    MergeStatistics(screen);
  }
  GameScreenProgressStep(screen);
}

void GameScreenClosingStep(GameScreen* screen, uint32_t) {
  const bool single = screen->mode == PlayMode::kClassic || screen->mode == PlayMode::kEndless;
  if (TimerGetFrameCount() == screen->state.frame + 1 && single) PlayEffect(screen->end_effect);
  if (!ClearBoard(screen->board, screen->state)) return;
  screen->SetState(PlayState::kResults);
  if (screen->mode == PlayMode::kPuzzles) return GameScreenNextPuzzle(screen);
  GameScreenFillStatsTable(screen);
  if (single) ShowResults(screen);
  ClearCollisionMeshRegistry();
}

void GameScreenResultsStep(GameScreen* screen, uint32_t) {
  // Objects that the list creates belong to the screen.
  const RefPtr<ScreenContext> context = GetCurrentScreenContext();
  SetCurrentScreenContext(screen->context);
  const float progress = std::min(screen->state.Seconds() / GetSettings()->ease_duration, 1.0f);
  if (screen->board) screen->board->SetTextAlpha(1 - EvalSmoothCurve(progress));
  if (!screen->IsMatch()) {
    GameScreenScrollStats(screen);
    if (screen->results_list) screen->results_list->Update();
  }
  SetCurrentScreenContext(context);
}

void GameScreenUpdate(GameScreen* screen, uint32_t frame) {
  TellLongSaving(screen);
  ScreenBaseUpdate(screen, frame);
  SetVibratingPad(GetActiveUserIndex());
  const bool active = screen->IsActive();
  if (screen->board) screen->board->input_enabled = active;
  if (active) {
    if (screen->music) screen->music->speed = static_cast<float>(TimerGetScale());
    screen->HandlePad();
    if (TimerIsPaused() && screen->free_camera) screen->UpdateStickCamera();
  }
  if (screen->scenery_is_new && screen->scenery && screen->scenery->IsReady()) {
    screen->scenery->RegisterMeshes();
    screen->scenery_is_new = false;
  }
  screen->RunStep(frame);
  if (screen->state == PlayState::kDealing || screen->state == PlayState::kPlaying)
    UpdateRunningGame(screen, frame);
  if (screen->idle_hands && TimerIsDue(kIdleHandInterval)) ShowIdleHand(screen);
  CarryOutRequests(screen);
}

GUEST_ALIAS(0x82155FA0, CreateGameScreen, Create<GameScreen>);
GUEST_ALIAS(0x821544F0, GameScreenCtor, guest::Construct<GameScreen>);
GUEST_ALIAS(0x82152A40, GameScreenDtor, guest::Destruct<GameScreen>);
GUEST_ALIAS(0x821552A0, GameScreenDelete, guest::Delete<GameScreen>);
GUEST_ALIAS(0x82153A10, GameScreenDeleteThunk, DeleteByName);
GUEST_ALIAS(0x82151938, SetPlayMode, GameScreen::SetMode);
GUEST_ALIAS(0x82151C70, SetPlayState, GameScreen::SetState);
GUEST_ALIAS(0x82152500, GameScreenWaitForLoad, GameScreenLoadingStep);
GUEST_ALIAS(0x821525E8, GameScreenRaiseOverlay, GameScreenReadyStep);
GUEST_ALIAS(0x82152630, GameScreenIntroStep, GameScreenDealingStep);
GUEST_ALIAS(0x82153FE0, GameScreenFrameUpdate, GameScreenPlayingStep);
GUEST_ALIAS(0x821589E0, GameScreenStartStep, GameScreenClosingStep);
GUEST_ALIAS(0x82153E28, GameScreenAnimate, GameScreenResultsStep);
GUEST_FUNCTION(0x82156770, GameScreenUpdate);
GUEST_TABLE(GameScreen, guest::TablePlaces(0x820122B8, 0x820122AC),
            {kStart, Fn<GameScreenSetUpPlay>}, {kUpdate, Fn<GameScreenUpdate>},
            {kOnEnter, Fn<GameScreenOnEnter>}, {kOnLeave, Fn<GameScreenOnLeave>},
            {kOnKey, Fn<GameScreenOnKeyDown>}, {kTransitionOut, Fn<GameScreenTransitionOut>},
            {kOnCovered, Fn<GameScreenOnCovered>}, {kOnUncovered, Fn<GameScreenOnUncovered>},
            {kOnNotification, Fn<GameScreenOnNotification>}, {kPause, Fn<GameScreenRequestPause>},
            {kOnCommand, Fn<GameScreenOnCommand>}, {kKeepsScene, Fn<KeepsBoard>},
            {kHandlePad, Fn<GameScreenHandlePad>}, {kResultsStep, Fn<GameScreenResultsStep>},
            {kLoadingStep, Fn<GameScreenLoadingStep>}, {kDealingStep, Fn<GameScreenDealingStep>},
            {kPlayingStep, Fn<GameScreenPlayingStep>}, {kClosingStep, Fn<GameScreenClosingStep>},
            {kReadyStep, Fn<GameScreenReadyStep>}, {kPostResults, Fn<GameScreenPostResults>},
            {kOfferResults, Fn<GameScreenOfferResults>},
            {kOnStateChanged, Fn<GameScreenOnStateChanged>}, {kShowState, Fn<GameScreenShowState>},
            {kQuit, Fn<GameScreenQuitToMenu>}, {kIsUncounted, Fn<IsGameUncounted>});

}  // namespace tavrin
