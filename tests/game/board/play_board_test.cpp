#include <gtest/gtest.h>

#include <algorithm>

#include "game/board/board_piece.h"
#include "game/board/card_visual.h"
#include "game/board/hand_card_row.h"
#include "game/board/hand_goal.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/name_registry.h"
#include "game/input/input_component.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/scene/game_object.h"
#include "game/scene/pad_vibration.h"
#include "game/scene/screen_context.h"
#include "game/scene/sound_emitter.h"
#include "game/scene/text_element.h"
#include "game/ui/countdown_node.h"
#include "tests/folder.h"
#include "tests/game/board/board_in_play.h"
#include "tests/game/render/recorded_draws.h"

namespace tavrin {
namespace {

using tests::BoardInPlay;

// If the player does nothing, the stack rises row by row until it reaches the top line.
TEST(PlayBoard, EndsAtTheTopLineAndBringsNoHandsByItself) {
  for (int seed = 1; seed <= 20; ++seed) {
    BoardInPlay game({.seed = seed, .level = 10});
    const std::string start = game.Rows();
    game.Run(1);
    EXPECT_EQ(game.Rows(), start);
    float height = 0;
    bool warned = false;
    for (int seconds = 0; game.board->running && seconds < 100; ++seconds) {
      height = game.board->StackHeight();
      warned = game.board->IsInDanger();
      game.Run(1);
    }
    EXPECT_TRUE(warned);
    EXPECT_FALSE(game.board->running) << seed;
    EXPECT_EQ(game.board->score, 0u) << "seed " << seed << "\n" << game.Rows();
    EXPECT_GT(height, 10 * GetSettings()->cell_height) << "it ended too soon";
    EXPECT_EQ(game.board->statistics[kStatHands], 0u);
  }
}

TEST(PlayBoard, TheCursorRisesWithTheCardsUpToTheHighestRow) {
  BoardInPlay game;
  game.SetCursor(BoardBase::kHighestCursor - 1, 0);
  for (int row = 0; row < 2; ++row) {
    game.board->InsertRow();
    EXPECT_EQ(game.board->cursor_row, BoardBase::kHighestCursor);
  }
}

// Recorded games would go another way if this were rounded only once.
TEST(PlayBoard, RoundsHowFarItRisesBeforeAddingIt) {
  BoardInPlay game({.level = 3});
  float offset = game.board->rise_offset;
  for (int frame = 0; frame < 100; ++frame) {
    game.Frame();
    const float step = game.board->rise_speed * static_cast<float>(TimerGetDelta());
    offset += step;
    ASSERT_EQ(game.board->rise_offset, offset) << frame;
  }
}

TEST(PlayBoard, DealsTheSameCardsForTheSameSeed) {
  BoardInPlay game({.seed = 7});
  const std::string first = game.Rows();
  game.Run(30);
  const std::string later = game.Rows();
  game.Start({.seed = 8});
  EXPECT_NE(game.Rows(), first);
  game.Start({.seed = 7});
  EXPECT_EQ(game.Rows(), first);
  game.Run(30);
  EXPECT_EQ(game.Rows(), later);
}

// Ten rows. Two cards in the wrong order are all that keeps the top row from being a full house.
const std::vector<std::string> kFullField = {
    "Q1 Q2 J3 Q4 J1", "T1 J2 A3 K4 T2", "Q2 A1 T4 J3 A4", "T1 J2 A3 K4 T2", "Q2 A1 T4 J3 A4",
    "T1 J2 A3 K4 T2", "Q2 A1 T4 J3 A4", "T1 J2 A3 K4 T2", "Q2 A1 T4 J3 A4", "T1 J2 A3 K4 T2"};

TEST(PlayBoard, IsSavedByAHandInTime) {
  for (const bool saved : {false, true}) {
    BoardInPlay game({.level = 10});
    game.Lay(kFullField);
    for (int i = 0; game.board->StackHeight() < 10.9f * GetSettings()->cell_height && i < 60 * 60;
         ++i)
      game.Frame();
    ASSERT_TRUE(game.board->running);
    game.SetCursor(10, 2);
    if (saved) game.Frame(kPadB);
    game.Run(4);
    EXPECT_EQ(game.board->running, saved) << game.Rows();
    EXPECT_EQ(game.board->score, saved ? 250u : 0u);
  }
}

TEST(PlayBoard, LeavesTimeForAnotherCrushAtTheTopLine) {
  for (const bool saved : {false, true}) {
    BoardInPlay game({.level = 10});
    std::vector<std::string> towers = kFullField;
    towers[0] = "Q1 Q2";
    game.Lay(towers);
    game.SetCursor(10, 0);
    game.Frame(kPadA);
    for (int i = 0; i < 60; ++i) game.Frame(0, 1);  // the player raises it up to the line
    game.Run(2.5);
    ASSERT_FALSE(game.board->Cell(11, 0)) << "the first has gone";
    EXPECT_TRUE(game.board->running);
    game.SetCursor(10, 1);
    if (saved) game.Frame(kPadA);
    game.Run(2.5);
    EXPECT_EQ(game.board->running, saved) << game.Rows();
  }
}

TEST(PlayBoard, ACrushOpensAChain) {
  BoardInPlay game;
  game.Lay({"Q1", "T1 Q2 Q3"});
  game.SetCursor(1, 0);
  game.Frame(kPadA);
  EXPECT_EQ(game.board->crushes, 4u);
  EXPECT_GT(game.Settle(), 1.9) << "it takes two seconds";
  EXPECT_EQ(game.board->score, 300u) << "the queen fell, so it is the second step of a chain";
  EXPECT_EQ(game.board->best_chain, 2u);
  EXPECT_EQ(game.board->chain_counts[0], 1u);
}

TEST(PlayBoard, ACrushWithinAChainIsNoStepOfIt) {
  BoardInPlay game;
  game.Lay({"T1 J2 Q3 K4 T2"});
  game.SetCursor(1, 0);
  BoardPiece* const card = game.board->Cell(1, 0);
  card->chain_level = 2u;
  game.Frame(kPadA);
  EXPECT_TRUE(card->IsCrushed());
  EXPECT_EQ(card->chain_level, 1u) << "as the fall that follows is one";
}

TEST(PlayBoard, CountsWhatWasPlayed) {
  BoardInPlay game;
  game.Lay({"-- K3 K4 J1 --", "K1 Q1 Q2 Q3 K2"});
  game.Settle();
  StatTable& statistics = game.board->statistics;
  EXPECT_EQ(statistics[kStatScore], game.board->score);
  EXPECT_EQ(statistics[kStatHands], 2u);
  EXPECT_EQ(statistics[kStatCards], 6u);
  EXPECT_EQ(statistics[kStatFirstHandKind], 2u);
  EXPECT_EQ(statistics[kStatBestChain], 2u);
  EXPECT_EQ(statistics[kStatFirstChain], 1u);
  game.Run(28);
  EXPECT_EQ(statistics[kStatLevel], 3u) << "levels rise after 9 and 27 seconds";
  for (const uint32_t level : {20, 21, 30}) {
    game.Lay({"Q1 Q2 Q3"});
    game.board->Cell(1, 0)->SetChain(level, 0, 0);
    game.Settle();
  }
  EXPECT_EQ(statistics[kStatFirstChain + 18], 1u);
  EXPECT_EQ(statistics[kStatFirstChain + 19], 2u) << "chains from level 21 on";
  EXPECT_EQ(statistics[kStatBestChain], 30u);
}

// A cue can be a sound, a shake or a rumble, depending on the folder of its file.
TEST(PlayBoard, PlaysCuesOfEveryKind) {
  BoardInPlay game;
  game.board->hand_cue = FindDefinition("data\\rumble\\short.def");
  game.Lay({"Q1 Q2 Q3 J4 T1"});
  game.Run(0.1);
  const auto& objects = game.board->objects->objects;
  EXPECT_TRUE(std::any_of(objects.begin(), objects.end(), [](const auto& object) {
    return object->table == guest::virtual_table<PadVibrationObject>.address();
  }));
}

TEST(PlayBoard, ShowsEachHandWithItsOwnEffect) {
  const std::pair<const char*, std::vector<std::string>> hands[] = {
      {"hand_three", {"Q1 Q2 Q3 J4 T1"}},
      {"hand_straight", {"T1 J2 Q3 K4 A1"}},
      {"hand_flush", {"Q1 T1 J1 A1 T1"}},
      {"hand_straight_flush", {"T1 J1 Q1 K1 A1"}}};
  for (const auto& [name, cards] : hands) {
    BoardInPlay game;
    game.Lay(cards);
    game.Run(0.1);
    const std::string path = std::string("data\\objects\\") + name + ".def";
    const auto& objects = game.board->objects->objects;
    EXPECT_TRUE(std::any_of(objects.begin(), objects.end(), [&](const auto& object) {
      const auto* const effect = static_cast<const GameObject*>(object.get());
      return effect->table == guest::virtual_table<GameObject>.address() && effect->definition &&
             effect->definition->path == path.c_str();
    })) << name;
  }
}

TEST(PlayBoard, AHandInTheHighestRowBreaksTheJunkOnIt) {
  BoardInPlay game;
  game.Lay(kFullField);
  game.board->AddJunkRows(1);
  game.Run(0.5);
  const auto& row = game.board->rows[11].cells;
  ASSERT_TRUE(row[0] && row[0]->IsRestingJunk());
  game.SetCursor(10, 2);
  game.Frame(kPadB);
  game.Run(0.5);
  EXPECT_FALSE(row[0]->IsJunk());
}

TEST(PlayBoard, AsksForAHandInTime) {
  BoardInPlay game;
  game.Run(13);
  game.board->StartGoal();
  EXPECT_EQ(game.board->goal_clock->local.m[0][0], 0) << "it grows from nothing";
  ASSERT_EQ(game.board->goal_number % 3, 0);
  const int rank = game.board->goal.cards[0].rank;
  const char name = "TJQKA"[rank - 10];
  EXPECT_EQ(game.board->goal_points, 250 * static_cast<int>(game.board->level));
  const uint32_t points = 100 + game.board->goal_points;
  game.Lay({std::string{name, '1', ' ', name, '2', ' ', name, '3'}});
  game.Settle();
  EXPECT_EQ(game.board->score, points);
  EXPECT_EQ(game.board->statistics[kStatGoalsMet], 1u);
  EXPECT_EQ(game.board->goal_deadline, 0);
  EXPECT_FALSE(game.board->goal_text->visible);
  EXPECT_EQ(game.board->goal_points, 0) << "or its chips would stay";

  game.board->StartGoal();
  game.Run(1);
  const auto tick = [&] { return static_cast<SoundEmitter*>(game.board->goal_tick.get()); };
  ASSERT_TRUE(tick());
  const float slow = tick()->repeat_interval;
  game.Run(5);
  EXPECT_LT(tick()->repeat_interval, slow) << "the time is running out";
  game.Run(19);
  EXPECT_EQ(game.board->goal_deadline, 0) << "it was missed";
  EXPECT_TRUE(game.board->goal.cards.empty());
  EXPECT_EQ(game.board->score, points);

  game.board->StartGoal();
  game.board->goal.SetFlushStraightOrFullHouse(0, 2, 0);
  game.Lay({"T3 T3 K3 A3 J3"});
  game.Settle();
  EXPECT_EQ(game.board->statistics[kStatGoalsMet], 2u) << "a flush of any ranks";

  game.board->StartGoal();
  game.Start({});
  EXPECT_TRUE(game.board->goal.cards.empty()) << "the next game begins without";
}

TEST(PlayBoard, TheCardsOfAMissedGoalGoAway) {
  BoardInPlay game;
  RecordedDraws draws;
  for (int goal = 0; goal < 2; ++goal) {
    game.board->StartGoal();
    HandCardRow* const row = game.board->goal_cards.get();
    const auto place = [&](const RefPtr<CardVisual>& card) {
      draws.Draw(row);
      return Float3(card->local.position());
    };
    ASSERT_GE(row->cards.size(), 3u);
    const RefPtr<CardVisual> first = row->cards[0], last = row->cards[row->cards.size() - 1];
    EXPECT_LT(place(first).x, 0);
    EXPECT_FLOAT_EQ(place(first).x, -place(last).x) << "side by side around the middle";
    game.Run(26);
    ASSERT_EQ(game.board->goal_deadline, 0);
    EXPECT_EQ(place(first), Float3(row->start));
    EXPECT_EQ(place(last), Float3(row->start));
  }
}

TEST(PlayBoard, APuzzleIsSolvedWhenOnlySpecialCardsAreLeft) {
  BoardInPlay game({.mode = BoardMode::kPuzzle});
  game.Lay({"-- -- Q3", "XX Q1 T2 Q2 J1", "T3 J2 XX T4 J3"});
  game.Settle();
  EXPECT_TRUE(game.board->running);
  game.Lay({"XX Q1 Q2 Q3 XX"});
  game.Settle();
  EXPECT_FALSE(game.board->running);
  EXPECT_EQ(game.Rows(), "XX -- -- -- XX\n");
}

TEST(PlayBoard, StepsThroughThePositionsOfAPuzzle) {
  BoardInPlay game({.mode = BoardMode::kPuzzle});
  game.Lay({"T1 J2 Q3 K4 T2"});
  game.board->history.Clear();
  game.Settle();
  const std::string first = game.Rows();
  for (int column : {0, 2}) {
    game.board->SetScore(100 * column);
    game.SetCursor(1, column);
    game.board->SwapSideways(true, false);
    game.Settle();
  }
  EXPECT_EQ(game.Rows(), "J2 T1 K4 Q3 T2\n");
  game.board->StepBack();
  game.Settle();
  EXPECT_EQ(game.Rows(), "J2 T1 Q3 K4 T2\n");
  EXPECT_EQ(game.board->score, 0u);
  game.board->StepForward();
  game.Settle();
  EXPECT_EQ(game.Rows(), "J2 T1 K4 Q3 T2\n");
  game.board->StepToStart();
  game.Settle();
  EXPECT_EQ(game.Rows(), first);
  EXPECT_EQ(game.board->history.positions.size(), 3u);
  game.SetCursor(1, 3);
  game.board->SwapSideways(true, false);
  game.Settle();
  EXPECT_EQ(game.board->history.positions.size(), 2u) << "a new move ends what was taken back";
}

TEST(PlayBoard, TheInputLetsGoOfARecordingThatIsReplaced) {
  BoardInPlay game;
  const RefPtr<InputComponent> input = new InputComponent;
  input->SetName(kInputComponent);
  RegisterAndAttachObject(input, 0);
  game.board->StartRecording();
  EXPECT_TRUE(input->recorder);
  game.board->TogglePlayback();  // but there is no file to play
  EXPECT_FALSE(input->recorder);
}

TEST(PlayBoard, ACrushCanBeTakenBack) {
  BoardInPlay game({.mode = BoardMode::kPuzzle});
  game.Lay({"T1 J2 Q3 K4 T2"});
  game.board->history.Clear();
  game.Settle();
  game.SetCursor(1, 0);
  game.board->SwapSideways(true, false);
  game.Settle();
  game.Frame(kPadA);
  const BoardPiece* const card = game.board->Cell(1, 0);
  ASSERT_TRUE(card->IsCrushed() && card->crush_glow);
  game.board->StepBack();
  EXPECT_FALSE(card->crush_glow) << "it would stay for ever";
  game.Run(3);
  EXPECT_EQ(game.Rows(), "T1 J2 Q3 K4 T2\n");
  EXPECT_EQ(game.board->crushes, 2u);

  // The next move is over before the card is gone.
  game.Frame(kPadA);
  game.SetCursor(1, 2);
  game.board->SwapSideways(true, false);
  game.Run(4);
  EXPECT_EQ(game.Rows(), "-- J2 K4 Q3 T2\n");
  game.board->StepBack();
  game.Settle();
  EXPECT_EQ(game.Rows(), "T1 J2 K4 Q3 T2\n");
  EXPECT_EQ(game.board->crushes, 2u);
}

TEST(PlayBoard, CountsTheCrushesThatAreLeftWhenAPuzzleIsSolved) {
  const tests::UserFolder folder;
  BoardInPlay game({.mode = BoardMode::kPuzzle});
  Vector<PuzzleRecord>& stages = GetGameConfig()->stages;
  stages.resize(6);
  for (uint32_t i = 0; i < stages.size(); ++i) stages[i].stage_number = i;
  RebuildPuzzleList();
  for (const uint32_t crushes : {2, 1}) {
    game.Start({.mode = BoardMode::kPuzzle});
    game.board->puzzle = 3;
    game.board->crushes = crushes;
    game.Lay({"XX Q1 Q2 Q3"});
    game.Settle();
    EXPECT_EQ(game.board->score, 100 + 1000 * crushes);
    EXPECT_EQ(GetPuzzleScore(3), 2100u) << "the best game counts";
  }
  FinishSaving();
}

}  // namespace
}  // namespace tavrin
