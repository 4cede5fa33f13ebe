#include "game/screens/play/timed_play_screen.h"

#include <algorithm>

#include "console/format.h"
#include "console/online_storage.h"
#include "console/statistics.h"
#include "console/time.h"
#include "game/board/board_replay.h"
#include "game/board/play_board.h"
#include "game/core/conversion.h"
#include "game/core/number_text.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/memory_stream.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/match/match_session.h"
#include "game/online/stats_reader.h"
#include "game/profile/save_data.h"
#include "game/profile/storage.h"
#include "game/screens/play/game_screen_parts.h"
#include "game/screens/play/posted_results.h"
#include "game/screens/recording_download.h"
#include "game/ui/display_panel.h"

namespace tavrin {
namespace {

constexpr title::Text kClockPanel{0x82013A30}, kTimedValue{0x82013A58};
constexpr title::Text kClockFormat{0x82013728}, kNoClock{0x82013734};
constexpr title::Double kGameTime{0x82013740};  // seconds
constexpr title::Text kSaveCommand{0x820135D0}, kDeviceCommand{0x8201359C},
    kCloseCommand{0x82013590};
constexpr title::Text kContentName{0x82013994};
constexpr title::WideText kContentTitle{0x82013950};
constexpr int kTitleSeparator = 137;  // the game's fonts have a dot there

constexpr int32_t kLeaderboardPlace = 5;
constexpr uint32_t kWorthUploading = 100;  // up to this rank
constexpr uint32_t kRecordingSizeProperty = 0x10008011;

void TimedPlayScreenSetUpPlay(TimedPlayScreen* screen) {
  if (screen->state == PlayState::kPlaying) return;
  GameScreenSetUpPlay(screen);
  screen->end_time = 0;
  screen->timed_value = GetOrCreateTuningValue(kTimedValue);
  SetValue(screen->timed_value, false);
  screen->clock = GetOrLoadResource<DisplayPanel>(kClockPanel);
  if (screen->best_score) screen->best_score->ReadOwnRow();
}

void TimedPlayScreenEnter(TimedPlayScreen* screen) {
  GameScreenOnEnter(screen);
  *kLeaderboardOfGame = kLeaderboardPlace;
}

void TimedPlayScreenLeave(TimedPlayScreen* screen) {
  GameScreenOnLeave(screen);
  SetValue(screen->timed_value, false);
}

// The whole game is recorded, so that the player can keep it.
void TimedPlayScreenStateChanged(TimedPlayScreen* screen, PlayState now) {
  screen->ShowState();
  if (now == PlayState::kDealing) {
    screen->board->StartRecording();
    GameScreenRecordThemes(screen);
  } else if (now == PlayState::kClosing) {
    screen->board->StopRecording();
    RaiseBestScore(screen->board->score);
    StartSaveWorker();
  } else if (now == PlayState::kResults) {
    screen->OpenChild(kDeviceScreen);
  }
}

void TimedPlayScreenShowState(TimedPlayScreen* screen) {
  GameScreenShowState(screen);
  SetValue(screen->timed_value,
           screen->state == PlayState::kDealing || screen->state == PlayState::kPlaying);
}

void TimedPlayScreenPlayingStep(TimedPlayScreen* screen, uint32_t frame) {
  if (screen->end_time == 0) screen->end_time = TimerGetTime() + kGameTime;
  screen->board->statistics[kStatBestScore] = screen->board->score;
  // Lasting the whole time counts like a full field.
  if (TimerGetTime() >= screen->end_time) screen->board->EndGame();
  GameScreenPlayingStep(screen, frame);
}

void TimedPlayScreenUpdate(TimedPlayScreen* screen, uint32_t frame) {
  GameScreenUpdate(screen, frame);
  if (!screen->clock) return;
  Text<32> text;
  if (screen->end_time == 0) {
    console::Format(text, kNoClock);
  } else {
    const int32_t left = std::max(ToInt(screen->end_time - TimerGetTime()), 0);
    console::Format(text, kClockFormat, left / 60, left % 60);
  }
  screen->clock->SetTextByKey(0, text.c_str());
}

// Returns how many bytes were uploaded, or 0.
uint32_t UploadRecording(TimedPlayScreen* screen) {
  // Keeps it alive: the next game may start a new recording meanwhile.
  const RefPtr<BoardReplay> replay = screen->board->replay;
  if (!replay) return 0;
  MemoryStream stream;
  replay->SerializeThrough(&stream);
  WideText<32> name;
  console::Format(name, kRecordingName, GetActiveUserXuid());
  const Be<uint32_t> board = kTimedBoard;
  WideText<260> path;
  Be<uint32_t> length = 260u;
  const uint32_t user = GetActiveUserIndex();
  if (console::BuildOwnStorageServerPath(user, kLeaderboardStorage, &board, sizeof board,
                                         name.c_str(), path.data(), &length) != console::kSuccess)
    return 0;
  const bool uploaded = console::UploadStorageFromMemory(user, path.c_str(), stream.size,
                                                         stream.data) == console::kSuccess;
  return uploaded ? +stream.size : 0;
}

int64_t StoredBest(const StatsReader* reader) {
  const console::StatsResults* const results = reader ? reader->own_stats.get() : nullptr;
  const console::StatsView* const view = results ? results->views.get() : nullptr;
  return view && view->rows ? +view->rows->rating : 0;
}

// Whether the score would be among the best, and beats the player's own.
bool IsWorthUploading(const TimedPlayScreen* screen, int64_t score) {
  console::RankRequest request;
  request.board = kTimedBoard;
  request.rating = score;
  struct {
    Be<uint32_t> count;
    Ptr<Be<uint32_t>> rank;
    Be<uint32_t> unused;
  } answer{};
  return console::RequestRankEstimate(1, &request, sizeof answer, &answer) == console::kSuccess &&
         answer.rank && *answer.rank <= kWorthUploading &&
         StoredBest(screen->best_score.get()) < score;
}

void TimedPlayScreenPostResults(TimedPlayScreen* screen) {
  const auto session = FindMatchSession();
  if (!session) return;
  const PlayBoard* const board = screen->board;
  const auto chain = Result(kChainProperty, board->best_chain);
  const auto slowed_chain = Result(kSlowedChainProperty, board->best_slowed_chain);
  console::PropertyRecord scores[] = {Result(kTimedScoreProperty, board->score), {}};
  scores[1].id = kRecordingSizeProperty;
  scores[1].value.type = console::ValueType::kInt32;
  const uint32_t uploaded = IsWorthUploading(screen, +board->score) ? UploadRecording(screen) : 0;
  scores[1].value.int32 = static_cast<int32_t>(uploaded);
  const console::StatsWriteView views[] = {{kTimedBoard, uploaded ? 2u : 1u, scores},
                                           {kTimedTotalBoard, 1u, scores},
                                           {kChainBoard, 1u, &chain},
                                           {kAnyChainBoard, 1u, &chain},
                                           {kSlowedChainBoard, 1u, &slowed_chain}};
  session->WriteResults(GetActiveUserIndex(), std::size(views), views);
}

uint32_t RecordingSize(const TimedPlayScreen* screen) {
  BoardReplay* const replay = screen->board->replay.get();
  return replay ? replay->GetSerializedSize() : 0;
}

bool HasRoom(uint32_t device, uint32_t size) {
  console::DeviceData data{};
  console::XamContentGetDeviceData(device, &data);
  return size <= data.free_bytes;
}

// Saves the recording under a name with the date and the score.
void SaveUnderDate(TimedPlayScreen* screen) {
  console::LocalTime time;
  console::QueryLocalTime(&time);
  const uint32_t score = screen->board->score;
  WideText<32> score_text;
  FormatNumberForRegionW(static_cast<int32_t>(score), score_text.data());
  Text<64> name;
  console::Format(name, kContentName, time.month, time.day, time.year, time.hour, time.minute,
                  score);
  WideText<128> title;
  console::Format(title, kContentTitle, time.month, time.day, time.year, kTitleSeparator, time.hour,
                  time.minute, kTitleSeparator, score_text);
  screen->board->SaveRecording(name.c_str(), title.c_str());
}

void SaveRecording(TimedPlayScreen* screen) {
  if (const uint32_t size = RecordingSize(screen)) {
    if (!GetSelectedDevice())
      SelectStorageDevice(size, false);
    else if (!HasRoom(GetSelectedDevice(), size))
      SelectStorageDevice(size, true);
    if (!GetSelectedDevice()) return screen->OpenChild(kDeviceScreen);
    SaveUnderDate(screen);
  }
  screen->PopChild();
}

void CloseQuestion() {
  const RefPtr<ScreenBase> shown = GetShownScreen();
  ClearStorageError();
  if (shown) shown->PopChild();
}

void TimedPlayScreenCommand(TimedPlayScreen* screen, const char* command) {
  const auto is = [&](const char* name) { return console::CompareNoCase(name, command) == 0; };
  if (is(kSaveCommand)) return SaveRecording(screen);
  if (is(kDeviceCommand)) return SelectStorageDevice(RecordingSize(screen), true);
  if (is(kCloseCommand)) return CloseQuestion();
  GameScreenOnCommand(screen, command);
}

}  // namespace

TimedPlayScreen::TimedPlayScreen() : best_score(new StatsReader) {
  if (best_score) best_score->board.board = kTimedBoard;
}
TimedPlayScreen::~TimedPlayScreen() = default;

GUEST_ALIAS(0x8215A1A0, CreateTimedPlayScreen, Create<TimedPlayScreen>);
GUEST_ALIAS(0x82159AA0, TimedPlayScreenCtor, guest::Construct<TimedPlayScreen>);
GUEST_ALIAS(0x82159C40, TimedPlayScreenDtor, guest::Destruct<TimedPlayScreen>);
GUEST_ALIAS(0x8215A238, TimedPlayScreenDelete, guest::Delete<TimedPlayScreen>);
GUEST_ALIAS(0x82159C30, TimedPlayScreenDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x8215A290, TimedPlayScreenSetUpPlay);
GUEST_FUNCTION(0x82159680, TimedPlayScreenEnter);
GUEST_FUNCTION(0x82159768, TimedPlayScreenLeave);
GUEST_FUNCTION(0x821596C8, TimedPlayScreenStateChanged);
GUEST_ALIAS(0x82159910, TimedPlayScreenUpdateHudValues, TimedPlayScreenShowState);
GUEST_ALIAS(0x82159878, TimedPlayScreenFrameUpdate, TimedPlayScreenPlayingStep);
GUEST_FUNCTION(0x821597A8, TimedPlayScreenUpdate);
GUEST_FUNCTION(0x82159980, UploadRecording);
GUEST_FUNCTION(0x82159D48, TimedPlayScreenPostResults);
GUEST_FUNCTION(0x82159FA0, TimedPlayScreenCommand);
GUEST_ALIAS(0x821596B0, TimedPlayScreenAnimate, GameScreenResultsStep);
GUEST_ALIAS(0x821596B8, TimedPlayScreenIntroStep, GameScreenDealingStep);
GUEST_ALIAS(0x821596C0, TimedPlayScreenRaiseOverlay, GameScreenReadyStep);
GUEST_ALIAS(0x82159760, TimedPlayScreenHandlePad, GameScreenHandlePad);
GUEST_TABLE(TimedPlayScreen, 0x82013798, {kStart, Fn<TimedPlayScreenSetUpPlay>},
            {kUpdate, Fn<TimedPlayScreenUpdate>}, {kOnEnter, Fn<TimedPlayScreenEnter>},
            {kOnLeave, Fn<TimedPlayScreenLeave>}, {kOnCommand, Fn<TimedPlayScreenCommand>},
            {kPlayingStep, Fn<TimedPlayScreenPlayingStep>},
            {kPostResults, Fn<TimedPlayScreenPostResults>},
            {kOnStateChanged, Fn<TimedPlayScreenStateChanged>},
            {kShowState, Fn<TimedPlayScreenShowState>});

}  // namespace tavrin
