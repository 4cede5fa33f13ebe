#pragma once

#include "game/render/texture.h"

namespace tavrin {

// A texture of a picture file that the console's library reads. Found by the name of its file:
// GetOrLoadResource<ImageFileTexture>(path, load_now).
struct ImageFileTexture : Extends<ImageFileTexture, Texture> {
  static constexpr int32_t kKind = 9;

  ~ImageFileTexture();

  Be<uint32_t> unused_88[3];
  Ptr<console::TextureHeader> texture;  // +100
};
GUEST_SIZE(ImageFileTexture, 104);

}  // namespace tavrin
