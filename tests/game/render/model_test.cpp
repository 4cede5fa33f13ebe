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
  array->AddElement(VertexUsage::kPosition, 0, VertexType::kFloat3, -1);
  array->AddElement(VertexUsage::kNormal, 0, VertexType::kFloat3, -1);
  array->AddElement(VertexUsage::kTexture, 0, VertexType::kFloat2, -1);
  array->AddElement(VertexUsage::kTangent, 0, VertexType::kFloat3, -1);
  array->AddElement(VertexUsage::kBinormal, 0, VertexType::kFloat3, -1);
  array->AddElement(VertexUsage::kColour, 0, VertexType::kFloat, -1);
}

// Two parts: four corners of a square with indices, and three of them without.
RefPtr<RenderObject> MakeModel() {
  RefPtr<RenderObject> object = new RenderObject;
  object->ResizeMaterials(1);
  const RefPtr<Material> material = object->GetMaterial(0);
  if (material) material->effect_name = kEffect;
  object->GetMaterial(1)->scalars[0] = 7.5f;
  object->ResizeParts(2);
  for (uint32_t i : {0, 1}) {
    MeshPart* const part = object->parts[i];
    part->name = String("a name that is longer than fifteen");
    part->transform.position() = Float3{0, 0, 3};
    AddElements(&part->vertices);
    part->vertices.Resize(4 - i);
    for (uint32_t v = 0; v < part->vertices.count; ++v) {
      const float x = v & 1, y = v / 2;
      const auto set = [&](VertexUsage usage, Float3 value) {
        part->vertices.FindVectorStream(usage).At<Vector3>(v) = value;
      };
      set(VertexUsage::kPosition, {x * 4 - 2, y * 8, 1});
      set(VertexUsage::kNormal, {0, 0, -1});
      set(VertexUsage::kTangent, {1, 0, 0});
      set(VertexUsage::kBinormal, {0, -1, 0});
      part->vertices.FindStream(VertexUsage::kTexture, 0).At<Vector2>(v) = Float2{x, 1 - y};
      part->vertices.FindStream(VertexUsage::kColour, 0).At<Be<float>>(v) = 0.3f;
    }
    part->ResizeSections(1);
    part->sections[0]->material = i;
  }
  MeshPart* const part = object->parts[0];
  for (uint32_t index : {0, 1, 2, 2, 1, 3}) part->indices.push_back(index);
  part->sections[0]->count = 6u;
  object->parts[1]->sections[0]->count = 3u;
  object->UpdateBounds();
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

RefPtr<RenderObject> Load(const char* path) {
  RefPtr<RenderObject> object = new RenderObject;
  object->SetFileName(path);
  object->Load(true);
  return object;
}

void ExpectEmpty(const RenderObject& object, const std::string& what) {
  ASSERT_EQ(object.parts.size(), 1u) << what;
  EXPECT_EQ(object.parts[0]->vertices.count, 0u) << what;
  EXPECT_TRUE(object.parts[0]->indices.empty()) << what;
  EXPECT_EQ(object.materials.size(), 1u) << what;
}

class BinaryModel : public testing::TestWithParam<Form> {
 protected:
  RefPtr<RenderObject> Read(const std::string& bytes) const {
    const RefPtr<RenderObject> object = new RenderObject;
    void* const memory = TrackedNew(bytes.size() + 1);
    std::memcpy(memory, bytes.data(), bytes.size());
    MemoryStream stream(memory, bytes.size());
    Archive archive(&stream);
    GetParam().serialize(object.get(), &archive);
    TrackedDelete(memory);
    return object;
  }
};

TEST_P(BinaryModel, ReadsBackWhatItWrote) {
  const RefPtr<RenderObject> from = MakeModel();
  const tests::GameFolder folder;
  folder.Write(GetParam().path, Write(from.get(), GetParam().serialize));
  const RefPtr<RenderObject> to = Load(GetParam().path);
  ExpectBoxes(to->bounds, {{-2, 0, 4}, {2, 8, 4}});
  ASSERT_EQ(to->parts.size(), 2u);
  ASSERT_EQ(to->materials.size(), 3u) << "one more than were written";
  EXPECT_EQ(to->GetMaterial(0)->effect_name, kEffect);
  EXPECT_EQ(to->GetMaterial(1)->scalars[0], 7.5f);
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
  const RefPtr<Material> last = model->GetMaterial(1);
  if (last) last->effect_name = kEffect;  // ends the file
  const std::string whole = Write(model.get(), GetParam().serialize);
  for (size_t size = 0; size < whole.size(); size += 29)
    ExpectEmpty(*Read(whole.substr(0, size)), "cut after " + std::to_string(size));
  ExpectEmpty(*Read(whole.substr(0, whole.size() - 1)), "without the last letter");
  // Any place may hold anything, such as a number that is too large.
  for (size_t at = 0; at + 4 <= whole.size(); at += 5) {
    std::string bytes = whole;
    Read(bytes.replace(at, 4, "\x7F\xFF\xFF\xF0"));
  }
  model->parts[0]->indices[2] = 4u;
  ExpectEmpty(*Read(Write(model.get(), GetParam().serialize)), "an index of no vertex");
}

INSTANTIATE_TEST_SUITE_P(Forms, BinaryModel,
                         testing::Values(Form{"a.mesh", RenderObjectSerializePlain},
                                         Form{"a.vmesh", RenderObjectSerializeVersioned}));

TEST(MeshPart, HasBoundsAroundPositionsOfFourNumbersToo) {
  MeshPart part;
  part.vertices.AddElement(VertexUsage::kPosition, 0, VertexType::kFloat4, -1);
  part.vertices.Resize(2);
  const VertexStream positions = part.vertices.FindStream(VertexUsage::kPosition, 0);
  positions.At<Vector4>(0) = Float4{-1, 0, 2, 1};
  positions.At<Vector4>(1) = Float4{3, 5, 2, 1};
  part.ComputeBounds();
  ExpectBoxes(part.bounds, {{-1, 0, 2}, {3, 5, 2}});
}

constexpr const char* kText = R"(
material_list (2) = {
  material = 0 {
    name = "standard.fx"
    texture_0 = "data\gfx\white.dds" texture_1 = "" texture_2 = "" texture_3 = "absent.dds"
    texture_5 = "data\gfx\blank.dds"  // 4 and 5 may be left out
    diffuse = 0.5 0.25 1 vector1 = 1 2 3 vector2 = 4 5 6
    value_a = 2.5 value_c = -3 cull_mode = 2
  }
  material = 1 {
    name = "sprite.fx"
    texture_0 = "" texture_1 = "" texture_2 = "" texture_3 = ""
    diffuse = 1 1 1 vector1 = 1 1 1 vector2 = 1 1 1 value_a = 0
  }
}
part {
  transform = { 1 0 0 5  0 1 0 6  0 0 1 7  0 0 0 1 }
  section = { material = 1 first_index = 0 end_index = 3 }
  section = { material = 0 first_index = 3 end_index = 6 }
  vertices (3) = {
    uv_sets = 1 colours
    0 0 0  0 0 1  0.25 0.25  1 0 0  0 1 0  0.5 0.25 1
    2 0 0  0 0 1  1 0        1 0 0  0 1 0  1 0 0
    0 3 0  0 0 1  0 1        1 0 0  0 1 0  0 1 1
  }
  indices (6) = { 0 1 2 0 2 1 }
}
part {
  primitive_type = 6
  transform = { 1 0 0 0  0 1 0 0  0 0 1 0  0 0 0 1 }
  vertices (1) = { uv_sets = 0 -1 -2 -3 0 0 1 }
  indices (0) = { }
}
)";

