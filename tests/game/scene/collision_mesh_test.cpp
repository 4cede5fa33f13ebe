#include "game/scene/collision_mesh.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "game/core/random.h"
#include "game/render/render_object.h"

namespace tavrin {
namespace {

BoundingBox RandomBox(float size) {
  const auto whole = [] { return std::floor(RandomFloat() * 12); };  // many touch each other
  const Float3 corner{whole(), whole(), whole()};
  return {corner, corner + Float3{whole(), whole(), whole()} * size};
}

TEST(BoxIndexes, FindWhatOverlaps) {
  BoxIndex index;
  Vector<Ptr<BoxIndexEntry>> found;
  const BoundingBox all{{-99, -99, -99}, {99, 99, 99}};
  index.Build();
  index.Query(all, &found);
  EXPECT_TRUE(found.empty());

  std::vector<BoundingBox> boxes;
  for (uint32_t i = 0; i < 100; ++i) {
    boxes.push_back(RandomBox(0.25f));
    index.Add(boxes.back(), i);
  }
  index.Build();
  for (int i = 0; i < 200; ++i) {
    const BoundingBox box = RandomBox(0.5f);
    std::set<uint32_t> expected, ids;
    for (uint32_t id = 0; id < boxes.size(); ++id) {
      const BoundingBox& other = boxes[id];
      const auto meet = [&](auto axis) {
        return other.min.*axis <= box.max.*axis && other.max.*axis >= box.min.*axis;
      };
      if (meet(&Vector3::x) && meet(&Vector3::y) && meet(&Vector3::z)) expected.insert(id);
    }
    found.clear();
    index.Query(box, &found);
    for (const Ptr<BoxIndexEntry>& entry : found) ids.insert(entry->id);
    EXPECT_EQ(ids, expected);
    EXPECT_EQ(found.size(), expected.size());
  }
}

// Upright squares, one behind the other on the z axis.
RefPtr<CollisionMesh> MakeWalls(std::initializer_list<float> places) {
  const RefPtr<RenderObject> model = new RenderObject;
  MeshPart* const part = model->GetPart(0);
  part->vertices.AddElement(VertexUsage::kPosition, 0, VertexType::kFloat3, -1);
  part->vertices.Resize(static_cast<uint32_t>(4 * places.size()));
  const VertexStream corners = part->vertices.FindStream(VertexUsage::kPosition, 0);
  uint32_t first = 0;
  for (const float z : places) {
    constexpr Float2 kCorners[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    for (uint32_t i = 0; i < 4; ++i)
      corners.At<Vector3>(first + i) = Vector3(kCorners[i].x, kCorners[i].y, z);
    for (const uint32_t i : {0, 1, 2, 0, 2, 3}) part->indices.push_back(first + i);
    first += 4;
  }
  for (const uint32_t i : {0u, 1u, 9999u, 5u}) part->indices.push_back(i);  // damaged
  RefPtr<CollisionMesh> mesh = new CollisionMesh;
  mesh->Build(model);
  mesh->SetReady(true);
  return mesh;
}

TEST(CollisionMeshes, AreHitFromBothSidesWhereTheyAreNearest) {
  const auto mesh = MakeWalls({3, 1, 2});
  EXPECT_EQ(mesh->triangles.size(), 6u);
  const auto hit = [&](Vector3 from, Vector3 to) {
    CollisionHit hit;
    return mesh->FindHit(from, to, &hit) ? +hit.point.z : -1;
  };
  EXPECT_EQ(hit({0.5f, 0, 0}, {0.5f, 0, 9}), 1);
  EXPECT_EQ(hit({0.5f, 0, 9}, {0.5f, 0, 0}), 3);
  EXPECT_EQ(hit({0.5f, 0, 0}, {0.5f, 0, 1}), -1) << "only touched";
  EXPECT_EQ(hit({0, 0, 0}, {0, 0, 9}), 1) << "between two triangles";
  EXPECT_EQ(hit({1.01f, 0, 0}, {1.01f, 0, 9}), -1);
  EXPECT_EQ(hit({0, 0, 1.5f}, {0, 0, 1.5f}), -1);
  mesh->SetReady(false);
  EXPECT_EQ(hit({0.5f, 0, 0}, {0.5f, 0, 9}), -1);
}

TEST(CollisionMeshes, CountAsLongAsTheyLive) {
  const auto near = MakeWalls({1});
  auto gone = MakeWalls({2}), far = MakeWalls({3});
  for (const auto& mesh : {near, gone, far}) mesh->Register();
  const Vector3 from(0, 0.5f, 0), to(0, 0.5f, 9);
  CollisionHit hit;
  gone = nullptr;
  ASSERT_TRUE(CollideWithRegisteredMeshes(from, to, &hit));
  EXPECT_EQ(hit.point.z, 3.0f) << "the last one counts";
  far = nullptr;
  ASSERT_TRUE(CollideWithRegisteredMeshes(from, to, &hit));
  EXPECT_EQ(hit.point.z, 1.0f);
  ClearCollisionMeshRegistry();
  EXPECT_FALSE(CollideWithRegisteredMeshes(from, to, &hit));
}

}  // namespace
}  // namespace tavrin
