#include "game/screens/game_record_browser_screen.h"

#include "console/dialogs.h"
#include "console/format.h"
#include "console/notify.h"
#include "console/text.h"
#include "console/user.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/file_index.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/online/session_manager.h"
#include "game/online/stats_reader.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/profile/storage.h"
#include "game/render/context_names.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"
#include "game/screens/page_parts.h"
#include "game/screens/play/replay_screen.h"
#include "game/screens/recording_download.h"
#include "game/screens/slide.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

using Screen = GameRecordBrowserScreen;
using Source = Screen::Source;
using Download = Screen::Download;

constexpr title::Text kLayout{0x8200B5C0}, kEntryLayout{0x8200B5E4};
constexpr title::Text kSourceValues[] = {{0x8200B5B4}, {0x8200B5A8}, {0x8200B598}};
// The value names the list that is shown, followed by "_empty" if it has no entries. A text about
// the buttons goes by it.
constexpr char kListValue[] = "recordings_list";
constexpr title::Text kFileFilter{0x8200B390};
constexpr title::Text kSolutionName{0x8200168C}, kRankedName{0x8200B478};
constexpr title::Text kReplayName{0x8200B2D0};
constexpr title::Text kEraseScreen{0x8200B508}, kEraseCommand{0x8200B580};
constexpr uint32_t kPresence = 11;
constexpr uint32_t kListedRanks = 100;
constexpr int32_t kNotice = 0, kName = 0;  // texts of the two layouts

const RecordingsLook& GetLook() { return GetGameConfig()->sign_in_panel; }

// Adds an entry to the list that is shown.
Layout* AddEntry(Screen* screen) {
  const RefPtr<Layout> entry = CopyLayout(screen->entry_template);
  screen->carousel->items.push_back(entry);
  return entry.get();
}

// Starts a list. The notice explains why other players' games can't be shown.
bool StartList(Screen* screen, Source source, bool shows_notice) {
  screen->source = source;
  screen->layout->SetTextVisible(kNotice, shows_notice);
  if (!screen->carousel) return false;
  screen->carousel->items.clear();
  return true;
}

bool IsRecording(const ContentRecord& record) {
  const Text<sizeof record.file_name + 1> name =
      std::string_view(record.file_name, strnlen(record.file_name, sizeof record.file_name));
  return StrStrNoCase(name.c_str(), kFileFilter) != nullptr;
}

void GameRecordBrowserBuildSavedList(Screen* screen) {
  if (!StartList(screen, Source::kSaved, false)) return;
  Vector<ContentRecord> all;
  EnumerateSavedContent(&all);
  screen->saved.clear();
  for (const ContentRecord& record : all) {
    if (!IsRecording(record)) continue;
    screen->saved.push_back(record);
    if (Layout* const entry = AddEntry(screen)) entry->SetWideText(kName, record.title);
  }
  screen->carousel->SetCurrent(0);
}

void GameRecordBrowserBuildLeaderboardList(Screen* screen) {
  const bool online =
      console::GetUserSignInState(GetActiveUserIndex()) == console::SignInState::kOnline;
  if (!StartList(screen, Source::kLeaderboard, !online) || !screen->reader) return;
  screen->ranks.clear();
  StatsReader* const reader = screen->reader.get();
  reader->ReadRows(1, kListedRanks);
  const uint32_t count = reader->CountRows();
  for (uint32_t rank = 1; rank <= count; ++rank) {
    const LeaderboardRow* const row = reader->GetRow(rank);
    if (!GetRecordingSize(row)) continue;
    screen->ranks.push_back(rank);
    Text<64> name;
    console::Format(name, kRankedName, row->stats->rank, row->stats->name);
    if (Layout* const entry = AddEntry(screen)) entry->SetTextByKey(kName, name.c_str());
  }
  screen->carousel->SetCurrent(0);
}

