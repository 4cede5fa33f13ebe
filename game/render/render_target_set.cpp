#include "game/render/render_target_set.h"

#include <algorithm>

#include "game/core/field.h"
#include "game/render/device.h"

namespace tavrin {
namespace {

constexpr uint32_t kBlockSize = 5120;

console::TextureHeader* TextureOf(const RefPtr<Texture>& texture) {
  return texture ? texture->GetTexture() : nullptr;
}

void Resolve(uint32_t flags, const console::Rectangle* tile, console::TextureHeader* texture) {
  // A tile lies in the texture where it lies on the screen.
  const auto* const corner = reinterpret_cast<const console::Point*>(tile);
  DeviceResolve(flags, tile, texture, corner, 0, 0, nullptr, 1, 0, nullptr);
}

// Calls a function for each tile; its draws count for that tile only.
template <class F>
void ForEachTile(RenderTargetSet* set, F resolve) {
  for (uint32_t i = 0; i < set->tile_count; ++i) {
    DeviceSelectTiles(3u << 2 * i);
    resolve(&set->tiles[i]);
  }
  DeviceSelectTiles(0);
}

void ResolveTiles(RenderTargetSet* set, uint32_t first_flags, uint32_t other_flags) {
  console::TextureHeader* const depth = TextureOf(set->depth_texture);
  ForEachTile(set, [&](const console::Rectangle* tile) {
    if (depth) Resolve(console::kResolveDepth, tile, depth);
    Resolve(first_flags, tile, TextureOf(set->textures[0]));
    for (uint32_t i = 1; i < set->colour_count; ++i)
      if (auto* const texture = TextureOf(set->textures[i]))
        Resolve(other_flags | i, tile, texture);
  });
}

void RenderTargetSetReleaseSurfaces(RenderTargetSet* set) {
  const auto release = [](Ptr<console::Surface>& surface) {
    if (surface) console::ReleaseGpuResource(surface);
    surface = nullptr;
  };
  std::for_each_n(set->colours, RenderTargetSet::kColours, release);
  release(set->depth);
}

// The surfaces follow one another in the frame memory.
void RenderTargetSetCreateSurfaces(RenderTargetSet* set) {
  set->CompleteUnload();
  const auto create = [set](uint32_t format, const SurfacePlacement* placement,
                            Ptr<console::Surface>* surface) {
    DeviceCreateRenderSurface(set->width, set->height, format, set->multisample_type, 0, 0, surface,
                              set->placed ? placement : nullptr);
  };
  SurfacePlacement placement = set->colour_placement;
  for (uint32_t i = 0; i < set->colour_count; ++i) {
    create(set->format, &placement, &set->colours[i]);
    if (set->colours[i]) placement.block += set->colours[i]->size / kBlockSize;
  }
  if (set->depth_format == RenderTargetSet::kNoDepth) return;
  set->depth_placement.block = placement.block;
  set->depth_placement.depth_block = 0u;
  create(set->depth_format, &set->depth_placement, &set->depth);
}

void RenderTargetSetBind(RenderTargetSet* set) {
  for (uint32_t i = 0; i < RenderTargetSet::kColours; ++i)
    DeviceSetRenderTarget(i, set->colours[i]);
  DeviceSetDepthStencil(set->depth);
  if (set->tile_count > 1)
    DeviceBeginTiledPass(set->tiling_flags, set->tile_count, set->tiles, nullptr, 1, 0);
}

// Copies everything to the textures, and clears the surfaces for the next frame.
void RenderTargetSetEndTiling(RenderTargetSet* set) {
  if (set->tile_count <= 1) return;
  ResolveTiles(set, console::kResolveThenClearColour | console::kResolveThenClearDepth,
               console::kResolveThenClearColour);
  DeviceEndTiledPass(0, nullptr, nullptr, nullptr, 1, 0, 0);
}

void RenderTargetSetClear(RenderTargetSet* set, uint32_t flags, uint32_t colour, float depth,
                          uint32_t stencil) {
  if (set->tile_count == 1u) DeviceClear(1, nullptr, flags, colour, depth, stencil);
}

void RenderTargetSetResolveAll(RenderTargetSet* set) {
  if (set->tile_count != 1u) {
    ResolveTiles(set, 0, 0);
    return;
  }
  for (uint32_t i = 0; i < set->colour_count; ++i)
    if (auto* const texture = TextureOf(set->textures[i])) Resolve(i, nullptr, texture);
}

void RenderTargetSetResolveTo(RenderTargetSet* set, Texture* target) {
  console::TextureHeader* const texture = target ? target->GetTexture() : nullptr;
  if (!texture) return;
  if (set->tile_count == 1u)
    Resolve(0, nullptr, texture);
  else
    ForEachTile(set, [&](const console::Rectangle* tile) { Resolve(0, tile, texture); });
}

void RenderTargetSetNoOp(RenderTargetSet*) {}

void RenderTargetSetSurfaceParams(RenderTargetSet* set, bool placed, const SurfacePlacement* colour,
                                  const SurfacePlacement* depth) {
  set->placed = placed;
  if (colour) set->colour_placement = *colour;
  if (depth) set->depth_placement = *depth;
}

RenderTargetSet* ConstructRenderTargetSet(void* place, uint32_t width, uint32_t height,
                                          uint32_t format) {
  return ::new (place) RenderTargetSet(width, height, format);
}

}  // namespace

RenderTargetSet::RenderTargetSet(uint32_t width, uint32_t height, uint32_t format)
    : format(format), width(width), height(height) {}

RenderTargetSet::~RenderTargetSet() { RenderTargetSetReleaseSurfaces(this); }

void RenderTargetSet::SetTiling(uint32_t count, uint32_t flags, uint32_t setting,
                                uint32_t multisample_type, const console::Rectangle* tiles) {
  tile_count = std::min(count, kMaxTiles);
  tiling_flags = flags;
  tiling_setting = setting;
  this->multisample_type = multisample_type;
  std::copy_n(tiles, +tile_count, this->tiles);
}

GUEST_ALIAS(0x8220B648, ResourceListCtor, ConstructRenderTargetSet);
GUEST_ALIAS(0x8220B788, RenderTargetSetDestroy, guest::Destruct<RenderTargetSet>);
GUEST_ALIAS(0x8220B878, RenderTargetSetDeletingDestructor, guest::Delete<RenderTargetSet>);
GUEST_ALIAS(0x8220B778, RenderTargetSetDeleteThunk, DeleteByName);
GUEST_ALIAS(0x8220B760, RenderTargetSetTypeNumber, GetKindOf<RenderTargetSet>);
GUEST_ALIAS(0x8220B768, RenderTargetSetClassInfo, GetClassRecord<0x826A25F8>);
GUEST_ALIAS(0x8220B0D8, RenderTargetSetTiling, RenderTargetSet::SetTiling);
GUEST_FUNCTION(0x8220B108, RenderTargetSetSurfaceParams);
GUEST_ALIAS(0x8220B158, RenderTargetSetDepthFormat, SetField<&RenderTargetSet::depth_format>);
GUEST_FUNCTION(0x8220ADA0, RenderTargetSetCreateSurfaces);
GUEST_FUNCTION(0x8220AEA8, RenderTargetSetReleaseSurfaces);
GUEST_FUNCTION(0x8220AF18, RenderTargetSetBind);
GUEST_FUNCTION(0x8220AF88, RenderTargetSetClear);
GUEST_FUNCTION(0x8220AFAC, RenderTargetSetNoOp);
GUEST_FUNCTION(0x8220AFB0, RenderTargetSetResolveTo);
GUEST_FUNCTION(0x8220B160, RenderTargetSetEndTiling);
GUEST_FUNCTION(0x8220B3A0, RenderTargetSetResolveAll);
GUEST_TABLE(RenderTargetSet, 0x8202EC10, {kGetClassRecord, Fn<GetClassRecord<0x826A25F8>>},
            {kGetKind, Fn<GetKindOf<RenderTargetSet>>},
            {kCompleteUnload, Fn<RenderTargetSetReleaseSurfaces>},
            {kCompleteLoad, Fn<RenderTargetSetCreateSurfaces>},
            {kBeginDraw, Fn<RenderTargetSetBind>}, {kEndDraw, Fn<RenderTargetSetEndTiling>},
            {kClear, Fn<RenderTargetSetClear>}, {kResolveAll, Fn<RenderTargetSetResolveAll>},
            {kResolveTo, Fn<RenderTargetSetResolveTo>});

}  // namespace tavrin
