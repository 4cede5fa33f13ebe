#include "game/screens/play/tutorial_screen.h"

#include <algorithm>

#include "console/system.h"
#include "game/board/chip_piles.h"
#include "game/board/play_board.h"
#include "game/core/cubic_curve.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/display/frame_presenter.h"
#include "game/display/screen_effects.h"
#include "game/engine/active_user.h"
#include "game/engine/background_loader.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/input/motors.h"
#include "game/input/pad_state.h"
#include "game/profile/save_data.h"
#include "game/render/camera.h"
#include "game/render/context_names.h"
#include "game/render/draw_order.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/scene/game_object.h"
#include "game/screens/play/play_scene.h"
#include "game/screens/play/tutorial_steps.h"
#include "game/sound/sound_group.h"
#include "game/ui/display_panel.h"
#include "game/ui/item_list.h"

namespace tavrin {
namespace {

constexpr title::Text kCurtain{0x820162E0};
constexpr title::Text kRunning{0x820162B0}, kProgress{0x82016B78};
constexpr title::Text kPrompt{0x82016B58}, kMarkerModel{0x820162C0};
constexpr title::Text kSlowEffects[] = {{0x8200A028}, {0x82009FFC}};

void SetState(TutorialScreen* screen, PlayState state) {
  screen->state.Set(state);
  SetValue(screen->running_value, state == PlayState::kPlaying);
}

void TutorialLoadTheme(TutorialScreen* screen) { screen->scenery = LoadTheme(screen->theme); }
void TutorialScreenBindAssets(TutorialScreen* screen) {
  screen->theme = &GetGameConfig()->tutorial_theme;
  TutorialLoadTheme(screen);
  if (screen->end_effect) return;
  screen->end_effect = FindDefinition(GetSettings()->stage_clear_effect.c_str());
  for (int i = 0; i < 2; ++i) screen->slow_effects[i] = FindDefinition(kSlowEffects[i]);
}

void SetUpBoard(TutorialScreen* screen) {
  if (!screen->board) screen->board = new PlayBoard;
  PlayBoard* const board = screen->board;
  board->SetPuzzle(screen->parameter);
  board->mode = BoardMode::kLesson;
  board->SetUp();
  board->SetPlayer(static_cast<int32_t>(GetActiveUserIndex()));
  TutorialScreenBindAssets(screen);
  board->ApplyTheme(screen->theme);
}

void TutorialScreenSetUp(TutorialScreen* screen) {
  SetUpScreenCamera(screen);
  if (!screen->running_value) screen->running_value = GetOrCreateTuningValue(kRunning);
  SetState(screen, PlayState::kLoading);
  SetUpBoard(screen);
  screen->scene_context = SetUpSceneContext(screen->scene_camera);
  RestCamera(screen->scene_camera.get(), screen->theme);
  screen->curtain = SetUpCurtain(kCurtain, draw_order::kLessonCurtain);
  screen->marker_context = SetUpBoardContexts();
  RenderContext* const markers = screen->marker_context.get();
  if (!screen->score_chips) screen->score_chips = MakeScoreChips(markers, screen->theme);
  if (!screen->marker) screen->marker = MakeMarker(markers, kMarkerModel);
  screen->lesson = 0u;
  // Without lessons, the first update leaves the screen, as that can't be done from here.
  if (!screen->lessons.empty()) TutorialStartLesson(screen);
}

void TutorialSetSceneShown(TutorialScreen* screen, bool shown) {
  if (screen->scenery) screen->scenery->SetShown(shown);
  ShowContext(kMarkersContext, shown);
  ShowContext(kPiecesContext, shown);
  if (screen->board) screen->board->SetShown(shown);
}

void StopMusic(TutorialScreen* screen, float fade_time) {
  if (screen->music) screen->music->Stop(fade_time);
  screen->music = nullptr;
}

void TutorialScreenBeginRun(TutorialScreen* screen) {
  screen->Start();
  SetState(screen, PlayState::kDealing);
  HidePresenterOverlay();
  SoundStopAllGroups();
  screen->music = screen->theme->music_group;
  if (screen->music) screen->music->Start();
  TutorialSetSceneShown(screen, true);
}

void ResultsStep(TutorialScreen* screen) {
  const float progress = std::min(screen->state.Seconds() / GetSettings()->ease_duration, 1.0f);
  if (screen->board) screen->board->SetTextAlpha(1 - EvalSmoothCurve(progress));
}

void LoadingStep(TutorialScreen* screen) {
  if (screen->lessons.empty()) return TutorialStartLesson(screen);
  if (IsLoaderBusy() || IsSceneInUse(screen)) return;
  if (screen->scenery && !screen->scenery->HasAllItems()) return;
  TutorialScreenBeginRun(screen);
}

void DealingStep(TutorialScreen* screen) {
  const float progress = screen->state.Seconds() / (GetSettings()->opening_time * 0.5f);
  if (progress < 1)
    UpdateBoardIntro(screen->board, progress);
  else
    SetState(screen, PlayState::kPlaying);
  RestCamera(screen->scene_camera.get(), screen->theme);
  if (screen->scenery) screen->scenery->Update();
}

void PlayingStep(TutorialScreen* screen, uint32_t frame) {
  if (screen->scenery) screen->scenery->Update();
  // Before the board's update, which puts the cards of a new step into their places.
  TutorialScreenAdvanceSteps(screen);
  screen->board->Update(frame);
  if (screen->board->end_frame != TimerGetFrameCount()) return;
  SetState(screen, PlayState::kClosing);
  SoundStopAllGroups();
}

// A player whose cards reach the top starts again.
void ClosingStep(TutorialScreen* screen) {
  if (TimerGetFrameCount() == screen->state.frame + 1) {
    StopMusic(screen, 0);
    PlayEffect(screen->end_effect);
  }
  if (!ClearBoard(screen->board, screen->state)) return;
  EndAllSteps(screen);
  screen->board->SetNextPuzzle();
  screen->parameter = +screen->board->puzzle;
  TutorialScreenBeginRun(screen);
}

void RunStep(TutorialScreen* screen, uint32_t frame) {
  switch (screen->state) {
    case PlayState::kResults:
      return ResultsStep(screen);
    case PlayState::kLoading:
      return LoadingStep(screen);
    case PlayState::kDealing:
      return DealingStep(screen);
    case PlayState::kPlaying:
      return PlayingStep(screen, frame);
    case PlayState::kClosing:
      return ClosingStep(screen);
    case PlayState::kReady:
      return;  // a lesson begins by itself
  }
}

void TutorialScreenHandlePad(TutorialScreen* screen) {
  const PadState* const pad = GetActivePadState();
  if (screen->state == PlayState::kResults) {
    if (pad->Accepts()) TutorialScreenBeginRun(screen);
    if (pad->Refuses()) TutorialScreenGoBack(screen);
  } else if (screen->state == PlayState::kPlaying) {
    if (pad->Pressed(kPadLeftShoulder)) TutorialPreviousStep(screen);
    if (pad->Pressed(kPadRightShoulder)) TutorialNextStep(screen);
    if (pad->Pressed(kPadBack)) TutorialScreenGoBack(screen);
  }
}

void TutorialApplyLights(TutorialScreen* screen) { ApplyThemeLights(screen->theme); }

void TutorialScreenUpdate(TutorialScreen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (!screen->IsActive()) return;
  if (screen->music) screen->music->speed = static_cast<float>(TimerGetScale());
  TutorialScreenHandlePad(screen);
  if (TimerIsPaused() && screen->free_camera) screen->UpdateStickCamera();
  RunStep(screen, frame);
  if (screen->state != PlayState::kDealing && screen->state != PlayState::kPlaying) return;
  TutorialApplyLights(screen);
  if (screen->score_chips)
    screen->score_chips->SetValue(static_cast<int32_t>(+screen->board->score));
}

void TutorialScreenActivate(TutorialScreen* screen) {
  SetSaveOption(SaveData::kLessonsDone, true);
  ShowEffectVisuals(false);
  if (TimerIsPaused()) TimerResume();
  screen->Start();
  TutorialSetSceneShown(screen, true);
}

void TutorialScreenDeactivate(TutorialScreen* screen) {
  TutorialSetSceneShown(screen, false);
  if (TimerIsPaused()) TimerResume();
  TimerSetScale(1);  // the player may be using slow motion
  StopMusic(screen, 0);
  SetValue(screen->running_value, false);
  EndAllSteps(screen);
}

void TutorialScreenPause(TutorialScreen*) {
  PadStopAllVibration();
  TimerPause();
  ShowContext(kCursorContext, false);
}
void TutorialScreenResume(TutorialScreen* screen) {
  TimerResume();
  ShowContext(kCursorContext, true);
  if (screen->music) screen->music->SetPaused(false);
}

void TutorialScreenTransitionStep(TutorialScreen* screen, float progress) {
  SetValue(screen->running_value, false);
  EndAllSteps(screen);
  StopMusic(screen, 1);
  if (screen->board) screen->board->EndGame();
  PadStopAllVibration();  // the board isn't updated any more, so its effects don't end
  if (MoveCurtain(screen->curtain.get(), progress)) TutorialSetSceneShown(screen, false);
}

}  // namespace

TutorialScreen::TutorialScreen() {
  presence_value = ScreenDefinition::kSetsItselfUp;
  SetState(this, PlayState::kResults);
  ShowPresenterOverlay();
  scene_camera = FindResource<Camera>(kSceneCamera);
  speaks = console::GetSystemLanguage() == console::Language::kEnglish;
  progress_value = GetOrCreateTuningValue(kProgress);
  SetValue(progress_value, false);
  const auto& files = GetGameConfig()->lesson_files;
  lessons.resize(files.size());
  for (uint32_t i = 0; i < files.size(); ++i) LoadTutorialLesson(&lessons[i], files[i].c_str());
  prompt = GetOrLoadResource<DisplayPanel>(kPrompt);
}

TutorialScreen::~TutorialScreen() {
  if (board) board->Delete(1);
}

void TutorialScreen::SetExitScreen(const char* name) { exit_screen = name; }

GUEST_ALIAS(0x8216C8F8, CreateTutorialScreen, Create<TutorialScreen>);
GUEST_ALIAS(0x8216C170, TutorialScreenCtor, guest::Construct<TutorialScreen>);
GUEST_ALIAS(0x8216B948, TutorialScreenDtor, guest::Destruct<TutorialScreen>);
GUEST_ALIAS(0x8216C118, TutorialScreenDelete, guest::Delete<TutorialScreen>);
GUEST_ALIAS(0x8216BF98, TutorialScreenDeleteThunk, DeleteByName);
GUEST_ALIAS(0x82165738, TutorialScreenSetExitScreen, TutorialScreen::SetExitScreen);
GUEST_FUNCTION(0x82169DC0, TutorialScreenUpdate);
GUEST_FUNCTION(0x821688B0, TutorialScreenBeginRun);
GUEST_ALIAS(0x82165F58, TutorialSceneApplySlots, TutorialApplyLights);
GUEST_FUNCTION(0x82168968, TutorialScreenHandlePad);
GUEST_FUNCTION(0x82168E70, TutorialScreenSetUp);
GUEST_FUNCTION(0x821676D8, TutorialScreenBindAssets);
GUEST_ALIAS(0x82166E60, TutorialScreenBindListAndSound, TutorialLoadTheme);
GUEST_FUNCTION(0x82166F68, TutorialScreenPause);
GUEST_FUNCTION(0x82167030, TutorialScreenResume);
GUEST_FUNCTION(0x82168B30, TutorialScreenActivate);
GUEST_FUNCTION(0x82168BB0, TutorialScreenDeactivate);
GUEST_FUNCTION(0x82167260, TutorialScreenTransitionStep);
GUEST_FUNCTION(0x821670F8, TutorialSetSceneShown);
GUEST_TABLE(TutorialScreen, 0x82016900, {kStart, Fn<TutorialScreenSetUp>},
            {kUpdate, Fn<TutorialScreenUpdate>}, {kOnEnter, Fn<TutorialScreenActivate>},
            {kOnLeave, Fn<TutorialScreenDeactivate>},
            {kTransitionOut, Fn<TutorialScreenTransitionStep>},
            {kOnCovered, Fn<TutorialScreenPause>}, {kOnUncovered, Fn<TutorialScreenResume>},
            {kKeepsScene, Fn<KeepsBoard>});

}  // namespace tavrin
