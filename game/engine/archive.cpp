#include "game/engine/archive.h"

#include <cstring>

namespace tavrin {
namespace {

void Move(Archive* archive, void* bytes, uint32_t count) {
  Stream* const stream = archive->stream;
  if (stream->GetMode() == StreamMode::kWrite)
    stream->Write(bytes, count);
  else if (stream->Read(bytes, count) != count)
    archive->is_damaged = true;
}

template <uint32_t kSize>
bool SerializeValue(Archive* archive, void* value) {
  if (!archive->stream) {
    archive->size += kSize;
  } else if (archive->big_endian || kSize == 1) {
    Move(archive, value, kSize);
  } else {
    auto* const bytes = static_cast<uint8_t*>(value);
    uint8_t reversed[kSize];
    std::reverse_copy(bytes, bytes + kSize, reversed);
    Move(archive, reversed, kSize);
    std::reverse_copy(reversed, reversed + kSize, bytes);
  }
  return true;
}

bool SerializePathText(Archive* archive, char* text) { return SerializeText(archive, text, 260); }

}  // namespace

uint32_t Archive::Rest() const {
  const uint32_t whole = stream->GetSize(), position = stream->Tell();
  return position < whole ? whole - position : 0;
}

bool SerializeByte(Archive* archive, void* value) { return SerializeValue<1>(archive, value); }
bool SerializeHalf(Archive* archive, void* value) { return SerializeValue<2>(archive, value); }
bool SerializeInt32(Archive* archive, void* value) { return SerializeValue<4>(archive, value); }
bool SerializeDouble(Archive* archive, void* value) { return SerializeValue<8>(archive, value); }

bool SerializeBytes(Archive* archive, void* bytes, uint32_t count) {
  if (!archive->big_endian)
    for (uint32_t at = 0; at + 4 <= count; at += 4)
      SerializeInt32(archive, static_cast<uint8_t*>(bytes) + at);
  else if (archive->stream)
    Move(archive, bytes, count);
  else
    archive->size += count;
  return true;
}

uint32_t SerializeCount(Archive* archive, uint32_t count, uint32_t element_size) {
  Be<uint32_t> stored = count;
  Serialize(archive, &stored);
  if (!archive->IsReading() || stored <= archive->Rest() / element_size) return stored;
  archive->is_damaged = true;
  return 0;
}

bool SerializeText(Archive* archive, char* text, uint32_t capacity) {
  const bool reading = archive->IsReading();
  Be<uint16_t> length = reading ? 0 : strnlen(text, capacity);
  Serialize(archive, &length);
  if (!reading) {
    // Text has no byte order.
    if (archive->stream)
      archive->stream->Write(text, length);
    else
      archive->size += length;
    return true;
  }
  const uint32_t kept = std::min<uint32_t>(length, capacity - 1);
  const uint32_t read = archive->stream->Read(text, kept);
  text[read] = 0;
  if (read < kept) archive->is_damaged = true;
  if (kept < length) archive->stream->Seek(length - kept, SeekOrigin::kCurrent);
  return true;
}

GUEST_FUNCTION(0x82123528, SerializeByte);
GUEST_FUNCTION(0x821F92F8, SerializeHalf);
GUEST_FUNCTION(0x82113528, SerializeInt32);
GUEST_FUNCTION(0x82113650, SerializeDouble);
GUEST_FUNCTION(0x82137B28, SerializeBytes);
GUEST_ALIAS(0x821F9400, SerializeString, SerializePathText);

}  // namespace tavrin
