#include "game/render/mesh_part.h"

#include <algorithm>

#include "game/core/field.h"
#include "game/core/title.h"
#include "game/engine/resource_cache.h"
#include "game/render/device.h"
#include "game/render/geometry_buffers.h"
#include "game/render/render_resource.h"

namespace tavrin {
namespace {

constexpr title::Text kNoIndexRelease{0x8202E6D0}, kNoLayoutRelease{0x8202E730};

Float3 Transform(const float (&m)[4][4], Float3 p) {
  const float w = p.x * m[0][3] + p.y * m[1][3] + p.z * m[2][3] + m[3][3], r = 1 / w;
  return {(p.x * m[0][0] + p.y * m[1][0] + p.z * m[2][0] + m[3][0]) * r,
          (p.x * m[0][1] + p.y * m[1][1] + p.z * m[2][1] + m[3][1]) * r,
          (p.x * m[0][2] + p.y * m[1][2] + p.z * m[2][2] + m[3][2]) * r};
}

void TransformCoord(const Matrix& matrix, const Vector3& point, Vector3* result) {
  float m[4][4];
  std::copy_n(&matrix.m[0][0], 16, &m[0][0]);
  *result = Transform(m, point);
}

// How much of a section's range lies within the part.
uint32_t CountWithin(const MeshSection& section, uint32_t size) {
  const uint32_t rest = section.first < size ? size - section.first : 0;
  if (section.count <= rest) return section.count;
  guest::Trap(guest::kIndexTrap);
  return rest;
}

// Returns 0 for an unknown kind.
uint32_t DefPartPrimitiveCountFor(const MeshPart* part, uint32_t count) {
  switch (part->primitive) {
    case PrimitiveType::kPoints:
      return count;
    case PrimitiveType::kLines:
      return count / 2;
    case PrimitiveType::kLineStrip:
      return count - 1;
    case PrimitiveType::kTriangles:
      return count / 3;
    case PrimitiveType::kTriangleFan:
    case PrimitiveType::kTriangleStrip:
      return count - 2;
  }
  return 0;
}

uint32_t CountOrAll(const MeshPart* part, uint32_t count) {
  const PrimitiveType type = part->primitive;
  const bool known = type >= PrimitiveType::kPoints && type <= PrimitiveType::kTriangleStrip;
  return known ? DefPartPrimitiveCountFor(part, count) : count;
}

void MeshPartClearSections(MeshPart* part) { part->ResizeSections(0); }

VertexArray* DefPartGetBlock148(MeshPart* part) { return &part->vertices; }
Vector<Be<uint32_t>>* DefPartGetBlock204(MeshPart* part) { return &part->indices; }
void DefPartSetOwner(MeshPart* part, RenderObject* owner) { part->owner = owner; }
MeshSection* DefGetItem(const MeshPart* part, uint32_t index) { return part->sections[index]; }
uint32_t DefGetItemCount(const MeshPart* part) { return part->sections.size(); }
RenderResource* MeshSectionGetResource(const MeshSection* section) { return section->effect.get(); }

}  // namespace

MeshPart::MeshPart() {
  create_index_buffer = Fn<CreatePartIndexBuffer>;
  release_index_buffer = Fn<ReleasePartIndexBuffer>;
  create_layout = Fn<CreatePartVertexDeclaration>;
  release_layout = Fn<ReleasePartVertexDeclaration>;
}

MeshPart::~MeshPart() {
  MeshPartClearSections(this);
  ReleaseIndexBuffer();
  ReleaseVertexDeclaration();
}

void MeshPart::ResizeSections(uint32_t count) {
  while (sections.size() > count) {
    delete sections.back().get();
    sections.pop_back();
  }
  while (sections.size() < count) {
    auto* const section = new MeshSection;
    if (!section) return;
    sections.push_back(section);
  }
}

void MeshPart::ComputeBounds() {
  const VertexStream positions = vertices.FindVectorStream(VertexUsage::kPosition);
  const uint32_t vertex_count = positions ? uint32_t{vertices.count} : 0;
  float transform[4][4];
  std::copy_n(&this->transform.m[0][0], 16, &transform[0][0]);

  bounds = own_bounds = EmptyBox();
  for (uint32_t i = 0; i < vertex_count; ++i) {
    const Vector3& position = positions.At<Vector3>(i);
    const Vector3 placed = Transform(transform, position);
    bounds.Include(placed);
    own_bounds.Include(position);
  }

  const uint32_t size = indices.empty() ? vertex_count : indices.size();
  for (MeshSection* section : sections) {
    section->bounds = EmptyBox();
    if (!positions) continue;
    const uint32_t count = CountWithin(*section, size);
    for (uint32_t i = section->first; i < section->first + count; ++i) {
      const uint32_t vertex = indices.empty() ? i : uint32_t{indices[i]};
      if (vertex >= vertex_count) continue;
      const Vector3 placed = Transform(transform, positions.At<Vector3>(vertex));
      section->bounds.Include(placed);
    }
  }
}

uint32_t MeshPart::CountPrimitives() const {
  const uint32_t indices = this->indices.size();
  return CountOrAll(this, indices ? indices : uint32_t{vertices.count});
}
uint32_t MeshPart::CountSectionPrimitives(uint32_t section) const {
  const MeshSection* const drawn = sections[section];
  return drawn ? CountOrAll(this, drawn->count) : 0;
}

void MeshSection::SetEffect(const char* effect) {
  this->effect = GetOrLoadResource<RenderResource>(effect);
}

void MeshPart::BuildIndexBuffer() {
  ReleaseIndexBuffer();
  if (create_index_buffer) index_buffer = create_index_buffer(this);
}
void MeshPart::BuildVertexDeclaration() {
  ReleaseVertexDeclaration();
  if (create_layout) layout = create_layout(this);
}
void MeshPart::ReleaseIndexBuffer() {
  ReleaseGeometry(this, &index_buffer, release_index_buffer, kNoIndexRelease);
}
void MeshPart::ReleaseVertexDeclaration() {
  ReleaseGeometry(this, &layout, release_layout, kNoLayoutRelease);
}

void DrawMeshSection(MeshPart* part, uint32_t index) {
  if (!part || !part->layout || !part->vertices.buffer) return;
  DeviceSetVertexDeclaration(part->layout);
  DeviceSetVertexStream(0, part->vertices.buffer, 0, part->vertices.stride);
  const MeshSection* const section = part->sections[index];
  if (!section) return;
  const auto type = static_cast<uint32_t>(PrimitiveType(part->primitive));
  const uint32_t primitives = DefPartPrimitiveCountFor(part, section->count);
  if (part->index_buffer && primitives != 0) {
    DeviceSetIndexBuffer(part->index_buffer);
    DeviceDrawIndexedPrimitives(type, 0, 0, part->vertices.count, section->first, primitives);
  } else if (section->count != 0u) {
    // As many primitives as there are vertices: the draw ends with the buffer.
    DeviceDrawPrimitives(type, section->first, section->count);
  }
}

GUEST_ALIAS(0x822079E8, MeshPartInit, guest::Construct<MeshPart>);
GUEST_ALIAS(0x82207528, MeshPartDestroy, guest::Destruct<MeshPart>);
GUEST_FUNCTION(0x822073F0, MeshPartClearSections);
GUEST_ALIAS(0x82208010, DefEnsureEntries, MeshPart::ResizeSections);
GUEST_ALIAS(0x82206FF8, MeshPartComputeBounds, MeshPart::ComputeBounds);
GUEST_FUNCTION(0x82206AF8, TransformCoord);
GUEST_FUNCTION(0x82206C88, DefPartGetBlock148);
GUEST_FUNCTION(0x82206D00, DefPartGetBlock204);
GUEST_ALIAS(0x82206D08, DefPartGetWord76, GetField<&MeshPart::primitive>);
GUEST_ALIAS(0x82206D10, DefPartSetWord76, SetField<&MeshPart::primitive>);
GUEST_ALIAS(0x82206D18, DefPartSetTransform, SetField<&MeshPart::transform>);
GUEST_FUNCTION(0x82206D28, DefPartSetOwner);
GUEST_FUNCTION(0x82206E30, DefGetItem);
GUEST_FUNCTION(0x82206E60, DefGetItemCount);
GUEST_FUNCTION(0x82206C90, DefPartPrimitiveCountFor);
GUEST_ALIAS(0x82206E88, DefPartPrimitiveCount, MeshPart::CountPrimitives);
GUEST_ALIAS(0x82206F68, DefPartSectionPrimitiveCount, MeshPart::CountSectionPrimitives);
GUEST_ALIAS(0x82206BC8, DefPartReleaseIndexBuffer, MeshPart::ReleaseIndexBuffer);
GUEST_ALIAS(0x82206C28, DefPartReleaseVertexDecl, MeshPart::ReleaseVertexDeclaration);
GUEST_ALIAS(0x82206D30, DefPartRebuildIndexBuffer, MeshPart::BuildIndexBuffer);
GUEST_ALIAS(0x82206DB0, DefPartRebuildVertexDecl, MeshPart::BuildVertexDeclaration);
GUEST_FUNCTION(0x8220DAA8, DrawMeshSection);

GUEST_ALIAS(0x8220B930, MeshSectionInit, guest::Construct<MeshSection>);
GUEST_ALIAS(0x8220B990, MeshSectionDestroy, guest::Destruct<MeshSection>);
GUEST_ALIAS(0x8220B8C8, DefPartSetWord24, SetField<&MeshSection::material>);
GUEST_FUNCTION(0x8220B8D0, MeshSectionGetResource);
GUEST_ALIAS(0x8220B9D0, MeshSectionSetResource, SetField<&MeshSection::effect>);
GUEST_ALIAS(0x8220B9E0, BindNamedResource, MeshSection::SetEffect);

}  // namespace tavrin
