#pragma once

#include "console/content.h"
#include "game/screens/play/game_screen.h"

namespace tavrin {

struct GameObject;
struct PuzzleRecord;

// Plays a recorded game.
struct ReplayScreen : Extends<ReplayScreen, GameScreen> {
  enum class Source : int32_t { kContent, kMemory, kPuzzle };

  static constexpr Slot<38, void(const console::ContentRecord* content)> kSetContent{};

  ReplayScreen();
  ~ReplayScreen();

  Be<Source> source;                // +5496
  Ptr<PuzzleRecord> puzzle;         // +5500: the puzzle whose solution is shown; not owned
  console::ContentRecord content;   // +5504: a game that the player has saved
  Ptr<uint8_t> recording;           // +5812: one that was downloaded; owned
  Be<uint32_t> recording_size;      // +5816
  RefPtr<TuningValue> shown_value;  // +5820: 1 while a recording plays
  RefPtr<TuningValue> game_value;   // +5824: the same, but not for solutions
  RefPtr<Definition> sign_effect;   // +5828
  RefPtr<GameObject> sign;          // +5832: shows that this is a recording
  Be<uint32_t> padding_5836;

  // Where the recording comes from. Call one of these before the screen is shown.
  void SetContent(const console::ContentRecord* from) { Virtual(kSetContent, from); }

  // Takes ownership of the recording, which must come from TrackedNew.
  void SetRecording(uint8_t* recording, uint32_t size);
  void SetPuzzle(PuzzleRecord* puzzle);
};
GUEST_SIZE(ReplayScreen, 5840);

}  // namespace tavrin
