#include "game/data/light_record.h"

#include <gtest/gtest.h>

namespace tavrin {
namespace {

TEST(LightRecord, ChangesOneLightOfTheScene) {
  LightRecord light;
  light.position = {1, 2, 3};
  light.ambient = {0.1f, 0, 0, 1};
  light.diffuse = {0.2f, 0, 0, 1};
  light.specular = {0.3f, 0, 0, 1};
  const Float3 other_position = kLightPositions[0];
  const Float4 other_attenuation = kLightAttenuations[0];
  light.Apply(1);
  light.Apply(kLightSlots);
  light.Apply(-1);
  EXPECT_EQ(Float3(kLightPositions[0]), other_position);
  EXPECT_EQ(Float3(kLightPositions[1]), (Float3{1, 2, 3}));
  EXPECT_EQ(kLightAmbients[1].r, 0.1f);
  EXPECT_EQ(kLightDiffuses[1].r, 0.2f);
  EXPECT_EQ(kLightSpeculars[1].r, 0.3f);
  EXPECT_EQ(Float4(kLightAttenuations[1]), (Float4{1, 0, 0, 0}));
  EXPECT_EQ(Float4(kLightAttenuations[0]), other_attenuation);
}

}  // namespace
}  // namespace tavrin
