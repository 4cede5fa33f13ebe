#include "game/profile/picture_cache.h"

#include <gtest/gtest.h>

#include "game/render/gpu_surface.h"

namespace tavrin {
namespace {

// Strangers can come and go without end, each with a picture.
TEST(PictureCache, DropsPicturesThatNothingShowsWhenThereAreMany) {
  const RefPtr<GpuSurface> shown = LoadGamerPicture(1);
  for (uint64_t player = 2; player <= 250; ++player) LoadGamerPicture(player);
  EXPECT_TRUE(FindCachedPicture(1));
  EXPECT_FALSE(FindCachedPicture(2));
  EXPECT_TRUE(FindCachedPicture(250));
}

}  // namespace
}  // namespace tavrin