void GameRecordBrowserBuildBuiltInList(Screen* screen) {
  if (!StartList(screen, Source::kSolutions, false)) return;
  screen->solutions.clear();
  for (uint32_t i = 0; i < GetPuzzleCount(); ++i) {
    PuzzleRecord* const stage = GetPuzzleAt(i);
    if (!OwnsSolution(stage->stage_number)) continue;
    screen->solutions.push_back(stage);
    Text<32> name;
    console::Format(name, kSolutionName, stage->stage_number + 1u);
    if (Layout* const entry = AddEntry(screen)) entry->SetTextByKey(kName, name.c_str());
  }
  screen->carousel->SetCurrent(0);
}

void ShowNextList(Screen* screen) {
  switch (screen->source) {
    case Source::kSaved:
      return GameRecordBrowserBuildLeaderboardList(screen);
    case Source::kLeaderboard:
      return GameRecordBrowserBuildBuiltInList(screen);
    case Source::kSolutions:
      return GameRecordBrowserBuildSavedList(screen);
  }
}

// The chosen entry of this list, or null.
template <class T>
T* GetChosen(const Screen* screen, const Vector<T>& list) {
  const auto current = static_cast<uint32_t>(+screen->carousel->current);
  return current < list.size() ? &list[current] : nullptr;
}

RefPtr<ReplayScreen> MakeReplayScreen() {
  const RefPtr<ReplayScreen> replay = new ReplayScreen;
  if (!replay) return nullptr;
  replay->presence_value = kPresence;
  replay->SetName(kReplayName);
  return replay;
}

void GameRecordBrowserPlaySaved(Screen* screen) {
  const ContentRecord* const record = GetChosen(screen, screen->saved);
  const RefPtr<ReplayScreen> replay = record ? MakeReplayScreen() : nullptr;
  if (!replay) return;
  replay->SetContent(record);
  ShowScreen(replay.get());
}

void GameRecordBrowserPlayBuiltIn(Screen* screen) {
  const Ptr<PuzzleRecord>* const stage = GetChosen(screen, screen->solutions);
  if (!stage || !FileExists((*stage)->recording_file.c_str())) return;
  const RefPtr<ReplayScreen> replay = MakeReplayScreen();
  if (!replay) return;
  replay->SetPuzzle(*stage);
  ShowScreen(replay.get());
}

void PlayDownloaded(Screen* screen) {
  screen->download = Download::kNone;
  const RefPtr<ReplayScreen> replay = MakeReplayScreen();
  if (!replay) return;
  replay->SetRecording(std::exchange(screen->buffer, nullptr),
                       std::exchange(screen->buffer_size, 0u));
  ShowScreen(replay.get());
}

void Play(Screen* screen) {
  switch (screen->source) {
    case Source::kSaved:
      return GameRecordBrowserPlaySaved(screen);
    case Source::kLeaderboard:
      return GameRecordBrowserStartDownload(screen);
    case Source::kSolutions:
      return GameRecordBrowserPlayBuiltIn(screen);
  }
}

void GameRecordBrowserShowGamerCard(Screen* screen) {
  const Be<uint32_t>* const rank = GetChosen(screen, screen->ranks);
  if (!rank) return;
  const LeaderboardRow* const row = screen->reader->GetRow(*rank);
  console::ShowGamerCardDialog(GetActiveUserIndex(), row->stats ? +row->stats->player : 0);
}

void HandleY(Screen* screen) {
  if (screen->source == Source::kSaved && !screen->saved.empty())
    screen->OpenChild(kEraseScreen);
  else if (screen->source == Source::kLeaderboard)
    GameRecordBrowserShowGamerCard(screen);
}

void Move(Screen* screen, bool (Carousel::*move)()) {
  Carousel* const carousel = screen->carousel.get();
  if ((carousel->*move)()) PlayEffect(screen->move_effect, carousel->CurrentItemPosition());
  screen->move_time = TimerNowSeconds();
}
void GameRecordBrowserMoveNext(Screen* screen) { Move(screen, &Carousel::Next); }
void GameRecordBrowserMovePrevious(Screen* screen) { Move(screen, &Carousel::Previous); }

