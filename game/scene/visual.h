#pragma once

#include "game/scene/scene_node.h"

namespace tavrin {

struct Material;
struct RenderObject;
struct RenderResource;
struct Texture;

// A tinted picture of any size.
struct Visual : Extends<Visual, SceneNode> {
  Visual();
  ~Visual();

  RefPtr<RenderObject> quad;  // +300: all visuals share it
  RefPtr<RefCountedObject> unused_304;
  RefPtr<RenderResource> effect;            // +308
  RefPtr<Material> material;                // +312: its own
  Vector2 size{1, 1};                       // +316
  Vector2 picture_scale{1, 1}, unused_332;  // +324: only read at first

  void SetColour(const Colour& colour);
  Colour GetColour() const;
  // Null takes it away. Nothing is drawn until it is loaded.
  void SetTexture(RefPtr<Texture> texture);
  void SetTextureByName(const char* path);
};
GUEST_SIZE(Visual, 340);

}  // namespace tavrin
