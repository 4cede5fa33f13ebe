#include "game/engine/tuning_value.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>

#include "console/time.h"
#include "game/core/number_text.h"
#include "game/engine/timer_table.h"
#include "guest/thread.h"
#include "runtime/flags.h"

namespace tavrin {
namespace {

struct TuningValues : testing::Test {
  TuningValues() {
    InitTimers();
    SetLanguage("en");
  }
  ~TuningValues() { SetLanguage(""); }
  static void SetLanguage(const char* language) { kiv::cvar::SetFlagByName("language", language); }
};

TEST_F(TuningValues, ShowNumbersAsThePlayerWritesThem) {
  const struct {
    int32_t number;
    const char *english, *german;
  } cases[] = {{0, "0", "0"},
               {999, "999", "999"},
               {-1000, "-1,000", "-1.000"},
               {99'999'999, "99,999,999", "99.999.999"},
               {INT32_MIN, "-2,147,483,648", "-2.147.483.648"}};
  for (const auto& [number, english, german] : cases) {
    Text<16> text;
    WideText<16> wide;
    SetLanguage("en");
    FormatNumberForRegion(number, text.data());
    EXPECT_EQ(text, english);
    SetLanguage("de");
    FormatNumberForRegionW(number, wide.data());
    EXPECT_EQ(wide.utf8(), german);
  }
}

TEST_F(TuningValues, AreSharedByName) {
  const RefPtr<TuningValue> score = GetOrCreateTuningValue("Score"),
                            lives = GetOrCreateTuningValue("lives");
  EXPECT_EQ(GetOrCreateTuningValue("SCORE"), score);
  EXPECT_EQ(FindTuningValue("LIVES"), lives);
  EXPECT_FALSE(FindTuningValue("sco"));
  EXPECT_EQ(score->text, "0");
  const RefPtr<TuningValue> other = new TuningValue;
  other->SetName("score");
  RegisterTuningValue(other);
  EXPECT_EQ(FindTuningValue("score"), score) << "the first one stays";
}

TEST_F(TuningValues, StayWithinTheirLimits) {
  const RefPtr<TuningValue> value = GetOrCreateTuningValue("volume");
  value->maximum = 10;
  const struct {
    double to, becomes;
    const char* text;
  } cases[] = {
      {2.9, 2.9, "2"}, {12, 10, "10"}, {-2.9, -2.9, "-2"}, {double{NAN}, -1e30, "-2,147,483,648"}};
  for (const auto& [to, becomes, text] : cases) {
    value->Set(to);
    EXPECT_EQ(value->value, becomes);
    EXPECT_EQ(value->text, text);
  }
  value->minimum = 20;  // above the maximum, which wins
  value->Set(15);
  EXPECT_EQ(value->value, 10);
  value->change_time = -1;
  value->Set(99);
  EXPECT_EQ(value->change_time, -1) << "nothing changed";
}

TEST_F(TuningValues, HaveRoomForWholeSentences) {
  const RefPtr<TuningValue> value = GetOrCreateTuningValue("notice");
  value->SetText(std::string(200, 'a').c_str());
  EXPECT_EQ(value->text, std::string(119, 'a'));
  EXPECT_FALSE(value->object);
}

TEST_F(TuningValues, ShowTheLabelOfAChoice) {
  const RefPtr<TuningValue> value = GetOrCreateTuningValue("deck");
  value->kind = TuningValue::kChoice;
  value->Set(1);
  EXPECT_EQ(value->text, "0") << "as it was: there are no options yet";
  for (const char* text : {"Classic", "Night"}) value->options.push_back({text});
  value->FormatText();
  EXPECT_EQ(value->text, "Night");
  for (const auto& [to, text] : {std::pair{0.5, "Classic"},
                                 {2.0, "Classic"},
                                 {-0.5, "Classic"},
                                 {1.0, "Night"},
                                 {-1.0, "Night"}}) {
    value->Set(to);
    EXPECT_EQ(value->text, text) << to;
  }
}

TEST_F(TuningValues, TakePicturesFromSeveralThreads) {
  const RefPtr<TuningValue> value = GetOrCreateTuningValue("picture");
  const RefPtr<RefCountedObject> pictures[] = {new RefCountedObject, new RefCountedObject};
  std::atomic<int> coming{2}, running{2};
  for (int thread = 0; thread < 2; ++thread)
    guest::StartThread([&] {
      for (--coming; coming;) {
      }
      for (int i = 0; i < 100'000; ++i) value->SetObject(pictures[i % 2].get());
      --running;
    });
  while (running) console::SleepMilliseconds(1);
  value->SetObject(nullptr);
  for (const auto& picture : pictures) EXPECT_EQ(picture->reference_count, 1);
}

}  // namespace
}  // namespace tavrin
