#include "game/engine/memory_stream.h"

#include <algorithm>
#include <cstring>

namespace tavrin {
namespace {

uint32_t MemoryStreamTell(MemoryStream* stream) { return stream->position; }
uint32_t MemoryStreamGetSize(MemoryStream* stream) { return stream->size; }
StreamMode MemoryStreamGetMode(MemoryStream* stream) { return stream->mode; }
uint8_t* MemoryStreamGetData(MemoryStream* stream) { return stream->data; }

uint32_t MemoryStreamRead(MemoryStream* stream, void* to, uint32_t count) {
  const uint32_t position = stream->position, size = stream->size;
  if (stream->mode != StreamMode::kRead || position >= size || !count) return 0;
  count = std::min(count, size - position);
  std::memcpy(to, stream->data + position, count);
  stream->position += count;
  return count;
}

// A gap can't be written: bytes past the end are dropped, and so is what comes after them.
uint32_t MemoryStreamWrite(MemoryStream* stream, const void* from, uint32_t count) {
  if (stream->mode != StreamMode::kWrite) return 0;
  Vector<uint8_t>& bytes = stream->bytes;
  const auto* const source = static_cast<const uint8_t*>(from);
  const uint32_t position = stream->position;
  const uint32_t replaced = position < bytes.size() ? std::min(count, bytes.size() - position) : 0;
  if (replaced) std::memcpy(bytes.data() + position, source, replaced);
  if (position + replaced == bytes.size())
    for (uint32_t i = replaced; i < count; ++i) bytes.push_back(source[i]);
  stream->position += count;
  stream->data = bytes.data();
  stream->size = bytes.size();
  return count;
}

int32_t MemoryStreamSeek(MemoryStream* stream, int32_t offset, SeekOrigin origin) {
  const uint32_t from = origin == SeekOrigin::kStart ? 0
                        : origin == SeekOrigin::kEnd ? stream->GetSize()
                                                     : +stream->position;
  stream->position = from + static_cast<uint32_t>(offset);
  return static_cast<int32_t>(stream->position);
}

MemoryStream* MemoryStreamInitOver(MemoryStream* stream, void* data, uint32_t size) {
  return ::new (stream) MemoryStream(data, size);
}

}  // namespace

void MemoryStream::SetBuffer(const void* buffer, uint32_t buffer_size) {
  Reset();
  data = static_cast<uint8_t*>(const_cast<void*>(buffer));
  size = buffer_size;
  mode = StreamMode::kRead;
}

void MemoryStream::Reset() {
  bytes.clear();
  data = nullptr;
  size = position = 0u;
}

GUEST_ALIAS(0x8221E848, MemoryStreamInit, guest::Construct<MemoryStream>);
GUEST_FUNCTION(0x8221E8C0, MemoryStreamInitOver);
GUEST_ALIAS(0x8221E6B8, MemoryStreamDestroy, guest::Destruct<MemoryStream>);
GUEST_ALIAS(0x8221E7D0, MemoryStreamDelete, guest::Delete<MemoryStream>);
GUEST_ALIAS(0x8221E728, MemoryStreamReset, MemoryStream::Reset);
GUEST_ALIAS(0x8221E798, MemoryStreamSetBuffer, MemoryStream::SetBuffer);
GUEST_FUNCTION(0x8221E598, MemoryStreamGetData);
GUEST_ALIAS(0x8221E5A0, GetWordAt12, MemoryStreamTell);
GUEST_ALIAS(0x8221EAD0, DiskFileGetStream, MemoryStreamGetSize);  // whatever lies at +8
GUEST_FUNCTION(0x8221E5A8, MemoryStreamGetMode);
GUEST_FUNCTION(0x8221E5B0, MemoryStreamRead);
GUEST_FUNCTION(0x8221E930, MemoryStreamWrite);
GUEST_FUNCTION(0x8221E640, MemoryStreamSeek);
GUEST_TABLE(MemoryStream, 0x82030860, {kTell, Fn<MemoryStreamTell>},
            {kGetSize, Fn<MemoryStreamGetSize>}, {kGetMode, Fn<MemoryStreamGetMode>},
            {kRead, Fn<MemoryStreamRead>}, {kWrite, Fn<MemoryStreamWrite>},
            {kSeek, Fn<MemoryStreamSeek>});

}  // namespace tavrin
