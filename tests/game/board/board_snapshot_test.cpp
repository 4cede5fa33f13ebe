#include "game/board/board_snapshot.h"

#include <gtest/gtest.h>

#include <array>
#include <vector>

#include "game/board/hand_goal.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

TEST(BoardSnapshot, ComesBackFromItsFile) {
  const tests::GameFolder folder;
  BoardSnapshot board, read;
  board.label = "The little gate";
  board.cursor_row = 4;
  board.card_seed = 0xFFFFFFF0u;
  board.play_time = 12.5;
  board.cells[0][0] = 0;
  board.cells[11][4] = CardValue::kSpecialCode;
  ASSERT_TRUE(board.Save("game:\\a.brd"));
  ASSERT_TRUE(read.Load("a.brd"));
  EXPECT_EQ(read.label, "The little gate");
  EXPECT_EQ(read.card_seed, 0xFFFFFFF0u);
  EXPECT_EQ(read.play_time, 12.5);
  EXPECT_TRUE(board.Equals(read));
  read.cursor_row = 3;
  EXPECT_FALSE(board.Equals(read));
  EXPECT_TRUE(board.HasSameCells(read));
  EXPECT_FALSE(read.Load("absent.brd"));
}

TEST(BoardSnapshot, LeavesOutWhatTheBoardHasNoPlaceFor) {
  const tests::GameFolder folder;
  std::string rows;
  for (int i = 0; i < 13; ++i) rows += "{ 1 2 3 4 5 6 7 }";
  folder.Write("a.brd", "cells = { " + rows + " } level = 3");
  BoardSnapshot board;
  ASSERT_TRUE(board.Load("a.brd"));
  EXPECT_EQ(board.cells[11][4], 5);
  EXPECT_EQ(board.level, 3u);
}

struct Position {
  const char* name;
  bool gap, hand;
  std::vector<std::array<int, 5>> rows;  // from row 1 on
};
void PrintTo(const Position& position, std::ostream* out) { *out << position.name; }

struct Positions : testing::TestWithParam<Position> {};

TEST_P(Positions, AreSeenThrough) {
  BoardSnapshot board;
  for (size_t row = 0; row < GetParam().rows.size(); ++row)
    for (int column = 0; column < 5; ++column)
      board.cells[row + 1][column] = static_cast<uint8_t>(GetParam().rows[row][column]);
  EXPECT_EQ(board.HasGap(), GetParam().gap);
  EXPECT_EQ(board.HasHand(), GetParam().hand);
}

// A card is its rank * 4 + its suit; -1 for none.
INSTANTIATE_TEST_SUITE_P(
    , Positions,
    testing::Values(
        Position{"empty", false, false, {}},
        Position{"calm", false, false, {{0, 5, 10, 15, 1}, {4, 9, -1, -1, -1}}},
        Position{"gap", true, false, {{0, 5, 10, 15, 1}, {-1, 9, -1, -1, -1}, {8, -1, -1, -1, -1}}},
        Position{"three side by side", false, true, {{0, 5, 6, 7, 1}}},
        Position{"three above each other",
                 false,
                 true,
                 {{0, 5, 10, 15, 1}, {1, 8, 4, 0, 12}, {2, 13, 9, 4, 17}}},
        Position{"straight", false, true, {{0, 5, 8, 13, 16}}},
        Position{"straight backwards", false, true, {{16, 13, 8, 5, 0}}},
        Position{"flush", false, true, {{0, 8, 4, 16, 12}}},
        Position{"a special card in between", false, false, {{0, 8, 20, 16, 12}}},
        Position{"four of a suit beside a gap", false, false, {{-1, 3, 7, 19, 11}}},
        Position{"four of a suit beside a special card", false, false, {{20, 0, 4, 16, 8}}},
        Position{"four in a row beside a special card", false, false, {{20, 16, 13, 10, 7}}}));

}  // namespace
}  // namespace tavrin
