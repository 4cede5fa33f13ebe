// Models in the X format, as modelling programs write them.
#include <cstring>

#include "console/d3dx.h"
#include "console/format.h"
#include "game/core/title.h"
#include "game/engine/content_package.h"
#include "game/render/geometry_buffers.h"
#include "game/render/material.h"
#include "game/render/model_file.h"

namespace tavrin {
namespace {

constexpr title::Text kTrace{0x8202D1BC}, kTexturePath{0x8202D114};
constexpr uint32_t kOptions = 0x111;  // in system memory, with 32-bit indices

// The names of an effect's values whose defaults go into the material.
constexpr title::Text kTextures[] = {
    {0x8202D108}, {0x8202D128}, {0x8202D134}, {0x8202D140}, {0x8202D14C}};
constexpr title::Text kVectors[] = {{0x8202D158}, {0x8202D16C}, {0x8202D180}, {0x8202D194}};
constexpr title::Text kScalar{0x8202D1A8};

// Only the name of the file counts, not the folder that it had on another machine.
PathBuffer PathIn(const char* format, const char* file) {
  PathBuffer path;
  console::Format(path, format, PathLastComponent(file));
  return path;
}

template <size_t N>
int FindName(const title::Text (&names)[N], const char* name) {
  for (size_t i = 0; i < N; ++i)
    if (std::strcmp(names[i], name) == 0) return static_cast<int>(i);
  return -1;
}

void ApplyDefault(Material* material, const console::EffectDefault& value) {
  using Default = console::EffectDefault;
  if (const int stage = FindName(kTextures, value.name); stage >= 0) {
    const auto* const file = static_cast<const char*>(value.value.get());
    if (value.type == Default::kText)
      material->SetTextureByName(stage, PathIn(kTexturePath, file).c_str());
  } else if (const int index = FindName(kVectors, value.name); index >= 0) {
    if (value.type == Default::kWord) {
      const uint32_t colour = *static_cast<const Be<uint32_t>*>(value.value.get());
      material->SetVector(index, UnpackColour(colour));
    } else if (value.type == Default::kFloats && value.size >= sizeof(Vector4)) {
      material->SetVector(index, *static_cast<const Vector4*>(value.value.get()));
    }
  } else if (std::strcmp(kScalar, value.name) == 0 && value.type == Default::kFloats &&
             value.size >= sizeof(float)) {
    material->scalars[0] = *static_cast<const Be<float>*>(value.value.get());
  }
}

void CopyVertices(console::Mesh* mesh, VertexArray* array) {
  for (const console::VertexElement& element : mesh->elements)
    if (element.type != ~0u)
      array->AddElement(static_cast<VertexUsage>(element.usage), element.usage_index,
                        DeclTypeToVertexType(element.type), -1);
  array->Resize(mesh->GetVertexCount());
  Ptr<void> data;
  if (mesh->LockVertices(0, &data) != 0) return;
  if (array->data) std::memcpy(array->data, data, array->size);
  mesh->UnlockVertices();
}

void CopyIndices(console::Mesh* mesh, Vector<Be<uint32_t>>* indices) {
  Ptr<void> data;
  if (mesh->LockIndices(0, &data) != 0) return;
  indices->resize(mesh->GetFaceCount() * 3);
  if (!indices->empty()) std::memcpy(indices->data(), data, indices->size() * 4);
  mesh->UnlockIndices();
}

void ApplyEffect(Material* material, const console::EffectInstance& effect) {
  if (effect.file) material->effect_name = PathIn(kEffectPath, effect.file);
  for (uint32_t i = 0; i < effect.default_count; ++i) ApplyDefault(material, effect.defaults[i]);
}

// One section for each run of faces, with a material of its own.
void MakeSections(const console::Mesh* mesh, const console::DataBuffer* effects,
                  RenderObject* object, MeshPart* part) {
  const auto* const instances = static_cast<const console::EffectInstance*>(effects->data.get());
  auto ranges = mesh->ranges;
  const bool has_instances = !ranges.empty();
  if (ranges.empty()) ranges.push_back({0, 0, mesh->face_count, 0, mesh->vertex_count});
  const auto count = static_cast<uint32_t>(ranges.size());
  object->ResizeMaterials(count);
  part->ResizeSections(count);
  for (uint32_t i = 0; i < part->sections.size(); ++i) {
    MeshSection* const section = part->sections[i];
    section->material = i;
    section->first = ranges[i].first_face * 3;
    section->count = ranges[i].face_count * 3;
    const RefPtr<Material> material = object->GetMaterial(i);
    for (int vector : {0, 1, 2}) material->SetVector(vector, kWhite);
    if (has_instances) ApplyEffect(material.get(), instances[i]);
  }
}

// The files have their third axis up, the game its second.
void TurnUp(VertexArray* array) {
  for (const auto usage : {VertexUsage::kPosition, VertexUsage::kNormal, VertexUsage::kBinormal,
                           VertexUsage::kTangent}) {
    const VertexStream vectors = array->FindVectorStream(usage);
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
  object->ResizeParts(0);
  object->ResizeParts(1);
  MeshPart* const part = object->GetPart(0);
  PathBuffer full;
  ResolveGamePath(&full, path);
  Ptr<console::DataBuffer> effects;
  Ptr<console::Mesh> mesh;
  if (!part || console::LoadMeshFromXFile(full.c_str(), kOptions, nullptr, nullptr, nullptr,
                                          &effects, nullptr, &mesh) != 0)
    return;
  CopyVertices(mesh, &part->vertices);
  CopyIndices(mesh, &part->indices);
  MakeSections(mesh, effects, object, part);
  TurnUp(&part->vertices);
  mesh->Release();
  effects->Release();
  FinishModel(object, path, true);
  object->UpdateBounds();
}

GUEST_FUNCTION(0x821FA1E8, RenderObjectImportMesh);

}  // namespace tavrin
