/*
 * Fills in headers for textures and buffers, and moves texels and decoded pictures into the layout
 * and byte order that a format code asks for. The header functions store offsets only;
 * RebaseResourceMemory later adds the guest address of the real memory. Sizes, pitches and offsets
 * come from the shared layout functions, so they agree with what the texture cache reads. The list
 * at the end ties the functions to guest addresses, and parameters whose names are commented out
 * have no effect.
 */
#include "console/texture_tools.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "console/error.h"
#include "console/image.h"
#include "console/texture_layout.h"
#include "guest/function.h"

namespace console {
namespace {

using guest::Be;

// As TextureFormat reads it: texel 6 is kColour, byte order 2 is kIn32Bits, and bit 8 is clear, so
// it isn't tiled.
constexpr uint32_t kPictureFormat = 0x18280086;  // 32 bits in rows
// The bit that TextureFormat::tiled() tests.
constexpr uint32_t kTiled = 0x100;

bool IsValid(TextureSize size) {
  // A side of 0 wraps around to the largest number and fails too; 8192 is the last one that
  // passes.
  if (size.width - 1 < kMaxTextureSide && size.height - 1 < kMaxTextureSide) return true;
  guest::LogError("a texture can't have %u x %u texels", size.width, size.height);
  return false;
}

TextureSize BaseSize(const TextureHeader* texture) { return {texture->width, texture->height}; }

void SetBufferHeader(GpuResource::Kind kind, uint32_t size, uint32_t format, uint32_t offset,
                     BufferHeader* header) {
  // Fields that aren't set below must not keep what the memory held before.
  std::memset(static_cast<void*>(header), 0, sizeof *header);
  header->kind = kind;
  header->references = 1;
  header->data = offset;
  header->size = size;
  header->format = format;
}

}  // namespace

// For an invalid size the header stays all zero, and both sizes and the result are 0.
uint32_t FillTextureHeader(uint32_t width, uint32_t height, uint32_t levels, uint32_t /*usage*/,
                           uint32_t format, uint32_t /*pool*/, uint32_t base_offset,
                           uint32_t mip_offset, uint32_t /*pitch*/, TextureHeader* header,
                           Be<uint32_t>* base_size, Be<uint32_t>* mip_size) {
  std::memset(static_cast<void*>(header), 0, sizeof *header);
  const TextureSize size{width, height};
  uint32_t base_bytes = 0, mip_bytes = 0;
  if (IsValid(size)) {
    // The longest possible chain: 256 x 64 has 9 levels, from 256 down to 1. A request for 0
    // levels becomes 1.
    const auto most = static_cast<uint32_t>(std::bit_width(std::max(width, height)));
    levels = std::clamp(levels, 1u, most);
    base_bytes = BaseMemorySize(size, {format});
    mip_bytes = MipMemorySize(size, levels, {format});
    header->kind = GpuResource::kTexture;
    header->references = 1;
    header->base = base_offset;
    // A tiled 64 x 64 texture of kColour takes 16384 bytes, so with a base offset of 0 its smaller
    // levels start at 16384.
    header->mips = mip_offset == ~0u ? base_offset + base_bytes : mip_offset;
    header->width = width;
    header->height = height;
    header->levels = levels;
    header->format = format;
  }
  // Either pointer may be null.
  if (base_size) *base_size = base_bytes;
  if (mip_size) *mip_size = mip_bytes;
  return base_bytes + mip_bytes;
}

void SetVertexBufferHeader(uint32_t size, uint32_t /*usage*/, uint32_t /*pool*/, uint32_t offset,
                           BufferHeader* header) {
  SetBufferHeader(GpuResource::kVertexBuffer, size, 0, offset, header);
}

void SetIndexBufferHeader(uint32_t size, uint32_t /*usage*/, uint32_t format, uint32_t /*pool*/,
                          uint32_t offset, BufferHeader* header) {
  SetBufferHeader(GpuResource::kIndexBuffer, size, format, offset, header);
}

// Call it once for each filled header: it adds to what is there, so a second call would move the
// addresses again. Any kind but a texture is taken for a buffer.
void RebaseResourceMemory(GpuResource* header, void* memory) {
  const guest::Address start = guest::ToGuest(memory);
  if (header->kind == GpuResource::kTexture) {
    auto* const texture = static_cast<TextureHeader*>(header);
    texture->base += start;
    texture->mips += start;
  } else {
    static_cast<BufferHeader*>(header)->data += start;
  }
}

void GetTextureLevelDescription(const TextureHeader* texture, uint32_t level,
                                LevelDescription* description) {
  const TextureSize size = SizeOfLevel(BaseSize(texture), level);
  *description = {};
  description->format = texture->format;
  description->width = size.width;
  description->height = size.height;
  // The pitch can exceed the width: level 1 of a tiled 100 x 100 kColour texture is 50 texels
  // wide, but its room is rounded up to 64, which makes 256 bytes.
  description->row_pitch = LayoutOfLevel(BaseSize(texture), level, {texture->format}).pitch;
}

uint32_t GetMipLevelOffset(const TextureHeader* texture, uint32_t /*array_index*/, uint32_t level) {
  // Levels 0 and 1 both give 0. In a tiled 64 x 64 kColour texture, levels from 2 on share a place
  // and all give 4096; their column and row in it aren't told.
  return LayoutOfLevel(BaseSize(texture), level, {texture->format}).offset;
}

void EndianSwapSurface(void* to, uint32_t to_pitch, const void* from, uint32_t from_pitch,
                       uint32_t width, uint32_t height, uint32_t format) {
  const TextureFormat is{format};
  const uint32_t side = is.block_side();
  const uint32_t rows = (height + side - 1) / side;
  // Counts whole blocks: 10 x 10 texels of kDxt1 are 3 rows of 24 bytes. The pitches limit this,
  // so that no row runs into the next.
  const uint32_t size =
      std::min({(width + side - 1) / side * is.block_size(), to_pitch, from_pitch});
  for (uint32_t row = 0; row < rows; ++row)
    SwapBytes(is.swap(), static_cast<std::byte*>(to) + size_t{row} * to_pitch,
              static_cast<const std::byte*>(from) + size_t{row} * from_pitch, size);
}

void TileTextureLevel(uint32_t width, uint32_t height, uint32_t level, uint32_t texel_format,
                      uint32_t /*flags*/, void* to, const void* /*point*/, const void* from,
                      uint32_t row_pitch, const void* /*rectangle*/) {
  if (!IsValid({width, height}) || !to) return;
  // The layout is tiled even if the caller's code lacks the bit. Levels that share a place are
  // moved within it: level 3 of a 64 x 64 kColour texture starts at column 8. Bytes aren't swapped
  // here.
  const TextureFormat format{texel_format | kTiled};
  WriteLevel(LayoutOfLevel({width, height}, level, format), format, to, from, row_pitch);
}

uint32_t GetImageInfoFromMemory(const void* data, uint32_t size, Be<uint32_t>* width,
                                Be<uint32_t>* height, Be<uint32_t>* format) {
  const ImageSize image = ReadImageSize(data, size);
  // A width of 0 marks a file that can't be read. The results are left untouched then.
  if (!image.width) return kFailed;
  *width = image.width;
  *height = image.height;
  *format = kPictureFormat;
  return 0;
}

uint32_t LoadImageIntoMemory(void* to, uint32_t row_pitch, uint32_t width, uint32_t height,
                             uint32_t format, uint32_t /*flags*/, const void* data, uint32_t size) {
  const ImageSize image = ReadImageSize(data, size);
  const std::vector<uint32_t> pixels = DecodeImage(data, size);
  // The caller must pass the exact size of the picture, as nothing is scaled. Dividing the pitch,
  // rather than multiplying the width, can't overflow; a width of 100 needs at least 400 bytes.
  if (pixels.empty() || image.width != width || image.height != height ||
      row_pitch / sizeof(uint32_t) < width) {
    guest::LogError("a picture file can't be decoded");
    return kFailed;
  }
  // The decoded rows are packed, those in memory are `row_pitch` apart. Only the byte order is
  // taken from the format.
  for (uint32_t row = 0; row < height; ++row)
    SwapBytes(TextureFormat{format}.swap(), static_cast<std::byte*>(to) + size_t{row} * row_pitch,
              &pixels[size_t{row} * width], size_t{width} * sizeof(uint32_t));
  return 0;
}

GUEST_FUNCTION(0x8235BBB8, FillTextureHeader);
GUEST_FUNCTION(0x8235BC90, RebaseResourceMemory);
GUEST_FUNCTION(0x8235B308, GetTextureLevelDescription);
GUEST_FUNCTION(0x8235ABF8, GetMipLevelOffset);
GUEST_FUNCTION(0x8235D4C8, EndianSwapSurface);
GUEST_FUNCTION(0x8235C768, TileTextureLevel);
GUEST_FUNCTION(0x8235B928, SetIndexBufferHeader);
GUEST_FUNCTION(0x8235B890, SetVertexBufferHeader);
GUEST_FUNCTION(0x8235D910, GetImageInfoFromMemory);
GUEST_FUNCTION(0x8235D550, LoadImageIntoMemory);

}  // namespace console
