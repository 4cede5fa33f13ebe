#include "game/render/device.h"

#include "game/core/globals.h"

namespace tavrin {
namespace {

constexpr title::Global<guest::Ptr<console::Device>> kDevice{0x82708B6C};

// How many vertices or indices a number of primitives takes, by the kind of primitive.
struct PrimitiveCount {
  guest::Be<int32_t> factor, addend;
};
constexpr title::Global<PrimitiveCount> kPrimitiveCounts{0x8200FC98};

uint32_t ToVertexCount(uint32_t primitive, uint32_t count) {
  const PrimitiveCount& rule = kPrimitiveCounts[primitive];
  return static_cast<uint32_t>(+rule.factor) * count + static_cast<uint32_t>(+rule.addend);
}

template <class T>
uint32_t Store(T* made, guest::Ptr<T>* result) {
  *result = made;
  return made ? 0 : 0x8007'000E;
}

// Calls a function of the library that needs the device.
template <auto kCall, class... A>
uint32_t Forward(A... arguments) {
  kCall(*kDevice, arguments...);
  return 0;
}

// Drops the game's reference and returns how many are left.
int32_t DeviceRelease() {
  const int32_t left = console::ReleaseDeviceReference(*kDevice);
  *kDevice = nullptr;
  return left;
}

}  // namespace

void SetWrapperDevice(console::Device* device) { *kDevice = device; }
console::Device* GetWrapperDevice() { return *kDevice; }

uint32_t DeviceCreateTexture(uint32_t width, uint32_t height, uint32_t levels, uint32_t usage,
                             uint32_t format, uint32_t pool,
                             guest::Ptr<console::TextureHeader>* texture) {
  constexpr uint32_t kPlain = 3;
  return Store(
      console::CreateTextureResource(width, height, 1, levels, usage, format, pool, kPlain),
      texture);
}
uint32_t DeviceCreateRenderSurface(uint32_t width, uint32_t height, uint32_t format,
                                   uint32_t multisample_type, uint32_t /*unused*/, uint32_t flags,
                                   guest::Ptr<console::Surface>* surface, const void* placement) {
  return Store(
      console::CreateRenderSurface(width, height, format, multisample_type, placement, flags),
      surface);
}
uint32_t DeviceCreateVertexDeclaration(const console::VertexElement* elements,
                                       guest::Ptr<console::VertexLayout>* layout) {
  return Store(console::CreateVertexLayout(elements), layout);
}

uint32_t DeviceSetRenderTarget(uint32_t index, console::Surface* surface) {
  return Forward<console::BindColourTarget>(index, surface);
}
uint32_t DeviceSetDepthStencil(console::Surface* surface) {
  return Forward<console::BindDepthTarget>(surface);
}
uint32_t DeviceClear(uint32_t count, const console::Rectangle* rectangles, uint32_t flags,
                     uint32_t colour, float depth, uint32_t stencil) {
  return Forward<console::ClearTargets>(count, rectangles, flags, colour, depth, stencil, 0u);
}
uint32_t DeviceSetRenderState(uint32_t state, uint32_t value) {
  return Forward<console::SetRenderState>(state, value);
}

uint32_t DeviceDrawPrimitives(uint32_t primitive, uint32_t first_vertex, uint32_t count) {
  return Forward<console::DrawVertexRange>(primitive, first_vertex,
                                           ToVertexCount(primitive, count));
}
uint32_t DeviceDrawIndexedPrimitives(uint32_t primitive, int32_t base_vertex,
                                     uint32_t /*min_index*/, uint32_t /*vertex_count*/,
                                     uint32_t first_index, uint32_t count) {
  return Forward<console::DrawIndexRange>(primitive, base_vertex, first_index,
                                          ToVertexCount(primitive, count));
}
uint32_t DeviceSetVertexDeclaration(const console::VertexLayout* layout) {
  return Forward<console::BindVertexLayout>(layout);
}
uint32_t DeviceSetVertexStream(uint32_t stream, console::BufferHeader* buffer, uint32_t offset,
                               uint32_t stride) {
  // The chip keeps its vertex buffers in groups of three.
  const uint32_t group = 1u << (31 - (95 - stream) / 3);
  return Forward<console::BindVertexStream>(stream, buffer, offset, stride, group);
}
uint32_t DeviceSetIndexBuffer(console::BufferHeader* buffer) {
  return Forward<console::BindIndexBuffer>(buffer);
}

uint32_t DeviceResolve(uint32_t flags, const console::Rectangle* source,
                       const console::TextureHeader* texture, const console::Point* point,
                       uint32_t level, uint32_t slice, const void* clear_colour, float clear_depth,
                       uint32_t clear_stencil, const void* parameters) {
  return Forward<console::ResolveSurface>(flags, source, texture, point, level, slice, clear_colour,
                                          clear_depth, clear_stencil, parameters);
}
uint32_t DeviceBeginTiledPass(uint32_t flags, uint32_t count, const console::Rectangle* tiles,
                              const void* colour, float depth, uint32_t stencil) {
  return Forward<console::BeginTiledPass>(flags, count, tiles, colour, depth, stencil);
}
uint32_t DeviceEndTiledPass(uint32_t flags, const console::Rectangle* rectangles,
                            const console::TextureHeader* texture, const void* colour, float depth,
                            uint32_t stencil, uint32_t unused) {
  return Forward<console::EndTiledPass>(flags, rectangles, texture, colour, depth, stencil, unused);
}
uint32_t DeviceSelectTiles(uint32_t tile_mask) { return Forward<console::SetTileMask>(tile_mask); }
uint32_t DeviceSetShaderRegisterSplit(uint32_t flags, uint32_t vertex, uint32_t pixel) {
  return Forward<console::SplitShaderRegisters>(flags, vertex, pixel);
}
uint32_t DeviceEndFrameKick() { return Forward<console::KickCommandBuffer>(); }
uint32_t DevicePresent(const console::TextureHeader* picture, uint32_t flags) {
  return Forward<console::PresentFrame>(picture, flags);
}
uint32_t DeviceSetDisplayOption(uint32_t option) {
  return Forward<console::ApplyDisplayOption>(option);
}

RELEASE_AT_END(if (*kDevice) DeviceRelease());
GUEST_FUNCTION(0x82202E98, SetWrapperDevice);
GUEST_FUNCTION(0x82202EA8, DeviceRelease);
GUEST_ALIAS(0x821D0408, ReleaseGraphicsDeviceEntry, DeviceRelease);
GUEST_FUNCTION(0x82202EE0, DeviceCreateTexture);
GUEST_FUNCTION(0x82202F50, DeviceCreateRenderSurface);
GUEST_FUNCTION(0x82202FB0, DeviceSetRenderTarget);
GUEST_FUNCTION(0x82202FE8, DeviceSetDepthStencil);
GUEST_FUNCTION(0x82203018, DeviceClear);
GUEST_FUNCTION(0x82203060, DeviceSetRenderState);
GUEST_FUNCTION(0x822030A0, DeviceDrawPrimitives);
GUEST_FUNCTION(0x822031F0, DeviceDrawIndexedPrimitives);
GUEST_FUNCTION(0x822032A0, DeviceCreateVertexDeclaration);
GUEST_FUNCTION(0x822032F8, DeviceSetVertexDeclaration);
GUEST_FUNCTION(0x82203328, DeviceSetVertexStream);
GUEST_FUNCTION(0x82203388, DeviceSetIndexBuffer);
GUEST_FUNCTION(0x822033B8, DeviceResolve);
GUEST_FUNCTION(0x82203410, DeviceSetDisplayOption);
GUEST_FUNCTION(0x82203440, DeviceBeginTiledPass);
GUEST_FUNCTION(0x82203480, DeviceEndTiledPass);
GUEST_FUNCTION(0x822034A8, DevicePresent);
GUEST_FUNCTION(0x822034E0, DeviceEndFrameKick);
GUEST_ALIAS(0x82203510, DeviceEmitStatePacket, DeviceSelectTiles);
GUEST_FUNCTION(0x82203540, DeviceSetShaderRegisterSplit);

}  // namespace tavrin
