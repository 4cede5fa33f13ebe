#include "game/screens/play/versus_screen.h"

#include <algorithm>

#include "game/board/play_board.h"
#include "game/core/conversion.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/display/frame_presenter.h"
#include "game/engine/app_state.h"
#include "game/engine/background_loader.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/render/camera.h"
#include "game/render/render_context.h"
#include "game/scene/collision_mesh.h"
#include "game/scene/definition.h"
#include "game/scene/resource_node.h"
#include "game/screens/play/versus_screen_parts.h"
#include "game/screens/two_player_join_screen.h"
#include "game/sound/sound_group.h"
#include "game/ui/display_panel.h"
#include "game/ui/item_list.h"

// How a match between two players goes from state to state.
namespace tavrin {
namespace {

void ShowScenery(VersusScreen* screen) {
  screen->scenery_is_new = false;
  if (!screen->scenery) return;
  screen->scenery->SetShown(true);
  screen->scenery->RegisterMeshes();
}

void WaitForLoad(VersusScreen* screen) {
  if (IsLoaderBusy() || IsSceneInUse(screen)) return;
  if (screen->scenery && !screen->scenery->HasAllItems()) return;
  VersusSetState(screen, PlayState::kReady);
  HidePresenterOverlay();
  for (PlayBoard* const board : screen->boards) board->SetTextAlpha(0);
}

void DealingStep(VersusScreen* screen) {
  const float progress = screen->state.Seconds() / GetSettings()->opening_time;
  if (progress < 1) {
    for (PlayBoard* const board : screen->boards) UpdateBoardIntro(board, progress);
    FlyCamera(screen->scene_camera.get(), screen->eye_path, screen->target_path, screen->theme,
              progress);
  } else {
    RestCamera(screen->scene_camera.get(), screen->theme);
    VersusSetState(screen, PlayState::kPlaying);
  }
  if (screen->scenery) screen->scenery->Update();
}

void ShowResults(VersusScreen* screen) {
  VersusSetState(screen, PlayState::kResults);
  screen->results_context->enabled = true;
  if (ItemList* const list = screen->results_list.get()) {
    list->SetShown(true);
    list->SetAnimation(kAppear);
    SetValue(screen->results_value, true);
    list->respawn_pending = true;
    VersusRefreshStatsList(screen);
    VersusSetSceneShown(screen, false);
  }
  ShowContext(kCursorContext, false);
  if (screen->scenery) screen->scenery->SetShown(false);
  VersusSetBoardsFade(screen, 0);
  ClearCollisionMeshRegistry();
}

void StopMusic(VersusScreen* screen) {
  if (screen->music) screen->music->Stop(0);
  screen->music = nullptr;
}
void StartMusic(VersusScreen* screen) {
  StopMusic(screen);
  screen->music = screen->theme->music_group;
  if (screen->music) screen->music->Start();
}

void ClosingStep(VersusScreen* screen) {
  if (TimerGetFrameCount() == screen->state.frame + 1) {
    StopMusic(screen);
    for (const auto& marker : screen->markers)
      if (marker) marker->visible = false;
    PlayEffect(screen->end_effect);
  }
  bool cleared = true;
  for (PlayBoard* const board : screen->boards) cleared = ClearBoard(board, screen->state);
  if (cleared) ShowResults(screen);
}

void VersusStartMatch(VersusScreen* screen) {
  screen->Start();
  ++screen->matches;
  HideVersusResults(screen);
  for (int i = 0; i < VersusScreen::kPlayers; ++i) {
    screen->boards[i]->SetPlayer(screen->users[i]);
    screen->boards[i]->SetLevel(1);
    screen->boards[i]->StartClock();
  }
  ShowScores(screen);
  VersusSetState(screen, PlayState::kDealing);
  screen->start_time = screen->level_time = TimerGetTime();
  screen->start_frame = TimerGetFrameCount();
  screen->levels = GetGameConfig()->GetRoundValues(ToInt(screen->speed_value->value));
  screen->level_step = 0u;
  screen->level = screen->levels.empty() ? 1 : +screen->levels[0];
  ApplyLevel(screen);
  HidePresenterOverlay();
  VersusSetSceneShown(screen, true);
}

void RunStep(VersusScreen* screen, uint32_t frame) {
  switch (screen->state) {
    case PlayState::kResults:
      return VersusResultsStep(screen);
    case PlayState::kLoading:
      return WaitForLoad(screen);
    case PlayState::kDealing:
      return DealingStep(screen);
    case PlayState::kPlaying:
      return VersusPlayingStep(screen, frame);
    case PlayState::kClosing:
      return ClosingStep(screen);
    case PlayState::kReady:
      VersusStartMatch(screen);
      return ShowPresenterOverlayModel(false);
  }
}

void Leave(VersusScreen* screen) {
  HideVersusResults(screen);
  QuitToMainMenu(screen);
}

void VersusHandleInput(VersusScreen* screen) {
  for (const PlayBoard* const board : screen->boards) {
    const PadState* const pad = GetPadStateChecked(board->user);
    if (screen->state == PlayState::kResults) {
      if (pad->Accepts()) return VersusStartMatch(screen);
      if (pad->Refuses()) return Leave(screen);
    } else if (screen->state == PlayState::kPlaying && pad->Pressed(kPadStart)) {
      return screen->Pause();
    }
  }
}

// A menu may open this screen before the players have taken their seats.
void AskForPlayers(VersusScreen* screen) {
  screen->return_target = false;
  HidePresenterOverlay();
  ShowScreen(new TwoPlayerJoinScreen);
}

void VersusApplyLights(VersusScreen* screen) { ApplyThemeLights(screen->theme); }

void VersusScreenUpdate(VersusScreen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (!screen->IsActive()) return;
  if (!HasPlayers(screen)) return AskForPlayers(screen);
  PlaceBoards(screen);
  VersusHandleInput(screen);
  if (TimerIsPaused() && screen->free_camera) screen->UpdateStickCamera();
  if (screen->scenery_is_new && screen->scenery && screen->scenery->IsReady()) ShowScenery(screen);
  RunStep(screen, frame);
  if (screen->state != PlayState::kDealing && screen->state != PlayState::kPlaying) return;
  if (frame == static_cast<uint32_t>(screen->start_frame + 1)) StartMusic(screen);
  VersusApplyLights(screen);
}

}  // namespace

VersusScreen::VersusScreen() {
  VersusSetState(this, PlayState::kResults);
  ShowPresenterOverlay();
  scene_camera = FindResource<Camera>(kSceneCamera);
}

VersusScreen::~VersusScreen() {
  ClearInputFocusPad();
  for (PlayBoard* const board : boards)
    if (board) board->Delete(1);
  if (GetActiveGameScreen() == this) SetActiveGameScreen(nullptr);
}

void VersusScreen::SetUsers(int32_t first, int32_t second) {
  users[0] = first;
  users[1] = second;
}

void VersusSetState(VersusScreen* screen, PlayState state) {
  screen->state.Set(state);
  SetValue(screen->play_value, state == PlayState::kPlaying);
}

GUEST_ALIAS(0x821088C0, CreateVersusScreen, Create<VersusScreen>);
GUEST_ALIAS(0x82107198, VersusScreenCtor, guest::Construct<VersusScreen>);
GUEST_ALIAS(0x82107C60, VersusScreenDtor, guest::Destruct<VersusScreen>);
GUEST_ALIAS(0x82108958, VersusScreenDelete, guest::Delete<VersusScreen>);
GUEST_ALIAS(0x82107C50, VersusScreenDeleteThunk, DeleteByName);
GUEST_ALIAS(0x82101EB8, VersusSetPlayerUsers, VersusScreen::SetUsers);
GUEST_FUNCTION(0x82102550, VersusSetState);
GUEST_ALIAS(0x821024C8, VersusShowListWhenReady, ShowScenery);
GUEST_ALIAS(0x821025D0, VersusApplySceneSlots, VersusApplyLights);
GUEST_FUNCTION(0x82104A70, VersusHandleInput);
GUEST_FUNCTION(0x82104868, VersusStartMatch);
GUEST_FUNCTION(0x82106BE0, VersusScreenUpdate);
GUEST_TABLE(VersusScreen, 0x82006518, {kStart, Fn<VersusSetUp>}, {kUpdate, Fn<VersusScreenUpdate>},
            {kOnEnter, Fn<VersusOnEnter>}, {kOnLeave, Fn<VersusOnLeave>}, {kOnKey, Fn<VersusOnKey>},
            {kTransitionOut, Fn<VersusTransitionOut>}, {kOnCovered, Fn<VersusOnCovered>},
            {kOnUncovered, Fn<VersusOnUncovered>}, {kOnNotification, Fn<VersusOnNotification>},
            {kOnSignInChanged, Fn<VersusOnSignInChanged>}, {kPause, Fn<VersusPause>},
            {kOnCommand, Fn<VersusOnCommand>}, {kKeepsScene, Fn<KeepsBoard>});

}  // namespace tavrin