TEST(TextModel, ReadsMaterialsAndParts) {
  const tests::GameFolder folder;
  folder.Write("a.mdl", kText);
  const RefPtr<RenderObject> object = Load("a.mdl");
  ASSERT_EQ(object->materials.size(), 3u) << "one more than in the file";
  const RefPtr<Material> material = object->GetMaterial(0);
  EXPECT_EQ(material->effect_name, kEffect);
  EXPECT_EQ(Float4(material->vectors[0]), (Float4{0.5f, 0.25f, 1, 1}));
  EXPECT_EQ(Float4(material->vectors[2]), (Float4{4, 5, 6, 1}));
  EXPECT_EQ(material->scalars[0], 2.5f);
  EXPECT_EQ(material->scalars[1], Material().scalars[1]) << "left out";
  EXPECT_EQ(material->scalars[2], -3);
  EXPECT_EQ(material->cull, Material::Cull::kCounterClockwise);

  ASSERT_EQ(object->parts.size(), 2u);
  const MeshPart& part = *object->parts[0];
  EXPECT_EQ(Float3(part.transform.position()), (Float3{5, 6, 7})) << "given by columns";
  ASSERT_EQ(part.sections.size(), 2u);
  EXPECT_EQ(part.sections[0]->material, 1u);
  EXPECT_EQ(part.sections[1]->first, 3u);
  EXPECT_EQ(part.sections[1]->count, 3u);
  EXPECT_EQ(part.vertices.stride, 60u);
  const VertexStream uvs = part.vertices.FindStream(VertexUsage::kTexture, 0);
  EXPECT_EQ(Float2(uvs.At<Vector2>(0)), (Float2{0.25f, 0.75f})) << "the file counts from below";
  const VertexStream colours = part.vertices.FindStream(VertexUsage::kColour, 0);
  EXPECT_EQ(colours.At<Be<float>>(0), 0.5f) << "of three numbers";
  ExpectBoxes(part.bounds, {{5, 6, 7}, {7, 9, 7}});
  ExpectBoxes(part.own_bounds, {{0, 0, 0}, {2, 3, 0}});
  EXPECT_EQ(part.CountPrimitives(), 2u);
  EXPECT_EQ(object->parts[1]->primitive, PrimitiveType::kTriangleStrip);
  ExpectBoxes(object->bounds, {{-1, -2, -3}, {7, 9, 7}});
}

