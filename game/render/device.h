#pragma once

#include "console/d3d.h"

// Direct3D on the game's one device.
namespace tavrin {

// The functions below may only be called while there is one.
void SetWrapperDevice(console::Device* device);
console::Device* GetWrapperDevice();

// These return 0, or 0x8007000E when nothing could be made; null is stored then.
uint32_t DeviceCreateTexture(uint32_t width, uint32_t height, uint32_t levels, uint32_t usage,
                             uint32_t format, uint32_t pool,
                             guest::Ptr<console::TextureHeader>* texture);
uint32_t DeviceCreateRenderSurface(uint32_t width, uint32_t height, uint32_t format,
                                   uint32_t multisample_type, uint32_t unused, uint32_t flags,
                                   guest::Ptr<console::Surface>* surface, const void* placement);
uint32_t DeviceCreateVertexDeclaration(const console::VertexElement* elements,
                                       guest::Ptr<console::VertexLayout>* layout);

// The others return 0.
uint32_t DeviceSetRenderTarget(uint32_t index, console::Surface* surface);
uint32_t DeviceSetDepthStencil(console::Surface* surface);
uint32_t DeviceClear(uint32_t count, const console::Rectangle* rectangles, uint32_t flags,
                     uint32_t colour, float depth, uint32_t stencil);
uint32_t DeviceSetRenderState(uint32_t state, uint32_t value);
// Draw triangles, lines and so on; without indices, and with them.
uint32_t DeviceDrawPrimitives(uint32_t primitive, uint32_t first_vertex, uint32_t count);
uint32_t DeviceDrawIndexedPrimitives(uint32_t primitive, int32_t base_vertex, uint32_t min_index,
                                     uint32_t vertex_count, uint32_t first_index, uint32_t count);
uint32_t DeviceSetVertexDeclaration(const console::VertexLayout* layout);
uint32_t DeviceSetVertexStream(uint32_t stream, console::BufferHeader* buffer, uint32_t offset,
                               uint32_t stride);
uint32_t DeviceSetIndexBuffer(console::BufferHeader* buffer);
uint32_t DeviceResolve(uint32_t flags, const console::Rectangle* source,
                       const console::TextureHeader* texture, const console::Point* point,
                       uint32_t level, uint32_t slice, const void* clear_colour, float clear_depth,
                       uint32_t clear_stencil, const void* parameters);
uint32_t DeviceBeginTiledPass(uint32_t flags, uint32_t count, const console::Rectangle* tiles,
                              const void* colour, float depth, uint32_t stencil);
uint32_t DeviceEndTiledPass(uint32_t flags, const console::Rectangle* rectangles,
                            const console::TextureHeader* texture, const void* colour, float depth,
                            uint32_t stencil, uint32_t unused);
// The calls that follow only count for these tiles: 3 << 2n for tile n, 0 for all.
uint32_t DeviceSelectTiles(uint32_t tile_mask);
uint32_t DeviceSetShaderRegisterSplit(uint32_t flags, uint32_t vertex, uint32_t pixel);
uint32_t DeviceEndFrameKick();
uint32_t DevicePresent(const console::TextureHeader* picture, uint32_t flags);
uint32_t DeviceSetDisplayOption(uint32_t option);

}  // namespace tavrin
