#include "game/scene/visual_b.h"

#include <iterator>

#include "game/core/field.h"
#include "game/core/title.h"
#include "game/engine/resource_cache.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_object.h"
#include "game/render/render_resource.h"

namespace tavrin {
namespace {

constexpr title::Text kEffect{0x8202E150};
// The quads by VisualB::Quad, with their left and right edge on the screen and in the picture.
constexpr struct {
  title::Text name;
  float left, right;
  float picture_left, picture_right;
} kQuads[] = {
    {{0x8202E194}, -1, 1, 0, 1}, {{0x8202E184}, -1, 0, 0, 0.5f}, {{0x8202E174}, 0, 1, 0.5f, 1}};

struct QuadVertex {
  Vector3 position;
  Vector2 uv;
};

void WriteVertices(VertexArray* vertices, uint32_t quad) {
  DefWriteStream(vertices, VertexUsage::kPosition, 0, VertexType::kFloat3, -1);
  DefWriteStream(vertices, VertexUsage::kTexture, 0, VertexType::kFloat2, -1);
  constexpr struct {
    bool right, top;
  } kCorners[] = {{0, 0}, {1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 1}};
  DefResizeArray(vertices, std::size(kCorners));
  const auto& [name, left, right, picture_left, picture_right] = kQuads[quad];
  auto* vertex = reinterpret_cast<QuadVertex*>(vertices->data.get());
  if (!vertex) return;
  for (const auto& corner : kCorners)
    *vertex++ = {{corner.right ? right : left, corner.top ? 1.0f : -1.0f, 0.5f},
                 {corner.right ? picture_right : picture_left, corner.top ? 0.0f : 1.0f}};
}

// The first visual makes it for all. Another thread may look for it at the same time, so it is
// complete before it can be found.
RefPtr<RenderObject> GetQuad(uint32_t quad) {
  const title::Text name = kQuads[quad].name;
  if (const auto found = FindResource<RenderObject>(name)) return found;
  RefPtr<RenderObject> object = new RenderObject;
  if (!object) return nullptr;
  object->SetName(name);
  MeshPart* const part = RenderObjectGetPart(object.get(), 0);
  WriteVertices(&part->vertices, quad);
  part->sections[0]->count = 6u;
  ResourceLoad(object.get(), true);
  AddCachedResource(object);
  return object;
}

void VisualBDraw(VisualB* visual) {
  const RefPtr<Texture> texture = MaterialGetTexture(visual->material.get(), 0);
  if (!texture || !ResourceIsReady(texture.get())) return;
  GfxSetModeWord(visual->blend);
  if (visual->half_pixel) GfxSetStateFlagA(true);
  const auto quad = static_cast<uint32_t>(VisualB::Quad(visual->quad));
  if (quad < std::size(visual->quads))
    GfxSubmitToCurrent(visual, RenderObjectGetPart(visual->quads[quad].get(), 0), 0,
                       visual->effect.get(), visual->material.get(), visual->layer, false);
  if (visual->half_pixel) GfxSetStateFlagA(false);
  GfxSetModeWord(BlendMode::kOpaque);
}

void VisualBSetAlpha(VisualB* visual, float alpha) { visual->material->vectors[0].w = alpha; }

}  // namespace

VisualB::VisualB() {
  for (uint32_t i = 0; i < std::size(quads); ++i) quads[i] = GetQuad(i);
  effect = GetOrLoadResource<RenderResource>(kEffect, false);
  material = new Material;
  const Vector4 white(1, 1, 1, 1);
  MaterialSetParamVec4(material.get(), 0, &white);
  MaterialSetParamVec4(material.get(), 1, &white);
  depth_write = false;
  depth_test = 0;
}

VisualB::~VisualB() = default;

void VisualBSetTexture(VisualB* visual, RefPtr<Texture> texture) {
  MaterialSetTexture(visual->material.get(), 0, texture.get());
}

void VisualBSetTextureByName(VisualB* visual, const char* path) {
  VisualBSetTexture(visual, GetOrLoadResource<GpuSurface>(path, false));
}

GUEST_ALIAS(0x82203750, VisualCtorB, guest::Construct<VisualB>);
GUEST_ALIAS(0x822042E0, VisualBDestruct, guest::Destruct<VisualB>);
GUEST_ALIAS(0x82204448, VisualBDelete, guest::Delete<VisualB>);
GUEST_FUNCTION(0x82203620, VisualBDraw);
GUEST_FUNCTION(0x82203578, VisualBSetAlpha);
GUEST_FUNCTION(0x82203590, VisualBSetTexture);
GUEST_FUNCTION(0x822044A0, VisualBSetTextureByName);
GUEST_ALIAS(0x82203738, VisualBSetEffectBinding, SetField<&VisualB::effect>);
GUEST_ALIAS(0x82203740, VisualSetMaterialB, SetField<&VisualB::material>);
GUEST_TABLE(VisualB, 0x8202E1A0, {3, Fn<VisualBDraw>}, {7, Fn<VisualBSetAlpha>});

}  // namespace tavrin
