#include "game/render/quad.h"

#include <iterator>

#include "game/engine/resource_cache.h"
#include "game/render/render_object.h"

namespace tavrin {
namespace {

struct QuadVertex {
  Vector3 position;
  Vector2 uv;
};

void WriteVertices(VertexArray* vertices, const Quad& quad) {
  vertices->AddElement(VertexUsage::kPosition, 0, VertexType::kFloat3, -1);
  vertices->AddElement(VertexUsage::kTexture, 0, VertexType::kFloat2, -1);
  constexpr struct {
    bool right, top;
  } kCorners[] = {{0, 0}, {1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 1}};
  vertices->Resize(std::size(kCorners));
  auto* vertex = reinterpret_cast<QuadVertex*>(vertices->data.get());
  if (!vertex) return;
  for (const auto& corner : kCorners)
    *vertex++ = {
        {corner.right ? quad.max.x : quad.min.x, corner.top ? quad.max.y : quad.min.y, quad.z},
        {corner.right ? quad.picture_right : quad.picture_left, corner.top ? 0.0f : 1.0f}};
}

}  // namespace

// Another thread may look for it at the same time, so it is complete before it can be found.
RefPtr<RenderObject> GetSharedQuad(const char* name, const Quad& quad) {
  if (const auto found = FindResource<RenderObject>(name)) return found;
  RefPtr<RenderObject> object = new RenderObject;
  if (!object) return nullptr;
  object->SetName(name);
  MeshPart* const part = object->GetPart(0);
  WriteVertices(&part->vertices, quad);
  part->sections[0]->count = 6u;
  object->Load(true);
  AddCachedResource(object);
  return object;
}

}  // namespace tavrin
