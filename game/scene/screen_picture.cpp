#include "game/scene/screen_picture.h"

#include <iterator>

#include "game/core/field.h"
#include "game/core/title.h"
#include "game/engine/resource_cache.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/quad.h"
#include "game/render/render_object.h"
#include "game/render/render_resource.h"

namespace tavrin {
namespace {

constexpr title::Text kEffect{0x8202E150};
// Indexed by ScreenPicture::Quad.
constexpr struct {
  title::Text name;
  Quad quad;
} kQuads[] = {{{0x8202E194}, {{-1, -1}, {1, 1}, 0.5f}},
              {{0x8202E184}, {{-1, -1}, {0, 1}, 0.5f, 0, 0.5f}},
              {{0x8202E174}, {{0, -1}, {1, 1}, 0.5f, 0.5f, 1}}};

void ScreenPictureDraw(ScreenPicture* picture) {
  const RefPtr<Texture> texture = picture->material->GetTexture(0);
  if (!texture || !texture->IsReady()) return;
  GfxSetBlendMode(picture->blend);
  if (picture->half_pixel) GfxSetHalfPixel(true);
  const auto quad = static_cast<uint32_t>(ScreenPicture::Quad(picture->quad));
  if (quad < std::size(picture->quads))
    GfxSubmitToCurrent(picture, picture->quads[quad]->GetPart(0), 0, picture->effect.get(),
                       picture->material.get(), picture->layer, false);
  if (picture->half_pixel) GfxSetHalfPixel(false);
  GfxSetBlendMode(BlendMode::kOpaque);
}

void ScreenPictureSetOpacity(ScreenPicture* picture, float opacity) {
  picture->material->vectors[0].w = opacity;
}

}  // namespace

ScreenPicture::ScreenPicture() {
  for (uint32_t i = 0; i < std::size(quads); ++i)
    quads[i] = GetSharedQuad(kQuads[i].name, kQuads[i].quad);
  effect = GetOrLoadResource<RenderResource>(kEffect);
  material = new Material;
  material->SetVector(0, kWhite);
  material->SetVector(1, kWhite);
  depth_write = false;
  depth_test = 0;
}

ScreenPicture::~ScreenPicture() = default;

void ScreenPicture::SetTexture(RefPtr<Texture> texture) { material->SetTexture(0, texture.get()); }

void ScreenPicture::SetTextureByName(const char* path) {
  SetTexture(GetOrLoadResource<GpuSurface>(path));
}

GUEST_ALIAS(0x82203750, VisualCtorB, guest::Construct<ScreenPicture>);
GUEST_ALIAS(0x822042E0, VisualBDestruct, guest::Destruct<ScreenPicture>);
GUEST_ALIAS(0x82204448, VisualBDelete, guest::Delete<ScreenPicture>);
GUEST_ALIAS(0x82203620, VisualBDraw, ScreenPictureDraw);
GUEST_ALIAS(0x82203578, VisualBSetAlpha, ScreenPictureSetOpacity);
GUEST_ALIAS(0x82203590, VisualBSetTexture, ScreenPicture::SetTexture);
GUEST_ALIAS(0x822044A0, VisualBSetTextureByName, ScreenPicture::SetTextureByName);
GUEST_ALIAS(0x82203738, VisualBSetEffectBinding, SetField<&ScreenPicture::effect>);
GUEST_ALIAS(0x82203740, VisualSetMaterialB, SetField<&ScreenPicture::material>);
GUEST_TABLE(ScreenPicture, 0x8202E1A0, {kDrawContent, Fn<ScreenPictureDraw>},
            {kSetOpacity, Fn<ScreenPictureSetOpacity>});

}  // namespace tavrin
