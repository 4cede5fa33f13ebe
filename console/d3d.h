#pragma once

#include "console/gpu_resource.h"
#include "guest/function.h"

// The console's Direct3D, as far as the game calls it. Resources are made and released on any
// thread; everything else belongs to the thread that draws.
namespace console {

struct Device;

struct PresentationParameters {
  guest::Be<uint32_t> width, height;
  guest::Be<uint32_t> format, back_buffers, multisample_type, multisample_quality, swap_effect;
  guest::Ptr<void> window;
  guest::Be<uint32_t> windowed, makes_depth, depth_format, flags, refresh_rate, interval;
  guest::Be<uint32_t> no_back_buffer, no_front_buffer;  // 1: the game has its own
  guest::Be<uint32_t> unused_64[15];
};
GUEST_SIZE(PresentationParameters, 124);

// Numbered by their place in the device's table of setters.
enum RenderState : uint32_t {
  kDepthTestState = 40,
  kDepthWriteState = 48,
  kFillState = 52,
  kCullState = 56,
  kBlendState = 60,
  kSourceFactorState = 72,
  kDestinationFactorState = 76,
  kHalfPixelState = 324,  // off: pixels show what is at their corner, see kiv::gpu::States
};

// Negative on failure.
int32_t CreateDevice(uint32_t adapter, uint32_t type, void* focus_window, uint32_t behaviour,
                     const PresentationParameters* parameters, guest::Ptr<Device>* device);
// Returns how many references are left.
int32_t ReleaseDeviceReference(Device* device);

// Frames
int32_t BeginScene(Device* device);
int32_t EndScene(Device* device);
void SplitShaderRegisters(Device* device, uint32_t flags, uint32_t vertex, uint32_t pixel);
void ApplyDisplayOption(Device* device, uint32_t option);
void KickCommandBuffer(Device* device);
// Shows the texture and waits until the display has it.
void PresentFrame(Device* device, const TextureHeader* picture, uint32_t flags);

// Calls the setter of a render state, which the game may also do by itself: its address lies in the
// device, at 64 + the state's number.
void SetRenderState(Device* device, uint32_t state, uint32_t value);

// Targets
struct Rectangle {
  guest::Be<int32_t> left, top, right, bottom;
};
struct Point {
  guest::Be<int32_t> x, y;
};
struct Surface : GpuResource {
  guest::Be<uint32_t> width, height, format, multisample_type;
  guest::Be<uint32_t> unused_24[5];
  guest::Be<uint32_t> size;  // +44: in the chip's frame memory
};
// Null when it can't be made.
Surface* CreateRenderSurface(uint32_t width, uint32_t height, uint32_t format,
                             uint32_t multisample_type, const void* placement, uint32_t flags);
// The device keeps a reference to what is bound. The first colour target gives the viewport.
void BindColourTarget(Device* device, uint32_t index, Surface* surface);
void BindDepthTarget(Device* device, Surface* surface);
enum ClearFlags : uint32_t { kClearColours = 0x0F, kClearDepth = 0x10, kClearStencil = 0x20 };
// The colour has alpha in its highest byte, then red, green and blue.
void ClearTargets(Device* device, uint32_t count, const Rectangle* rectangles, uint32_t flags,
                  uint32_t colour, float depth, uint32_t stencil, uint32_t unused);
// The draws that follow cover all tiles, though the surfaces are only as large as one.
void BeginTiledPass(Device* device, uint32_t flags, uint32_t count, const Rectangle* tiles,
                    const void* colour, float depth, uint32_t stencil);
void SetTileMask(Device* device, uint32_t mask);
void EndTiledPass(Device* device, uint32_t flags, const Rectangle* rectangles,
                  const TextureHeader* texture, const void* colour, float depth, uint32_t stencil,
                  uint32_t unused);
enum ResolveFlags : uint32_t {
  kResolveTarget = 7,  // the colour target, or
  kResolveDepth = 4,
  kResolveThenClearColour = 0x100,
  kResolveThenClearDepth = 0x200,
};
// Copies a target into a texture, if there is one, and clears it.
void ResolveSurface(Device* device, uint32_t flags, const Rectangle* source,
                    const TextureHeader* texture, const Point* point, uint32_t level,
                    uint32_t slice, const void* clear_colour, float clear_depth,
                    uint32_t clear_stencil, const void* parameters);

// Resources
TextureHeader* CreateTextureResource(uint32_t width, uint32_t height, uint32_t depth,
                                     uint32_t levels, uint32_t usage, uint32_t format,
                                     uint32_t pool, uint32_t type);
// Hands the texels over now, not when something is first drawn with them. For the drawing thread.
void PrepareTexture(const TextureHeader* texture);
void AddRefGpuResource(GpuResource* resource);
void ReleaseGpuResource(GpuResource* resource);
// Null for a buffer without memory.
void* LockVertexBuffer(BufferHeader* buffer, uint32_t offset, uint32_t size, uint32_t flags);
void UnlockVertexBuffer(BufferHeader* buffer);

// Geometry
struct VertexElement {
  guest::Be<uint16_t> stream, offset;  // stream 0xFF ends the list
  guest::Be<uint32_t> type;
  uint8_t method, usage, usage_index, unused_11;
};
GUEST_SIZE(VertexElement, 12);
struct VertexLayout : GpuResource {};
VertexLayout* CreateVertexLayout(const VertexElement* elements);
void BindVertexLayout(Device* device, const VertexLayout* layout);
void BindVertexStream(Device* device, uint32_t stream, BufferHeader* buffer, uint32_t offset,
                      uint32_t stride, uint32_t mask);
void BindIndexBuffer(Device* device, BufferHeader* buffer);
// Vertices past the end of the buffer are left out: the game asks for more than it has.
void DrawVertexRange(Device* device, uint32_t primitive, uint32_t first, uint32_t count);
void DrawIndexRange(Device* device, uint32_t primitive, int32_t base_vertex, uint32_t first,
                    uint32_t count);

}  // namespace console