TEST(TextModel, ADamagedOneIsEmpty) {
  const tests::GameFolder folder;
  const std::string text = kText, first_part = text.substr(0, text.find("part {\n  primitive"));
  const auto load = [&](std::string_view bytes) {
    folder.Write("a.mdl", bytes);
    return Load("a.mdl");
  };
  for (size_t size = text.find('('); size < first_part.size() - 2; size += 41)
    ExpectEmpty(*load(text.substr(0, size)), "cut after " + std::to_string(size));
  const auto expect_empty = [&](const char* old, const char* changed) {
    std::string bytes = text;
    ExpectEmpty(*load(bytes.replace(bytes.find(old), std::strlen(old), changed)), changed);
  };
  expect_empty("material_list (2)", "material_list (2000000000)");
  expect_empty("vertices (3)", "vertices (300000000)");
  expect_empty("vertices (3)", "vertices (-3)");
  expect_empty("indices (6)", "indices (1000000)");
  expect_empty("0 1 2 0 2 1", "0 1 2 0 3 1");

  std::string bytes = text;
  const std::string_view section = "material = 0 first_index = 3 end_index = 6";
  bytes.replace(bytes.find(section), section.size(), "material = 9 first_index = 3 end_index = 9");
  const std::string_view kind = "primitive_type = 6";
  bytes.replace(bytes.find(kind), kind.size(), "primitive_type = 2000000000");
  for (const char* effect : {"standard.fx", "sprite.fx"})
    folder.Write((std::string("data/effects/") + effect).c_str(), "");
  const int traps = guest::TrapCount();
  const RefPtr<RenderObject> object = load(bytes);
  const auto& sections = object->parts[0]->sections;
  EXPECT_EQ(sections[1]->count, 3u);
  EXPECT_TRUE(sections[0]->effect);
  EXPECT_FALSE(sections[1]->effect) << "which its material would name";
  EXPECT_TRUE(object->parts[1]->sections.empty()) << "nobody knows how to draw that part";
  EXPECT_EQ(guest::TrapCount(), traps);
}

