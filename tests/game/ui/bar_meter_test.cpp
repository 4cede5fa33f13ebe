#include "game/ui/bar_meter.h"

#include <gtest/gtest.h>

#include "game/engine/timer_table.h"
#include "game/render/material.h"
#include "game/scene/sprite.h"
#include "tests/clock.h"
#include "tests/game/render/recorded_draws.h"

namespace tavrin {
namespace {

struct Meters : testing::Test {
  Meters() {
    InitTimers();
    style.width = 2;
    style.height = 0.5f;
    style.grow_rate = style.shrink_rate = 0.5f;
    style.color = Colour(0, 0, 0, 1);
    style.end_color = Colour(1, 1, 1, 1);
    style.pulse_duration = 1;
    style.pulse_count = 1u;
    Show(10);
    meter->style = &style;
  }
  float Show(double seconds) {
    clock.Pass(seconds);
    UpdateTimers();
    draws.Draw(meter.get());
    return meter->value;
  }
  float Tint() { return meter->sprite->material->vectors[0].x; }

  tests::StoppedClock clock;
  RecordedDraws draws;
  ImageSpec& style = *new (TrackedNew(sizeof(ImageSpec))) ImageSpec;
  const RefPtr<BarMeter> meter = new BarMeter;
};

TEST_F(Meters, FollowTheirValue) {
  meter->SetValue(0.5f, false);
  EXPECT_EQ(Show(0.1), 0.5f);
  EXPECT_EQ(meter->sprite->size.x, 1.0f);
  EXPECT_EQ(meter->sprite->local.position().x, 0.5f) << "it begins at its position";
  style.grows_slowly = style.shrinks_slowly = true;
  meter->SetValue(1, false);
  EXPECT_NEAR(Show(0.5), 0.75f, 1e-3f);
  EXPECT_EQ(Show(0.6), 1.0f);
  meter->SetValue(0, false);
  EXPECT_NEAR(Show(0.5), 0.75f, 1e-3f);
  meter->SetValue(0.25f, true);
  EXPECT_EQ(Show(0), 0.25f);
}

TEST_F(Meters, PulseWhenTheyFall) {
  style.pulses = true;
  meter->SetValue(0.75f, true);
  meter->SetValue(0.25f, false);
  EXPECT_EQ(Show(0.1), 1.0f);
  EXPECT_EQ(Show(0.25), 1.0f);
  EXPECT_NEAR(Tint(), 1, 1e-3f);
  EXPECT_EQ(Show(1), 0.0f);
  EXPECT_EQ(Tint(), 0.0f);
  EXPECT_EQ(Show(0.1), 0.25f);
}

}  // namespace
}  // namespace tavrin
