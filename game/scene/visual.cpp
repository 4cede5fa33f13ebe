#include "game/scene/visual.h"

#include "game/engine/resource_cache.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/quad.h"
#include "game/render/render_object.h"
#include "game/render/render_resource.h"

namespace tavrin {
namespace {

constexpr char kQuad[] = "VisualQuad";

void VisualDraw(Visual* visual) {
  const RefPtr<Texture> texture = visual->material->GetTexture(0);
  if (!texture || !texture->IsReady()) return;
  GfxPushMatrix(MatrixStack::kModelView);
  GfxScale(MatrixStack::kModelView, visual->size.x, visual->size.y, 1);
  GfxSetBlendMode(BlendMode::kAlpha);
  GfxSetHalfPixel(true);
  GfxSubmitToCurrent(visual, visual->quad->GetPart(0), 0, visual->effect.get(),
                     visual->material.get(), visual->layer, false);
  GfxSetHalfPixel(false);
  GfxSetBlendMode(BlendMode::kOpaque);
  GfxPopMatrix(MatrixStack::kModelView);
}

void VisualSetOpacity(Visual* visual, float opacity) { visual->material->vectors[0].w = opacity; }
void VisualSetSize(Visual* visual, float width, float height) { visual->size = {width, height}; }

}  // namespace

Visual::Visual()
    : quad(GetSharedQuad(kQuad, {{-0.5f, -0.5f}, {0.5f, 0.5f}})),
      effect(GetOrLoadResource<RenderResource>(kPictureEffect)),
      material(new Material) {
  material->SetVector(0, kWhite);
  material->SetVector(1, kWhite);
  material->SetVector(2, {picture_scale.x, picture_scale.y, 0, 1});
  material->SetVector(3, {0, 0, 0, 1});
  material->cull = Material::Cull::kNone;
}

Visual::~Visual() = default;

void Visual::SetColour(const Colour& colour) { material->SetColour(colour); }
Colour Visual::GetColour() const { return Float4(material->vectors[0]); }

void Visual::SetTexture(RefPtr<Texture> texture) { material->SetTexture(0, texture.get()); }
void Visual::SetTextureByName(const char* path) { SetTexture(GetOrLoadResource<GpuSurface>(path)); }

GUEST_ALIAS(0x821E1E60, VisualCtorA, guest::Construct<Visual>);
GUEST_ALIAS(0x821E1C10, VisualSetFloatPair, VisualSetSize);
GUEST_ALIAS(0x821E1C30, VisualSetColor, Visual::SetColour);
GUEST_ALIAS(0x821E1C40, VisualGetColor, Visual::GetColour);
GUEST_ALIAS(0x821E1CA8, VisualSetTexture, Visual::SetTexture);
GUEST_ALIAS(0x821E2588, VisualSetTextureByName, Visual::SetTextureByName);
GUEST_TABLE(Visual, 0, {kDrawContent, Fn<VisualDraw>}, {kSetOpacity, Fn<VisualSetOpacity>});

}  // namespace tavrin
