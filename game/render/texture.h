#pragma once

#include "console/gpu_resource.h"
#include "game/engine/resource.h"

namespace tavrin {

// What materials show, and render targets are copied into: a GpuSurface or an ImageFileTexture.
struct Texture : Extends<Texture, Resource> {
  static constexpr Slot<10, console::TextureHeader*()> kGetTexture{};

  // Null until it is loaded.
  console::TextureHeader* GetTexture() { return Virtual(kGetTexture); }
};
GUEST_SIZE(Texture, 88);

// Files of textures that change nothing, for what has none of its own.
inline constexpr title::Text kWhiteTexture{0x82006018}, kBlankTexture{0x82023CB8},
    kFlatNormals{0x82029DD8};

}  // namespace tavrin
