#pragma once

#include "game/render/draw_record.h"
#include "game/scene/scene_node.h"

namespace tavrin {

struct RenderObject;
struct Texture;

// A picture over the whole target, or one half of it.
struct ScreenPicture : Extends<ScreenPicture, SceneNode> {
  enum class Quad : uint32_t { kWhole, kLeft, kRight };

  ScreenPicture();
  ~ScreenPicture();

  RefPtr<RenderObject> quads[3];            // +300: all pictures share them
  RefPtr<RenderResource> effect;            // +312
  RefPtr<Material> material;                // +316
  Be<bool> half_pixel = true;               // +320
  Be<BlendMode> blend = BlendMode::kAlpha;  // +324
  Be<Quad> quad;                            // +328

  // Null takes it away. Nothing is drawn until the texture is loaded.
  void SetTexture(RefPtr<Texture> texture);
  void SetTextureByName(const char* path);
};
GUEST_SIZE(ScreenPicture, 332);

}  // namespace tavrin
