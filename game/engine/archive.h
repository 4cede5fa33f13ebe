#pragma once

#include <algorithm>

#include "game/core/text.h"
#include "game/core/vector.h"
#include "game/engine/stream.h"

namespace tavrin {

// Carries the fields of an object to or from a stream, whichever way that works. Without a stream
// it only measures. One function therefore writes, reads and measures a class: it passes each field
// in turn.
struct Archive {
  explicit Archive(Stream* stream = nullptr, bool big_endian = true)
      : stream(stream), big_endian(big_endian) {}

  Ptr<Stream> stream;
  Be<uint32_t> size;    // +4: measured so far
  Be<bool> big_endian;  // else the lowest byte of a value comes first
  Be<bool> is_damaged;  // something to read was missing, or can't be

  bool IsReading() const { return stream && stream->GetMode() != StreamMode::kWrite; }
  // How many bytes are left to read.
  uint32_t Rest() const;
};
GUEST_SIZE(Archive, 12);

// All of these return true. Values that the stream doesn't have stay as they were.
bool SerializeByte(Archive* archive, void* value);
bool SerializeHalf(Archive* archive, void* value);
bool SerializeInt32(Archive* archive, void* value);
bool SerializeDouble(Archive* archive, void* value);
// Bytes as they are; with the lowest byte first, words of 4 bytes without the rest.
bool SerializeBytes(Archive* archive, void* bytes, uint32_t count);
// A length of 16 bits and the characters. Those that don't fit are left out.
bool SerializeText(Archive* archive, char* text, uint32_t capacity);

template <class T>
bool Serialize(Archive* archive, Be<T>* value) {
  if constexpr (sizeof(T) == 1) return SerializeByte(archive, value);
  if constexpr (sizeof(T) == 2) return SerializeHalf(archive, value);
  if constexpr (sizeof(T) == 4) return SerializeInt32(archive, value);
  if constexpr (sizeof(T) == 8) return SerializeDouble(archive, value);
}
template <size_t N>
bool Serialize(Archive* archive, Text<N>* text) {
  return SerializeText(archive, text->data(), N);
}

// The number of elements that follow, each of at least `element_size` bytes. Returns 0 when the
// stream is too short for them.
uint32_t SerializeCount(Archive* archive, uint32_t count, uint32_t element_size);

// A count and the elements as they lie in memory. Never reads more of them than the stream has.
template <class T>
bool SerializeList(Archive* archive, Vector<T>* list) {
  static_assert(std::has_unique_object_representations_v<T>, "padding would be written");
  const bool reading = archive->IsReading();
  Be<uint32_t> count = reading ? 0u : list->size();
  Serialize(archive, &count);
  if (reading) {
    if (count == 0u) return true;
    const uint32_t there = archive->Rest() / sizeof(T);
    if (count > there) archive->is_damaged = true;
    list->resize(std::min<uint32_t>(count, there));
    archive->stream->Read(list->data(), list->size() * sizeof(T));
  } else if (archive->stream) {
    archive->stream->Write(list->data(), list->size() * sizeof(T));
  } else {
    archive->size += list->size() * sizeof(T);
  }
  return true;
}

}  // namespace tavrin
