#pragma once

#include "game/core/text.h"
#include "game/core/vector.h"
#include "game/core/vector3.h"
#include "game/engine/timer_table.h"

namespace tavrin {

struct Archive;
struct BoardPiece;
struct BoardRenderNode;
struct BoardCursor;
struct Camera;
struct Definition;
struct FloatingNumberLabel;
struct GameObject;
struct RenderContext;
struct ScreenContext;
struct ThemeRecord;
struct TuningValue;

// A tuning value: the level at which games begin, from 1 on.
inline constexpr title::Text kStartLevel{0x820033B8};
inline constexpr title::Double kHighestStartLevel{0x82004648};

// A row of the field, from left to right. Row 0 is the one that comes in from below. The cells
// don't own their pieces: the board's screen context does.
struct BoardRow {
  static constexpr uint32_t kColumns = 5;

  Ptr<BoardPiece> cells[kColumns];
};
GUEST_SIZE(BoardRow, 20);

// The cards that a board deals, in order, and over again after the last. The same seed gives the
// same cards.
struct CardSequence {
  static constexpr uint32_t kLength = 1024;

  Be<int32_t> seed;
  Be<int32_t> position;  // of the next card
  Be<uint8_t> codes[kLength];
};
GUEST_SIZE(CardSequence, 1032);

// What is played: against the top line, two players at one console, a match between several
// machines, a puzzle, the lessons, or a game without an end.
enum class BoardMode : int32_t { kNormal, kVersus, kMatch, kPuzzle, kLesson, kEndless };

// A player's field, where cards rise from below, with the cursor, the score and the clocks. Times
// are in seconds on the board's clock, and 0 when they aren't set.
struct BoardBase : TrackedObject {
  static constexpr int kDeleteSlot = 0;
  static constexpr Slot<1, void()> kSetUp{};
  static constexpr Slot<2, void(uint32_t)> kUpdate{};
  static constexpr Slot<3, RefPtr<BoardPiece>()> kCreatePiece{};
  static constexpr Slot<4, void(Ptr<BoardPiece>*, uint32_t, uint32_t)> kScanLine{};
  static constexpr Slot<6, void()> kOnRowInserted{};
  static constexpr Slot<7, RefPtr<BoardPiece>()> kDealPiece{};
  static constexpr Slot<8, void(bool, bool)> kSwapSideways{};
  static constexpr Slot<9, void(uint32_t)> kSetScore{};
  static constexpr Slot<10, void(float)> kClearOut{};
  static constexpr Slot<11, void(float)> kSetTextAlpha{};
  static constexpr Slot<12, void(ThemeRecord*)> kApplyTheme{};
  static constexpr Slot<13, bool()> kHoldsRise{};
  static constexpr Slot<14, bool()> kCrush{};
  static constexpr Slot<16, bool()> kIsReplay{};
  static constexpr Slot<17, void(bool)> kSetShown{};
  static constexpr Slot<18, void()> kOnFrameEnd{};

  static constexpr uint32_t kStoredRows = 36;  // what lies above the field drops in
  static constexpr uint32_t kTopRow = 11;      // row 0 is the one that comes in
  static constexpr int32_t kLowestCursor = 1, kHighestCursor = 10;
  static constexpr uint32_t kStartRows = 5;
  static constexpr uint32_t kMaxCrushes = 5;

  BoardBase();
  ~BoardBase();
  void SetTable(guest::Address address) { table = address; }

