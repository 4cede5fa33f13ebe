#pragma once

#include <mutex>

#include "game/core/title.h"
#include "game/profile/stat_table.h"
#include "guest/lock.h"

namespace tavrin {

// A bit for each thing of a kind that can be bought.
template <uint32_t kWords>
struct UnlockSet {
  static constexpr uint32_t kSize = kWords * 32;

  bool Test(uint32_t item) const { return item < kSize && words[item / 32] >> item % 32 & 1; }
  void Set(uint32_t item) {
    if (item < kSize) words[item / 32] |= 1u << item % 32;
  }

  Be<uint32_t> words[kWords];
};

// All that the game remembers about a player. The player's profile keeps it byte for byte.
struct SaveData {
  static constexpr int32_t kVersion = 11;
  static constexpr uint32_t kMostCredits = 99'999'999;
  static constexpr uint32_t kPuzzles = 96, kListSize = 30;
  static constexpr uint8_t kListEnd = 0xFF;
  static constexpr uint16_t kFullLevel = 32767;
  // Bits of `options`. The first ones are switches for the player; bits 5 to 17 belong to awards.
  enum Option : uint32_t { kCursorFollows, kRankings, kSwitchedSounds, kVibration, kLessonsDone };
  static constexpr uint32_t kSwitches = 4;

  SaveData();

  Be<int32_t> version = kVersion;
  Be<uint32_t> credits;
  Be<int32_t> unused_8;
  UnlockSet<2> themes;                    // +12
  UnlockSet<1> pictures;                  // +20
  UnlockSet<3> solutions;                 // +24: of puzzles
  Be<uint32_t> best_scores[kPuzzles];     // +36: of the puzzles; 0 until solved
  uint8_t theme_list[kListSize] = {};     // +420: the player's own; kListEnd ends it
  Be<uint16_t> music_level = kFullLevel;  // +450
  Be<uint16_t> sound_level = kFullLevel;  // +452
  Be<uint16_t> unused_454;
  Be<uint32_t> options = 0xFu;  // +456
  StatTable totals;             // +460: of all games
  StatTable best_game;          // +684
};
GUEST_SIZE(SaveData, 908);

// The progress of the active user.
inline SaveData* GetSaveData() { return title::Global<SaveData>{0x826F38C0}; }

// Hold this lock to change the progress, as another thread may be copying it, and to read it on any
// thread but the main one.
guest::CriticalSection& SaveLock();

// Reads the progress of the active user, if there is one, and applies the player's options.
void LoadProfileAtStartup();

// Writes the progress in the background. Also does so again when it has changed meanwhile. False
// when there can be no thread for it.
bool StartSaveWorker();
// Changes the progress and has it written: ChangeProgress([](SaveData* save) { ... });
template <class Change>
void ChangeProgress(Change change) {
  std::scoped_lock guard(SaveLock());
  change(GetSaveData());
  StartSaveWorker();
}
// At the end, and before another player's progress is read: writes what is left, and waits for it.
// Asks the player nothing.
void FinishSaving();
// Whether the player has to be asked about progress that couldn't be saved, and the two answers.
bool IsSavePromptPending();
void RequestSaveRetry();
void CancelSaveRetry();

// Scores of the puzzles; 0 for one that isn't solved yet.
uint32_t GetPuzzleScore(uint32_t puzzle);
bool IsPuzzleSolved(uint32_t puzzle);
uint32_t SumPuzzleScores();
uint32_t CountSolvedPuzzles();
// A puzzle was solved with this score. Saves.
void RaisePuzzleScore(uint32_t puzzle, uint32_t score);
// Gives a score to each puzzle that has none. For developers.
void SolveAllPuzzles();

// What the player owns: themes, pictures and solutions of puzzles.
bool OwnsTheme(uint32_t theme);
bool OwnsPicture(uint32_t picture);
bool OwnsSolution(uint32_t puzzle);

// The player's own list of themes: their unlock numbers.
uint8_t CountThemeList();
const uint8_t* GetThemeList();
void SetThemeListEntry(uint32_t entry, uint8_t theme);  // doesn't save

// Adds what a game has earned. Doesn't save.
void AddCredits(uint32_t amount);
// Shows the credits in menus, after another change.
void PublishCredits();

// Statistics of all games, and of the best one.
const StatTable* GetTotalStatistics();
const StatTable* GetBestGameStatistics();
void RaiseBestScore(uint32_t score);
void CountRankedWin();
void CountRankedLoss();
void CountWin();
void CountLoss();
void MergeSaveStats(const StatTable& game);
void RecordBestGameStats(const StatTable& game);

// The player's options. Levels are from 0 to 1. Changes are heard and felt at once.
bool TestSaveOption(uint32_t option);
void SetSaveOption(uint32_t option, bool on);  // neither saves nor applies
void ToggleSaveOption(uint32_t option);
float GetMusicLevel();
float GetSoundLevel();
void SetMusicLevel(float level);
void SetSoundLevel(float level);
void RestoreDefaultOptions();
void ApplySaveOptions();

// Shows the progress in menus, through tuning values.
void PublishProgressValues();

}  // namespace tavrin
