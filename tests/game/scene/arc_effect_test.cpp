#include "game/scene/arc_effect.h"

#include <gtest/gtest.h>

#include "game/engine/resource_cache.h"
#include "game/render/render_context.h"
#include "game/scene/scene_node.h"
#include "tests/game/render/recorded_draws.h"
#include "tests/game/scene/world.h"

namespace tavrin {
namespace {

struct ArcEffects : testing::Test, World {
  const RefPtr<RenderContext> scene = GetOrCreateResource<RenderContext>("ObjectLayer");
};

TEST_F(ArcEffects, RunFromTheirPlaceToTheirEnd) {
  const auto definition = Load("arc/bolt", R"(lifetime = 1 follower_count = 3
    wobble_scale = (0 0 0 0) end_point = (0 0 8))");
  const RefPtr<ArcEffect> effect = static_cast<ArcEffect*>(definition->Spawn({4, 0, 0}).get());
  ASSERT_EQ(effect->arcs.size(), 4u);
  Frame(0.1);
  EXPECT_EQ(effect->arcs.size(), 1u) << "there is nothing that the others could start from";

  RecordedDraws draws;
  const RefPtr<SceneNode> root = effect->attached_nodes[0].node;
  draws.Draw(root.get());
  EXPECT_EQ(Float3(ArcPathPoint(effect.get(), 0)), (Float3{4, 0, 0}));
  EXPECT_EQ(Float3(ArcPathPoint(effect.get(), 1)), (Float3{0, 0, 8}));
  EXPECT_FALSE(draws.context->has_colour);
  Frame(1);
  EXPECT_TRUE(effect->arcs.empty());
  EXPECT_FALSE(root->active);
}

}  // namespace
}  // namespace tavrin
