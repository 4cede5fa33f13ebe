#include <algorithm>
#include <bit>
#include <memory>

#include "console/texture_layout.h"
#include "console/texture_tools.h"
#include "game/core/characters.h"
#include "game/core/title.h"
#include "game/engine/archive.h"
#include "game/engine/game_file.h"
#include "game/render/gpu_surface.h"

// Fills surfaces from files: DDS, whose texels are laid out here as the graphics chip wants them,
// and pictures that the console's tools decode.
namespace tavrin {
namespace {

using console::TextureFormat;
using console::TextureHeader;
using console::TextureSize;

constexpr title::Text kDdsExtension{0x8202D4B8}, kPictureExtension{0x8202D4B0};
constexpr title::Constant<uint32_t> kDdsMark{0x826A2454}, kRecordVersion{0x826A2450};
constexpr title::Text kRecordClass{0x82007D18};

// What follows the mark of a DDS file, once its words have the console's byte order.
struct DdsHeader {
  Be<uint32_t> unused_0;
  Be<uint32_t> flags, height, width, base_size, unused_20, levels;
  Be<uint32_t> unused_28[12];
  Be<uint32_t> format_flags, letters, unused_84;  // +76
  Be<uint32_t> red, green, blue, alpha;           // +88: masks
  Be<uint32_t> unused_104[5];
};
GUEST_SIZE(DdsHeader, 124);
GUEST_OFFSET(DdsHeader, format_flags, 76);
GUEST_OFFSET(DdsHeader, red, 88);

constexpr uint32_t kHasLevels = 0x20000;                         // of flags
constexpr uint32_t kHasAlpha = 1, kHasLetters = 4, kRgb = 0x40;  // of format_flags

struct Deleter {
  void operator()(void* memory) const { TrackedDelete(memory); }
};
using Buffer = std::unique_ptr<void, Deleter>;

// One level in a file: rows of texels, or of blocks of them.
struct Level {
  Level(TextureSize size, TextureFormat format)
      : size(size),
        pitch((size.width + format.block_side() - 1) / format.block_side() * format.block_size()),
        bytes((size.height + format.block_side() - 1) / format.block_side() * pitch) {}

