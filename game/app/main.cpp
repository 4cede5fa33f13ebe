#include "game/app/main.h"

#include <algorithm>
#include <exception>
#include <mutex>

#include "console/notify.h"
#include "console/session.h"
#include "console/system.h"
#include "console/time.h"
#include "console/title.h"
#include "console/user.h"
#include "game/app/class_registration.h"
#include "game/app/key_commands.h"
#include "game/app/notifications.h"
#include "game/app/start_values.h"
#include "game/core/globals.h"
#include "game/data/settings_object.h"
#include "game/display/frame_presenter.h"
#include "game/engine/active_user.h"
#include "game/engine/app_state.h"
#include "game/engine/background_loader.h"
#include "game/engine/class_number_registry.h"
#include "game/engine/file_index.h"
#include "game/engine/frame_worker.h"
#include "game/engine/name_registry.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/start_settings.h"
#include "game/input/input_component.h"
#include "game/match/match_session.h"
#include "game/online/leaderboard_publisher.h"
#include "game/online/session_manager.h"
#include "game/profile/catalogue.h"
#include "game/profile/language.h"
#include "game/profile/player_record.h"
#include "game/profile/player_refresh.h"
#include "game/profile/save_data.h"
#include "game/profile/storage.h"
#include "game/render/display_settings.h"
#include "game/render/frame.h"
#include "game/render/gpu_surface.h"
#include "game/render/language_font.h"
#include "game/render/render_resource.h"
#include "game/scene/definition.h"
#include "game/sound/sound_object.h"
#include "game/sound/sound_system.h"
#include "game/sound/wave_resource.h"
#include "guest/turns.h"

namespace tavrin {
namespace {

constexpr title::Text kStartPackage{0x82007468}, kMainPackage{0x82007450};
constexpr title::Text kDisplaySettings{0x82007CDC};
constexpr title::Text kSecondSplash{0x82007CB4}, kStartSound{0x82007C9C};
constexpr title::Double kShortestSplash{0x82004838};  // seconds
// More frames than displays show would only take power, and room in recordings.
constexpr double kShortestFrame = 1.0 / 250, kLongestWait = 0.1;

constexpr title::Text kDisplayService{0x82007D40}, kEmitterManager{0x82007EB0},
    kEmittersA{0x82007C8C}, kEmittersB{0x82007C7C};

constexpr title::Text kMenuFolder{0x82007C70}, kPanelFolder{0x82007C60}, kTextFolder{0x82007C4C};

constexpr title::Text kSaveQuestion{0x82007BF4};

constexpr title::Text kOwnImage{0x82007BE0};
constexpr title::Text kDebugPulse{0x82007C40};
constexpr title::Double kPulseSeconds{0x82004838};
constexpr uint32_t kEveryRegion = 0xFF, kOnlineService = 2;

// For developers: a value that is on for a few seconds after the start.
class DebugPulse {
 public:
  DebugPulse() {
    if (console::XGetGameRegion() == kEveryRegion) value_ = GetOrCreateTuningValue(kDebugPulse);
  }
  void Update() {
    if (!value_) return;
    if (value_->value == 0.0) {
      start_ = TimerNowSeconds();
      value_->Set(1);
    } else if (TimerNowSeconds() > start_ + kPulseSeconds) {
      value_->Set(0);
      value_.Reset();
    }
  }

 private:
  RefPtr<TuningValue> value_;
  double start_ = 0;
};

// Everything that lives as long as the main function.
class Game {
 public:
  void Start();
  void RunFrame();
  void Stop();

 private:
  void ShowStart();
  void WaitForLoading();

