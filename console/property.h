#pragma once

#include "guest/scalar.h"

namespace console {

// Something about a match or a player, such as the kind of game.
struct ContextRecord {
  guest::Be<uint32_t> id;
  guest::Be<uint32_t> value;
};
GUEST_SIZE(ContextRecord, 8);

enum class ValueType : uint8_t {
  kContext = 0,
  kInt32 = 1,
  kInt64 = 2,
  kDouble = 3,
  kWideText = 4,
  kFloat = 5,
  kBinary = 6,
  kNone = 255,
};

// A value of one of these types.
struct Value {
  struct Bytes {
    guest::Be<uint32_t> size;
    guest::Ptr<const void> data;
  };

  Value() : int64(0) {}

  guest::Be<ValueType> type;
  union {
    guest::Be<int64_t> int64;
    guest::Be<int32_t> int32;
    guest::Be<double> float64;
    guest::Be<float> float32;
    Bytes bytes;  // of text and binary data
  };
};
GUEST_SIZE(Value, 16);

// The top four bits of an id are its type, too.
constexpr ValueType GetType(uint32_t id) { return static_cast<ValueType>(id >> 28); }

struct PropertyRecord {
  guest::Be<uint32_t> id;
  Value value;  // +8
};
GUEST_SIZE(PropertyRecord, 24);

}  // namespace console
