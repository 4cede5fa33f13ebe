#include "game/scene/scene_node.h"

#include <gtest/gtest.h>

#include "game/render/camera.h"
#include "game/render/gfx.h"
#include "tests/game/render/recorded_draws.h"

namespace tavrin {
namespace {

std::string drawn;

struct Thing : Extends<Thing, SceneNode> {
  explicit Thing(char name) : name(name) {}

  Be<char> name;
  Be<bool> ends;              // once it is drawn
  RefPtr<SceneNode> sibling;  // comes when this one is drawn first
  Ptr<SceneNode> parent;
};
void DrawThing(Thing* thing) {
  drawn += thing->name;
  drawn += GfxGetDepthWrite() ? 'w' : '-';
  drawn += GfxGetDepthTest() ? 't' : '-';
  if (thing->ends) thing->active = false;
  if (thing->sibling) thing->parent->children.push_back(thing->sibling);
  thing->sibling = nullptr;
}
GUEST_TABLE(Thing, 0, {kDrawContent, Fn<DrawThing>});

std::string calls;
void HideBefore(RefCountedObject*, SceneNode* node) {
  calls += '<';
  node->visible = false;
}
void EndAfter(RefCountedObject*, SceneNode* node) {
  calls += '>';
  node->active = false;
}

struct SceneNodes : testing::Test {
  static RefPtr<Thing> Add(SceneNode* parent, char name) {
    RefPtr<Thing> thing = new Thing(name);
    thing->parent = parent;
    if (parent) parent->children.push_back(thing);
    return thing;
  }
  static std::string Draw(SceneNode* node) {
    drawn.clear();
    if (!node->Draw()) drawn += '!';
    return drawn;
  }

  RecordedDraws draws;
};

TEST_F(SceneNodes, DropChildrenThatAreNotActive) {
  const auto root = Add(nullptr, 'r'), a = Add(root.get(), 'a'), b = Add(root.get(), 'b');
  const auto c = Add(b.get(), 'c');
  a->active = false;
  b->ends = true;
  EXPECT_EQ(Draw(root.get()), "rwtbwtcwt");
  EXPECT_TRUE(root->children.empty());

  // A hidden one stays, with what is below it.
  root->children.push_back(b);
  b->active = true;
  b->visible = false;
  c->active = false;
  EXPECT_EQ(Draw(root.get()), "rwt");
  ASSERT_EQ(root->children.size(), 1u);
  EXPECT_EQ(b->children.size(), 1u);
}

TEST_F(SceneNodes, DrawNewChildrenInTheNextFrame) {
  const auto root = Add(nullptr, 'r'), a = Add(root.get(), 'a');
  a->sibling = new Thing('b');
  EXPECT_EQ(Draw(root.get()), "rwtawt");
  EXPECT_EQ(Draw(root.get()), "rwtawtbwt");
}

TEST_F(SceneNodes, SetTheDepthTestForThoseBelow) {
  const auto root = Add(nullptr, 'r'), off = Add(root.get(), 'a'), below = Add(off.get(), 'b');
  const auto on = Add(off.get(), 'c'), after = Add(root.get(), 'd');
  off->depth_test = 5;
  on->depth_test = 1;
  after->depth_write = false;
  EXPECT_EQ(Draw(root.get()), "rwtaw-bw-cwtd-t");
}

TEST_F(SceneNodes, CallTheirOwnerWhileItLives) {
  calls.clear();
  RefPtr<RefCountedObject> owner = new RefCountedObject;
  const auto node = Add(nullptr, 'n');
  node->SetDrawCallbacks(owner.get(), Fn<HideBefore>, Fn<EndAfter>);
  EXPECT_EQ(Draw(node.get()), "!");
  EXPECT_EQ(calls, "<>");
  owner = nullptr;
  node->active = node->visible = true;
  EXPECT_EQ(Draw(node.get()), "nwt");
  EXPECT_EQ(calls, "<>");
}

TEST_F(SceneNodes, KnowTheirPlaceInTheWorld) {
  const RefPtr<Camera> camera = new Camera;
  const Vector3 eye(0, -10, 0), target(0, 0, 0), up(0, 0, 1);
  camera->LookAt(eye, target, up);
  SetActiveCamera(camera.get());
  const auto root = Add(nullptr, 'r'), node = Add(root.get(), 'n');
  root->SetPosition({1, 2, 3});
  const Vector4 half_turn(0, 0, 1, 3.14159265f);
  root->SetAxisAngle(half_turn);
  EXPECT_FLOAT_EQ(root->transposed.m[1][3], 2);
  node->local.Translate({1, 0, 0});
  node->tracks_world = true;
  Draw(root.get());
  const auto [x, y, z] = Float3(node->world.position());
  EXPECT_NEAR(x, 0, 1e-5);
  EXPECT_NEAR(y, 2, 1e-5);
  EXPECT_NEAR(z, 3, 1e-5);

  // Its axes are those of the camera, whatever its parent does.
  node->faces_camera = true;
  const Vector4 none(0, 0, 1, 0);
  root->SetAxisAngle(none);
  Draw(root.get());
  EXPECT_NEAR(node->world.m[2][1], -1, 1e-5);
  EXPECT_NEAR(node->world.m[1][2], 1, 1e-5);
  SetActiveCamera(nullptr);
}

}  // namespace
}  // namespace tavrin