void HandlePad(Screen* screen, const PadState* pad) {
  if (pad->Pressed(kPadA) || pad->Pressed(kPadStart)) Play(screen);
  if (pad->Pressed(kPadX)) ShowNextList(screen);
  if (pad->Pressed(kPadY)) HandleY(screen);
  if (!screen->carousel) return;
  const HeldSteps step(pad, screen->move_time, screen->carousel->slide_time);
  if (step.up()) GameRecordBrowserMovePrevious(screen);
  if (step.down()) GameRecordBrowserMoveNext(screen);
}

void GameRecordBrowserHandleInput(Screen* screen) {
  screen->InstallContext();
  const Download download = screen->download;
  SetValue(screen->busy_value, download == Download::kRunning);
  if (download == Download::kDone)
    PlayDownloaded(screen);
  else if (download == Download::kFailed)
    screen->download = Download::kNone;
  else if (download == Download::kNone)
    HandlePad(screen, GetActivePadState());
  ClearScreenContext();
}

void ShowSource(Screen* screen, bool shown) {
  const auto source = static_cast<int>(Source{screen->source});
  for (int i = 0; i < 3; ++i) SetValue(screen->source_values[i], shown && source == i);
  const RefPtr<TuningValue> list = GetOrCreateTuningValue(kListValue);
  if (!shown || !list || !screen->carousel) return;
  Text<40> name;
  const bool is_empty = screen->carousel->items.empty();
  console::Format(name, is_empty ? "%s_empty" : "%s", kSourceValues[source]);
  if (list->text != name.c_str()) list->SetText(name.c_str());
}

void GameRecordBrowserUpdate(Screen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (!screen->IsActive() || !screen->carousel) return;
  const auto& entries = screen->carousel->items;
  for (uint32_t i = 0; i < entries.size(); ++i) {
    auto* const entry = static_cast<Layout*>(entries[i].get());
    if (static_cast<int32_t>(i) != screen->carousel->current)
      TintEntry(entry, kWhite);
    else if (Visual* const band = GetEntryBand(entry))
      band->SetColour(GetLook().highlight_color);
  }
  GameRecordBrowserHandleInput(screen);
  if (screen->IsActive()) ShowSource(screen, true);
}

void GameRecordBrowserDeleteSelected(Screen* screen) {
  if (screen->source != Source::kSaved) return;
  const ContentRecord* const record = GetChosen(screen, screen->saved);
  if (!record) return;
  DeleteContent(record);
  GameRecordBrowserBuildSavedList(screen);
}

void GameRecordBrowserOnCommand(Screen* screen, const char* command) {
  if (console::CompareNoCase(command, kEraseCommand) != 0) return;
  GameRecordBrowserDeleteSelected(screen);
  screen->PopChild();
}

void GameRecordBrowserOnNotification(Screen* screen, uint32_t id, uint32_t) {
  if (static_cast<console::Notification>(id) == console::Notification::kStorageDevices)
    GameRecordBrowserBuildSavedList(screen);
}

void GameRecordBrowserRefresh(Screen* screen) {
  if (screen->source == Source::kLeaderboard) GameRecordBrowserBuildLeaderboardList(screen);
}

void IgnoreOne(Screen*) {}
void IgnoreOther(Screen*) {}

void HideValues(Screen* screen) {
  ShowSource(screen, false);
  SetValue(screen->busy_value, false);
}
void GameRecordBrowserShutDown(Screen* screen) {
  HideValues(screen);
  ScreenBaseOnLeave(screen);
}
// This page comes from above, and goes back there.
void GameRecordBrowserSlideIn(Screen* screen, float time) {
  SlideIn(screen->layout.get(), {}, time, GetLook().slide_duration, SlideSide::kAbove);
}
void GameRecordBrowserSlideOut(Screen* screen, float time) {
  HideValues(screen);
  SlideOut(screen->layout.get(), {}, time, GetLook().slide_duration, SlideSide::kAbove);
}

}  // namespace

