#include "game/board/board_piece.h"
#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/data/theme_record.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/profile/save_data.h"
#include "game/scene/resource_node.h"
#include "game/screens/play/game_screen.h"
#include "game/screens/play/tutorial_screen.h"
#include "game/ui/item_list.h"
#include "runtime/flags.h"
#include "tests/game/screens/title_in_play.h"

namespace tavrin {
namespace {

constexpr char kPlay[] = "data\\screens\\play.scr", kLessons[] = "data\\screens\\lesson.scr",
               kMain[] = "data\\screens\\main.scr";

struct Lessons : tests::TitleInPlay {
  ~Lessons() override { kiv::cvar::SetFlagByName("language", ""); }

  // Both return null if the shown screen is of another class.
  template <class T>
  static RefPtr<T> Shown() {
    const RefPtr<ScreenBase> shown = GetShownScreen();
    const bool fits = shown && shown->table == guest::virtual_table<T>.address();
    return fits ? static_cast<T*>(shown.get()) : nullptr;
  }
  template <class T>
  RefPtr<T> Show(const char* name) {
    ShowScreenByName(name);
    return Shown<T>();
  }
  // Returns once the first step has begun.
  RefPtr<TutorialScreen> Begin(const char* name) {
    const auto lessons = Show<TutorialScreen>(name);
    for (int frame = 0; lessons && frame < 600 && lessons->step != 0; ++frame) Frames(1);
    return lessons;
  }
  // Waits for up to ten seconds.
  static constexpr int kPatience = 600;
  void WaitForStep(const TutorialScreen* lessons, uint32_t lesson, int32_t step) {
    for (int frame = 0; frame < kPatience; ++frame) {
      if (lessons->lesson == lesson && lessons->step == step) return;
      Frames(1);
      ExpectCardsInPlace(lessons->board);
    }
    FAIL() << "is at step " << lessons->step << " of lesson " << lessons->lesson;
  }
  // Whether the cards are in their columns, or on the way there from the next ones.
  static void ExpectCardsInPlace(const PlayBoard* board) {
    const float width = GetSettings()->cell_width;
    for (uint32_t i = 0; i < BoardSnapshot::kRows * BoardRow::kColumns; ++i) {
      const uint32_t row = i / BoardRow::kColumns, column = i % BoardRow::kColumns;
      const BoardPiece* const card = board->Cell(row, column);
      if (!card) continue;
      const float x = board->CellPosition(row, column).x;
      EXPECT_NEAR(card->GetPosition().x, x, 1.01f * width);
    }
  }
  static bool IsOn(const char* value) { return FindTuningValue(value)->value == 1; }
};

TEST_F(Lessons, ANewPlayersFirstGameLeadsThroughThem) {
  SetSaveOption(SaveData::kCursorFollows, false);  // lessons can be done either way
  {
    const auto lessons = Begin(kPlay);
    ASSERT_TRUE(lessons);
    EXPECT_TRUE(IsOn("tutorial_on") && IsOn("lesson_swap_1"));
    const Float3 card = lessons->board->CellPosition(2, 3);
    EXPECT_EQ(lessons->marker->local.position().x, card.x);
    EXPECT_EQ(lessons->marker->local.position().y, card.y);
    Press(kPadB);  // not allowed in this step
    Press(kPadRight);
    Press(kPadUp);
    EXPECT_EQ(lessons->step, 0);
    Press(kPadRight);
    EXPECT_EQ(lessons->step, 1);
    EXPECT_TRUE(IsOn("lesson_swap_2") && !IsOn("lesson_swap_1"));
    Press(kPadDown);
    Press(kPadX);  // the wrong way, and back
    Press(kPadB);
    EXPECT_EQ(lessons->step, 1);
    for (int i = 0; i < 3; ++i) Press(kPadB);  // more often than it takes
    WaitForStep(lessons.get(), 0, 2);
    WaitForStep(lessons.get(), 1, 0);
    for (const uint16_t button : {kPadLeft, kPadLeft, kPadUp, kPadX, kPadX}) Press(button);
    WaitForStep(lessons.get(), 1, 2);
    EXPECT_EQ(lessons->board->best_chain, 2u);
    WaitForStep(lessons.get(), 2, 0);
    for (int i = 0; i < 9; ++i) Press(kPadA);  // more often than it takes
    WaitForStep(lessons.get(), 2, 1);
    right_trigger = 255;
    WaitForStep(lessons.get(), 2, 2);
    right_trigger = 0;
    EXPECT_EQ(FindTuningValue("tutorial_done")->value, 1);
  }
  RefPtr<GameScreen> game;
  for (int frame = 0; frame < kPatience && !game; ++frame) {
    Frames(1);
    game = Shown<GameScreen>();
  }
  ASSERT_TRUE(game);
  Frames(70);
  Press(kPadA);
  EXPECT_EQ(game->state, PlayState::kDealing);
  Frames(240);
  EXPECT_EQ(game->state, PlayState::kPlaying);
  EXPECT_TRUE(game->scenery && game->scenery->shown);
  EXPECT_FALSE(IsOn("tutorial_on") || IsOn("lesson_need_3"));

  Show<ScreenBase>(kMain);
  Frames(70);
  EXPECT_TRUE(Show<GameScreen>(kPlay)) << "later games begin at once";
}

TEST_F(Lessons, ShoulderButtonsGoToAndFroInAnyLanguage) {
  kiv::cvar::SetFlagByName("language", "de");
  Show<ScreenBase>(kMain);
  const auto lessons = Begin(kLessons);
  ASSERT_TRUE(lessons);
  Press(kPadLeftShoulder);
  EXPECT_EQ(lessons->step, 0);
  Press(kPadRightShoulder);
  Press(kPadRightShoulder);
  EXPECT_EQ(lessons->step, 2);
  Frames(kPatience);
  EXPECT_EQ(lessons->step, 2) << "without a voice the player says when to go on";
  Press(kPadLeftShoulder);
  EXPECT_EQ(lessons->step, 1);
  EXPECT_EQ(lessons->board->cursor_row, 2);
  Press(kPadRightShoulder);
  Press(kPadRightShoulder);
  EXPECT_EQ(lessons->lesson, 1u);
  EXPECT_EQ(lessons->step, 0);
  Press(kPadLeftShoulder);
  EXPECT_EQ(lessons->lesson, 0u);
  for (int i = 0; i < 9; ++i) Press(kPadRightShoulder);
  EXPECT_STREQ(GetShownScreen()->name(), kMain);
}

TEST_F(Lessons, CanBeLeftInTheMiddle) {
  Show<ScreenBase>(kMain);
  Frames(70);
  Press(kPadRightShoulder);  // to the page where they are chosen
  const int32_t menu = GetShownScreen()->selected_menu;
  const auto lessons = Begin(kLessons);
  ASSERT_TRUE(lessons);
  for (int i = 0; i < 7; ++i) Press(kPadRightShoulder);
  EXPECT_TRUE(lessons->lesson == 2u && lessons->step == 1);
  right_trigger = left_trigger = 255;
  Frames(20);
  EXPECT_LT(TimerGetScale(), 1);
  EXPECT_EQ(lessons->board->raise, 0) << "that is for a later lesson";
  Press(kPadBack);
  EXPECT_STREQ(GetShownScreen()->name(), kMain);
  EXPECT_EQ(GetShownScreen()->selected_menu, menu);
  Frames(70);
  EXPECT_EQ(TimerGetScale(), 1) << "menus go by it, too";
  EXPECT_FALSE(IsOn("tutorial_on") || IsOn("lesson_swap_1"));
  EXPECT_FALSE(TimerIsPaused());
  const auto again = Begin(kLessons);
  ASSERT_TRUE(again);
  EXPECT_EQ(again->lesson, 0u);
}

TEST_F(Lessons, BeginAnewWhenTheCardsReachTheTop) {
  Show<ScreenBase>(kMain);
  const auto lessons = Begin(kLessons);
  ASSERT_TRUE(lessons);
  Press(kPadRightShoulder);
  EXPECT_TRUE(IsOn("lesson_swap_2"));
  Be<float>& limit = lessons->theme->stack_limit;
  const float usual = limit;
  limit = 0;
  Frames(40);
  limit = usual;
  for (int frame = 0; frame < kPatience && lessons->step != 0; ++frame) Frames(1);
  EXPECT_TRUE(IsOn("lesson_swap_1") && !IsOn("lesson_swap_2"));
}

TEST_F(Lessons, WithoutAnyTheGameBeginsAtOnce) {
  GetGameConfig()->lesson_files.clear();
  ShowScreenByName(kPlay);
  Frames(10);
  EXPECT_TRUE(Shown<GameScreen>());
}

}  // namespace
}  // namespace tavrin
