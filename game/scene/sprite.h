#pragma once

#include "game/scene/scene_node.h"

namespace tavrin {

struct Material;
struct RenderObject;
struct RenderResource;
struct Texture;

// A picture of any size, tinted, and faded or cut out by two others.
struct Sprite : Extends<Sprite, SceneNode> {
  enum class Mode : int32_t { kPlain, kFade, kMask = 3 };
  // Which part of a picture it shows.
  struct Section {
    Vector2 scale{1, 1}, offset;
  };

  Sprite();
  ~Sprite();

  RefPtr<RenderObject> quad;                                      // +300: all sprites share it
  RefPtr<RenderResource> plain_effect, fade_effect, mask_effect;  // +304: by mode
  RefPtr<Material> material;                                      // +316
  Be<uint32_t> unused_320;
  Vector2 size{1, 1};               // +324: of the whole picture
  Section sections[3];              // +332: by stage of the material
  Be<Mode> mode = Mode::kPlain;     // +380
  Be<bool> unused_384 = true;
  RefPtr<Texture> default_texture;  // +388
  Be<bool> half_pixel;              // +392
  Be<uint8_t> padding_393[3];

  void SetTint(const Colour& tint);
  // Null brings the default one back. Nothing is drawn until it is loaded.
  void SetTexture(RefPtr<Texture> texture);
  // The pictures that fade it or cut it out.
  void SetSecondTexture(const char* path);
  void SetThirdTexture(const char* path);
  // How much of its first picture it shows.
  void SetShownPart(const Vector2& scale);
};
GUEST_SIZE(Sprite, 396);

}  // namespace tavrin
