#pragma once

#include "console/d3d.h"
#include "game/render/texture.h"

namespace tavrin {

struct TileRect;

// Where a surface lies in the chip's frame memory, in blocks of 5,120 bytes.
struct SurfacePlacement {
  Be<uint32_t> block, depth_block, exponent_bias;
};
GUEST_SIZE(SurfacePlacement, 12);

// Surfaces that contexts draw into, and the textures that get the finished picture. When the frame
// memory is too small for a picture, it is drawn in tiles: bands of the screen that share the
// surfaces. Found by name: FindResource<RenderTargetSet>(name).
struct RenderTargetSet : Extends<RenderTargetSet, Resource> {
  static constexpr int32_t kKind = 5;
  static constexpr uint32_t kColours = 4, kMaxTiles = 16;
  static constexpr uint32_t kNoDepth = ~0u;

  RenderTargetSet(uint32_t width, uint32_t height, uint32_t format);
  ~RenderTargetSet();

  Be<uint32_t> colour_count = 1u;  // +88
  Be<uint32_t> format, width, height;
  RefPtr<Texture> textures[kColours];  // +104
  Be<bool> placed;                     // +120: the surfaces lie where these say
  SurfacePlacement colour_placement;   // +124
  SurfacePlacement depth_placement;    // +136
  Be<uint32_t> unused_148 = 2u;
  Ptr<console::Surface> colours[kColours];  // +152
  Ptr<console::Surface> depth;              // +168
  Be<uint32_t> tile_count = 1u;             // +172
  Be<uint32_t> tiling_flags;
  Be<uint32_t> multisample_type;
  console::Rectangle tiles[kMaxTiles] = {{0, 0, 1280, 720}};  // +184
  Be<uint32_t> depth_format = kNoDepth;                       // +440
  RefPtr<Texture> depth_texture;                              // +444

  void ReleaseSurfaces() { Virtual(3); }
  // Also after a change of the fields above.
  void CreateSurfaces() { Virtual(4); }
  // What is drawn between these goes into the surfaces. Without tiles, the textures get the picture
  // by ResolveAll or ResolveTo; with tiles, at the end.
  void BeginDraw() { Virtual(9); }
  void EndDraw() { Virtual(10); }
  // See console::ClearFlags. Tiles are cleared when they are begun.
  void Clear(uint32_t flags, uint32_t colour, uint32_t stencil, float depth) {
    Virtual(11, flags, colour, stencil, depth);
  }
  void ResolveAll() { Virtual(12); }
  void ResolveTo(Texture* texture) { Virtual(13, texture); }
};
GUEST_SIZE(RenderTargetSet, 448);
GUEST_OFFSET(RenderTargetSet, textures, 104);
GUEST_OFFSET(RenderTargetSet, colour_placement, 124);
GUEST_OFFSET(RenderTargetSet, colours, 152);
GUEST_OFFSET(RenderTargetSet, tile_count, 172);
GUEST_OFFSET(RenderTargetSet, tiles, 184);
GUEST_OFFSET(RenderTargetSet, depth_format, 440);

}  // namespace tavrin
