#include "game/profile/save_data.h"

#include <algorithm>
#include <numeric>

#include "game/engine/active_user.h"
#include "game/engine/frame_worker.h"
#include "game/profile/achievements.h"
#include "game/profile/catalogue.h"
#include "game/profile/profile_setting.h"
#include "game/profile/purchases.h"

namespace tavrin {
namespace {

constexpr uint32_t kSetting = 0x63E83FFF;  // of the player's profile
constexpr uint32_t kWriterProcessor = 2;
constexpr uint32_t kFirstFreeTheme = 11, kLastFreeTheme = 23;
constexpr uint32_t kStageGroups = 11;

// One thread writes, as long as there is something to write. When the console refuses, it waits for
// the player's decision. The title keeps the last three in a byte each.
enum SaveState : uint32_t {
  kWriting = 1,  // there is a thread
  kWanted = 2,   // something has changed since it took its copy
  kFailed = 1 << 24,
  kRetry = 1 << 16,
  kGiveUp = 1 << 8,
};
constexpr title::Global<Atomic<uint32_t>> kState{0x826F38B8};

// Whose progress this is: a user's number, counted from 1. 0 until somebody's was read.
constexpr title::Global<Be<uint32_t>> kOwner{0x826F38BC};

void SetSaveState(uint32_t add, uint32_t remove) {
  kState->Update([=](uint32_t state) { return (state & ~remove) | add; });
  kState->Wake(INT32_MAX);
}

SaveData& Save() { return *GetSaveData(); }

void AddFreeThemes(SaveData* save) {
  for (uint32_t theme = kFirstFreeTheme; theme <= kLastFreeTheme; ++theme) save->themes.Set(theme);
}

console::Status WriteSaveDataToProfile() {
  SaveData copy;
  console::ProfileSetting setting;
  {
    std::scoped_lock guard(SaveLock());
    if (*kOwner == 0u) return console::kSuccess;
    copy = Save();
    setting.user = *kOwner - 1;
  }
  setting.id = kSetting;
  setting.value.type = console::ValueType::kBinary;
  setting.value.bytes = {uint32_t{sizeof copy}, &copy};
  return console::XamUserWriteProfileSettings(setting.user, setting);
}

// Asks the player whether to try again.
bool AskPlayer() {
  SetSaveState(kFailed, kRetry | kGiveUp);
  for (;;) {
    const uint32_t state = *kState;
    if (state & kRetry) return true;
    if (state & kGiveUp) return false;
    kState->Wait(state);
  }
}

void SaveWorkerMain(void*) {
  for (;;) {
    SetSaveState(0, kWanted | kFailed | kRetry | kGiveUp);
    if (WriteSaveDataToProfile() != console::kSuccess) {
      if (AskPlayer()) continue;
      SetSaveState(0, kGiveUp);  // there may be something new to save since the answer
    }
    if (kState->Replace(kWriting, 0)) return kState->Wake(INT32_MAX);
  }
}

// Reads the progress from the profile, if it was saved by this version.
void ReadStoredSaveData(uint32_t user, SaveData* save) {
  const ProfileSettingReader setting(user, kSetting);
  if (!setting) return;
  const auto* const stored = static_cast<const SaveData*>(setting->bytes.data.get());
  if (setting->type != console::ValueType::kBinary || setting->bytes.size != sizeof *save ||
      stored->version != SaveData::kVersion)
    return console::SetProfileSettingAside(kSetting);
  *save = *stored;
  AddFreeThemes(save);
}

void ReadSaveDataFromProfile() {
  const uint32_t user = GetActiveUserIndex();
  SaveData save;
  ReadStoredSaveData(user, &save);
  {
    std::scoped_lock guard(SaveLock());
    Save() = save;
    *kOwner = user + 1;
  }
  ForgetWaitingAwards();
  ApplySaveOptions();
}

void CheckWins() {
  if (Save().totals[kStatRankedWins] + Save().totals[kStatWins] != 0u)
    AwardAchievementAsync(kAwardFirstWin);
}

void IncrementSaveStat(uint32_t statistic) {
  ChangeProgress([=](SaveData* save) { save->totals.Add(statistic, 1); });
}

bool AreAllGroupsOpen() {
  for (uint32_t group = 0; group < kStageGroups; ++group)
    if (!IsPuzzleGroupOpen(group)) return false;
  return true;
}

}  // namespace

SaveData::SaveData() {
  themes.Set(0);
  AddFreeThemes(this);
  solutions.Set(0);
  std::fill(theme_list + 1, theme_list + kListSize, kListEnd);
}

guest::CriticalSection& SaveLock() { return *title::Global<guest::CriticalSection>{0x826F3C88}; }

void LoadProfileAtStartup() {
  if (GetActiveUserXuid()) {
    ReadSaveDataFromProfile();
    BindPurchaseEffects();
  }
  PublishProgressValues();
}

bool StartSaveWorker() {
  if (kState->SetBits(kWriting | kWanted) & kWriting) return true;
  if (StartThread(Fn<SaveWorkerMain>, nullptr, kWriterProcessor, nullptr)) return true;
  SetSaveState(0, ~0u);
  return false;
}

void FinishSaving() {
  FinishAwards();  // they save when they are recorded
  if (*kState & kFailed) RequestSaveRetry();
  StartSaveWorker();
  for (uint32_t state = *kState; state; state = *kState) {
    if (IsSavePromptPending())
      CancelSaveRetry();
    else
      kState->Wait(state);
  }
}

bool IsSavePromptPending() { return *kState & kFailed; }
void RequestSaveRetry() { SetSaveState(kRetry, kFailed); }
void CancelSaveRetry() { SetSaveState(kGiveUp, kFailed | kWanted); }

uint32_t GetPuzzleScore(uint32_t puzzle) {
  return puzzle < SaveData::kPuzzles ? +Save().best_scores[puzzle] : 0;
}
bool IsPuzzleSolved(uint32_t puzzle) { return GetPuzzleScore(puzzle) != 0; }
uint32_t SumPuzzleScores() {
  const auto& scores = Save().best_scores;
  return std::accumulate(std::begin(scores), std::end(scores), 0u);
}
uint32_t CountSolvedPuzzles() {
  uint32_t count = 0;
  for (uint32_t i = 0; i < GetPuzzleCount(); ++i)
    count += IsPuzzleSolved(GetPuzzleAt(i)->stage_number);
  return count;
}

void RaisePuzzleScore(uint32_t puzzle, uint32_t score) {
  if (puzzle < SaveData::kPuzzles) {
    ChangeProgress([=](SaveData* save) {
      Be<uint32_t>& best = save->best_scores[puzzle];
      best = std::max<uint32_t>(best, score);
    });
    if (AreAllGroupsOpen()) AwardAchievementAsync(kAwardAllPuzzleGroups);
  }
  PublishProgressValues();
}

void SolveAllPuzzles() {
  std::scoped_lock guard(SaveLock());
  for (Be<uint32_t>& score : Save().best_scores) score = std::max<uint32_t>(score, 1);
}

bool OwnsTheme(uint32_t theme) { return Save().themes.Test(theme); }
bool OwnsPicture(uint32_t picture) { return Save().pictures.Test(picture); }
bool OwnsSolution(uint32_t puzzle) { return Save().solutions.Test(puzzle); }

uint8_t CountThemeList() {
  const uint8_t* const list = GetThemeList();
  return static_cast<uint8_t>(std::find(list, list + SaveData::kListSize, SaveData::kListEnd) -
                              list);
}
const uint8_t* GetThemeList() { return Save().theme_list; }
void SetThemeListEntry(uint32_t entry, uint8_t theme) {
  std::scoped_lock guard(SaveLock());
  Save().theme_list[entry] = theme;
}

const StatTable* GetTotalStatistics() { return &Save().totals; }
const StatTable* GetBestGameStatistics() { return &Save().best_game; }

void RaiseBestScore(uint32_t score) {
  if (Save().totals[kStatBestScore] >= score) return;
  ChangeProgress([=](SaveData* save) { save->totals.RaiseTo(kStatBestScore, score); });
}
void CountRankedWin() {
  IncrementSaveStat(kStatRankedWins);
  CheckWins();
}
void CountRankedLoss() { IncrementSaveStat(kStatRankedLosses); }
void CountWin() {
  IncrementSaveStat(kStatWins);
  CheckWins();
}
void CountLoss() { IncrementSaveStat(kStatLosses); }

void MergeSaveStats(const StatTable& game) {
  ChangeProgress([&](SaveData* save) {
    StatTable& totals = save->totals;
    // The best score isn't a sum, and may be there already.
    const uint32_t best = std::max<uint32_t>(totals[kStatBestScore], game.counters[kStatBestScore]);
    totals.Merge(game);
    totals[kStatBestScore] = std::min(best, StatTable::kMost);
  });
  CheckWins();
  const auto* const hands = Save().totals.counters + kStatFirstHandKind;
  if (std::all_of(hands, hands + kStatHandsAtOnce - kStatFirstHandKind,
                  [](uint32_t count) { return count != 0; }))
    AwardAchievementAsync(kAwardAllHands);
}

void RecordBestGameStats(const StatTable& game) {
  ChangeProgress([&](SaveData* save) {
    StatTable& best = save->best_game;
    if (best[kStatScore] < game.counters[kStatScore]) best = game;
    best.RaiseTo(kStatBestScore,
                 std::max<uint32_t>(game.counters[kStatBestScore], save->totals[kStatBestScore]));
  });
}

GUEST_FUNCTION(0x82147010, StartSaveWorker);
GUEST_FUNCTION(0x82146F78, SaveWorkerMain);
GUEST_FUNCTION(0x821467C0, RequestSaveRetry);
GUEST_FUNCTION(0x821467E0, CancelSaveRetry);
GUEST_ALIAS(0x82146AE0, GetSaveCounter, GetPuzzleScore);
GUEST_ALIAS(0x82146900, HasSaveCounter, IsPuzzleSolved);
GUEST_ALIAS(0x82146B08, SumSaveCounters, SumPuzzleScores);
GUEST_ALIAS(0x82148FD0, RaiseSaveCounter, RaisePuzzleScore);
GUEST_ALIAS(0x82146BD0, TestUnlockBitA, OwnsTheme);
GUEST_ALIAS(0x82146B60, TestUnlockBitB, OwnsPicture);
GUEST_ALIAS(0x82146B98, TestUnlockBitC, OwnsSolution);
GUEST_ALIAS(0x82146C30, CountSaveList, CountThemeList);
GUEST_ALIAS(0x82146C68, GetSaveList, GetThemeList);
GUEST_ALIAS(0x821465B8, GetSaveStatTableA, GetTotalStatistics);
GUEST_ALIAS(0x821465C8, GetSaveStatTableB, GetBestGameStatistics);
GUEST_ALIAS(0x821465D8, RaiseSaveStat1, RaiseBestScore);
GUEST_ALIAS(0x82146F20, IncrementSaveStat8, CountRankedWin);
GUEST_ALIAS(0x82146608, IncrementSaveStat9, CountRankedLoss);
GUEST_ALIAS(0x82146EC8, IncrementSaveStat10, CountWin);
GUEST_ALIAS(0x821465F0, IncrementSaveStat11, CountLoss);
GUEST_FUNCTION(0x82146DE8, MergeSaveStats);
GUEST_FUNCTION(0x82146FA8, RecordBestGameStats);

}  // namespace tavrin