// Two squares that share a side, each with an effect of its own.
constexpr const char* kMesh = R"(xof 0303txt 0032
Mesh Squares {
  6; 0;0;5;, 1;0;5;, 2;0;5;, 0;1;5;, 1;1;5;, 2;1;5;;
  2; 4;0,1,4,3;, 4;1,2,5,4;;
  MeshMaterialList { 2; 2; 0, 1;
    Material { 1;0;0;1;; 1; 0;0;0;; 0;0;0;;
      EffectInstance { "c:\\art\\standard.fx";
        EffectParamString { "Texture1"; "c:\\art\\gfx\\absent.dds"; }
        EffectParamFloats { "Texture2"; 1; 7.0; }
        EffectParamFloats { "MaterialColour"; 4; 1.0, 0.5, 0.25, 1.0; }
        EffectParamFloats { "MaterialScalar0"; 1; 7.0; }
        EffectParamFloats { "MaterialVector2"; 1; 7.0; }
        EffectParamDWord { "MaterialVector1"; 4278190335; } } }
    Material { 0;0;0;1;; 0; 0;0;0;; 0;0;0;; } }
})";

TEST(ImportedModel, HasASectionForEachMaterial) {
  const tests::GameFolder folder;
  folder.Write("a.x", kMesh);
  const RefPtr<RenderObject> object = Load("a.x");
  EXPECT_EQ(object->materials.size(), 3u);
  ASSERT_EQ(object->parts.size(), 1u);
  const MeshPart& part = *object->parts[0];
  ASSERT_EQ(part.sections.size(), 2u);
  EXPECT_EQ(part.sections[1]->material, 1u);
  EXPECT_EQ(part.sections[1]->first, 6u);
  EXPECT_EQ(part.sections[1]->count, 6u);
  ExpectBoxes(object->bounds, {{0, -5, 0}, {2, -5, 1}});
  const RefPtr<Material> material = object->GetMaterial(0);
  EXPECT_EQ(material->effect_name, kEffect);
  EXPECT_EQ(Float4(material->vectors[0]), (Float4{1, 0.5f, 0.25f, 1}));
  EXPECT_EQ(Float4(material->vectors[1]), (Float4{1, 0, 0, 1})) << "a packed colour";
  EXPECT_EQ(Float4(material->vectors[2]), (Float4{1, 1, 1, 1})) << "too few numbers";
  EXPECT_EQ(material->scalars[0], 7);
  EXPECT_EQ(material->set_mask >> 16, 1u << 1) << "a number is no texture's name";

  folder.Write("a.x", std::string_view(kMesh).substr(0, 300));
  EXPECT_EQ(Load("a.x")->parts[0]->vertices.count, 0u) << "cut";
}

TEST(VertexArray, KeepsItsElementsInOrder) {
  VertexArray array;
  const auto add = [&](VertexUsage usage, VertexType type, int32_t position) {
    array.AddElement(usage, 0, type, position);
  };
  add(VertexUsage::kPosition, VertexType::kFloat3, -1);
  add(VertexUsage::kTexture, VertexType::kFloat2, -1);
  array.Resize(6);
  EXPECT_EQ(array.stride, 20u);
  EXPECT_EQ(array.size, 120u);
  const VertexStream uvs = array.FindStream(VertexUsage::kTexture, 0);
  EXPECT_EQ(uvs.first - array.data, 12);
  EXPECT_EQ(uvs.stride, 20u);
  EXPECT_FALSE(array.FindStream(VertexUsage::kTexture, 1));

  add(VertexUsage::kColour, VertexType::kFloat, 0);
  add(VertexUsage::kPosition, VertexType::kFloat4, 7);
  std::string order;
  for (const VertexElement& element : array.elements)
    order += std::to_string(static_cast<int>(VertexUsage(element.usage))) + "@" +
             std::to_string(element.offset) + " ";
  EXPECT_EQ(order, "10@0 5@4 0@12 ");
  EXPECT_EQ(array.stride, 28u);
  EXPECT_EQ(array.capacity, 6u);

  array.Resize(~0u);
  EXPECT_EQ(array.count, 0u) << "there isn't so much memory";
  EXPECT_FALSE(array.data);
}

TEST(MeshPart, CountsItsPrimitives) {
  MeshPart part;
  part.ResizeSections(1);
  part.sections[0]->count = 7u;
  constexpr uint32_t kCounts[] = {7, 7, 3, 6, 2, 5, 5, 7};
  for (uint32_t type = 0; type < 8; ++type) {
    part.primitive = static_cast<PrimitiveType>(type);
    EXPECT_EQ(part.CountSectionPrimitives(0), kCounts[type]) << type;
  }
}

}  // namespace
}  // namespace tavrin
