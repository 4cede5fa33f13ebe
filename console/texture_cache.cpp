/*
 * Keeps back-end copies of guest textures in one map, whose key is the guest address of the base
 * texels. FindTexture and FindPicture both turn away unfit headers, lock the cache and let Find
 * get or make the entry. FindTexture then has ReadTexels fill the copy when the epoch differs or
 * the entry's MemoryWatch sees other bytes, while FindPicture marks the copy so that guest memory
 * no longer overwrites it. ForgetTextures, which listens for memory changes, drops entries under
 * the same mutex.
 */
#include "console/texture_cache.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <mutex>
#include <utility>
#include <vector>

#include "console/memory.h"
#include "console/texture_layout.h"
#include "guest/log.h"
#include "runtime/gpu/commands.h"

namespace console {
namespace {

using guest::Address;
using kiv::gpu::Channel;
using kiv::gpu::TexelFormat;

// A number that changes with the bytes. Four sums of words and four sums of those, side by side.
uint64_t Fingerprint(const std::byte* data, size_t size) {
  using Words = uint64_t __attribute__((vector_size(32)));
  // Only whole steps of 32 bytes count. That loses nothing here: samples have 64 bytes, and the
  // watched sizes are rounded up to 4096.
  Words sums{}, sums_of_sums{};
  for (size_t i = 0; i + sizeof(Words) <= size; i += sizeof(Words)) {
    Words words;
    std::memcpy(&words, data + i, sizeof words);
    sums += words;
    // Makes the order matter: words a, b leave 2a + b here and b, a leave 2b + a, though their
    // plain sums are equal.
    sums_of_sums += sums;
  }
  uint64_t result = size;
  for (int lane = 0; lane < 4; ++lane)
    result = (result ^ sums[lane]) * 0x9E37'79B9'7F4A'7C15 ^ sums_of_sums[lane];
  return result;
}

// Notices when memory changes. In each frame it compares one part, and a few bytes in places all
// over.
class MemoryWatch {
 public:
  void Begin(const std::byte* data, size_t size) {
    data_ = data;
    size_ = size;
    samples_ = Samples();
    parts_.resize((size + kPart - 1) / kPart);
    for (size_t i = 0; i < parts_.size(); ++i) parts_[i] = Part(i);
  }
  // Needs an earlier Begin with a size above 0, as it divides by the number of parts. 1 MB has 256
  // parts, so a change that the samples miss is found within 256 calls. A single part is compared
  // whole each time and needs no samples. The stored fingerprints stay until Begin runs again.
  bool HasChanged() {
    next_ = (next_ + 1) % parts_.size();
    return parts_[next_] != Part(next_) || (parts_.size() > 1 && samples_ != Samples());
  }

 private:
  static constexpr size_t kPart = 4096, kSample = 64, kSamples = 32;

  uint64_t Part(size_t index) const {
    return Fingerprint(data_ + index * kPart, std::min(kPart, size_ - index * kPart));
  }
  uint64_t Samples() const {
    uint64_t result = 0;
    // In 64 KB the samples lie 2048 bytes apart, the last one at 63488.
    for (size_t i = 0; i < kSamples; ++i)
      result = result * 31 + Fingerprint(data_ + size_ / kSamples * i / kSample * kSample, kSample);
    return result;
  }

  const std::byte* data_ = nullptr;
  size_t size_ = 0, next_ = 0;
  uint64_t samples_ = 0;
  std::vector<uint64_t> parts_;
};

constexpr uint32_t kNoEpoch = ~0u;  // the texels weren't read yet

// Owns its back-end texture, which the destructor releases. A copied entry would release it a
// second time.
struct CachedTexture {
  TextureHeader header;  // as it was when the copy was made
  kiv::gpu::Texture* texture = nullptr;
  bool is_picture = false;
  uint32_t epoch = kNoEpoch, checked_frame = 0;
  MemoryWatch watch;