  Be<guest::Address> table;
  Be<double> start_time;                                    // +8
  Be<double> next_level_time;                               // +16
  Be<BoardMode> mode;                                       // +24
  Be<uint32_t> start_level;                                 // +28
  Be<uint32_t> level = 1u;                                  // +32
  Be<uint32_t> score;                                       // +36
  Be<uint32_t> shown_score;                                 // +40: rolls towards the score
  Be<double> score_time;                                    // +48: when either last changed
  Be<uint32_t> points_per_piece = 10u, chain_factor = 25u;  // +56: on boards without hands
  Be<uint32_t> unused_64;
  Vector2 unused_68;
  Be<bool> unused_76;
  Vector<BoardRow> rows;    // +80: the lowest first
  Vector3 origin;           // +96: of the field, in the scene
  Be<int32_t> height = 12;  // +108: rows of the field
  Be<int32_t> columns = 5;  // +112
  Be<int32_t> unused_116 = 60;
  Be<int32_t> cursor_row = 3;               // +120
  Be<int32_t> cursor_column = 2;            // +124
  Vector<RefPtr<BoardPiece>> spare_pieces;  // +128: dealt before new ones are made
  RefPtr<BoardCursor> cursor;               // +144
  Be<float> rise_offset;                    // +148: how far the stack has risen, up to a cell
  Be<float> rise_speed;                     // +152: height per second
  Be<uint32_t> junk_rows;                   // +156: for the opponent, from this frame's chains
  Be<bool> running;                         // +160
  Be<int32_t> end_frame = -1;               // +164: when the game was over
  Be<double> chain_time;                    // +168: when a chain was last announced
  RefPtr<RenderContext> piece_context;      // +176
  RefPtr<RenderContext> marker_context;     // +180
  RefPtr<RenderContext> unused_184;
  RefPtr<RenderContext> flat_context;  // +188: texts and panels
  RefPtr<RenderContext> unused_192;
  RefPtr<RenderContext> cursor_context;   // +196
  RefPtr<Camera> camera;                  // +200
  RefPtr<ScreenContext> objects;          // +204: the pieces, the cursor and effects
  RefPtr<Definition> chain_popups[20];    // +208: from level 2 on
  RefPtr<Definition> swap_effect;         // +288
  RefPtr<Definition> cursor_move_effect;  // +292
  RefPtr<Definition> chain_effect;        // +296
  RefPtr<Definition> landing_effect;      // +300
  Be<float> landing_speed;                // +304: slower landings don't show that effect
  Vector<Ptr<BoardPiece>> marked;         // +308: pieces of the frame's hands
  Be<uint32_t> top_chain_level;           // +324: of the pieces in the field
  Be<uint32_t> unused_328[32];
  Be<bool> hold_rise;                          // +456
  Be<float> raise;                             // +460: how far the player presses for more cards
  RefPtr<BoardRenderNode> node;                // +464
  Ptr<ThemeRecord> theme;                      // +468: places the field and sets its limits
  RefPtr<Definition> clear_effect;             // +472: on each card taken away after the end
  RefPtr<Definition> multi_hand_effects[5];    // +476: for 2 to 6 hands at once
  Be<uint32_t> chain_hands;                    // +496: announced in this frame
  Be<uint32_t> last_vanished;                  // +500: pieces of the last hands
  Be<uint32_t> removed;                        // +504: pieces that left the board
  RefPtr<Definition> opening_effects[2];       // +508
  RefPtr<GameObject> opening_object;           // +516
  RefPtr<Definition> reveal_effect;            // +520: when the dealt cards turn over
  RefPtr<Definition> new_piece_effect;         // +524: of pieces that come out of junk
  RefPtr<Definition> junk_effect;              // +528
  RefPtr<Definition> spare_effects[3];         // +532
  Be<bool> refill;                             // +544: the columns are kept full
  Be<double> crush_time;                       // +552: when crushed pieces go
  Vector<RefPtr<FloatingNumberLabel>> labels;  // +560: the oldest first
  Be<int32_t> active_user;                     // +576
  Be<Clock> clock;                             // +580: the second of two players has another
  Be<int32_t> user;                            // +584: whose pad moves the cursor
  Be<float> unused_588[2];
  Be<double> stick_time, swap_time, pad_time;  // +600: last moves, on the clock that never slows
  Be<float> slow_meter;                        // +624: seconds of slow motion that are left
  RefPtr<RenderContext> slow_context;          // +628
  RefPtr<Definition> slow_effect;              // +632
  RefPtr<Definition> player_slow_effects[2];   // +636: the same for each of two players
  RefPtr<Definition> slow_end_effect;          // +644
  RefPtr<GameObject> slow_object;              // +648: while time runs slower
  RefPtr<GameObject> slow_end_object;          // +652
  Be<float> slow_trigger;                      // +656: how far it was pulled in the last frame
  RefPtr<Definition> no_crush_effect;          // +660
  RefPtr<Definition> crush_effect;             // +664
  Be<uint32_t> crushes = kMaxCrushes;          // +668: left to the player
  Be<uint32_t> crush_progress;                 // +672: pieces removed since the last one was earned
  Be<float> set_up_time;                       // +676
  Be<int32_t> gained;                          // +680: points of the last frame
  Be<double> busy_until;                       // +688: the game can't end before
  Be<float> text_alpha;                        // +696
  Be<float> stack_height;                      // +700
  Be<double> unused_704;
  Be<double> slow_time;                  // +712: when time last ran slower
  RefPtr<Definition> chain_glow_effect;  // +720
  RefPtr<GameObject> unused_724;
  RefPtr<Definition> puzzle_mark_effect;  // +728
  RefPtr<GameObject> puzzle_mark;         // +732: while a puzzle has crushes left
  Be<int32_t> preset_seed;                // +736: 0 for one from the clock
  CardSequence sequence;                  // +740
  // What the interface shows of the board. Each of two players at one console has values of their
  // own.
  RefPtr<TuningValue> slow_value;                 // +1772
  RefPtr<TuningValue> crush_progress_value;       // +1776
  RefPtr<TuningValue> crushes_value;              // +1780
  RefPtr<TuningValue> score_value;                // +1784
  RefPtr<TuningValue> chain_value;                // +1788
  RefPtr<TuningValue> player_chain_values[2];     // +1792
  RefPtr<TuningValue> player_slow_values[2];      // +1800
  RefPtr<TuningValue> player_progress_values[2];  // +1808
  RefPtr<TuningValue> player_crushes_values[2];   // +1816
  RefPtr<TuningValue> level_value;                // +1824
  RefPtr<TuningValue> crush_ready_value;          // +1828: whether a puzzle has crushes left
  // What the player is allowed to do.
  Be<bool> input_enabled = true;        // +1832: anything at all
  Be<bool> stick_enabled = true;        // +1833
  Be<bool> stick_swap_enabled = true;   // +1834
  Be<bool> crush_enabled = true;        // +1835
  Be<bool> slow_motion_enabled = true;  // +1836
  Be<bool> raise_enabled = true;        // +1837
  Be<bool> pad_enabled = true;          // +1838
  Be<bool> button_swap_enabled = true;  // +1839
  Be<bool> frozen;                      // +1840: nothing starts to fall and no hand is found
  Text<16> player_name;                 // +1841
  Be<double> end_time;                  // +1864: of the stage
  RefPtr<Definition> score_effect;      // +1872
  Be<uint32_t> padding_1876;

