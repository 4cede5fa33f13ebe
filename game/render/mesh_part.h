#pragma once

#include "console/d3d.h"
#include "game/core/bounding_box.h"
#include "game/core/matrix.h"
#include "game/core/ref_counted_object.h"
#include "game/core/string.h"
#include "game/render/vertex_array.h"

namespace tavrin {

struct RenderObject;
struct RenderResource;

enum class PrimitiveType : uint32_t {
  kPoints = 1,
  kLines,
  kLineStrip,
  kTriangles,
  kTriangleFan,
  kTriangleStrip,
};

// A run of a part's indices, or of its vertices when it has no indices, that is drawn with one
// material.
struct MeshSection : TrackedObject {
  BoundingBox bounds = EmptyBox();
  Be<uint32_t> material;          // +24: its number in the render object
  Be<uint32_t> first, count;      // +28
  RefPtr<RenderResource> effect;  // +36

  // The effect of a file, which is loaded in the background when it is new.
  void SetEffect(const char* effect);
};
GUEST_SIZE(MeshSection, 40);

// One part of a model, with a place of its own.
struct MeshPart : TrackedObject {
  MeshPart();
  ~MeshPart();
  MeshPart(const MeshPart&) = delete;
  MeshPart& operator=(const MeshPart&) = delete;

  String name;
  BoundingBox bounds = EmptyBox();                          // +28: in its place
  BoundingBox own_bounds = EmptyBox();                      // +52: of the vertices as they are
  Be<PrimitiveType> primitive = PrimitiveType::kTriangles;  // +76
  Be<uint32_t> unused_80;                                   // files have it
  Matrix transform = kIdentity;                             // +84
  VertexArray vertices;                                     // +148
  Vector<Be<uint32_t>> indices;                             // +204
  Vector<Ptr<MeshSection>> sections;                        // +220: owned
  Ptr<console::BufferHeader> index_buffer;                  // +236
  Ptr<console::VertexLayout> layout;                        // +240
  Be<uint32_t> unused_244;
  Vector<Be<uint16_t>> unused_248;  // files have it
  Ptr<RenderObject> owner;          // +264
  FunctionPtr<console::BufferHeader*(MeshPart*)> create_index_buffer;
  FunctionPtr<void(MeshPart*)> release_index_buffer;
  FunctionPtr<console::VertexLayout*(MeshPart*)> create_layout;
  FunctionPtr<void(MeshPart*)> release_layout;

  // Adds empty sections, or drops the last ones.
  void ResizeSections(uint32_t count);
  void ComputeBounds();

  // How many points, lines or triangles are drawn.
  uint32_t CountPrimitives() const;
  uint32_t CountSectionPrimitives(uint32_t section) const;

  // Makes what the graphics chip needs beside the vertices: the indices, and the form of a vertex.
  void BuildIndexBuffer();
  void BuildVertexDeclaration();
  void ReleaseIndexBuffer();
  void ReleaseVertexDeclaration();
};
GUEST_SIZE(MeshPart, 284);

// Draws one section with what the device is set to. Nothing without a part, or before it is loaded.
void DrawMeshSection(MeshPart* part, uint32_t section);

}  // namespace tavrin
