#include "game/scene/sprite.h"

#include <iterator>

#include "game/core/field.h"
#include "game/engine/resource_cache.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/quad.h"
#include "game/render/render_object.h"
#include "game/render/render_resource.h"

namespace tavrin {
namespace {

constexpr title::Text kQuad{0x82023D54};
constexpr title::Text kFadeEffect{0x82023CF4}, kMaskEffect{0x82023CD0};

// The effects find them among the material's vectors, after the two colours.
void SetVector(Material* material, uint32_t index, const Vector2& pair) {
  material->SetVector(index, {pair.x, pair.y, 0, 1});
}

void SpriteDraw(Sprite* sprite) {
  const RefPtr<Texture> texture = sprite->material->GetTexture(0);
  if (!texture || !texture->IsReady()) return;
  RenderResource* effect = sprite->plain_effect.get();
  if (sprite->mode == Sprite::Mode::kFade) effect = sprite->fade_effect.get();
  if (sprite->mode == Sprite::Mode::kMask) effect = sprite->mask_effect.get();
  GfxSetBlendMode(BlendMode::kAlpha);
  GfxPushMatrix(MatrixStack::kModelView);
  GfxScale(MatrixStack::kModelView, sprite->size.x, sprite->size.y, 1);
  if (sprite->half_pixel) GfxSetHalfPixel(true);
  GfxSubmitToCurrent(sprite, sprite->quad->GetPart(0), 0, effect, sprite->material.get(),
                     sprite->layer, false);
  if (sprite->half_pixel) GfxSetHalfPixel(false);
  GfxPopMatrix(MatrixStack::kModelView);
  GfxSetBlendMode(BlendMode::kOpaque);
}

void SpriteSetOpacity(Sprite* sprite, float opacity) {
  sprite->material->vectors[0].w = opacity;
  sprite->material->vectors[1].w = opacity;
}

void SpriteSetExtent(Sprite* sprite, float width, float height) { sprite->size = {width, height}; }

void SetTextureByName(Sprite* sprite, uint32_t stage, const char* path) {
  sprite->material->SetTexture(stage, GetOrLoadResource<GpuSurface>(path).get());
}

}  // namespace

Sprite::Sprite()
    : quad(GetSharedQuad(kQuad, {{-0.5f, -0.5f}, {0.5f, 0.5f}})),
      plain_effect(GetOrLoadResource<RenderResource>(kPictureEffect)),
      fade_effect(GetOrLoadResource<RenderResource>(kFadeEffect)),
      mask_effect(GetOrLoadResource<RenderResource>(kMaskEffect)),
      material(new Material),
      default_texture(GetOrLoadResource<GpuSurface>(kBlankTexture, true)) {
  material->SetVector(0, kWhite);
  material->SetVector(1, kWhite);
  for (uint32_t stage = 0; stage < std::size(sections); ++stage) {
    SetVector(material.get(), 2 + 2 * stage, sections[stage].scale);
    SetVector(material.get(), 3 + 2 * stage, sections[stage].offset);
    material->SetTexture(stage, default_texture.get());
  }
}

Sprite::~Sprite() = default;

void Sprite::SetTint(const Colour& tint) { material->SetColour(tint); }

void Sprite::SetTexture(RefPtr<Texture> texture) {
  if (!texture) texture = default_texture;
  material->SetTexture(0, texture.get());
}
void Sprite::SetSecondTexture(const char* path) { SetTextureByName(this, 1, path); }
void Sprite::SetThirdTexture(const char* path) { SetTextureByName(this, 2, path); }

void Sprite::SetShownPart(const Vector2& scale) {
  sections[0].scale = scale;
  SetVector(material.get(), 2, scale);
  SetVector(material.get(), 3, sections[0].offset);
  material->scales[0] = scale;
}

GUEST_ALIAS(0x821B8490, SpriteConstruct, guest::Construct<Sprite>);
GUEST_ALIAS(0x821B8D20, SpriteDestruct, guest::Destruct<Sprite>);
GUEST_ALIAS(0x821B8EC8, SpriteDeletingDestructor, guest::Delete<Sprite>);
GUEST_FUNCTION(0x821B8020, SpriteDraw);
GUEST_FUNCTION(0x821B7E50, SpriteSetExtent);
GUEST_ALIAS(0x821B7E60, SpriteSetDrawMode, SetField<&Sprite::mode>);
GUEST_ALIAS(0x821B7E68, SpriteSetStage0Pair, Sprite::SetShownPart);
GUEST_ALIAS(0x821B7F18, SpriteSetTint, Sprite::SetTint);
GUEST_ALIAS(0x821B7F28, SpriteSetAlpha, SpriteSetOpacity);
GUEST_ALIAS(0x821B7F88, SpriteSetTexture, Sprite::SetTexture);
GUEST_ALIAS(0x821B8F20, SpriteSetTexture1ByName, Sprite::SetSecondTexture);
GUEST_ALIAS(0x821B8FB0, SpriteSetTexture2ByName, Sprite::SetThirdTexture);
GUEST_TABLE(Sprite, 0x82023D64, {kDrawContent, Fn<SpriteDraw>},
            {kSetOpacity, Fn<SpriteSetOpacity>});

}  // namespace tavrin
