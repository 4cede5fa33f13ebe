#pragma once

#include "game/core/vector.h"
#include "game/render/drawable.h"

namespace tavrin {

// A drawable in the scene: its place, and the nodes that move with it.
struct SceneNode : Extends<SceneNode, Drawable> {
  static constexpr Slot<3, void()> kDrawContent{};
  static constexpr Slot<5, bool()> kIsVisible{};
  static constexpr Slot<6, void(int32_t)> kSetLayer{};
  static constexpr Slot<7, void(float)> kSetOpacity{};

  using DrawCallback = FunctionPtr<void(RefCountedObject* owner, SceneNode* node)>;

  Vector<RefPtr<SceneNode>> children;    // +244: to take one out, clear its active
  Be<int32_t> layer;                     // +260: of its draws; low ones are drawn first
  Be<bool> debug_break;                  // +264
  WeakPtr<RefCountedObject> draw_owner;  // +268: argument of the callbacks
  DrawCallback pre_draw, post_draw;      // +280: called also while it is hidden
  Be<bool> depth_write = true;           // +288
  Be<int32_t> depth_test = -1;           // +292: -1 leaves the context's as it is
  Be<bool> tracks_world;                 // +296: Draw keeps the world matrix up to date
  Be<uint8_t> padding_297[3];            // a derived class would put its first bytes here

  // Both keep the transposed matrix as it has to be.
  void SetLocal(const Matrix& matrix) {
    local = matrix;
    transposed = Transposed(matrix);
  }
  void SetPosition(const Vector3& position) {
    local.position() = position;
    transposed = Transposed(local);
  }

  // What the node itself shows, without its children.
  void DrawContent() { Virtual(kDrawContent); }
  bool IsVisible() { return Virtual(kIsVisible); }
  void SetLayer(int32_t layer) { Virtual(kSetLayer, layer); }
  void SetOpacity(float opacity) { Virtual(kSetOpacity, opacity); }

  // Sets an axis and an angle in radians. They replace the node's rotation and its size, but not
  // its place.
  void SetAxisAngle(const Vector4& turn);
  void SetDrawCallbacks(RefCountedObject* owner, DrawCallback pre_draw, DrawCallback post_draw);
};
GUEST_SIZE(SceneNode, 300);

// For classes that draw more than their content: they call this in their own Draw.
bool SceneNodeDraw(SceneNode* node);
// The same for SetLayer.
void SceneNodeSetLayer(SceneNode* node, int32_t layer);

}  // namespace tavrin
