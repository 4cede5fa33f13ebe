#pragma once

#include "console/d3d.h"
#include "game/render/texture.h"

namespace tavrin {

// Where a surface lies in the chip's frame memory, in blocks of 5,120 bytes.
struct SurfacePlacement {
  Be<uint32_t> block, depth_block, exponent_bias;
};
GUEST_SIZE(SurfacePlacement, 12);

// Surfaces that contexts draw into, and the textures that get the finished picture. When the frame
// memory is too small for a picture, it is drawn in tiles: bands of the screen that share the
// surfaces. Found by name: FindResource<RenderTargetSet>(name).
struct RenderTargetSet : Extends<RenderTargetSet, Resource> {
  static constexpr Slot<9, void()> kBeginDraw{};
  static constexpr Slot<10, void()> kEndDraw{};
  static constexpr Slot<11, void(uint32_t, uint32_t, float, uint32_t)> kClear{};
  static constexpr Slot<12, void()> kResolveAll{};
  static constexpr Slot<13, void(Texture*)> kResolveTo{};

  static constexpr int32_t kKind = 5;
  static constexpr uint32_t kColours = 4, kMaxTiles = 16;
  static constexpr uint32_t kNoDepth = ~0u;

  RenderTargetSet(uint32_t width, uint32_t height, uint32_t format);
  ~RenderTargetSet();

  Be<uint32_t> colour_count = 1u;  // +88
  Be<uint32_t> format, width, height;
  RefPtr<Texture> textures[kColours];       // +104
  Be<bool> placed;                          // +120: the surfaces lie where these say
  SurfacePlacement colour_placement;        // +124
  SurfacePlacement depth_placement;         // +136
  Be<uint32_t> tiling_setting = 2u;         // +148: nothing reads it
  Ptr<console::Surface> colours[kColours];  // +152
  Ptr<console::Surface> depth;              // +168
  Be<uint32_t> tile_count = 1u;             // +172
  Be<uint32_t> tiling_flags;
  Be<uint32_t> multisample_type;
  console::Rectangle tiles[kMaxTiles] = {{0, 0, 1280, 720}};  // +184
  Be<uint32_t> depth_format = kNoDepth;                       // +440
  RefPtr<Texture> depth_texture;                              // +444

  // CompleteLoad makes the surfaces, also again after a change of the fields above.

  // Everything that is drawn between these two calls goes into the surfaces. The textures get the
  // picture by ResolveAll or ResolveTo; with tiles, also at the end.
  void BeginDraw() { Virtual(kBeginDraw); }
  void EndDraw() { Virtual(kEndDraw); }
  // See console::ClearFlags. Tiles are cleared when drawing begins.
  void Clear(uint32_t flags, uint32_t colour, float depth, uint32_t stencil) {
    Virtual(kClear, flags, colour, depth, stencil);
  }
  void ResolveAll() { Virtual(kResolveAll); }
  void ResolveTo(Texture* texture) { Virtual(kResolveTo, texture); }

  // The surfaces are only as large as the largest tile; the flags are those of
  // console::BeginTiledPass.
  void SetTiling(uint32_t count, uint32_t flags, uint32_t setting, uint32_t multisample_type,
                 const console::Rectangle* tiles);
};
GUEST_SIZE(RenderTargetSet, 448);

}  // namespace tavrin
