/*
 * Binds surfaces as targets, clears them and copies them into textures. Binding only marks the
 * targets as changed; UseTargets hands them over before a draw, clear or copy. A tiled pass is
 * drawn as one whole picture: BeginTiledPass notes its full size, UseTargets enlarges the targets
 * to fit, and ResolveSurface makes one copy in place of one for each tile. EndTiledPass sets the
 * size back to 0, which stands for no tiled pass.
 */
#include <algorithm>
#include <iterator>
#include <utility>

#include "console/d3d_device.h"
#include "console/texture_cache.h"
#include "console/texture_layout.h"

// The targets that draws go to, and how their pictures are copied and shown.
namespace console {
namespace {

using kiv::gpu::Area;

constexpr uint32_t kFrameMemoryTile = 5120;  // bytes

Area ToArea(const Rectangle& rectangle) {
  return {rectangle.left, rectangle.top, rectangle.right, rectangle.bottom};
}

void Bind(Device* device, guest::Ptr<TargetSurface>& place, Surface* surface) {
  // Binding the same surface again changes neither its references nor the targets.
  if (place == surface) return;
  if (surface) AddRefGpuResource(surface);
  Surface* const before = std::exchange(place, static_cast<TargetSurface*>(surface));
  // The old surface may be freed here, so its place must already hold the new one.
  if (before) ReleaseGpuResource(before);
  device->targets_changed = true;
}

// Replaces the back end's target, so what was drawn there is lost. The surface's own width and
// height stay as the game gave them.
void SetTargetSize(TargetSurface* surface, uint32_t width, uint32_t height) {
  constexpr int kSamples[] = {0, 2, 4};
  kiv::gpu::ReleaseTarget(surface->target);
  const bool depth = TextureFormat{surface->format}.texel() == TextureFormat::kDepth;
  // multisample_type 0, 1 and 2 give 0, 2 and 4 samples. CreateRenderSurface has refused larger
  // types, so the index is in range.
  surface->target = kiv::gpu::CreateTarget(static_cast<int>(width), static_cast<int>(height), depth,
                                           kSamples[surface->multisample_type]);
  surface->target_width = width;
  surface->target_height = height;
}

}  // namespace

Surface* CreateRenderSurface(uint32_t width, uint32_t height, uint32_t format,
                             uint32_t multisample_type, const void* /*placement*/,
                             uint32_t /*flags*/) {
  // What a tile of frame memory holds.
  constexpr struct { uint32_t width, height; } kTiles[] = {{80, 16}, {80, 8}, {40, 8}};
  // A side of 0 wraps around to a huge number and is refused as well.
  if (width - 1 >= kMaxTextureSide || height - 1 >= kMaxTextureSide ||
      multisample_type >= std::size(kTiles)) {
    guest::LogError("a surface can't have %u x %u pixels with multisampling %u", width, height,
                    multisample_type);
    return nullptr;
  }
  // The braces leave target null, so SetTargetSize finds no old one to release.
  auto* const surface = new TargetSurface{};
  if (!surface) return nullptr;
  surface->kind = GpuResource::kSurface;
  surface->references = 1;
  surface->width = width;
  surface->height = height;
  surface->format = format;
  surface->multisample_type = multisample_type;
  const auto [tile_width, tile_height] = kTiles[multisample_type];
  // Rounds up to whole tiles. 1280 x 720 without multisampling takes 16 x 45 tiles of 5120 bytes,
  // 3686400 in all.
  surface->size = kFrameMemoryTile * ((width + tile_width - 1) / tile_width) *
                  ((height + tile_height - 1) / tile_height);
  SetTargetSize(surface, width, height);
  return surface;
}

void BindColourTarget(Device* device, uint32_t index, Surface* surface) {
  if (index < std::size(device->colours)) Bind(device, device->colours[index], surface);
}
void BindDepthTarget(Device* device, Surface* surface) { Bind(device, device->depth, surface); }

void UseTargets(Device* device) {
  // Takes the mark away while reading it, so further draws stop here until something is bound or a
  // tiled pass or frame begins or ends.
  if (!std::exchange(device->targets_changed, false)) return;
  const auto target = [&](TargetSurface* surface) -> kiv::gpu::Target* {
    if (!surface) return nullptr;
    // A target grows to the size of the tiled pass but doesn't shrink after it, which saves making
    // it again for the next pass.
    const uint32_t width = std::max<uint32_t>(surface->target_width, device->tiled_width);
    const uint32_t height = std::max<uint32_t>(surface->target_height, device->tiled_height);
    if (width != surface->target_width || height != surface->target_height)
      SetTargetSize(surface, width, height);
    return surface->target;
  };
  kiv::gpu::Targets targets;
  for (size_t i = 0; i < std::size(device->colours); ++i)
    targets.colours[i] = target(device->colours[i]);
  targets.depth = target(device->depth);
  // Without a first colour target, as when only depth is drawn, the depth target gives the size.
  const Surface* const first = device->colours[0] ? device->colours[0] : device->depth;
  if (first) {
    // Uses the surface's own size outside of a tiled pass, as the target may be larger. A surface
    // of 1280 x 256 used for a picture of 1280 x 720 goes back to 1280 x 256 afterwards.
    const bool tiled = device->tiled_width != 0u;
    targets.width = static_cast<uint16_t>(tiled ? device->tiled_width : first->width);
    targets.height = static_cast<uint16_t>(tiled ? device->tiled_height : first->height);
  }
  kiv::gpu::SetTargets(targets);
}

void ClearTargets(Device* device, uint32_t count, const Rectangle* rectangles, uint32_t flags,
                  uint32_t colour, float depth, uint32_t stencil, uint32_t /*unused*/) {
  // Clear works on the targets handed over last, so a new binding has to reach the back end first.
  UseTargets(device);
  kiv::gpu::ClearValues values{.colours = static_cast<uint8_t>(flags & kClearColours),
                               .clear_depth = (flags & kClearDepth) != 0,
                               .clear_stencil = (flags & kClearStencil) != 0,
                               .depth = depth,
                               .stencil = static_cast<uint8_t>(stencil)};
  // Channels 0 to 3 are shifted by 16, 8, 0 and 24 bits, for red, green, blue and alpha:
  // 0x80FF0000 becomes 1, 0, 0 and about 0.5.
  for (int channel = 0; channel < 4; ++channel)
    values.colour[channel] =
        static_cast<float>(colour >> (channel == 3 ? 24 : 16 - 8 * channel) & 255) / 255;
  // Without rectangles there is one clear with no area set, whatever the count says.
  if (!rectangles) return kiv::gpu::Clear(values);
  for (uint32_t i = 0; i < count; ++i) {
    values.area = ToArea(rectangles[i]);
    kiv::gpu::Clear(values);
  }
}

void BeginTiledPass(Device* device, uint32_t /*flags*/, uint32_t count, const Rectangle* tiles,
                    const void* /*colour*/, float depth, uint32_t stencil) {
  // The picture reaches to the farthest right and bottom edges. Tiles of 1280 pixels across that
  // end at rows 256, 512 and 720 make it 1280 x 720.
  int32_t width = 0, height = 0;
  for (uint32_t i = 0; i < count; ++i) {
    width = std::max<int32_t>(width, tiles[i].right);
    height = std::max<int32_t>(height, tiles[i].bottom);
  }
  device->tiled_width = std::clamp<uint32_t>(width, 0, kMaxTextureSide);
  device->tiled_height = std::clamp<uint32_t>(height, 0, kMaxTextureSide);
  // Must be set before the clear, which calls UseTargets and so enlarges the targets first.
  device->targets_changed = true;
  ClearTargets(device, 1, nullptr, kClearColours | kClearDepth | kClearStencil, 0, depth, stencil,
               0);
}

// The whole picture is there at once, so the work for one tile is the work for all.
void SetTileMask(Device*, uint32_t) {}

void EndTiledPass(Device* device, uint32_t, const Rectangle*, const TextureHeader*, const void*,
                  float, uint32_t, uint32_t) {
  // The next UseTargets goes back to the surface's size for the viewport.
  device->tiled_width = device->tiled_height = 0;
  device->targets_changed = true;
}

void ResolveSurface(Device* device, uint32_t flags, const Rectangle* source,
                    const TextureHeader* texture, const Point* point, uint32_t /*level*/,
                    uint32_t /*slice*/, const void* /*clear_colour*/, float clear_depth,
                    uint32_t clear_stencil, const void* /*parameters*/) {
  UseTargets(device);
  // Numbers of colour targets choose those, 4 chooses depth, and the rest leave surface null, so
  // that nothing is copied.
  const uint32_t index = flags & kResolveTarget;
  const TargetSurface* const surface = index < std::size(device->colours) ? device->colours[index]
                                       : index == kResolveDepth           ? device->depth
                                                                          : nullptr;
  // The largest area stands for the whole picture. It stays in force in a tiled pass, for a tile
  // in its place or when no source is given.
  Area area{0, 0, kMaxTextureSide, kMaxTextureSide};
  int x = point ? +point->x : 0, y = point ? +point->y : 0;
  // In a picture of 1280 x 720, the tiles that end at rows 256 and 512 return below, and the one
  // that ends at 720 makes the copy.
  if (device->tiled_width && source && source->left == x && source->top == y) {
    // A tile in its place. All of them are there already, and copied with the last one.
    if (std::cmp_less(+source->right, +device->tiled_width) ||
        std::cmp_less(+source->bottom, +device->tiled_height))
      return;
    // The copy takes the whole picture, so it starts at the texture's corner and not at the last
    // tile's.
    x = y = 0;
  } else if (source)
    area = ToArea(*source);
  else if (surface && !device->tiled_width)
    area = {0, 0, static_cast<int32_t>(surface->width), static_cast<int32_t>(surface->height)};
  if (surface) {
    // Without a picture the copy is left out, but the clear below still takes place.
    if (kiv::gpu::Texture* const picture = FindPicture(texture))
      kiv::gpu::CopyTarget(surface->target, area, picture, x, y,
                           (flags & kResolveThenClearColour) != 0);
  }
  // What is drawn in tiles begins with clear targets anyway.
  if (device->tiled_width || !(flags & (kResolveThenClearColour | kResolveThenClearDepth))) return;
  // The colour flag has no effect when depth is resolved. Otherwise just the resolved target is
  // cleared: index 2 gives the mask 4.
  const bool clears_colour = flags & kResolveThenClearColour && index < kResolveDepth;
  // Comes after the copy, which needs the old contents, and covers the same area. Depth and
  // stencil go together under one flag.
  kiv::gpu::Clear({.colours = static_cast<uint8_t>(clears_colour ? 1u << index : 0),
                   .clear_depth = (flags & kResolveThenClearDepth) != 0,
                   .clear_stencil = (flags & kResolveThenClearDepth) != 0,
                   .depth = clear_depth,
                   .stencil = static_cast<uint8_t>(clear_stencil),
                   .area = area});
}

}  // namespace console