  RefPtr<FramePresenter> presenter_;
  RefPtr<SessionManager> match_session_;
  RefPtr<LeaderboardPublisher> publisher_;
  RefPtr<NamedObjectBase> input_, emitters_a_, emitters_b_, display_service_;
  double start_time_ = 0;
};

// One step of a wait during which the picture has to go on.
void PassTime() {
  GfxBeginFrame();
  console::SleepMilliseconds(1);
}

RefPtr<FramePresenter> StartPresenter() {
  const auto object = GetOrCreateRegisteredObject(kFramePresenter, 7);
  while (object && !object->started) console::SleepMilliseconds(1);
  return static_cast<FramePresenter*>(object.get());
}

void SelectSignedInUser() {
  for (uint32_t user = 0; user < kUserCount; ++user)
    if (console::GetUserSignInState(user) != console::SignInState::kSignedOut)
      return SetActiveUserIndex(user);
}

void Game::Start() {
  InitTimers();
  RegisterClasses();
  console::XNotifyPositionUI(1);
  Be<uint32_t> music = 1u;
  if (console::QueryMusicPlayerState(&music)) SoundSetMusicAllowed(music == 1u);
  StartExitWatcher();

  MountArchive(kStartPackage);
  BuildFileIndex();
  GetOrLoadResource<GpuSurface>(kFirstSplash, true);
  LoadDisplaySettingsFile(kDisplaySettings);
  start_time_ = TimerNowSeconds();
  presenter_ = StartPresenter();

  MountArchive(kMainPackage);
  GetOrLoadResource<GpuSurface>(kSecondSplash, true);
  console::NetworkStartup();
  console::SocketStartup();
  LoadLocalizedResources();
  RegisterDefinitionTypes();
  SoundStartup();
  RegisterStringPairMessages();
  LoadSettingsFile();
  LoadGameConfig();
  LoadProfileAtStartup();

  ShowStart();
  display_service_ = CreateRegisteredObject(kDisplayService, kDisplayService, 21);
  ShowScreenByName(GetSettings()->first_screen.c_str());
  if (match_session_) match_session_->Reopen(kOnlineService);
  StartNotifications();
  RefreshUserXuids();
  if (publisher_ &&
      console::GetUserSignInState(GetActiveUserIndex()) == console::SignInState::kOnline)
    publisher_->RequestBestPlayers();
}

// The splash pictures are shown while everything else is made and loaded.
void Game::ShowStart() {
  const RefPtr<WaveResource> wave = GetOrLoadResource<WaveResource>(kStartSound, true);
  RefPtr<GpuSurface> picture = GetOrLoadResource<GpuSurface>(kSecondSplash, true);
  while (IsRendererFinishingLoads()) PassTime();

  match_session_ =
      static_cast<SessionManager*>(CreateRegisteredObject(kMatchSession, kMatchSession, 0).get());
  input_ = GetOrCreateRegisteredObject(kInputComponent, 0);
  publisher_ =
      static_cast<LeaderboardPublisher*>(CreateRegisteredObject(kPublisher, kPublisher, 15).get());
  emitters_a_ = CreateRegisteredObject(kEmittersA, kEmitterManager, 2);
  emitters_b_ = CreateRegisteredObject(kEmittersB, kEmitterManager, 3);
  PreloadFonts();
  ResolveGameConfigDefinitions();
  SelectSignedInUser();
  RefreshUserXuids();  // the first sound is as loud as this player wants it
  RefreshContentPacks();
  RebuildContentLists();
  CreateStartupObjects();
  GetOrCreateScreenByName(GetSettings()->first_screen.c_str());
  PreloadMenus(kMenuFolder, false);
  PreloadPanels(kPanelFolder, false);
  PreloadStringTables(kTextFolder, false);

  if (presenter_) {
    // In a run without a player, nobody has to read it.
    const double end = guest::TakesTurns() ? 0 : start_time_ + kShortestSplash;
    while (TimerNowSeconds() < end && IsRunning()) console::SleepMilliseconds(1);
    presenter_->FadeOutSplash();
  }
  const RefPtr<SoundObject> sound = SoundPlay(wave, 0, SoundGetMusicVolume());
  if (presenter_) presenter_->FadeInSplashImage(std::move(picture));
  MarkPlayersChanged();
  RefreshPlayerRecords();
  while (sound && sound->IsPlaying() && IsRunning()) PassTime();
  WaitForLoading();
  PublishProgressValues();  // some panels have only been loaded by now
  if (!presenter_) return;
  presenter_->HideSplash();
  presenter_->CreateOverlay();
  presenter_->CreateStatisticsTexts();
}

void Game::WaitForLoading() {
  while ((IsLoaderBusy() || IsRendererFinishingLoads()) && IsRunning()) PassTime();
}

// Whether the player has changed. If it happens again from now on, the next frame handles it.
bool TakeActivePlayerChange() {
  AppStateRecord& state = AppState();
  std::scoped_lock guard(state.lock);
  const bool changed = state.active_player_changed;
  state.active_player_changed = false;
  return changed;
}

// Called when the player has signed out or another one has taken over.
void ReturnToStartScreen() {
  const RefPtr<ScreenBase> active = GetActiveScreen();
  if (!active || active->any_player) return;
  ShowScreenByName(kStartScreen);
  OpenNotice(kSignedOutScreen);
}

// Opens a question on the shown screen itself: on top of another child it would get no input.
void Ask(const char* question) {
  const RefPtr<ScreenBase> shown = GetShownScreen();
  if (shown && FindRegisteredObject(question).get() != GetActiveScreen().get())
    shown->OpenChild(question);
}

void Game::RunFrame() {
  NotificationPump();
  // When the machine has slept, or something else has held it up, the game goes on where it was.
  constexpr double kLongestStep = 0.5;  // seconds
  DropTimeBefore(kLongestStep);
  UpdateTimers();
  RunFrameWorkers();
  // The last frame stays until a new page is complete, so that none shows a part of each.
  if (!IsScreenChanging()) GfxBeginFrame();
  SoundUpdate();
  ScreenManagerUpdate();
  ProcessKeyCommands();
  DestroyPendingObjects();
  RunDelayedReactions();

  const bool signed_out = !GetActiveUserXuid();
  if (TakeActivePlayerChange() || signed_out) ReturnToStartScreen();
  if (signed_out) return;  // a question would take turns with the notice
  if (IsSavePromptPending()) {
    Ask(kSaveQuestion);
  } else if (IsDevicePromptPending() && GetShownScreen()) {
    ClearStorageError();  // so that it asks only once
    Ask(kDeviceScreen);
  }
}

void UnloadEffects() {
  std::scoped_lock guard(ResourceCacheLock());
  const int32_t end = ResourceCacheKindEnd(RenderResource::kKind);
  for (int32_t i = ResourceCacheKindBegin(RenderResource::kKind); i < end; ++i)
    ResourceCacheAt(i)->Unload(false);
}

void Game::Stop() {
  TimerPause();
  UnloadEffects();
  StopFrameWorkers();
  if (match_session_) match_session_->Close();
  input_.Reset();
  emitters_a_.Reset();
  emitters_b_.Reset();
  SoundShutdown();
  UnloadAllResources();
  presenter_.Reset();
  // Each round may release more objects.
  for (int i = 0; i < 4; ++i) DestroyPendingObjects();
  console::SocketCleanup();
  console::NetworkCleanup();
  display_service_.Reset();
  publisher_.Reset();
  match_session_.Reset();
}

void SleepUntil(double time) {
  for (double now; (now = TimerNowSeconds()) < time;)
    console::SleepMilliseconds(static_cast<uint32_t>((time - now) * 1000) + 1);
}

}  // namespace

int Main() {
  int result = 0;
  try {
    Game game;
    game.Start();
    DebugPulse pulse;
    double due = 0;  // when the next frame begins
    while (IsRunning()) {
      const double start = TimerNowSeconds();
      game.RunFrame();
      pulse.Update();
      if (guest::SleepUntilNextFrame()) continue;
      // Frames of a recording last as long as when it was made. One that was late makes the next
      // ones shorter.
      const double recorded = GetTimeSource() ? std::min(TimerGetRawDelta(), kLongestWait) : 0;
      due = recorded > 0 ? std::max(due, start - kLongestWait) + recorded : start + kShortestFrame;
      SleepUntil(due);
    }
    game.Stop();
  } catch (const std::exception& error) {
    guest::LogError("the game ends: %s", error.what());
    console::ReportFailure(error.what());
    result = 1;
    StopFrameWorkers();
  }
  FinishSaving();
  MarkMainEnded();
  console::SleepMilliseconds(100);
  if (AppState().relaunch) console::LaunchTitle(kOwnImage, 0);
  return result;
}

void InstallTitle() {
  console::SetTitle({.initialize =
                         [] {
                           SetStartValues();
                           SetActiveUserListener(OnActiveUserChanged);
                           console::AtExit(ReleaseGlobals);
                         },
                     .main = Main,
                     .quit = RequestQuit});
}

GUEST_ALIAS(0x821116A0, main, Main);

}  // namespace tavrin
