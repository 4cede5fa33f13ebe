#pragma once

#include "console/property.h"

namespace tavrin {

// The properties of a game that leaderboards keep.
inline constexpr uint32_t kChainProperty = 0x20000001, kScoreProperty = 0x20000002,
                          kSlowedChainProperty = 0x20000003, kTimedScoreProperty = 0x20000008,
                          kPuzzlesProperty = 0x20000009, kLevelProperty = 0x2000000A;

inline console::PropertyRecord Result(uint32_t property, uint32_t value) {
  console::PropertyRecord record;
  record.id = property;
  record.value.type = console::ValueType::kInt64;
  record.value.int64 = int64_t{value};
  return record;
}

}  // namespace tavrin
