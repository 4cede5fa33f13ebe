#include "game/scene/arc_effect.h"

#include <gtest/gtest.h>

#include "game/engine/resource_cache.h"
#include "game/render/render_context.h"
#include "game/render/render_object.h"
#include "game/scene/collision_mesh.h"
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
  EXPECT_EQ(scene->drawables.size(), 1u);

  RecordedDraws draws;
  const RefPtr<SceneNode> root = effect->attached_nodes[0].node;
  draws.Draw(root.get());
  EXPECT_EQ(Float3(effect->PathPoint(0)), (Float3{4, 0, 0}));
  EXPECT_EQ(Float3(effect->PathPoint(1)), (Float3{0, 0, 8}));
  EXPECT_FALSE(draws.context->has_colour);
  Frame(1);
  EXPECT_TRUE(effect->arcs.empty());
  EXPECT_FALSE(root->active);
}

// They run from the floor to the root, which is above it.
TEST_F(ArcEffects, HaveFollowersThatFindASurface) {
  const RefPtr<CollisionMesh> floor = new CollisionMesh;
  const RefPtr<RenderObject> model = new RenderObject;
  MeshPart* const part = model->GetPart(0);
  part->vertices.AddElement(VertexUsage::kPosition, 0, VertexType::kFloat3, -1);
  part->vertices.Resize(3);
  const VertexStream corners = part->vertices.FindStream(VertexUsage::kPosition, 0);
  corners.At<Vector3>(0) = Vector3(-90, -90, 0);
  corners.At<Vector3>(1) = Vector3(90, -90, 0);
  corners.At<Vector3>(2) = Vector3(0, 90, 0);
  for (const uint32_t i : {0, 1, 2}) part->indices.push_back(i);
  floor->Build(model);
  floor->SetReady(true);
  floor->Register();

  Load("objects/hit", "lifetime = -1");
  const auto definition = Load("arc/storm", R"(follower_count = 5 end_point = (9 0 0.5)
    impact_effect = "data/objects/hit.def")");
  const RefPtr<ArcEffect> effect = static_cast<ArcEffect*>(definition->Spawn({0, 0, 0.5f}).get());
  Frame(0.1);
  ASSERT_EQ(effect->arcs.size(), 6u);
  for (uint32_t i = 1; i < 6; ++i) EXPECT_NEAR(effect->arcs[i]->start.z, 0, 1e-5f);
  EXPECT_EQ(context->objects.size(), 6u) << "an effect where each starts";
}

}  // namespace
}  // namespace tavrin
