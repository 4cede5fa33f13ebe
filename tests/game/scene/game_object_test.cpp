#include "game/scene/game_object.h"

#include <gtest/gtest.h>

#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/render_context.h"
#include "game/scene/scene_node.h"
#include "game/scene/screen_context.h"
#include "tests/clock.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

constexpr int32_t kClock = 3;

// A screen context whose objects run on a clock that only moves with Frame.
struct GameObjects : testing::Test {
  GameObjects() {
    InitTimers();
    UpdateTimers();
    RegisterDefinitionTypes();
    ScreenContextSetClock(world.get(), kClock);
    ScreenContextUpdate(world.get());
  }

  RefPtr<Definition> Load(const char* name, std::string_view text) {
    folder.Write(("data/objects/" + std::string(name) + ".def").c_str(), text);
    return DefinitionFind(("data\\objects\\" + std::string(name) + ".def").c_str());
  }
  void Frame(double seconds) {
    clock.Pass(seconds);
    UpdateTimers();
    ScreenContextUpdate(world.get());
  }
  static Float3 Place(const GameObjectBase* object) { return GameObjectGetPosition(object); }

  tests::StoppedClock clock;
  tests::GameFolder folder;
  const RefPtr<ScreenContext> world = new ScreenContext;
};

TEST_F(GameObjects, MoveShowTheirNodesAndEnd) {
  const RefPtr<RenderContext> view = GetOrCreateResource<RenderContext>("TestView");
  const auto definition = Load("spark", "lifetime = 1");
  ASSERT_TRUE(definition);
  const auto spark = definition->Spawn({1, 2, 3});
  const RefPtr<SceneNode> node = new SceneNode;
  BindServiceType7ByName(spark.get(), node, "testview");
  BindServiceType7ByName(spark.get(), node, "no such view");
  ASSERT_EQ(spark->attached_nodes.size(), 1u);
  GameObjectSetVelocity(spark.get(), {1, 0, 0});
  GameObjectSetAcceleration(spark.get(), {0, -2, 0});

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
  EXPECT_TRUE(world->objects.empty());
}

TEST_F(GameObjects, BringTheirChildrenInTime) {
  Load("child", "lifetime = -1");
  const auto parent = Load("parent", R"(lifetime = -1 unit_scale = 1 children = {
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

  GameObjectSetVelocity(object.get(), {0, 1, 0});
  Frame(0.75);
  EXPECT_FALSE(object->children[1]);
  EXPECT_EQ(Place(object->children[0].get()), (Float3{5, 1.75f, 0}));
  Frame(0.25);
  ASSERT_TRUE(object->children[1]);
  EXPECT_EQ(Place(object->children[1].get()), (Float3{6, 0.75f, 0}));
  EXPECT_EQ(Float3(GameObjectGetVelocity(object->children[1].get())), (Float3{0, 0, 2}));

  GameObjectSetSecondaryEnabledRecursive(object.get(), false);
  EXPECT_FALSE(object->children[1]->sound_enabled);
  object->Deactivate();
  EXPECT_FALSE(object->children[3]->active);
}

// A new game sets the clock back.
TEST_F(GameObjects, EndWhenTheirClockGoesBackOrTheirContextIsCleared) {
  const auto definition = Load("endless", "lifetime = -1");
  Frame(1);
  const auto first = definition->Spawn({});
  const RefPtr<GameObjectBase> card = new GameObjectBase;
  ScreenContextAddObject(world.get(), card);
  InitTimers();
  Frame(0);
  EXPECT_FALSE(first->alive);
  ASSERT_EQ(world->objects.size(), 1u);
  EXPECT_EQ(world->objects[0], card);

  const auto second = definition->Spawn({});
  EXPECT_TRUE(GameObjectIsAlive(second.get()));
  ScreenContextClear(world.get());
  EXPECT_FALSE(GameObjectIsAlive(second.get())) << "or its emitters would go on";
}

TEST_F(GameObjects, DoNotStartWhileTheirClockStands) {
  const auto definition = Load("late", "lifetime = -1");
  TimerPause(kClock);
  Frame(0.1);
  const auto object = definition->Spawn({});
  EXPECT_FALSE(object->alive);
  EXPECT_TRUE(world->objects.empty());
}

}  // namespace
}  // namespace tavrin