  Ptr<BoardPiece>& Cell(uint32_t row, uint32_t column) const { return rows[row].cells[column]; }
  // Which of two players at one machine has this board: 0 or 1.
  uint32_t Player() const { return clock == Clock::kSecondPlayer; }
  double Now() const { return TimerGetTime(clock); }
  // The game can't end before this time.
  void StayBusyUntil(double time) {
    if (busy_until <= time) busy_until = time;
  }

  void Delete(uint32_t flags) { Virtual(Slot<kDeleteSlot, void*(uint32_t)>{}, flags); }
  void SetUp() { Virtual(kSetUp); }
  void Update(uint32_t argument) { Virtual(kUpdate, argument); }
  // CreatePiece makes a blank piece. DealPiece gives the next one of the sequence, and the screen
  // context owns it, too.
  RefPtr<BoardPiece> CreatePiece() { return Virtual(kCreatePiece); }
  RefPtr<BoardPiece> DealPiece() { return Virtual(kDealPiece); }
  // Looks for hands in a line of cells, each `stride` cells after the one before.
  void ScanLine(Ptr<BoardPiece>* cells, uint32_t count, uint32_t stride) {
    Virtual(kScanLine, cells, count, stride);
  }
  void OnRowInserted() { Virtual(kOnRowInserted); }
  // Swaps the piece at the cursor with its neighbour. The cursor may follow it.
  void SwapSideways(bool right, bool follow) { Virtual(kSwapSideways, right, follow); }
  void SetScore(uint32_t to) { Virtual(kSetScore, to); }
  // Takes the cards away after the end, as `progress` goes from 0 to 1.
  void ClearOut(float progress) { Virtual(kClearOut, progress); }
  void SetTextAlpha(float alpha) { Virtual(kSetTextAlpha, alpha); }
  void ApplyTheme(ThemeRecord* to) { Virtual(kApplyTheme, to); }
  bool HoldsRise() { return Virtual(kHoldsRise); }
  // Returns whether there was something to crush at the cursor.
  bool Crush() { return Virtual(kCrush); }
  bool IsReplay() { return Virtual(kIsReplay); }
  void SetShown(bool shown) { Virtual(kSetShown, shown); }
  void OnFrameEnd() { Virtual(kOnFrameEnd); }

