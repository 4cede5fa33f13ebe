#include "game/board/hand_history_strip.h"

#include <gtest/gtest.h>

#include "game/board/card_visual.h"
#include "game/data/settings_object.h"
#include "game/engine/timer_table.h"
#include "tests/clock.h"
#include "tests/game/render/recorded_draws.h"

namespace tavrin {
namespace {

struct HandHistory : testing::TestWithParam<bool> {
  HandHistory() {
    SettingsObject& settings = *GetSettings();
    settings.cell_width = settings.cell_height = 1;
    settings.hand_row_anchor = {3, 0};
    settings.hand_row_time = 4;
    InitTimers();
    Pass(1);
  }
  void Pass(double seconds, HandHistoryStrip* strip = nullptr) {
    for (int i = 0; i < seconds * 60; ++i) {
      clock.Pass(1.0 / 60);
      UpdateTimers();
      if (strip) strip->Update();
    }
  }
  static void Add(HandHistoryStrip* strip, int cards) {
    Vector<CardValue> hand;
    for (int i = 0; i < cards; ++i) hand.push_back({CardValue::kQueen, 1 + i % 4});
    strip->AddHand(hand, 1);
  }

  tests::StoppedClock clock;
};

TEST_P(HandHistory, ShowsHandsSideBySideUntilTheyAreOld) {
  const RefPtr<HandHistoryStrip> strip = new HandHistoryStrip;
  strip->to_right = GetParam();
  const float side = GetParam() ? 1 : -1;
  const auto place = [&](uint32_t i) { return strip->rows[i]->local.position().x * side; };
  Add(strip.get(), 3);
  const float start = place(0);
  RecordedDraws().Draw(strip.get());
  const HandCardRow& hand = *strip->rows[0];
  EXPECT_LT(hand.places[0].x, 0);
  for (int i = 0; i < 3; ++i)
    EXPECT_EQ(Float3(hand.cards[i]->local.position()), Float3(hand.places[i])) << i;
  Pass(2, strip.get());
  const float first = place(0);
  EXPECT_LT(first, start) << "it came in from the end of the line";
  EXPECT_NEAR(first - 3 * side, strip->rows[0]->GetWidth() / 2, 0.01f);

  Add(strip.get(), 5);
  Pass(1.5, strip.get());
  const float widths = strip->rows[0]->GetWidth() + strip->rows[1]->GetWidth();
  EXPECT_NEAR(place(1) - place(0), widths / 2 + strip->spacing, 0.01f);
  EXPECT_EQ(strip->rows[0]->opacity, 1);
  Pass(0.75, strip.get());
  EXPECT_NEAR(strip->rows[0]->opacity, 0.5f, 0.1f);
  Pass(1, strip.get());
  ASSERT_EQ(strip->rows.size(), 1u);
  EXPECT_EQ(strip->rows[0]->cards.size(), 5u);
  Pass(3, strip.get());
  EXPECT_TRUE(strip->rows.empty());
}
INSTANTIATE_TEST_SUITE_P(ToBothSides, HandHistory, testing::Bool());

}  // namespace
}  // namespace tavrin
