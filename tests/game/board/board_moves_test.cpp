#include <gtest/gtest.h>

#include "game/board/board_cursor.h"
#include "game/board/card.h"
#include "game/data/settings_object.h"
#include "game/engine/archive.h"
#include "game/engine/memory_stream.h"
#include "game/engine/resource_cache.h"
#include "game/profile/save_data.h"
#include "game/render/context_names.h"
#include "game/render/render_context.h"
#include "tests/game/board/board_in_play.h"

namespace tavrin {
namespace {

using tests::BoardInPlay;

const BoardPiece& At(const BoardInPlay& game, uint32_t row, uint32_t column) {
  return *game.board->Cell(row, column);
}

TEST(BoardMoves, CursorIsOnItsCellInTheFirstFrame) {
  BoardInPlay game;
  game.Frame();
  const Float3 cursor = game.board->cursor->GetPosition();
  const Float3 cell = game.board->CellPosition(game.board->cursor_row, game.board->cursor_column);
  EXPECT_FLOAT_EQ(cursor.x, cell.x);
  EXPECT_NEAR(cursor.y, cell.y, 0.01f);

  constexpr guest::Address kBoardCellPosition = 0x82113880;  // as the title's code calls it
  const auto* const shared = guest::Call<const Vector3*>(
      kBoardCellPosition, game.board, +game.board->cursor_row, +game.board->cursor_column);
  EXPECT_EQ(Float3(*shared), cell);
}

TEST(BoardMoves, SwapCardsAndLetThemFallIntoGaps) {
  BoardInPlay game;
  game.Lay({"T1", "J2", "Q3 K4 A1 T2 J3"});
  game.Frame();
  game.SetCursor(3, 0);
  game.board->SwapSideways(true, true);
  EXPECT_EQ(game.board->cursor_column, 1);
  EXPECT_EQ(game.Rows(), "-- T1 -- -- --\nJ2 -- -- -- --\nQ3 K4 A1 T2 J3\n");
  game.board->SwapSideways(false, true);
  EXPECT_EQ(game.board->cursor_column, 1) << "it doesn't turn back before it has arrived";
  game.Settle();
  EXPECT_EQ(game.Rows(), "J2 T1 -- -- --\nQ3 K4 A1 T2 J3\n");
}

TEST(BoardMoves, NothingFallsThroughACardThatSlides) {
  BoardInPlay game;
  for (const bool right : {false, true}) {
    game.Lay({"-- -- T1 -- --", "J2 Q3 K4 A1 J3"});
    game.Settle();
    game.SetCursor(2, 2);
    const BoardPiece* const card = &At(game, 2, 2);
    game.board->SwapSideways(right, false);
    ASSERT_FALSE(game.board->Cell(2, 2));
    EXPECT_EQ(game.board->FindPieceBelow(4, 2, 3), card) << "it still covers where it comes from";
    EXPECT_FALSE(game.board->IsSpanFree(2, 2, 3));
    game.Settle();
    EXPECT_EQ(game.board->FindPieceBelow(4, 2, 3), &At(game, 1, 2));
    EXPECT_TRUE(game.board->IsSpanFree(2, 2, 3));
  }
}

TEST(BoardMoves, FollowThePad) {
  BoardInPlay game;
  for (const bool follows : {true, false}) {
    SetSaveOption(SaveData::kCursorFollows, follows);
    game.Lay({"T1 J2 Q3 K4 T2"});
    game.Frame();
    game.SetCursor(1, 1);
    game.Frame(kPadB);
    EXPECT_EQ(game.Rows(), "T1 Q3 J2 K4 T2\n");
    EXPECT_EQ(game.board->cursor_column, follows ? 2 : 1);
    game.Run(1);
  }
  for (int i = 0; i < 5; ++i) game.Frame(kPadRight);
  EXPECT_EQ(game.board->cursor_column, 2) << "a held direction only repeats later";
}

TEST(BoardMoves, LeaveAloneWhatFallsOrVanishes) {
  BoardInPlay game;
  game.Lay({"-- T1 -- -- --", "K3 K4 K1 T2 J3"});
  game.Frame();
  game.SetCursor(1, 2);
  game.board->SwapSideways(true, false);
  EXPECT_EQ(game.Rows(), "-- T1 -- -- --\nK3 K4 K1 T2 J3\n") << "the kings vanish";
  while (!At(game, 2, 1).transform->IsMoving()) game.Frame();
  game.Run(0.05);
  game.SetCursor(1, 1);
  game.board->SwapSideways(false, false);
  EXPECT_EQ(game.Rows(), "-- T1 -- T2 J3\n") << "the ten falls";
}

TEST(BoardMoves, CrushSeveralCardsTogether) {
  BoardInPlay game;
  game.Lay({"T1", "J2", "Q3 T4 T2 A2 J3"});
  game.SetCursor(2, 0);
  game.Frame(kPadA);
  game.Run(1);
  game.SetCursor(1, 0);
  game.Frame(kPadA);
  EXPECT_EQ(game.board->crushes, 3u);
  game.Run(0.8);
  EXPECT_EQ(game.Rows(), "T1 -- -- -- --\nJ2 -- -- -- --\nQ3 T4 T2 A2 J3\n");
  game.Settle();
  EXPECT_EQ(game.Rows(), "-- -- -- A2 J3\n") << "both went, and the ten came down on two others";
}

TEST(BoardMoves, BreakJunkBesideAHand) {
  BoardInPlay game;
  game.Lay({"Q1 Q2 K3 Q4 T1"});
  game.board->AddJunkRows(1);
  game.Settle();
  EXPECT_EQ(&At(game, 2, 0), &At(game, 2, 4)) << "one block on the stack";
  game.SetCursor(2, 0);
  game.board->SwapSideways(true, true);
  EXPECT_EQ(game.board->cursor_column, 0) << "it can't be moved";

  game.SetCursor(1, 2);
  game.board->SwapSideways(true, false);
  game.Run(0.25);
  EXPECT_EQ(game.board->score, 100u);
  EXPECT_NE(&At(game, 2, 0), &At(game, 2, 4)) << "five cards";
  EXPECT_TRUE(At(game, 2, 4).face_down);
  EXPECT_EQ(At(game, 2, 4).chain_level, 2u) << "they carry the chain on";
  game.Settle();
  EXPECT_FALSE(At(game, 2, 4).face_down);
}

TEST(BoardMoves, SlowTheClockAsLongAsTheMeterLasts) {
  const auto bent_picture = GetOrCreateResource<RenderContext>(kScreenEffectsContext);
  BoardInPlay game;
  const auto slow = [&](double seconds) {
    for (int i = 0; i < seconds * 60; ++i) game.Frame(0, 0, 1);
  };
  slow(3);
  EXPECT_NEAR(TimerGetScale(), 0.2, 0.001);
  EXPECT_LT(game.board->GetSlowMeter(), 1);
  EXPECT_TRUE(bent_picture->enabled);
  const double time = game.board->Now();
  slow(1);
  EXPECT_NEAR(game.board->Now() - time, 0.2, 0.01);
  slow(2 * GetSettings()->slow_meter_seconds + 5);
  EXPECT_EQ(TimerGetScale(), 1) << "the meter is empty";
  EXPECT_FALSE(bent_picture->enabled);
  game.Run(60);
  EXPECT_EQ(game.board->GetSlowMeter(), 1);
}

// A board that is restored from a stored state goes on like the original.
TEST(BoardMoves, AreTheSameFromAStoredState) {
  std::string state, rows;
  {
    BoardInPlay game({.seed = 3, .level = 8});
    game.Run(5);
    game.Lay({"-- K3 K4 J1 --", "K1 Q1 Q2 Q3 K2"});
    game.Run(0.1);
    MemoryStream stream;
    Archive archive(&stream);
    game.board->SerializeState(&archive);
    state.assign(stream.bytes.begin(), stream.bytes.end());
    game.Run(20);
    EXPECT_EQ(game.board->score, 400u);
    rows = game.Rows();
  }
  BoardInPlay game({.seed = 4});
  game.Run(5);
  game.Run(0.1);
  Vector<uint8_t> bytes;
  for (const char byte : state) bytes.push_back(byte);
  MemoryStream stream(bytes.data(), bytes.size());
  Archive archive(&stream);
  game.board->SerializeState(&archive);
  EXPECT_EQ(stream.position, bytes.size());
  game.Run(20);
  EXPECT_EQ(game.board->score, 400u);
  EXPECT_EQ(game.Rows(), rows);

  // The board has all its rows even if some are cut off in the data.
  const int traps = guest::TrapCount();
  for (uint32_t size = 0; size < bytes.size(); size += 97) {
    MemoryStream part(bytes.data(), size);
    Archive reader(&part);
    game.board->SerializeState(&reader);
    game.Run(0.1);
  }
  EXPECT_EQ(guest::TrapCount(), traps);
}

}  // namespace
}  // namespace tavrin
