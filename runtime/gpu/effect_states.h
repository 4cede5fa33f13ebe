#pragma once

#include <optional>
#include <string_view>

#include "runtime/gpu/commands.h"

// The states that effect files set, and the words for their values.
namespace kiv::gpu {

// Effect files don't care about upper and lower case.
bool IsSameWord(std::string_view a, std::string_view b);

// The kinds of states. What a word means depends on the kind.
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
  // These are numbers:
  kSamples,
  kLevels,
  kOpacity,
  kColour,  // 0xAARRGGBB
};
// The meaning of a word or a number of Direct3D 9, if it has any.
std::optional<double> FindStateValue(StateKind kind, std::string_view word);
std::optional<double> FindStateValue(StateKind kind, double number);

// One state that a pass sets, by its place in the list of all.
struct StateChange {
  uint8_t state, value;

  void Apply(States& states) const;
  void TakeValue(const States& states);  // the one that is there
};
// Returns -1 for a name that isn't in the list.
int FindPassState(std::string_view name);
StateKind KindOfPassState(int state);

// The same for samplers.
struct SamplerChange {
  uint8_t state;
  double value;

  void Apply(Sampler& sampler) const;
};
int FindSamplerState(std::string_view name);
StateKind KindOfSamplerState(int state);

}  // namespace kiv::gpu
