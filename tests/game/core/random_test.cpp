#include "game/core/random.h"

#include <gtest/gtest.h>

#include "console/random.h"
#include "game/core/number_text.h"

namespace tavrin {
namespace {

struct Random : testing::Test {
  Random() { console::Srand(1); }
};

TEST_F(Random, FollowsTheConsolesSequence) {
  EXPECT_FLOAT_EQ(RandomFloat(), 41 / 32768.0f);
  EXPECT_FLOAT_EQ(RandomSigned(), 2 * (18467 / 32768.0f - 0.5f));
}

TEST_F(Random, StaysInItsShape) {
  const BoundingBox box{{-2, 0, 10}, {2, 1, 30}};
  float highest = 0;
  for (int i = 0; i < 1000; ++i) {
    Vector3 in_disc{5, 0, 0}, in_box, round;
    RandomOffsetInDisc(3, &in_disc.x, &in_disc.y);
    EXPECT_LE(Length(Float3(in_disc) - Float3{5, 0, 0}), 3.00001f);
    AddRandomPointInBox(box, &in_box.x, &in_box.y, &in_box.z);
    EXPECT_TRUE(in_box.x >= -2 && in_box.x < 2 && in_box.y >= 0 && in_box.y < 1 && in_box.z >= 10 &&
                in_box.z < 30);
    AddRandomRoundOffset(box, &round.x, &round.y, &round.z);
    const float distance = Length({round.x / 2, round.y / 0.5f, 0});
    EXPECT_LE(distance, 1.00001f);
    EXPECT_LE(std::abs(round.z), 10 * distance + 1e-4f);
    highest = std::max<float>(highest, round.z);

    const Vector3 direction = RandomDirection(i % 2);
    EXPECT_NEAR(Length(direction), 1, 1e-5);
    if (i % 2) {
      EXPECT_EQ(direction.z, 0);
    }
  }
  EXPECT_GT(highest, 7);
  Vector3 place{1, 2, 0};
  RandomOffsetInDisc(0, &place.x, &place.y);
  EXPECT_EQ(Float3(place), (Float3{1, 2, 0}));
}

TEST(NumberText, ReadsTheNumberInFront) {
  const std::pair<const char*, double> cases[] = {
      {"  -12.5e3", -12.5}, {"1.2.3", 1.2}, {"x1", 0}, {"", 0}, {"-", 0}, {"\n7 8", 7}};
  for (const auto& [text, number] : cases) EXPECT_EQ(ReadNumberToken(text), number) << text;
}

}  // namespace
}  // namespace tavrin
