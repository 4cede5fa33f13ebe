#include <gtest/gtest.h>

#include "game/board/hand_finder.h"
#include "tests/game/board/board_in_play.h"

namespace tavrin {
namespace {

using tests::BoardInPlay;

// A position at rest, and the hands that it makes.
struct Case {
  const char* name;
  std::vector<std::string> rows;
  uint32_t points;
  uint32_t cards_left;
};

uint32_t CountCards(const BoardInPlay& game) {
  uint32_t count = 0;
  for (uint32_t row = 1; row < game.board->rows.size(); ++row)
    for (const auto& cell : game.board->rows[row].cells) count += cell.address() != 0;
  return count;
}

class Hands : public testing::TestWithParam<Case> {};

TEST_P(Hands, AreFoundAndPaid) {
  BoardInPlay game;
  game.Lay(GetParam().rows);
  game.Settle();
  EXPECT_EQ(game.board->score, GetParam().points) << game.Rows();
  EXPECT_EQ(CountCards(game), GetParam().cards_left) << game.Rows();
}

INSTANTIATE_TEST_SUITE_P(InRows, Hands,
                         testing::Values(Case{"Nothing", {"Q1 Q2 T3 Q4 J1"}, 0, 5},
                                         Case{"APair", {"T1 Q2 Q3 J4 J1"}, 0, 5},
                                         Case{"Three", {"T1 Q2 Q3 Q4 J1"}, 100, 2},
                                         Case{"ThreeWithAGap", {"Q1 Q2 -- Q4 J1"}, 0, 4},
                                         Case{"ThreeWithASpecialCard", {"Q1 Q2 XX Q4 J1"}, 0, 5},
                                         Case{"FullHouse", {"Q1 Q2 Q3 J4 J1"}, 250, 0},
                                         Case{"FullHouseTheOtherWay", {"J4 J1 Q1 Q2 Q3"}, 250, 0},
                                         Case{"Four", {"Q1 Q2 Q3 Q4 J1"}, 300, 1},
                                         Case{"Flush", {"Q1 T1 A1 Q1 K1"}, 400, 0},
                                         Case{"FourOfASuit", {"Q1 T1 A1 Q1 K2"}, 0, 5},
                                         Case{"Five", {"Q1 Q2 Q3 Q4 Q1"}, 500, 0},
                                         Case{"FiveOfASuit", {"Q1 Q1 Q1 Q1 Q1"}, 500, 0},
                                         Case{"Straight", {"T1 J2 Q3 K4 A1"}, 600, 0},
                                         Case{"StraightDown", {"A1 K2 Q3 J4 T1"}, 600, 0},
                                         Case{"FourInOrder", {"A1 K2 Q3 J4 J1"}, 0, 5},
                                         Case{"StraightFlush", {"T3 J3 Q3 K3 A3"}, 1000, 0}),
                         [](const auto& info) { return info.param.name; });

INSTANTIATE_TEST_SUITE_P(
    InColumns, Hands,
    testing::Values(
        Case{"Three", {"Q1", "Q2", "Q3", "T2"}, 100, 1},
        Case{"FullHouse", {"Q1", "Q2", "Q3", "T2", "T4"}, 250, 0},
        Case{"Straight", {"J3", "T1", "J2", "Q3", "K4", "A1"}, 600, 1},
        Case{"FlushOfSix", {"Q1", "T1", "A1", "Q1", "K1", "J1"}, 550, 0},
        Case{"FlushOfNine", {"Q1", "T1", "A1", "Q1", "K1", "J1", "T1", "T1", "A1"}, 850, 0},
        Case{"FlushOfEleven",
             {"Q1", "T1", "A1", "Q1", "K1", "J1", "T1", "T1", "A1", "K1", "Q1"},
             1000,
             0},
        // The first card's flush would overlap the straight flush.
        Case{"StraightFlushInAFlush", {"Q1", "T1", "J1", "Q1", "K1", "A1"}, 1000, 1},
        Case{"TwoThrees", {"Q1", "Q2", "Q3", "T2", "T4", "T1"}, 200 + 6 * 25, 0},
        Case{"AStraightThatEndsInAStraightFlush",
             {"T1", "J1", "Q1", "K1", "A1", "K4", "Q3", "J2", "T1"},
             600 + 1000 + 10 * 25,
             0}),
    [](const auto& info) { return info.param.name; });

INSTANTIATE_TEST_SUITE_P(
    Together, Hands,
    testing::Values(Case{"ARowAndAColumnShareACorner", {"Q3 T1", "Q2 J1", "Q1 Q2 Q3"}, 350, 2},
                    // Each ends two cells from the other's cards.
                    Case{"FarApart", {"Q1 Q2 Q3", "T2 J4 A1", "K1 T3 J2", "A1 A2 A3"}, 200, 6},
                    // Once the queens are gone, the kings lie side by side, and then the aces.
                    Case{"AChain", {"-- K3 K4 J1 --", "K1 Q1 Q2 Q3 K2"}, 100 + 300, 2},
                    Case{"AChainOfThree",
                         {"-- A1 A2 -- --", "-- K3 K4 A3 --", "K1 Q1 Q2 Q3 K2"},
                         100 + 300 + 400,
                         1},
                    Case{"TwoRowsAtOnce", {"K1 K2 K3", "Q1 Q2 Q3"}, 200 + 6 * 25, 0}),
    [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace tavrin
