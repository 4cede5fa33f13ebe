#include "game/sound/wave_file.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "guest/log.h"

namespace tavrin {
namespace {

// A chunk begins with its name and the size of what follows. Numbers of the file have their low
// byte first.
struct ChunkHead {
  char name[4];
  uint32_t size;
};
static_assert(std::endian::native == std::endian::little);

void Turn(Be<uint16_t>& number) { number = __builtin_bswap16(number); }
void Turn(Be<uint32_t>& number) { number = __builtin_bswap32(number); }
template <class... T>
void Turn(T&... numbers) {
  (Turn(numbers), ...);
}

}  // namespace

uint32_t WaveFileReader::Read(uint32_t offset, void* to, uint32_t size) {
  file_.Seek(static_cast<int32_t>(offset), SeekOrigin::kStart);
  return file_.Read(to, size);
}

// Chunks follow each other without a gap.
bool WaveFileReader::FindChunk(std::string_view name, uint32_t from, Chunk* chunk) {
  ChunkHead head;
  for (uint64_t offset = from; offset + sizeof head <= file_size_; offset += head.size) {
    if (Read(static_cast<uint32_t>(offset), &head, sizeof head) != sizeof head) return false;
    offset += sizeof head;
    if (std::string_view(head.name, 4) != name) continue;
    const uint32_t start = static_cast<uint32_t>(offset);
    *chunk = {start, std::min(head.size, file_size_ - start)};
    return true;
  }
  return false;
}

bool WaveFileReader::Open(const char* path, Kind kind) {
  if (!file_.Open(path)) {
    guest::LogError("%s can't be opened", path);
    return false;
  }
  file_size_ = file_.GetSize();
  Chunk whole{}, seek_table{};
  char form[4] = {};
  const char* missing = nullptr;
  if (!FindChunk("RIFF", 0, &whole) || Read(whole.offset, form, sizeof form) != sizeof form ||
      std::string_view(form, sizeof form) != "WAVE")
    missing = "sound";
  else if (!FindChunk("fmt ", whole.offset + 4, &format_))
    missing = "format";
  else if (!FindChunk("data", whole.offset + 4, &samples_))
    missing = "samples";
  else if (kind == Kind::kXma && !FindChunk("seek", whole.offset + 4, &seek_table))
    missing = "table of its frames";
  if (missing) guest::LogError("%s has no %s", path, missing);
  return !missing;
}

WaveFormat WaveFileReader::ReadWaveFormat() {
  WaveFormat format{};
  Read(format_.offset, &format, std::min<uint32_t>(format_.size, sizeof format));
  Turn(format.tag, format.channels, format.rate, format.bytes_per_second, format.block_size,
       format.bits, format.extension_size, format.valid_bits, format.channel_mask,
       format.subformat_1, format.subformat_2, format.subformat_3);
  return format;
}

XmaFormat WaveFileReader::ReadXmaFormat() {
  XmaFormat format{};
  Read(format_.offset, &format, std::min<uint32_t>(format_.size, sizeof format));
  Turn(format.tag, format.bits, format.options, format.largest_skip, format.stream_count);
  format.stream_count = std::min<uint16_t>(format.stream_count, XmaFormat::kStreams);
  for (auto& stream : format.streams)
    Turn(stream.bytes_per_second, stream.rate, stream.loop_start, stream.loop_end,
         stream.channel_mask);
  return format;
}

uint32_t WaveFileReader::ReadSamples(void* to) { return Read(samples_.offset, to, samples_.size); }

}  // namespace tavrin
