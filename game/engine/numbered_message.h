#pragma once

#include "game/core/ref_counted_object.h"
#include "game/engine/archive.h"

namespace tavrin {

// A message to the other players. Its packet begins with its class number and size, from which the
// receiver makes the same object again (see class_number_registry.h).
struct NumberedMessage : Extends<NumberedMessage, RefCountedObject> {
  static constexpr Slot<2, bool(Stream*)> kSerialize{};
  static constexpr Slot<3, uint32_t()> kComputeSize{};

  NumberedMessage(uint16_t class_number = 0) : class_number(class_number) {}

  Be<uint16_t> class_number;  // +48
  Be<uint16_t> size;          // +50: of its packet in bytes
  Be<uint64_t> player;        // +56: who sent it

  static constexpr uint32_t kHeadSize = 12;

  // Writes or reads the packet, whichever the stream does.
  void Serialize(Stream* stream) { Virtual(kSerialize, stream); }
  uint16_t ComputeSize() { return static_cast<uint16_t>(Virtual(kComputeSize)); }

  void SerializeFields(Archive* archive);
};
GUEST_SIZE(NumberedMessage, 64);

// What a class needs for both slots. It lists its fields in SerializeFields, those of its base
// first.
template <class T>
bool SerializeMessageFields(T* message, Archive* archive) {
  message->SerializeFields(archive);
  return true;
}
template <class T>
bool SerializeMessage(T* message, Stream* stream) {
  message->size = message->ComputeSize();
  Archive archive(stream);
  return SerializeMessageFields(message, &archive);
}
template <class T>
uint32_t MeasureMessage(T* message) {
  Archive archive;
  message->SerializeFields(&archive);
  return archive.size;
}

// A message of a match. It knows in which frame it was made.
struct MatchMessage : Extends<MatchMessage, NumberedMessage> {
  MatchMessage();
  explicit MatchMessage(uint16_t class_number);

  Be<int32_t> frame;  // +64: of the game clock
  Be<uint32_t> padding_68;

  void SerializeFields(Archive* archive);
};
GUEST_SIZE(MatchMessage, 72);

}  // namespace tavrin
