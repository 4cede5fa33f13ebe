#include <gtest/gtest.h>

#include "game/engine/memory_stream.h"
#include "game/render/material.h"
#include "game/render/model_file.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

using Serializer = void(RenderObject*, Archive*);

constexpr const char* kEffect = "data\\effects\\standard.fx";

struct Form {
  const char* path;
  Serializer* serialize;
};

void AddElements(VertexArray* array) {
  DefWriteStream(array, VertexUsage::kPosition, 0, VertexType::kFloat3, -1);
  DefWriteStream(array, VertexUsage::kNormal, 0, VertexType::kFloat3, -1);
  DefWriteStream(array, VertexUsage::kTexture, 0, VertexType::kFloat2, -1);
  DefWriteStream(array, VertexUsage::kTangent, 0, VertexType::kFloat3, -1);
  DefWriteStream(array, VertexUsage::kBinormal, 0, VertexType::kFloat3, -1);
  DefWriteStream(array, VertexUsage::kColour, 0, VertexType::kFloat, -1);
}

// Two parts: four corners of a square with indices, and three of them without.
RefPtr<RenderObject> MakeModel() {
  RefPtr<RenderObject> object = new RenderObject;
  RenderObjectResizeMaterials(object.get(), 1);
  const RefPtr<Material> material = RenderObjectGetMaterial(object.get(), 0);
  if (material) material->effect_name = kEffect;
  RenderObjectGetMaterial(object.get(), 1)->scalars[0] = 7.5f;
  RenderObjectResizeParts(object.get(), 2);
  for (uint32_t i : {0, 1}) {
    MeshPart* const part = object->parts[i];
    part->name = String("a name that is longer than fifteen");
    part->transform.position() = Float3{0, 0, 3};
    AddElements(&part->vertices);
    DefResizeArray(&part->vertices, 4 - i);
    for (uint32_t v = 0; v < part->vertices.count; ++v) {
      const float x = v & 1, y = v / 2;
      const auto set = [&](VertexUsage usage, Float3 value) {
        FindVectorStream(&part->vertices, usage).At<Vector3>(v) = value;
      };
      set(VertexUsage::kPosition, {x * 4 - 2, y * 8, 1});
      set(VertexUsage::kNormal, {0, 0, -1});
      set(VertexUsage::kTangent, {1, 0, 0});
      set(VertexUsage::kBinormal, {0, -1, 0});
      DefFindStream(&part->vertices, VertexUsage::kTexture, 0).At<Vector2>(v) = Float2{x, 1 - y};
      DefFindStream(&part->vertices, VertexUsage::kColour, 0).At<Be<float>>(v) = 0.3f;
    }
    DefEnsureEntries(part, 1);
    part->sections[0]->material = i;
  }
  MeshPart* const part = object->parts[0];
  for (uint32_t index : {0, 1, 2, 2, 1, 3}) part->indices.push_back(index);
  part->sections[0]->count = 6u;
  object->parts[1]->sections[0]->count = 3u;
  RenderObjectApplyPart(object.get());
  return object;
}

std::string Write(RenderObject* object, Serializer* serialize) {
  Archive measure;
  serialize(object, &measure);
  MemoryStream stream;
  Archive archive(&stream);
  serialize(object, &archive);
  EXPECT_EQ(measure.size, stream.size) << "what was measured";
  return {reinterpret_cast<const char*>(stream.data.get()), stream.size};
}

void ExpectBoxes(const BoundingBox& a, const BoundingBox& b) {
  EXPECT_EQ(Float3(a.min), Float3(b.min));
  EXPECT_EQ(Float3(a.max), Float3(b.max));
}

class BinaryModel : public testing::TestWithParam<Form> {
 protected:
  RefPtr<RenderObject> Load(const std::string& bytes) const {
    const char* const path = GetParam().path;
    folder_.Write(path, bytes);
    RefPtr<RenderObject> object = new RenderObject;
    ResourceSetName(object.get(), path);
    ResourceLoad(object.get(), true);
    return object;
  }

  const tests::GameFolder folder_;
};

TEST_P(BinaryModel, ReadsBackWhatItWrote) {
  const RefPtr<RenderObject> from = MakeModel();
  const RefPtr<RenderObject> to = Load(Write(from.get(), GetParam().serialize));
  ExpectBoxes(to->bounds, {{-2, 0, 4}, {2, 8, 4}});
  ASSERT_EQ(to->parts.size(), 2u);
  ASSERT_EQ(to->materials.size(), 3u) << "one more than were written";
  EXPECT_EQ(RenderObjectGetMaterial(to.get(), 0)->effect_name, kEffect);
  EXPECT_EQ(RenderObjectGetMaterial(to.get(), 1)->scalars[0], 7.5f);
  EXPECT_EQ(to->primitive_count, 3u);
  for (uint32_t i : {0, 1}) {
    const MeshPart &a = *from->parts[i], &b = *to->parts[i];
    EXPECT_EQ(a.name, b.name);
    ExpectBoxes(a.bounds, b.bounds);
    ExpectBoxes(a.own_bounds, b.own_bounds);
    EXPECT_EQ(std::memcmp(&a.transform, &b.transform, sizeof a.transform), 0);
    EXPECT_TRUE(std::equal(a.indices.begin(), a.indices.end(), b.indices.begin(), b.indices.end()));
    ASSERT_EQ(b.sections.size(), 1u);
    EXPECT_EQ(b.sections[0]->material, i);
    EXPECT_EQ(b.sections[0]->count, a.sections[0]->count);
    ASSERT_EQ(a.vertices.size, b.vertices.size);
    const auto* const floats = reinterpret_cast<const Be<float>*>(a.vertices.data.get());
    const auto* const read = reinterpret_cast<const Be<float>*>(b.vertices.data.get());
    for (uint32_t f = 0; f < a.vertices.size / 4; ++f) EXPECT_NEAR(floats[f], read[f], 3e-4f) << f;
    EXPECT_TRUE(b.vertices.buffer && b.layout) << "ready to be drawn";
    EXPECT_EQ(bool(b.index_buffer), i == 0);
  }
}

TEST_P(BinaryModel, ADamagedOneIsEmpty) {
  const RefPtr<RenderObject> model = MakeModel();
  const auto expect_empty = [&](const std::string& bytes, const char* what) {
    const RefPtr<RenderObject> object = Load(bytes);
    ASSERT_EQ(object->parts.size(), 1u) << what;
    EXPECT_EQ(object->parts[0]->vertices.count, 0u) << what;
    EXPECT_EQ(object->primitive_count, 0u) << what;
  };
  const std::string whole = Write(model.get(), GetParam().serialize);
  for (size_t size = 0; size < whole.size(); size += 7) expect_empty(whole.substr(0, size), "cut");

  // Any word of the file may hold anything.
  for (size_t at = 0; at + 4 <= whole.size(); ++at) {
    std::string bytes = whole;
    bytes.replace(at, 4, "\xFF\xFF\xFF\xF0");
    Load(bytes);
  }
  model->parts[0]->indices[2] = 4u;
  expect_empty(Write(model.get(), GetParam().serialize), "an index of no vertex");
}

INSTANTIATE_TEST_SUITE_P(Forms, BinaryModel,
                         testing::Values(Form{"a.mesh", RenderObjectSerializePlain},
                                         Form{"a.vmesh", RenderObjectSerializeVersioned}));

}  // namespace
}  // namespace tavrin
