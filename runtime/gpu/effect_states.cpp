/*
 * Translates the names, words and Direct3D 9 numbers of effect files into fields of States and
 * Sampler. A state is found by name as a place in one of two lists, its kind then selects how
 * FindStateValue reads the word or number, and a StateChange or SamplerChange with place and value
 * writes the field later through Apply. Places from one list mean nothing in the other, and -1 has
 * to be sorted out before a place is used.
 */
#include "runtime/gpu/effect_states.h"

#include <strings.h>

#include <algorithm>
#include <iterator>

namespace kiv::gpu {
namespace {

using enum StateKind;

// The same word can stand under several kinds: None has the number 0 as a filter but 1 for
// culling. Lookups therefore compare the kind as well.
constexpr struct {
  StateKind kind;
  std::string_view name;
  int number;  // of Direct3D 9
  // What goes into the field. Wireframe is number 2 in a file but 1 here, as its field is switched
  // on or off.
  int value;
} kWords[] = {
    {kTruth, "FALSE", 0, 0},
    {kTruth, "TRUE", 1, 1},
    {kFilter, "None", 0, int(Filter::kNone)},
    {kFilter, "Point", 1, int(Filter::kPoint)},
    {kFilter, "Linear", 2, int(Filter::kLinear)},
    {kFilter, "Anisotropic", 3, int(Filter::kAnisotropic)},
    {kWrap, "Wrap", 1, int(Wrap::kRepeat)},
    {kWrap, "Mirror", 2, int(Wrap::kMirror)},
    {kWrap, "Clamp", 3, int(Wrap::kClamp)},
    {kWrap, "Border", 4, int(Wrap::kBorder)},
    {kCompare, "Never", 1, int(Compare::kNever)},
    {kCompare, "Less", 2, int(Compare::kLess)},
    {kCompare, "Equal", 3, int(Compare::kEqual)},
    {kCompare, "LessEqual", 4, int(Compare::kLessEqual)},
    {kCompare, "Greater", 5, int(Compare::kGreater)},
    {kCompare, "NotEqual", 6, int(Compare::kNotEqual)},
    {kCompare, "GreaterEqual", 7, int(Compare::kGreaterEqual)},
    {kCompare, "Always", 8, int(Compare::kAlways)},
    {kFactor, "Zero", 1, int(Factor::kZero)},
    {kFactor, "One", 2, int(Factor::kOne)},
    {kFactor, "SrcColor", 3, int(Factor::kSourceColour)},
    {kFactor, "InvSrcColor", 4, int(Factor::kInverseSourceColour)},
    {kFactor, "SrcAlpha", 5, int(Factor::kSourceAlpha)},
    {kFactor, "InvSrcAlpha", 6, int(Factor::kInverseSourceAlpha)},
    {kFactor, "DestColor", 9, int(Factor::kDestinationColour)},
    {kFactor, "InvDestColor", 10, int(Factor::kInverseDestinationColour)},
    {kFactor, "DestAlpha", 7, int(Factor::kDestinationAlpha)},
    {kFactor, "InvDestAlpha", 8, int(Factor::kInverseDestinationAlpha)},
    {kFactor, "SrcAlphaSat", 11, int(Factor::kSourceAlphaSaturate)},
    {kOperation, "Add", 1, int(BlendOperation::kAdd)},
    {kOperation, "Subtract", 2, int(BlendOperation::kSubtract)},
    {kOperation, "RevSubtract", 3, int(BlendOperation::kReverseSubtract)},
    {kOperation, "Min", 4, int(BlendOperation::kMin)},
    {kOperation, "Max", 5, int(BlendOperation::kMax)},
    {kCull, "None", 1, int(Cull::kNone)},
    {kCull, "CW", 2, int(Cull::kClockwise)},
    {kCull, "CCW", 3, int(Cull::kCounterClockwise)},
    {kFill, "Solid", 3, 0},
    {kFill, "Wireframe", 2, 1},
    {kChannel, "Red", 1, 1},
    {kChannel, "Green", 2, 2},
    {kChannel, "Blue", 4, 4},
    {kChannel, "Alpha", 8, 8},
};

// A field that files set by name.
template <class T>
struct State {
  std::string_view name;
  StateKind kind;
  // Plain function pointers, so that the lists can be constants. The value has to be one that
  // FindStateValue gave for this kind, as nothing is checked here.
  void (*set)(T& states, double value);
  double (*get)(const T& states);
};
// Has no body, as it only serves decltype: from &Sampler::u it finds the class Sampler.
template <class T, class V>
T ClassOf(V T::*field);
template <auto kField, class T = decltype(ClassOf(kField))>
constexpr State<T> MakeState(std::string_view name, StateKind kind) {
  // The field is a template argument, so the lambdas capture nothing and can turn into function
  // pointers.
  return {name, kind,
          [](T& states, double value) {
            // states.*kField is an lvalue, for which decltype gives a reference; the cast from
            // double needs the bare type, be it a bool, a number or an enum.
            states.*kField = static_cast<std::remove_reference_t<decltype(states.*kField)>>(value);
          },
          [](const T& states) { return static_cast<double>(states.*kField); }};
}

// The position here is what StateChange::state holds in one byte, so the list can't grow beyond
// 256 entries.
constexpr State<States> kPassStates[] = {
    MakeState<&States::depth_test>("ZEnable", kTruth),
    MakeState<&States::depth_write>("ZWriteEnable", kTruth),
    MakeState<&States::depth_function>("ZFunc", kCompare),
    MakeState<&States::blend>("AlphaBlendEnable", kTruth),
    MakeState<&States::source>("SrcBlend", kFactor),
    MakeState<&States::destination>("DestBlend", kFactor),
    MakeState<&States::operation>("BlendOp", kOperation),
    MakeState<&States::cull>("CullMode", kCull),
    MakeState<&States::wireframe>("FillMode", kFill),
    MakeState<&States::half_pixel>("HalfPixelOffset", kTruth),
    MakeState<&States::colour_mask>("ColorWriteEnable", kChannel),
};
// MipMapLodBias and MipLodBias are two names for one field, so of two changes the one applied last
// counts.
constexpr State<Sampler> kSamplerStates[] = {
    MakeState<&Sampler::minify>("MinFilter", kFilter),
    MakeState<&Sampler::magnify>("MagFilter", kFilter),
    MakeState<&Sampler::levels>("MipFilter", kFilter),
    MakeState<&Sampler::u>("AddressU", kWrap),
    MakeState<&Sampler::v>("AddressV", kWrap),
    MakeState<&Sampler::anisotropy>("MaxAnisotropy", kSamples),
    MakeState<&Sampler::level_bias>("MipMapLodBias", kLevels),
    MakeState<&Sampler::level_bias>("MipLodBias", kLevels),
    MakeState<&Sampler::border>("BorderColor", kColour),
};

// Its place in a list, or -1.
int FindState(const auto& list, std::string_view name) {
  const auto* const found =
      std::ranges::find_if(list, [&](const auto& state) { return IsSameWord(state.name, name); });
  return found == std::end(list) ? -1 : static_cast<int>(found - list);
}

}  // namespace

bool IsSameWord(std::string_view a, std::string_view b) {
  // Comparing the sizes first keeps "Min" from matching "MinFilter", and strncasecmp from reading
  // past the end of the shorter text.
  return a.size() == b.size() && !strncasecmp(a.data(), b.data(), a.size());
}

std::optional<double> FindStateValue(StateKind kind, std::string_view word) {
  // The kinds that are numbers have no words in the list, so a word for them finds nothing.
  for (const auto& known : kWords)
    if (known.kind == kind && IsSameWord(known.name, word)) return known.value;
  return std::nullopt;
}

std::optional<double> FindStateValue(StateKind kind, double number) {
  switch (kind) {
    case kTruth:
      return number != 0;
    case kSamples:
      return std::clamp(number, 1.0, 16.0);
    case kLevels:
      return std::clamp(number, -16.0, 16.0);
    case kOpacity:
      return std::clamp(number, 0.0, 255.0);
    case kColour:
    case kChannel: {
      // The limits cover 32 bits with and without a sign, so a colour written as -1 becomes
      // 0xFFFFFFFF. They also keep the conversion to an integer within range. Of a channel mask
      // only the low four bits stay: 7 is red, green and blue.
      const auto bits = static_cast<int64_t>(std::clamp(number, -0x1p31, 0x1p32 - 1));
      return static_cast<uint32_t>(kind == kChannel ? bits & 15 : bits);
    }
    default:
      // The number of Direct3D 9 is turned into our own value: 3 as a fill mode gives 0. A number
      // that isn't listed, such as 1.5, has no meaning.
      for (const auto& known : kWords)
        if (known.kind == kind && known.number == number) return known.value;
      return std::nullopt;
  }
}

int FindPassState(std::string_view name) { return FindState(kPassStates, name); }
StateKind KindOfPassState(int state) { return kPassStates[state].kind; }
void StateChange::Apply(States& states) const { kPassStates[state].set(states, value); }
// Records what the field holds now, so that a later Apply puts it back.
void StateChange::TakeValue(const States& states) {
  value = static_cast<uint8_t>(kPassStates[state].get(states));
}

int FindSamplerState(std::string_view name) { return FindState(kSamplerStates, name); }
StateKind KindOfSamplerState(int state) { return kSamplerStates[state].kind; }
// A sampler's value stays a double, as a level bias can be negative or a fraction and a border
// colour needs 32 bits.
void SamplerChange::Apply(Sampler& sampler) const { kSamplerStates[state].set(sampler, value); }

}  // namespace kiv::gpu
