#pragma once

#include <vector>

#include "console/d3d.h"
#include "console/library_object.h"

// The console's Direct3D helpers, which read pictures and meshes from files.
namespace console {

// Both return 0 on success. The new object has one reference.
uint32_t CreateTextureFromFile(Device* device, const char* path, guest::Ptr<TextureHeader>* result);

// One run of faces that share an effect.
struct AttributeRange {
  guest::Be<uint32_t> id, first_face, face_count, first_vertex, vertex_count;
};
struct EffectDefault {
  enum Type : uint32_t { kText = 1, kFloats = 2, kWord = 3 };
  guest::Ptr<const char> name;
  guest::Be<uint32_t> type, size;
  guest::Ptr<void> value;
};
struct EffectInstance {
  guest::Ptr<const char> file;  // or null
  guest::Be<uint32_t> default_count;
  guest::Ptr<EffectDefault> defaults;
};
GUEST_SIZE(AttributeRange, 20);
GUEST_SIZE(EffectDefault, 16);
GUEST_SIZE(EffectInstance, 12);

struct Mesh : guest::Extends<Mesh, LibraryObject> {
  ~Mesh() {
    guest::Free(vertices);
    guest::Free(indices);
  }

  uint32_t GetFaceCount() { return face_count; }      // slot 4
  uint32_t GetVertexCount() { return vertex_count; }  // slot 5
  // Copies the elements and their end to the caller's list.
  uint32_t GetDeclaration(VertexElement* list);                   // slot 7
  uint32_t LockVertices(uint32_t flags, guest::Ptr<void>* data);  // slot 15
  uint32_t UnlockVertices() { return 0; }                         // slot 16
  uint32_t LockIndices(uint32_t flags, guest::Ptr<void>* data);   // slot 17
  uint32_t UnlockIndices() { return 0; }                          // slot 18
  // Stores the count, and the ranges when there is a table for them.
  uint32_t GetAttributeTable(AttributeRange* table, guest::Be<uint32_t>* count);  // slot 19

  uint32_t face_count = 0, vertex_count = 0;
  guest::Ptr<void> vertices, indices;
  std::vector<VertexElement> elements;
  std::vector<AttributeRange> ranges;
};

// `effects` gets the effect instance of each range. No materials are handed over.
uint32_t LoadMeshFromXFile(const char* path, uint32_t options, Device* device,
                           guest::Ptr<DataBuffer>* adjacency, guest::Ptr<DataBuffer>* materials,
                           guest::Ptr<DataBuffer>* effects, guest::Be<uint32_t>* material_count,
                           guest::Ptr<Mesh>* mesh);

}  // namespace console
