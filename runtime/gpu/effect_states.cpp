#include "runtime/gpu/effect_states.h"

#include <strings.h>

#include <algorithm>
#include <iterator>

namespace kiv::gpu {
namespace {

using enum StateKind;

constexpr struct {
  StateKind kind;
  std::string_view name;
  int value;
} kWords[] = {
    {kTruth, "FALSE", 0},
    {kTruth, "TRUE", 1},
    {kFilter, "None", int(Filter::kNone)},
    {kFilter, "Point", int(Filter::kPoint)},
    {kFilter, "Linear", int(Filter::kLinear)},
    {kFilter, "Anisotropic", int(Filter::kLinear)},
    {kWrap, "Wrap", int(Wrap::kRepeat)},
    {kWrap, "Mirror", int(Wrap::kMirror)},
    {kWrap, "Clamp", int(Wrap::kClamp)},
    {kWrap, "Border", int(Wrap::kBorder)},
    {kCompare, "Never", int(Compare::kNever)},
    {kCompare, "Less", int(Compare::kLess)},
    {kCompare, "Equal", int(Compare::kEqual)},
    {kCompare, "LessEqual", int(Compare::kLessEqual)},
    {kCompare, "Greater", int(Compare::kGreater)},
    {kCompare, "NotEqual", int(Compare::kNotEqual)},
    {kCompare, "GreaterEqual", int(Compare::kGreaterEqual)},
    {kCompare, "Always", int(Compare::kAlways)},
    {kFactor, "Zero", int(Factor::kZero)},
    {kFactor, "One", int(Factor::kOne)},
    {kFactor, "SrcColor", int(Factor::kSourceColour)},
    {kFactor, "InvSrcColor", int(Factor::kInverseSourceColour)},
    {kFactor, "SrcAlpha", int(Factor::kSourceAlpha)},
    {kFactor, "InvSrcAlpha", int(Factor::kInverseSourceAlpha)},
    {kFactor, "DestColor", int(Factor::kDestinationColour)},
    {kFactor, "InvDestColor", int(Factor::kInverseDestinationColour)},
    {kFactor, "DestAlpha", int(Factor::kDestinationAlpha)},
    {kFactor, "InvDestAlpha", int(Factor::kInverseDestinationAlpha)},
    {kFactor, "SrcAlphaSat", int(Factor::kSourceAlphaSaturate)},
    {kOperation, "Add", int(BlendOperation::kAdd)},
    {kOperation, "Subtract", int(BlendOperation::kSubtract)},
    {kOperation, "RevSubtract", int(BlendOperation::kReverseSubtract)},
    {kOperation, "Min", int(BlendOperation::kMin)},
    {kOperation, "Max", int(BlendOperation::kMax)},
    {kCull, "None", int(Cull::kNone)},
    {kCull, "CW", int(Cull::kClockwise)},
    {kCull, "CCW", int(Cull::kCounterClockwise)},
    {kFill, "Solid", 0},
    {kFill, "Wireframe", 1},
    {kChannel, "Red", 1},
    {kChannel, "Green", 2},
    {kChannel, "Blue", 4},
    {kChannel, "Alpha", 8},
};

constexpr struct {
  std::string_view name;
  StateKind kind;
  void (*set)(States& states, uint8_t value);
} kPassStates[] = {
    {"ZEnable", kTruth, [](States& s, uint8_t v) { s.depth_test = v; }},
    {"ZWriteEnable", kTruth, [](States& s, uint8_t v) { s.depth_write = v; }},
    {"ZFunc", kCompare, [](States& s, uint8_t v) { s.depth_function = Compare(v); }},
    {"AlphaBlendEnable", kTruth, [](States& s, uint8_t v) { s.blend = v; }},
    {"SrcBlend", kFactor, [](States& s, uint8_t v) { s.source = Factor(v); }},
    {"DestBlend", kFactor, [](States& s, uint8_t v) { s.destination = Factor(v); }},
    {"BlendOp", kOperation, [](States& s, uint8_t v) { s.operation = BlendOperation(v); }},
    {"CullMode", kCull, [](States& s, uint8_t v) { s.cull = Cull(v); }},
    {"FillMode", kFill, [](States& s, uint8_t v) { s.wireframe = v; }},
    {"ColorWriteEnable", kChannel, [](States& s, uint8_t v) { s.colour_mask = v; }},
};

}  // namespace

bool IsSameWord(std::string_view a, std::string_view b) {
  return a.size() == b.size() && !strncasecmp(a.data(), b.data(), a.size());
}

const int* FindStateValue(StateKind kind, std::string_view word) {
  const auto* const found = std::ranges::find_if(
      kWords, [&](const auto& w) { return w.kind == kind && IsSameWord(w.name, word); });
  return found == std::end(kWords) ? nullptr : &found->value;
}

int FindPassState(std::string_view name) {
  const auto* const found =
      std::ranges::find_if(kPassStates, [&](const auto& s) { return IsSameWord(s.name, name); });
  return found == std::end(kPassStates) ? -1 : static_cast<int>(found - kPassStates);
}
StateKind KindOfPassState(int state) { return kPassStates[state].kind; }

void StateChange::Apply(States& states) const { kPassStates[state].set(states, value); }

}  // namespace kiv::gpu
