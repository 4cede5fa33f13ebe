#pragma once

#include "console/content.h"
#include "game/frontend/screen_base.h"

namespace tavrin {

struct Carousel;
struct Layout;
struct PuzzleRecord;
struct StatsReader;

// Lists recorded games to watch: the player's own, those of the best players, and solutions of
// puzzles.
struct GameRecordBrowserScreen : Extends<GameRecordBrowserScreen, ScreenBase> {
  enum class Source : int32_t { kSaved, kLeaderboard, kSolutions };
  enum class Download : int32_t { kNone, kRunning, kDone, kFailed };

  GameRecordBrowserScreen();
  ~GameRecordBrowserScreen();

  Be<Source> source;  // +4896: of the list that is shown
  Be<uint32_t> unused_4900[3];
  Be<double> move_time;                  // +4912: when the player last went to another entry
  RefPtr<Layout> layout;                 // +4920
  RefPtr<Carousel> carousel;             // +4924: of the layout; an item for each entry
  RefPtr<Layout> entry_template;         // +4928
  Vector<Ptr<PuzzleRecord>> solutions;   // +4932
  Vector<console::ContentRecord> saved;  // +4948
  Vector<Be<uint32_t>> ranks;            // +4964: of the players whose games are listed
  RefPtr<StatsReader> reader;            // +4980
  RefPtr<Definition> move_effect;        // +4984
  RefPtr<TuningValue> source_values[3];  // +4988: 1 for the list that is shown
  RefPtr<TuningValue> busy_value;        // +5000: 1 while a game is downloaded
  Atomic<Download> download;             // +5004: set by the thread when it has finished
  Be<uint64_t> player;                   // +5008: the player whose game is downloaded
  Ptr<uint8_t> buffer;                   // +5016: the game; owned
  Be<uint32_t> buffer_size;              // +5020

  void ShowList(Source source);
};
GUEST_SIZE(GameRecordBrowserScreen, 5024);

}  // namespace tavrin
