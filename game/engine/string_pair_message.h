#pragma once

#include "game/core/vector.h"
#include "game/engine/numbered_message.h"

namespace tavrin {

// Two texts. The game understands this message and the one below, but never sends them.
struct StringPairMessage : Extends<StringPairMessage, NumberedMessage> {
  static constexpr uint16_t kClassNumber = 5051;

  StringPairMessage();

  Text<256> first, second;  // +64

  void SerializeFields(Archive* archive);
};
GUEST_SIZE(StringPairMessage, 576);

struct StringPairRecord {
  Text<256> first, second;
};
GUEST_SIZE(StringPairRecord, 512);

struct StringPairListMessage : Extends<StringPairListMessage, NumberedMessage> {
  static constexpr uint16_t kClassNumber = 5050;

  StringPairListMessage();

  Vector<StringPairRecord> pairs;  // +64

  void SerializeFields(Archive* archive);
};
GUEST_SIZE(StringPairListMessage, 80);

}  // namespace tavrin
