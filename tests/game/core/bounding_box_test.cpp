#include "game/core/bounding_box.h"

#include <gtest/gtest.h>

namespace tavrin {
namespace {

TEST(BoundingBox, TellsItsLongestEdgeAndItsShareOfDepth) {
  const struct {
    Float3 size;
    float longest, depth;
  } cases[] = {{{2, 2, 1}, 2, 0.5f},
               {{1, 3, 3}, 3, 1},
               {{4, 1, 2}, 4, 0.5f},
               {{0, 0, 0}, 0, 0},
               {{-1, -2, -3}, -1, -3}};
  for (const auto& [size, longest, depth] : cases) {
    const BoundingBox box{{1, 1, 1}, size + Float3{1, 1, 1}};
    EXPECT_EQ(LargestBoxExtent(box), longest);
    EXPECT_EQ(DepthRatio(box), depth);
  }
}

}  // namespace
}  // namespace tavrin