  void SetPlayer(int32_t user);
  void SetClock(Clock clock);
  void SetCursor(int32_t row, int32_t column);

  // Cards.
  void GenerateCards(int32_t seed, int32_t position);
  uint8_t GetCardCode(uint32_t index) const;
  void ClearRows();
  // Keeps eleven pieces in each column; new ones drop in from above.
  void FillColumns();
  void FillRow(uint32_t row);
  // Lets a new row come in from below.
  int32_t InsertRow();
  // Takes a piece away and lets the pieces above carry its chain on. If it counts, it helps to earn
  // a crush, even when the cell was empty.
  void RemovePiece(uint32_t row, uint32_t column, bool count);
  // Lets all marked pieces vanish together.
  void VanishMarked();

  // Places and heights. Heights are measured from the field's lower edge to the top of the cards.
  Float3 CellPosition(uint32_t row, uint32_t column) const;
  float StackHeight() const;
  float ColumnHeight(uint32_t column) const;
  // Whether the stack has reached the warning line.
  bool IsInDanger() const;
  // Whether nothing covers the row's cells from the first column up to, but not including, the end.
  bool IsSpanFree(uint32_t row, uint32_t first, uint32_t end) const;
  // The piece that one falling through these columns would land on, from this row down, or null.
  BoardPiece* FindPieceBelow(int32_t row, uint32_t first, uint32_t end) const;
  // The acceleration of falling pieces; negative.
  float Gravity() const;

  // What the player does.
  void CursorUp();
  void CursorDown();
  void CursorLeft();
  void CursorRight();
  void SwapAtCursor();

  // Junk rows drop onto the stack and break up when a card beside them vanishes.
  void AddJunkRows(uint32_t count);
  void BreakJunkAround(uint32_t row, uint32_t column);

  // Scores and what the interface shows.
  void StartClock();
  void SetLevel(uint32_t level);
  void SetCrushProgress(uint32_t progress);
  void SetCrushes(uint32_t crushes);
  // What is left in the meter, from 0 to 1.
  float GetSlowMeter() const;
  void SetSlowMeter(float part);
  // `slowed`: the player used slow motion for it.
  void AnnounceChain(uint32_t level, const Vector3& position, bool slowed);
  void SpawnScoreEffect(const Vector3& position);
  // Ends the game. The screen takes the cards away.
  void EndGame();

  // Writes or reads everything that the next frames depend on.
  void SerializeState(Archive* archive);

 private:
  template <int kIndex, class R, class... A>
  R Virtual(Slot<kIndex, R(A...)> slot, std::type_identity_t<A>... arguments) {
    return guest::CallSlot(table, slot, this, std::forward<A>(arguments)...);
  }
};
GUEST_SIZE(BoardBase, 1880);

}  // namespace tavrin
