#include <algorithm>
#include <cstring>

#include "console/d3dx.h"
#include "console/error.h"
#include "console/file.h"
#include "console/x_file.h"
#include "guest/function.h"

namespace console {
namespace {

using guest::Be;
using guest::Fn;
using guest::Ptr;

constexpr uint32_t kFloatTypes[] = {0x002C83A4, 0x002C23A5, 0x002A23B9, 0x001A23A6};

// Lays things out one after another. Without a place, it only measures.
class Packer {
 public:
  explicit Packer(void* place) : place_(static_cast<std::byte*>(place)) {}

  template <class T>
  T* Put(const T* data, size_t count) {
    std::byte* const to = place_ ? place_ + used_ : nullptr;
    if (to && count) std::memcpy(to, data, count * sizeof(T));
    used_ += (count * sizeof(T) + 3) / 4 * 4;
    return reinterpret_cast<T*>(to);
  }
  const char* Put(const std::string& text) { return Put(text.c_str(), text.size() + 1); }
  uint32_t used() const { return static_cast<uint32_t>(used_); }

 private:
  std::byte* const place_;
  size_t used_ = 0;
};

EffectDefault PackDefault(Packer& packer, const XEffect::Default& from) {
  EffectDefault to;
  to.name = packer.Put(from.name);
  to.type = static_cast<uint32_t>(from.type);
  if (from.type == XEffect::Default::kText) {
    to.size = static_cast<uint32_t>(from.text.size() + 1);
    to.value = const_cast<char*>(packer.Put(from.text));
  } else if (from.type == XEffect::Default::kFloats) {
    const std::vector<Be<float>> floats(from.floats.begin(), from.floats.end());
    to.size = static_cast<uint32_t>(floats.size() * sizeof(float));
    to.value = packer.Put(floats.data(), floats.size());
  } else {
    const Be<uint32_t> word = from.word;
    to.size = 4u;
    to.value = packer.Put(&word, 1);
  }
  return to;
}

// The instances come first, then what they point at.
uint32_t PackEffects(const XMesh& mesh, void* place) {
  Packer packer(place);
  std::vector<EffectInstance> instances(mesh.ranges.size());
  EffectInstance* const first = packer.Put(instances.data(), instances.size());
  for (size_t i = 0; i < instances.size(); ++i) {
    const XEffect& effect = mesh.ranges[i].effect;
    std::vector<EffectDefault> defaults;
    for (const auto& value : effect.defaults) defaults.push_back(PackDefault(packer, value));
    if (!effect.file.empty()) instances[i].file = packer.Put(effect.file);
    instances[i].default_count = static_cast<uint32_t>(defaults.size());
    instances[i].defaults = packer.Put(defaults.data(), defaults.size());
  }
  if (first) std::copy(instances.begin(), instances.end(), first);
  return packer.used();
}

void AddElements(const XMesh& from, Mesh& mesh, uint32_t& stride) {
  for (const auto& [channel, values] : from.channels) {
    VertexElement element{};
    element.offset = static_cast<uint16_t>(stride);
    element.type = kFloatTypes[values.components - 1];
    element.usage = channel.usage;
    element.usage_index = channel.usage_index;
    mesh.elements.push_back(element);
    stride += values.components * 4;
  }
  VertexElement end{};
  end.stream = 0xFF;
  end.type = ~0u;
  mesh.elements.push_back(end);
}

void AddRanges(const XMesh& from, Mesh& mesh) {
  for (const XMesh::Range& range : from.ranges) {
    const auto first = from.indices.begin() + range.first_face * 3;
    const auto [low, high] = std::minmax_element(first, first + range.face_count * 3);
    mesh.ranges.push_back({static_cast<uint32_t>(mesh.ranges.size()), range.first_face,
                           range.face_count, *low, *high - *low + 1});
  }
}

}  // namespace

uint32_t Mesh::GetDeclaration(VertexElement* list) {
  std::ranges::copy(elements, list);
  return 0;
}
uint32_t Mesh::LockVertices(uint32_t /*flags*/, Ptr<void>* data) {
  *data = vertices;
  return 0;
}
uint32_t Mesh::LockIndices(uint32_t /*flags*/, Ptr<void>* data) {
  *data = indices;
  return 0;
}
uint32_t Mesh::GetAttributeTable(AttributeRange* table, Be<uint32_t>* count) {
  if (table) std::ranges::copy(ranges, table);
  *count = static_cast<uint32_t>(ranges.size());
  return 0;
}

uint32_t LoadMeshFromXFile(const char* path, uint32_t /*options*/, Device* /*device*/,
                           Ptr<DataBuffer>* adjacency, Ptr<DataBuffer>* materials,
                           Ptr<DataBuffer>* effects, Be<uint32_t>* material_count,
                           Ptr<Mesh>* result) {
  for (Ptr<DataBuffer>* buffer : {adjacency, materials, effects})
    if (buffer) *buffer = nullptr;
  if (material_count) *material_count = 0u;
  *result = nullptr;
  XMesh from;
  if (!ReadXFile(ReadWholeFile(path), path, &from)) return kFailed;

  Ptr<Mesh> mesh = new Mesh;
  if (!mesh) return kOutOfMemory;
  uint32_t stride = 0;
  AddElements(from, *mesh, stride);
  AddRanges(from, *mesh);
  mesh->vertex_count = from.vertex_count;
  mesh->face_count = static_cast<uint32_t>(from.indices.size() / 3);
  mesh->vertices = guest::Allocate(size_t{stride} * from.vertex_count);
  mesh->indices = guest::Allocate(from.indices.size() * 4);
  auto* const instances = new DataBuffer(PackEffects(from, nullptr));
  if (!mesh->vertices || !mesh->indices || !instances || !instances->data) {
    mesh->Release();
    if (instances) instances->Release();
    return kOutOfMemory;
  }
  PackEffects(from, instances->data);
  std::ranges::copy(from.indices, static_cast<Be<uint32_t>*>(mesh->indices.get()));
  auto* to = static_cast<Be<float>*>(mesh->vertices.get());
  for (size_t vertex = 0; vertex < from.vertex_count; ++vertex) {
    for (const auto& [channel, values] : from.channels)
      to = std::copy_n(&values.floats[vertex * values.components], values.components, to);
  }
  *result = mesh;
  if (effects)
    *effects = instances;
  else
    instances->Release();
  return 0;
}

GUEST_TABLE(Mesh, 0, {4, Fn<&Mesh::GetFaceCount>}, {5, Fn<&Mesh::GetVertexCount>},
            {7, Fn<&Mesh::GetDeclaration>}, {15, Fn<&Mesh::LockVertices>},
            {16, Fn<&Mesh::UnlockVertices>}, {17, Fn<&Mesh::LockIndices>},
            {18, Fn<&Mesh::UnlockIndices>}, {19, Fn<&Mesh::GetAttributeTable>});
GUEST_FUNCTION(0x82240158, LoadMeshFromXFile);

}  // namespace console