GameRecordBrowserScreen::GameRecordBrowserScreen() {
  RebuildPuzzleList();
  entry_template = LoadLayout(kEntryLayout);
  layout = LoadLayout(kLayout);
  if (layout) carousel = layout->GetCarousel(0);
  GameRecordBrowserSlideIn(this, 0);
  ShowInContext(kFrontEndContext, layout.get());
  move_effect = FindDefinition(GetLook().effect_name.c_str());
  reader = new StatsReader;
  if (reader) reader->board = {kTimedBoard, 1u, {kRecordingColumn}};
  for (int i = 0; i < 3; ++i) source_values[i] = GetOrCreateTuningValue(kSourceValues[i]);
  busy_value = GetOrCreateTuningValue(kBusyValue);
  if (layout) GameRecordBrowserBuildSavedList(this);
}

GameRecordBrowserScreen::~GameRecordBrowserScreen() { TrackedDelete(buffer); }

void GameRecordBrowserScreen::ShowList(Source source) {
  if (source == Source::kSaved)
    GameRecordBrowserBuildSavedList(this);
  else if (source == Source::kLeaderboard)
    GameRecordBrowserBuildLeaderboardList(this);
  else
    GameRecordBrowserBuildBuiltInList(this);
}

GUEST_ALIAS(0x82128390, CreateGameRecordBrowserScreen, Create<GameRecordBrowserScreen>);
GUEST_ALIAS(0x82127968, GameRecordBrowserCtor, guest::Construct<GameRecordBrowserScreen>);
GUEST_ALIAS(0x821260B0, GameRecordBrowserDtor, guest::Destruct<GameRecordBrowserScreen>);
GUEST_ALIAS(0x82126878, GameRecordBrowserDelete, guest::Delete<GameRecordBrowserScreen>);
GUEST_ALIAS(0x82126428, GameRecordBrowserDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x82127924, IgnoreOne);
GUEST_FUNCTION(0x82127958, IgnoreOther);
GUEST_FUNCTION(0x82128060, GameRecordBrowserUpdate);
GUEST_FUNCTION(0x821278C8, GameRecordBrowserOnCommand);
GUEST_FUNCTION(0x82127918, GameRecordBrowserOnNotification);
GUEST_FUNCTION(0x82127948, GameRecordBrowserRefresh);
GUEST_ALIAS(0x82127928, GameRecordBrowserShowList, GameRecordBrowserScreen::ShowList);
GUEST_FUNCTION(0x821268D0, GameRecordBrowserBuildSavedList);
GUEST_FUNCTION(0x82127060, GameRecordBrowserBuildLeaderboardList);
GUEST_FUNCTION(0x82126CF8, GameRecordBrowserBuildBuiltInList);
GUEST_FUNCTION(0x82127830, GameRecordBrowserDeleteSelected);
GUEST_FUNCTION(0x82127408, GameRecordBrowserHandleInput);
GUEST_FUNCTION(0x82126430, GameRecordBrowserMoveNext);
GUEST_FUNCTION(0x821264C8, GameRecordBrowserMovePrevious);
GUEST_FUNCTION(0x82126568, GameRecordBrowserPlaySaved);
GUEST_FUNCTION(0x821266D8, GameRecordBrowserPlayBuiltIn);
GUEST_FUNCTION(0x82125D40, GameRecordBrowserShowGamerCard);
GUEST_ALIAS(0x82125B20, SignInScreenShutDown, GameRecordBrowserShutDown);
GUEST_ALIAS(0x82125B98, SignInPanelSlideIn, GameRecordBrowserSlideIn);
GUEST_ALIAS(0x82125C50, SignInPanelSlideOut, GameRecordBrowserSlideOut);
GUEST_TABLE(GameRecordBrowserScreen, guest::TablePlaces(0x8200B188, 0x8200B17C),
            {kUpdate, Fn<GameRecordBrowserUpdate>}, {kOnLeave, Fn<GameRecordBrowserShutDown>},
            {kTransitionIn, Fn<GameRecordBrowserSlideIn>},
            {kTransitionOut, Fn<GameRecordBrowserSlideOut>},
            {kOnNotification, Fn<GameRecordBrowserOnNotification>},
            {kOnSignInChanged, Fn<GameRecordBrowserRefresh>},
            {kOnCommand, Fn<GameRecordBrowserOnCommand>});

}  // namespace tavrin
