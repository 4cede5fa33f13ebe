#include "game/scene/game_object.h"

#include <gtest/gtest.h>

#include "game/engine/resource_cache.h"
#include "game/render/render_context.h"
#include "game/scene/scene_node.h"
#include "tests/game/scene/world.h"

namespace tavrin {
namespace {

Float3 Place(const GameObjectBase* object) { return object->GetPosition(); }

struct GameObjects : testing::Test, World {};

TEST_F(GameObjects, MoveShowTheirNodesAndEnd) {
  const RefPtr<RenderContext> view = GetOrCreateResource<RenderContext>("TestView");
  const auto definition = Load("objects/spark", "lifetime = 1");
  ASSERT_TRUE(definition);
  const auto spark = definition->Spawn({1, 2, 3});
  const RefPtr<SceneNode> node = new SceneNode;
  spark->AttachNode(node, "testview");
  spark->AttachNode(node, "no such view");
  ASSERT_EQ(spark->attached_nodes.size(), 1u);
  spark->SetVelocity({1, 0, 0});
  spark->SetAcceleration({0, -2, 0});

  Frame(0.5);
  EXPECT_EQ(Place(spark.get()), (Float3{1.5f, 1.75f, 3}));
  EXPECT_EQ(Float3(node->local.position()), (Float3{1.5f, 1.75f, 3}));
  ASSERT_EQ(view->drawables.size(), 1u);
  Frame(0.5);
  EXPECT_EQ(Place(spark.get()), (Float3{2, 1, 3}));
  EXPECT_EQ(view->drawables.size(), 1u);
  EXPECT_TRUE(spark->active);
  Frame(0.25);
  EXPECT_FALSE(spark->active);
  EXPECT_FALSE(node->active);
  EXPECT_TRUE(context->objects.empty());
}

TEST_F(GameObjects, BringTheirChildrenInTime) {
  Load("objects/child", "lifetime = -1");
  const auto parent = Load("objects/parent", R"(lifetime = -1 unit_scale = 1 children = {
    0 = { definition = "data/objects/child.def" offset = (0 720 0) follow_parent = 1 }
    1 = { definition = "data/objects/child.def" delay = 1 offset = (720 0 0)
          speed_min = 1440 speed_max = 1440 cone_axis = (0 0 5) }
    2 = { definition = "data/objects/missing.def" }
    3 = { definition = "data/objects/child.def" offset = (0 0 720) absolute = 1 } })");
  const auto object = parent->Spawn({5, 0, 0});
  ASSERT_EQ(object->children.size(), 4u);
  ASSERT_TRUE(object->children[0] && object->children[3]);
  EXPECT_FALSE(object->children[1] || object->children[2]);
  EXPECT_EQ(Place(object->children[0].get()), (Float3{5, 1, 0}));
  EXPECT_EQ(Place(object->children[3].get()), (Float3{0, 0, 1}));

  object->SetVelocity({0, 1, 0});
  Frame(0.75);
  EXPECT_FALSE(object->children[1]);
  EXPECT_EQ(Place(object->children[0].get()), (Float3{5, 1.75f, 0}));
  Frame(0.25);
  ASSERT_TRUE(object->children[1]);
  EXPECT_EQ(Place(object->children[1].get()), (Float3{6, 0.75f, 0}));
  EXPECT_EQ(Float3(object->children[1]->GetVelocity()), (Float3{0, 0, 2}));

  object->SetSoundEnabled(false);
  EXPECT_FALSE(object->children[1]->sound_enabled);
  object->Deactivate();
  EXPECT_FALSE(object->children[3]->active);
}

// A new game sets the clock back.
TEST_F(GameObjects, EndWhenTheirClockGoesBackOrTheirContextIsCleared) {
  const auto definition = Load("objects/endless", "lifetime = -1");
  Frame(1);
  const auto first = definition->Spawn({});
  const RefPtr<GameObjectBase> card = new GameObjectBase;
  context->AddObject(card);
  ResetTimers();
  InitTimers();
  Frame(0);
  EXPECT_FALSE(first->alive);
  ASSERT_EQ(context->objects.size(), 1u);
  EXPECT_EQ(context->objects[0], card);

  const auto second = definition->Spawn({});
  EXPECT_TRUE(second->IsAlive());
  context->Clear();
  EXPECT_FALSE(second->IsAlive()) << "or its emitters would go on";
}

TEST_F(GameObjects, DoNotStartWhileTheirClockStands) {
  const auto definition = Load("objects/late", "lifetime = -1");
  TimerPause(kClock);
  Frame(0.1);
  const auto object = definition->Spawn({});
  EXPECT_FALSE(object->alive);
  EXPECT_TRUE(context->objects.empty());
}

}  // namespace
}  // namespace tavrin
