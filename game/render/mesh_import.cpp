// Models in the X format, as modelling programs write them.
#include <algorithm>
#include <cstring>
#include <string>

#include "console/format.h"
#include "console/x_file.h"
#include "game/core/title.h"
#include "game/engine/content_package.h"
#include "game/render/material.h"
#include "game/render/model_file.h"

namespace tavrin {
namespace {

constexpr title::Text kTrace{0x8202D1BC}, kEffectPath{0x8202D0F0}, kTexturePath{0x8202D114};
constexpr title::Float kByteUnit{0x8200C008};
constexpr title::Global<Vector4> kWhite{0x826A266C};

// What an effect's default value sets in the material, by its name.
constexpr title::Text kTextures[] = {
    {0x8202D108}, {0x8202D128}, {0x8202D134}, {0x8202D140}, {0x8202D14C}};
constexpr title::Text kVectors[] = {{0x8202D158}, {0x8202D16C}, {0x8202D180}, {0x8202D194}};
constexpr title::Text kScalar{0x8202D1A8};

// Only the name of the file counts, not the folder that it had on another machine.
PathBuffer PathIn(const char* format, const std::string& file) {
  PathBuffer path;
  console::Format(path, format, PathLastComponent(file.c_str()));
  return path;
}

template <size_t N>
int FindName(const title::Text (&names)[N], const std::string& name) {
  for (size_t i = 0; i < N; ++i)
    if (std::strcmp(names[i], name.c_str()) == 0) return static_cast<int>(i);
  return -1;
}

Vector4 ColourOf(uint32_t packed) {
  const auto byte = [&](int shift) {
    return static_cast<float>(packed >> shift & 0xFF) * kByteUnit;
  };
  return {byte(24), byte(16), byte(8), byte(0)};
}

void ApplyDefault(Material* material, const console::XEffect::Default& value) {
  using Default = console::XEffect::Default;
  const std::vector<float>& floats = value.floats;
  if (const int stage = FindName(kTextures, value.name); stage >= 0) {
    if (value.type == Default::kText)
      MaterialSetTextureByName(material, stage, PathIn(kTexturePath, value.text).c_str());
  } else if (const int index = FindName(kVectors, value.name); index >= 0) {
    if (value.type != Default::kWord && floats.size() < 4) return;
    const Vector4 vector = value.type == Default::kWord
                               ? ColourOf(value.word)
                               : Vector4{floats[0], floats[1], floats[2], floats[3]};
    MaterialSetParamVec4(material, index, &vector);
  } else if (std::strcmp(kScalar, value.name.c_str()) == 0 && !floats.empty()) {
    material->scalars[0] = floats[0];
  }
}

void CopyVertices(const console::XMesh& mesh, VertexArray* array) {
  for (const auto& [channel, values] : mesh.channels)
    DefWriteStream(array, static_cast<VertexUsage>(channel.usage), channel.usage_index,
                   static_cast<VertexType>(values.components - 1), -1);
  DefResizeArray(array, mesh.vertex_count);
  auto* to = reinterpret_cast<Be<float>*>(array->data.get());
  for (size_t vertex = 0; vertex < array->count; ++vertex) {
    for (const auto& [channel, values] : mesh.channels)
      to = std::copy_n(&values.floats[vertex * values.components], values.components, to);
  }
}

// One section for each run of faces, with a material of its own.
void MakeSections(const console::XMesh& mesh, RenderObject* object, MeshPart* part) {
  const auto count = static_cast<uint32_t>(mesh.ranges.size());
  RenderObjectResizeMaterials(object, count);
  DefEnsureEntries(part, count);
  for (uint32_t i = 0; i < part->sections.size(); ++i) {
    const auto& [first_face, face_count, effect] = mesh.ranges[i];
    MeshSection* const section = part->sections[i];
    section->material = i;
    section->first = first_face * 3;
    section->count = face_count * 3;
    const RefPtr<Material> material = RenderObjectGetMaterial(object, i);
    for (int vector : {0, 1, 2}) MaterialSetParamVec4(material.get(), vector, kWhite);
    if (!effect.file.empty()) material->effect_name = PathIn(kEffectPath, effect.file);
    for (const auto& value : effect.defaults) ApplyDefault(material.get(), value);
  }
}

// The files have their third axis up, the game its second.
void TurnUp(VertexArray* array) {
  for (const auto usage : {VertexUsage::kPosition, VertexUsage::kNormal, VertexUsage::kBinormal,
                           VertexUsage::kTangent}) {
    const VertexStream vectors = FindVectorStream(array, usage);
    for (uint32_t i = 0; vectors && i < array->count; ++i) {
      Vector3& vector = vectors.At<Vector3>(i);
      const Float3 old = vector;
      vector = Float3{old.x, -old.z, old.y};
    }
  }
}

}  // namespace

void RenderObjectImportMesh(RenderObject* object, const char* path) {
  console::Print(kTrace, path);
  if (!path) return;
  RenderObjectResizeParts(object, 0);
  RenderObjectResizeParts(object, 1);
  MeshPart* const part = RenderObjectGetPart(object, 0);
  PathBuffer full;
  ResolveGamePath(&full, path);
  console::XMesh mesh;
  if (!part || !console::LoadMeshFromXFile(full.c_str(), &mesh)) return;
  CopyVertices(mesh, &part->vertices);
  part->indices.resize(static_cast<uint32_t>(mesh.indices.size()));
  std::copy_n(mesh.indices.begin(), part->indices.size(), part->indices.begin());
  MakeSections(mesh, object, part);
  TurnUp(&part->vertices);
  FinishModel(object, path, true);
  RenderObjectApplyPart(object);
}

GUEST_FUNCTION(0x821FA1E8, RenderObjectImportMesh);

}  // namespace tavrin