  CachedTexture() = default;
  CachedTexture(const CachedTexture&) = delete;
  ~CachedTexture() { kiv::gpu::ReleaseTexture(texture); }
};

struct Cache {
  // Guards the map and the entries in it.
  std::mutex mutex;
  std::map<Address, CachedTexture> textures;  // by the place of their texels
};
Cache& GetCache() {
  static auto* const cache = new Cache;  // outlives every thread
  return *cache;
}

// Goes by where texels start: for 4096 bytes at 0x1000, entries from 0x1000 to 0x1FFF go, and
// their destructors release the textures.
void ForgetTextures(void* memory, uint32_t size) {
  Cache& cache = GetCache();
  const Address start = guest::ToGuest(memory);
  std::scoped_lock lock(cache.mutex);
  cache.textures.erase(cache.textures.lower_bound(start), cache.textures.lower_bound(start + size));
}

// The copy keeps colours where OpenGL wants them, whatever their order in a texel is.
Channel ChannelOf(TextureFormat format, int index) {
  constexpr Channel kFromColour[] = {Channel::kBlue, Channel::kGreen, Channel::kRed,
                                     Channel::kAlpha};
  // In format 0x18280086 the four codes are 2, 1, 0 and 3, which the table turns into red, green,
  // blue and alpha. Other formats use the code as it is.
  const uint32_t channel = format.channel(index);
  if (channel > 3) return channel == 4 ? Channel::kZero : Channel::kOne;
  return format.texel() == TextureFormat::kColour ? kFromColour[channel]
                                                  : static_cast<Channel>(channel);
}

kiv::gpu::TextureDescription Describe(const TextureHeader& header) {
  const TextureFormat format{header.format};
  // Only kColour reaches the last case, since IsKnown has turned other formats away.
  kiv::gpu::TextureDescription description{
      static_cast<uint16_t>(header.width), static_cast<uint16_t>(header.height),
      static_cast<uint8_t>(header.levels),
      format.texel() == TextureFormat::kDxt1    ? TexelFormat::kDxt1
      : format.texel() == TextureFormat::kDxt3  ? TexelFormat::kDxt3
      : format.texel() == TextureFormat::kDxt5  ? TexelFormat::kDxt5
      : format.texel() == TextureFormat::kDepth ? TexelFormat::kDepth
                                                : TexelFormat::kColour};
  for (int i = 0; i < 4; ++i) description.channels[i] = ChannelOf(format, i);
  return description;
}

bool IsKnown(const TextureHeader* header) {
  if (!header || header->kind != GpuResource::kTexture || !header->base) return false;
  const uint32_t texel = TextureFormat{header->format}.texel();
  if (texel == TextureFormat::kColour || texel == TextureFormat::kDepth ||
      TextureFormat{header->format}.compressed())
    return true;
  // Only the first unknown format is logged, or a texture drawn in each frame would flood the log.
  static bool told = false;
  if (!std::exchange(told, true))
    guest::LogError("textures of format %08X can't be shown", uint32_t{header->format});
  return false;
}

// The entry of a texture, which replaces that of another one at the same place.
CachedTexture& Find(Cache& cache, const TextureHeader& header) {
  // A new place gets an empty entry here, whose null texture fails the next test.
  CachedTexture& cached = cache.textures[header.base];
  if (cached.texture && cached.header.width == header.width &&
      cached.header.height == header.height && cached.header.levels == header.levels &&
      cached.header.format == header.format)
    return cached;
  SetPhysicalMemoryListener(&ForgetTextures);
  kiv::gpu::ReleaseTexture(cached.texture);
  std::memcpy(static_cast<void*>(&cached.header), &header, sizeof header);
  cached.texture = kiv::gpu::CreateTexture(Describe(header));
  // The new copy has no texels yet. kNoEpoch makes FindTexture read them without asking the watch,
  // which may be empty or describe the former texture.
  cached.is_picture = false;
  cached.epoch = kNoEpoch;
  cached.checked_frame = 0;
  return cached;
}

void ReadTexels(CachedTexture& cached) {
  const TextureHeader& header = cached.header;
  const TextureFormat format{header.format};
  const TextureSize base{header.width, header.height};
  const auto* const start = static_cast<const std::byte*>(guest::ToHost(header.base));
  const auto* const mips = static_cast<const std::byte*>(guest::ToHost(header.mips));
  size_t watched = BaseMemorySize(base, format);
  // A watch covers a single stretch, so the smaller levels are included only if they lie right
  // behind the base level.
  if (mips == start + watched) watched += MipMemorySize(base, header.levels, format);
  // This comes first, so that a change while the texels are read shows in the next frame.
  cached.watch.Begin(start, watched);

  std::vector<LevelLayout> levels;
  size_t size = 0;
  for (uint32_t level = 0; level < header.levels; ++level) {
    levels.push_back(LayoutOfLevel(base, level, format));
    size += size_t{levels[level].columns} * levels[level].rows * format.block_size();
  }
  // The bytes start unset, as the loop below fills every row of every level. Levels are packed
  // without gaps, the largest first.
  std::unique_ptr<std::byte[]> texels(new std::byte[size]);
  std::byte* to = texels.get();
  for (uint32_t i = 0; i < levels.size(); ++i) {
    const size_t pitch = size_t{levels[i].columns} * format.block_size();
    // The base level is found from its own address, the others by their offset from the first of
    // the smaller ones.
    ReadLevel(levels[i], format, i ? mips + levels[i].offset : start, to, pitch);
    to += pitch * levels[i].rows;
  }
  SwapBytes(format.swap(), texels.get(), texels.get(), size);
  kiv::gpu::SetTexels(cached.texture, std::move(texels));
}

}  // namespace

kiv::gpu::Texture* FindTexture(const TextureHeader* header) {
  if (!IsKnown(header)) return nullptr;
  Cache& cache = GetCache();
  std::scoped_lock lock(cache.mutex);
  CachedTexture& cached = Find(cache, *header);
  const uint32_t frame = kiv::gpu::FrameNumber(), epoch = kiv::gpu::Epoch();
  // Pictures and depth textures never take texels from guest memory. For the rest, further calls
  // in the same frame and epoch skip the comparison.
  if (cached.is_picture || TextureFormat{header->format}.texel() == TextureFormat::kDepth ||
      (cached.checked_frame == frame && cached.epoch == epoch))
    return cached.texture;
  cached.checked_frame = frame;
  // The epoch must be tested first: before the first ReadTexels the watch has no parts to compare.
  // A new epoch reads the texels again even if no byte changed.
  if (cached.epoch != epoch || cached.watch.HasChanged()) ReadTexels(cached);
  cached.epoch = epoch;
  return cached.texture;
}

kiv::gpu::Texture* FindPicture(const TextureHeader* header) {
  if (!IsKnown(header)) return nullptr;
  Cache& cache = GetCache();
  std::scoped_lock lock(cache.mutex);
  CachedTexture& cached = Find(cache, *header);
  // Must follow Find, which clears the mark when it replaces an entry.
  cached.is_picture = true;
  return cached.texture;
}

}  // namespace console
