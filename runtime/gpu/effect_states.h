#pragma once

#include <string_view>

#include "runtime/gpu/commands.h"

// The states that effect files set, and the words for their values.
namespace kiv::gpu {

// Effect files don't care about upper and lower case.
bool IsSameWord(std::string_view a, std::string_view b);

// What a word means depends on the state that it is given to.
enum class StateKind : uint8_t {
  kTruth,
  kFilter,
  kWrap,
  kCompare,
  kFactor,
  kOperation,
  kCull,
  kFill,
  kChannel,
};
// Null when there is no such word.
const int* FindStateValue(StateKind kind, std::string_view word);

// One state that a pass sets, by its place in the list of all. Compiled effects are kept in files,
// so the list only grows at its end.
struct StateChange {
  uint8_t state, value;

  void Apply(States& states) const;
};
// Answers -1 for a name that isn't in the list.
int FindPassState(std::string_view name);
StateKind KindOfPassState(int state);

}  // namespace kiv::gpu
