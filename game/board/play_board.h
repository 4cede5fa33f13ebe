#pragma once

#include "game/board/board_base.h"
#include "game/board/board_history.h"
#include "game/board/hand_goal.h"
#include "game/board/hand_line.h"
#include "game/profile/stat_table.h"

namespace console {
struct ContentRecord;
}

namespace tavrin {

struct BoardReplay;
struct CountdownNode;
struct HandCardRow;
struct ChipPiles;
struct ResourceNode;
struct SoundEmitter;
struct Stream;
struct TextElement;

// A board of the card game. It finds and scores hands, sets goals, and can be recorded.
struct PlayBoard : Extends<PlayBoard, BoardBase> {
  static constexpr uint32_t kPopupLayers = 4, kPopups = 15;  // longer chains show the last popup
  static constexpr uint32_t kHandKinds = 11;
  static constexpr uint32_t kChipValues = 7;

  PlayBoard();
  ~PlayBoard();

  RefPtr<RenderContext> card_context;  // +1880
  RefPtr<RenderContext> unused_1884;
  RefPtr<RenderContext> text_context;    // +1888
  RefPtr<RenderContext> effect_context;  // +1892
  RefPtr<RenderContext> clock_context;   // +1896
  RefPtr<RenderContext> unused_1900[2];
  RefPtr<Definition> goal_hand_effect;          // +1908: on a hand that meets the goal
  RefPtr<Definition> hand_effects[kHandKinds];  // +1912: the straight behind the flushes
  RefPtr<Definition> chip_definition;           // +1956: of the parts that show points as chips
  RefPtr<Definition> goal_start_effect;         // +1960
  RefPtr<GameObject> unused_1964;
  RefPtr<Definition> goal_run_effect;                           // +1968
  RefPtr<GameObject> goal_run;                                  // +1972: while a goal runs
  RefPtr<Definition> popup_definitions[kPopupLayers][kPopups];  // +1976: from chain level 2 on
  RefPtr<GameObject> popups[kPopupLayers];                      // +2216: of the last chain
  Be<int32_t> goal_points;                                      // +2232: at stake
  Be<double> goal_deadline;                       // +2240: on the game clock; 0 without a goal
  Be<double> goal_start_time;                     // +2248
  HandGoal goal;                                  // +2256
  RefPtr<HandCardRow> goal_cards;                 // +2276
  RefPtr<ChipPiles> chips;                        // +2280: the points at stake
  RefPtr<CountdownNode> goal_clock;               // +2284
  RefPtr<Camera> stage_camera;                    // +2288
  RefPtr<TextElement> goal_text;                  // +2292
  RefPtr<ResourceNode> chip_models[kChipValues];  // +2296: the least valuable first
  RefPtr<Definition> goal_tick_sound;             // +2324
  RefPtr<GameObject> goal_tick;                   // +2328: a SoundEmitter while a goal runs
  RefPtr<Definition> stack_high_sound;            // +2332
  RefPtr<SoundEmitter> stack_high;                // +2336: while the stack is high
  Be<uint32_t> best_chain;                        // +2340
  Be<uint32_t> best_slowed_chain;           // +2344: the same for chains made with slow motion
  Vector<Be<uint16_t>> chain_counts;        // +2348: hands by chain level, from 2 on
  BoardHistory history;                     // +2364
  Be<uint32_t> puzzle;                      // +2384: its number
  BoardSnapshot snapshot;                   // +2392: see TakeSnapshot
  RefPtr<TuningValue> puzzle_score_value;   // +2536
  RefPtr<TuningValue> puzzle_best_value;    // +2540
  RefPtr<TuningValue> total_best_value;     // +2544: of all puzzles
  RefPtr<TuningValue> puzzle_name_value;    // +2548
  RefPtr<Definition> step_back_effect;      // +2552
  RefPtr<Definition> step_forward_effect;   // +2556
  RefPtr<Definition> step_first_effect;     // +2560
  RefPtr<Definition> new_best_effect;       // +2564: when a puzzle is solved better than before
  RefPtr<Definition> solved_effect;         // +2568
  RefPtr<BoardReplay> replay;               // +2572
  Vector<HandLine> hand_lines;              // +2576: of this frame's hands
  RefPtr<Definition> linked_hands_effect;   // +2592
  RefPtr<Definition> linked_card_effect;    // +2596
  RefPtr<Definition> hand_cue, chain_cue;   // +2600
  RefPtr<Definition> player_hand_cues[2];   // +2608: for each of two players at one console
  RefPtr<Definition> player_chain_cues[2];  // +2616
  Be<int32_t> goal_number;                  // +2624
  Be<int32_t> multiplier = 1;               // +2628: for the points of all hands
  // Shown on the chips, the clock and the cards of a goal.
  RefPtr<Definition> goal_met_effects[3];     // +2632
  RefPtr<Definition> goal_missed_effects[3];  // +2644
  StatTable statistics;                       // +2656
  RefPtr<RefCountedObject> unused_2880;

  // Ends the sounds and the goal's clock of a game that is no longer updated.
  void Stop();

  // Asks the player for a hand in a limited time.
  void StartGoal();

  // Chooses a puzzle, and shows the best scores of it and of all puzzles.
  void SetPuzzle(uint32_t puzzle);
  void SetNextPuzzle();
  void LoadPuzzleFile(const char* path);

  // Puts the board into a stored position.
  void RestorePosition(const BoardSnapshot& snapshot);
  // The board's own snapshot, brought up to date.
  BoardSnapshot* TakeSnapshot();
  // Keeps the position of a puzzle once it has settled, and steps through those.
  void NotePosition();
  void StepBack();
  void StepForward();
  void StepToStart();

  // Recordings of the board.
  void StartRecording();
  void StopRecording();
  void RestartPlayback();
  void TogglePlayback();
  void PlayNumberedRecording();
  // These only load a recording.
  void LoadRecordingFromContent(const console::ContentRecord* content);
  void LoadRecordingFromStream(Stream* stream);
  void LoadRecordingFromGameFile(const char* path);
  // Ends a playback.
  void StopPlayback();
  void SaveRecordingFile(const char* path);
  // Saves it among the player's content, while the game goes on.
  void SaveRecording(const char* file, const Be<char16_t>* shown_name);
};
GUEST_SIZE(PlayBoard, 2888);

// Whether it is this player's turn in the match. Set by `match/`, which lies above this room.
using IsLocalPlayersTurn = bool();
inline constinit IsLocalPlayersTurn* is_local_players_turn = nullptr;

// Runs in place of Update while the cards are dealt, as `progress` goes from 0 to 1. ClearOut does
// the same at the end of the game.
void UpdateBoardIntro(BoardBase* board, float progress);

bool PlayBoardIsReplay(PlayBoard* board);

}  // namespace tavrin
