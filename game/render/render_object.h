#pragma once

#include "game/core/bounding_box.h"
#include "game/engine/archive.h"
#include "game/engine/resource_cache.h"
#include "game/render/mesh_part.h"

namespace tavrin {

struct Material;

// A model: its parts, and the materials that their sections name by number. Use
// GetOrLoadResource<RenderObject>(path, load_now) for the model of a file, and
// GetOrCreateResource<RenderObject>(name) for one that code fills.
struct RenderObject : Extends<RenderObject, Resource> {
  static constexpr int32_t kKind = 1;

  RenderObject();  // with one part of one section, and one material
  ~RenderObject();

  BoundingBox bounds = EmptyBox();     // +88: of all parts
  Vector<Ptr<MeshPart>> parts;         // +112: owned
  Vector<RefPtr<Material>> materials;  // +128
  Be<bool> has_buffers = true;         // +144: the graphics chip gets them after loading
  Be<uint32_t> primitive_count;        // +148: of all parts, when it comes from a binary file

  // Brings it back to the state of a new one.
  void Reset();

  // Null when there is none of that number.
  MeshPart* GetPart(uint32_t index) const;
  void ResizeParts(uint32_t count);
  // The last one when there is none of that number.
  RefPtr<Material> GetMaterial(uint32_t index) const;
  // Makes `count` + 1 materials: the last belongs to no section of the model's file.
  void ResizeMaterials(uint32_t count);

  // Computes the bounds again, after changes of the vertices.
  void UpdateBounds();
  // Gives the graphics chip the vertices, their layouts and the indices of all parts, if the model
  // has buffers at all.
  void MakeDrawable();
};
GUEST_SIZE(RenderObject, 152);

// Writes or reads the whole object, with its name.
void RenderObjectSerialize(RenderObject* object, Archive* archive);

// Whether it has the extension of a model.
bool IsModelFile(const char* path);
// These read a model file. One that is damaged leaves an object without geometry.
void RenderObjectImportMesh(RenderObject* object, const char* path);
void RenderObjectLoadTextFile(RenderObject* object, const char* path);
void RenderObjectLoadPlainFile(RenderObject* object, const char* path);
void RenderObjectLoadVersionedFile(RenderObject* object, const char* path);

}  // namespace tavrin
