#include "console/lzx.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "console/error.h"
#include "runtime/lzx.h"

namespace console {
namespace {

constexpr auto kBadArgument = static_cast<int32_t>(0x8007'0057);

constexpr size_t kFrame = 1 << 15;
using Bytes = std::span<const uint8_t>;

// The buffer is a row of frames, up to the end or one of size 0. Each begins with its packed size
// and unpacks to 32 KiB. A shorter one has the byte 255 and its unpacked size in front of that; the
// last one may also just fill the room that is left.
std::optional<std::vector<kiv::LzxPart>> FindFrames(Bytes source, size_t room) {
  std::vector<kiv::LzxPart> frames;
  while (!source.empty()) {
    const bool is_short = source[0] == 0xFF;
    const size_t header = is_short ? 5 : 2;
    if (source.size() < header) return {};
    const auto word = [&](size_t at) -> size_t { return source[at] << 8 | source[at + 1]; };
    const size_t packed = word(header - 2), size = is_short ? word(1) : std::min(kFrame, room);
    source = source.subspan(header);
    if (!packed) break;
    if (packed > source.size() || size > room || !size) return {};
    frames.push_back({source.first(packed), size});
    source = source.subspan(packed);
    room -= size;
  }
  return frames;
}

}  // namespace

int32_t CreateLzxContext(uint32_t codec, const void* parameters, uint32_t flags,
                         guest::Ptr<LzxContext>* context) {
  if (codec || parameters || flags) return kBadArgument;
  *context = new LzxContext;
  return *context ? 0 : kOutOfMemory;
}

int32_t DecompressLzx(LzxContext* context, const void* source, uint32_t source_size,
                      void* destination, guest::Be<uint32_t>* size) {
  const auto frames = FindFrames({static_cast<const uint8_t*>(source), source_size}, *size);
  if (!frames) return kFailed;
  size_t total = 0;
  for (const auto& frame : *frames) total += frame.size;
  const std::span<uint8_t> output(static_cast<uint8_t*>(destination), total);

  // The data doesn't say how large the packer's window was, but can't be read with another size.
  bool good = kiv::UnpackLzx(*frames, context->window, output);
  for (uint32_t window = kiv::kSmallestLzxWindow; !good && window <= kiv::kLargestLzxWindow;
       window *= 2) {
    good = kiv::UnpackLzx(*frames, window, output);
    if (good) context->window = window;
  }
  if (!good) return kFailed;
  *size = static_cast<uint32_t>(total);
  return 0;
}

void DestroyLzxContext(LzxContext* context) { delete context; }

}  // namespace console
