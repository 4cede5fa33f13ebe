#pragma once

#include "game/core/matrix.h"
#include "game/core/ref_counted_object.h"

namespace tavrin {

// The part of a scene node that render contexts know.
struct Drawable : Extends<Drawable, RefCountedObject> {
  static constexpr Slot<2, bool()> kDraw{};

  Matrix local = kIdentity;       // +48
  Matrix world = kIdentity;       // +112: kept up to date on demand
  Matrix transposed = kIdentity;  // +176: of the local one
  Be<bool> active = true;         // +240: when cleared, lists that hold it drop it
  Be<uint8_t> unused_241;
  Be<bool> visible = true;
  Be<bool> faces_camera;

  // Records its draws in the current render context. Returns whether it stays in the list.
  bool Draw() { return Virtual(kDraw); }
};
GUEST_SIZE(Drawable, 244);

}  // namespace tavrin