  TextureSize size;
  uint32_t pitch, bytes;
};

// Ends a texture that the surface doesn't show yet.
TextureHeader* Drop(GpuSurface* surface, TextureHeader* texture) {
  TrackedDelete(texture);
  GpuSurfaceReleaseMemory(surface);
  return nullptr;
}

uint64_t BytesOfLevels(TextureSize first, uint32_t count, TextureFormat format) {
  uint64_t bytes = 0;
  for (uint32_t i = 0; i < count; ++i) bytes += Level(console::SizeOfLevel(first, i), format).bytes;
  return bytes;
}

// Reads the levels of a texture until the file ends, and returns how many there were.
uint32_t ReadLevels(Stream* stream, const TextureHeader& texture) {
  const TextureFormat format{texture.format};
  const TextureSize base{texture.width, texture.height};
  const Buffer rows(TrackedNew(Level(base, format).bytes));
  if (!rows) return 0;
  const auto read = [&](uint32_t index, const Level& level, void* to) {
    if (stream->Read(rows.get(), level.bytes) != level.bytes) return false;
    console::EndianSwapSurface(rows.get(), level.pitch, rows.get(), level.pitch, level.size.width,
                               level.size.height, texture.format);
    console::TileTextureLevel(base.width, base.height, index, format.texel(), 0, to, nullptr,
                              rows.get(), level.pitch, nullptr);
    return true;
  };
  if (!read(0, Level(base, format), guest::ToHost(texture.base))) return 0;

  // The game's own files have smaller levels whose sides are powers of two, whatever the first has.
  TextureSize second = console::SizeOfLevel(base, 1);
  const TextureSize rounded{std::bit_ceil(second.width), std::bit_ceil(second.height)};
  const uint32_t rest = stream->GetSize() - stream->Tell();
  if (BytesOfLevels(rounded, texture.levels - 1, format) <= rest) second = rounded;
  for (uint32_t i = 1; i < texture.levels; ++i)
    if (!read(i, Level(console::SizeOfLevel(second, i - 1), format),
              guest::ToHost(texture.mips + console::GetMipLevelOffset(&texture, 0, i))))
      return i;
  return texture.levels;
}

TextureHeader* LoadLevels(GpuSurface* surface, Stream* stream, const DdsHeader* dds,
                          uint32_t format) {
  // The closest packing has half a byte for each texel.
  if (uint64_t{dds->width} * dds->height / 2 > stream->GetSize()) {
    guest::LogError("%s is too short for %u x %u texels", surface->name(), +dds->width,
                    +dds->height);
    return nullptr;
  }
  surface->width = dds->width;
  surface->height = dds->height;
  surface->levels = dds->flags & kHasLevels ? std::max<uint32_t>(dds->levels, 1) : 1;
  surface->format = format;
  TextureHeader* const texture = surface->MakeTexture();
  if (!texture) return nullptr;
  const uint32_t levels = ReadLevels(stream, *texture);
  if (levels < texture->levels)
    guest::LogError("%s ends after %u of %u levels", surface->name(), levels, +texture->levels);
  if (!levels) return Drop(surface, texture);
  surface->levels = texture->levels = levels;
  return texture;
}

TextureHeader* GpuSurfaceLoadDxt(GpuSurface* surface, Stream* stream, const DdsHeader* dds) {
  // DXT1 to DXT5, with the first letter in the lowest byte.
  constexpr uint32_t kFormats[] = {0x1A200152, 0x1A200153, 0x1A200153, 0x1A200154, 0x1A200154};
  const uint32_t index = (dds->letters >> 24) - '1';
  if ((dds->letters & 0xFFFFFF) == 0x545844 && index < std::size(kFormats))
    return LoadLevels(surface, stream, dds, kFormats[index]);
  guest::LogError("%s has an unknown kind of compression", surface->name());
  return nullptr;
}

TextureHeader* GpuSurfaceLoadArgb(GpuSurface* surface, Stream* stream, const DdsHeader* dds) {
  return LoadLevels(surface, stream, dds, GpuSurface::kColour);
}

void GpuSurfaceLoadDds(GpuSurface* surface, Stream* stream) {
  Be<uint32_t> mark;
  DdsHeader dds;
  if (stream->Read(&mark, sizeof mark) != sizeof mark || mark != kDdsMark ||
      stream->Read(&dds, sizeof dds) != sizeof dds) {
    guest::LogError("%s isn't a DDS file", surface->name());
    return;
  }
  console::SwapBytes(TextureFormat::Swap::kIn32Bits, &dds, &dds, sizeof dds);
  TextureHeader* texture = nullptr;
  if (dds.format_flags & kHasLetters)
    texture = GpuSurfaceLoadDxt(surface, stream, &dds);
  else if (dds.format_flags & kRgb && dds.format_flags & kHasAlpha && dds.alpha == 0xFF000000 &&
           dds.red == 0xFF0000u && dds.green == 0xFF00u && dds.blue == 0xFFu)
    texture = GpuSurfaceLoadArgb(surface, stream, &dds);
  else
    guest::LogError("%s has neither compressed nor 32-bit texels with alpha", surface->name());
  surface->texture = guest::ToGuest(texture);
}

void GpuSurfaceLoadImage(GpuSurface* surface, Stream* stream) {
  const uint32_t size = stream->GetSize();
  const Buffer file(TrackedNew(size));
  if (!file || stream->Read(file.get(), size) != size ||
      console::GetImageInfoFromMemory(file.get(), size, &surface->width, &surface->height,
                                      &surface->format)) {
    guest::LogError("%s isn't a picture", surface->name());
    return;
  }
  surface->levels = 1u;
  TextureHeader* const texture = surface->MakeTexture();
  if (!texture) return;
  console::LevelDescription level;
  console::GetTextureLevelDescription(texture, 0, &level);
  if (console::LoadImageIntoMemory(surface->memory, level.row_pitch, surface->width,
                                   surface->height, surface->format, 0, file.get(), size)) {
    guest::LogError("%s is damaged", surface->name());
    Drop(surface, texture);
    return;
  }
  surface->texture = guest::ToGuest(texture);
}

// The drawing thread may still use the surface's texture, which therefore goes at the end of the
// frame.
void RetireTexture(GpuSurface* surface) {
  if (!surface->texture) return;
  const RefPtr<GpuSurface> old = new GpuSurface;
  if (!old) return;
  old->texture = surface->texture.Exchange(0);
  old->memory = surface->memory;
  old->of_device = surface->of_device;
  surface->memory = nullptr;
}

// Swaps the two bytes of each.
void SwapBytePairs(void* halves, int32_t count) {
  if (count > 0)
    console::SwapBytes(TextureFormat::Swap::kIn16Bits, halves, halves, size_t(count) * 2);
}

}  // namespace

bool IsTextureFile(const char* path) {
  return StrStrNoCase(path, kDdsExtension) || StrStrNoCase(path, kPictureExtension);
}

void GpuSurfaceLoad(GpuSurface* surface) {
  if (!surface->named) return;
  RetireTexture(surface);
  const char* const name = surface->name();
  if (!IsTextureFile(name)) {
    guest::LogError("%s doesn't have the name of a texture file", name);
    return;
  }
  GameFile file;
  if (!file.Open(name)) {
    guest::LogError("%s can't be opened", name);
    return;
  }
  if (StrStrNoCase(name, kDdsExtension))
    GpuSurfaceLoadDds(surface, &file);
  else
    GpuSurfaceLoadImage(surface, &file);
}

void GpuSurfaceSerialize(GpuSurface* surface, Archive* archive) {
  const bool reading = archive->IsReading();
  PathBuffer class_name(kRecordClass), name = surface->name();
  Be<uint32_t> version = kRecordVersion, size = surface->texture ? +surface->size : 0;
  Serialize(archive, &class_name);
  Serialize(archive, &version);
  Serialize(archive, &name);
  for (Be<uint32_t>* const field :
       {&size, &surface->width, &surface->height, &surface->levels, &surface->format})
    Serialize(archive, field);
  if (!reading) {
    if (size != 0u) SerializeBytes(archive, surface->memory, size);
    return;
  }
  surface->SetName(name.c_str());
  GpuSurfaceReleaseMemory(surface);
  if (size == 0u) return;
  TextureHeader* const texture = surface->MakeTexture();
  if (!texture) return;
  if (size != surface->size || archive->Rest() < size) {
    guest::LogError("the record of texture %s is damaged", name.c_str());
    Drop(surface, texture);
    return;
  }
  SerializeBytes(archive, surface->memory, size);
  surface->texture = guest::ToGuest(texture);
  surface->SetReady(true);
}

GUEST_FUNCTION(0x821FD7D8, GpuSurfaceLoad);
GUEST_FUNCTION(0x821FD338, GpuSurfaceLoadDds);
GUEST_FUNCTION(0x821FCA80, GpuSurfaceLoadDxt);
GUEST_FUNCTION(0x821FCE58, GpuSurfaceLoadArgb);
GUEST_FUNCTION(0x821FD488, GpuSurfaceLoadImage);
GUEST_FUNCTION(0x821FD568, GpuSurfaceSerialize);
GUEST_FUNCTION(0x821FD308, SwapBytePairs);

}  // namespace tavrin
