#include "game/ui/item_list.h"

#include <gtest/gtest.h>

#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/render_context.h"
#include "game/scene/game_object.h"
#include "game/scene/resource_node.h"
#include "game/scene/sprite.h"
#include "game/scene/text_element.h"
#include "tests/folder.h"
#include "tests/game/scene/world.h"

namespace tavrin {
namespace {

struct ItemLists : testing::Test {
  tests::GameFolder folder;

  ItemLists() { InitTimers(); }

  RefPtr<ItemList> Load(std::string_view text) {
    folder.Write("data/lists/test.lst", text);
    return GetOrLoadResource<ItemList>("data\\lists\\test.lst", true);
  }
};

template <class T>
bool Is(const RefPtr<SceneNode>& node) {
  return node && node->table == guest::virtual_table<T>.address();
}

TEST_F(ItemLists, ShowPicturesModelsAndTexts) {
  const auto context = GetOrCreateResource<RenderContext>("Flat2D");
  const auto list = Load(
      "items = {\n"
      "  0 = { source = \"data/Sky.DDS\" position = (1 2 3) scale = (2 2 2) draw_order = 7 }\n"
      "  1 = { source = \"data/tree.MESH\" axis_angle = (0 0 5 90) render_context = \"\" }\n"
      "  2 = { source = \"Good luck!\" render_context = \"Flat2D\" }\n"
      "  3 = { source = \"nothing\" enabled = no } }\n"
      "lights = { 0 = { position = (1 2 3) } }");
  EXPECT_EQ(list->lights.size(), 1u);
  ASSERT_EQ(list->items.size(), 4u);
  const auto& items = list->items;
  EXPECT_TRUE(Is<Sprite>(items[0].element));
  EXPECT_EQ(items[0].element->local.position().z, 3);
  EXPECT_EQ(items[0].element->local.m[0][0], 2);
  EXPECT_EQ(items[0].element->layer, 7);
  EXPECT_TRUE(Is<ResourceNode>(items[1].element));
  EXPECT_NEAR(items[1].element->local.m[0][1], 1, 1e-6);
  EXPECT_EQ(items[1].context, items[0].context) << "an empty name is none";
  EXPECT_TRUE(Is<TextElement>(items[2].element));
  EXPECT_EQ(context->drawables.size(), 1u);
  EXPECT_FALSE(items[3].element);

  EXPECT_FALSE(items[0].element->visible);
  list->SetShown(true);
  EXPECT_TRUE(items[0].element->visible);
  list->Load(true);
  EXPECT_TRUE(items[0].element->visible) << "also after another load";
}

TEST_F(ItemLists, AnimateTheirItemsByName) {
  folder.Write(
      "data/paths/rise.path",
      "keys = { 0 = { time = 0 position = (0 0 0) } 1 = { time = 2 position = (0 4 0) } }");
  const auto list = Load(
      "items = { 0 = { source = \"a\" position = (9 0 0) animations = {\n"
      "                0 = { name = \"vanish\" motion_path = \"data/paths/absent.path\" }\n"
      "                1 = { name = \"Appear\" motion_path = \"data/paths/rise.path\" } } }\n"
      "          1 = { source = \"b\" position = (9 0 0) } }");
  const auto& items = list->items;
  for (const char* name : {"vanish", "app", ""}) list->SetAnimation(name);
  list->Update();
  EXPECT_EQ(items[0].element->local.position().x, 9) << "without such an animation";

  list->SetAnimation("appear");
  EXPECT_EQ(items[0].element->local.position().x, 0) << "at once";
  list->items[0].animation_start = TimerNowSeconds() - 5;
  list->Update();
  EXPECT_EQ(items[0].element->local.position().x, 0);
  EXPECT_EQ(items[0].element->local.position().y, 4);
  EXPECT_EQ(items[1].element->local.position().x, 9);
  list->SetAnimation("appear");
  EXPECT_NEAR(items[0].element->local.position().y, 0, 1e-3f) << "from its beginning";
}

TEST_F(ItemLists, AreReadyOnceAllIsLoaded) {
  const RefPtr<ItemList> list = new ItemList;
  EXPECT_FALSE(list->HasAllItems());
  list->SetReady(true);
  EXPECT_TRUE(list->HasAllItems());
}

struct PlacedObjects : testing::Test, World {
  RefPtr<ItemList> list;

  void LoadList(const char* text) {
    folder.Write("data/lists/test.lst", text);
    if (list)
      list->Load(true);
    else
      list = GetOrLoadResource<ItemList>("data\\lists\\test.lst", true);
  }
};

TEST_F(PlacedObjects, StandWhereTheListSays) {
  Load("objects/tree", "lifetime = -1");
  LoadList(
      "placements = { 0 = { any = \"data/objects/tree.def\" position = (1 2 3) scale = (2 2 2) }\n"
      "               1 = { definition = \"data/objects/absent.def\" } }");
  EXPECT_FALSE(list->placements[0].object) << "not before the list is shown";
  list->Update();
  const RefPtr<GameObject> tree = list->placements[0].object;
  ASSERT_TRUE(tree);
  EXPECT_EQ(Float3(tree->transform->position()), (Float3{1, 2, 3}));
  EXPECT_EQ(tree->transform->matrix.m[0][0], 2);
  EXPECT_FALSE(list->placements[1].object);
  list->Update();
  EXPECT_EQ(list->placements[0].object, tree);

  LoadList("items = { 0 = { source = \"a\" } }");
  list->Update();
  EXPECT_FALSE(tree->active);
  ASSERT_EQ(list->placements.size(), 2u) << "they stay when the new file has none";
  EXPECT_TRUE(list->placements[0].object->active);
  LoadList("placements = { }");
  list->Update();
  EXPECT_TRUE(list->placements.empty());
}

}  // namespace
}  // namespace tavrin
