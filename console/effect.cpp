#include "console/effect.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <sstream>

#include "console/d3d_pass.h"
#include "console/error.h"
#include "runtime/file_system.h"
#include "runtime/host/file.h"
#include "runtime/log.h"

namespace console {
namespace {

using guest::Fn;

constexpr int32_t kInvalidCall = static_cast<int32_t>(0x8876086C);
constexpr int32_t kInvalidData = static_cast<int32_t>(0x88760B59);

// Handles count from 1.
template <class List, class Name>
Effect::Handle FindHandle(const List& list, const char* name, Name name_of) {
  const auto found = std::ranges::find(list, name, name_of);
  return found == list.end() ? 0 : static_cast<Effect::Handle>(found - list.begin() + 1);
}

// Included files lie beside the effect.
std::optional<std::string> ReadIncluded(std::string_view effect, const std::string& name) {
  const std::string folder(effect.substr(0, effect.find_last_of("/\\") + 1));
  const std::string device = effect.find(':') == effect.npos ? "game:\\" : "";
  const auto path = kiv::filesystem::GetFileSystem().Resolve(device + folder + name);
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error)) return std::nullopt;
  std::string text = kiv::host::ReadWholeFile(path, error);
  return error ? std::nullopt : std::optional(std::move(text));
}

}  // namespace

Effect::Effect(std::shared_ptr<const kiv::gpu::CompiledEffect> compiled)
    : compiled_(std::move(compiled)),
      constants_(compiled_->constants),
      textures_(compiled_->parameters.size()) {
  for (const auto& pass : compiled_->passes) {
    programs_.push_back(kiv::gpu::CreateProgram(pass.program));
    for (const kiv::gpu::StateChange& change : pass.states)
      if (!std::ranges::count(states_, change.state, &kiv::gpu::StateChange::state))
        states_.push_back(change);
  }
}

Effect::~Effect() { std::ranges::for_each(programs_, kiv::gpu::ReleaseProgram); }

Effect::Handle Effect::GetParameterByName(Handle parent, const char* name) const {
  return parent ? 0 : FindHandle(compiled_->parameters, name, &Parameter::name);
}
Effect::Handle Effect::GetTechniqueByName(const char* name) const {
  return FindHandle(compiled_->techniques, name, std::identity());
}
const Effect::Parameter* Effect::Find(Handle handle) const {
  const std::vector<Parameter>& all = compiled_->parameters;
  return handle - 1 < all.size() ? &all[handle - 1] : nullptr;
}

int32_t Effect::SetValue(Handle handle, const guest::Be<uint32_t>* words, uint32_t size) {
  const Parameter* const parameter = Find(handle);
  if (!parameter || parameter->is_texture) return kInvalidCall;
  const size_t count = std::min<size_t>(size / 4, parameter->places.size());
  for (size_t i = 0; i < count; ++i) constants_[parameter->places[i]] = words[i];
  return 0;
}

int32_t Effect::SetMatrix(Handle handle, const guest::Be<uint32_t>* matrix) {
  const Parameter* const parameter = Find(handle);
  if (!parameter || !parameter->rows) return kInvalidCall;
  if (parameter->places.empty()) return 0;  // nothing reads it
  const uint16_t* place = parameter->places.data();
  for (int row = 0; row < parameter->rows; ++row) {
    for (int column = 0; column < parameter->columns; ++column)
      constants_[*place++] = matrix[4 * row + column];
  }
  return 0;
}

int32_t Effect::SetTexture(Handle handle, const TextureHeader* texture) {
  const Parameter* const parameter = Find(handle);
  if (!parameter || !parameter->is_texture) return kInvalidCall;
  textures_[handle - 1] = texture;
  return 0;
}

int32_t Effect::Begin(guest::Be<uint32_t>* pass_count, uint32_t) {
  if (const kiv::gpu::States* const states = GetDeviceStates())
    for (kiv::gpu::StateChange& change : states_) change.TakeValue(*states);
  if (pass_count) *pass_count = static_cast<uint32_t>(programs_.size());
  return 0;
}

int32_t Effect::BeginPass(uint32_t pass) {
  if (pass >= programs_.size()) return kInvalidCall;
  pass_ = &compiled_->passes[pass];
  kiv::gpu::SetProgram(programs_[pass]);
  SetStates(pass_->states);
  RecordInputs();
  return 0;
}

void Effect::SetStates(const std::vector<kiv::gpu::StateChange>& changes) {
  if (kiv::gpu::States* const states = GetDeviceStates())
    for (const kiv::gpu::StateChange& change : changes) change.Apply(*states);
}

void Effect::RecordInputs() const {
  if (!constants_.empty())
    kiv::gpu::SetConstants(kiv::gpu::Stage::kVertex, constants_.data(), constants_.size() * 4);
  for (size_t unit = 0; unit < pass_->units.size(); ++unit) {
    const auto& [parameter, sampler] = pass_->units[unit];
    BindTexture(static_cast<int>(unit), textures_[parameter], sampler);
  }
}

// Between passes there is nothing to do, as each pass begins with the newest values.
int32_t Effect::CommitChanges() {
  if (pass_) RecordInputs();
  return 0;
}

int32_t Effect::EndPass() {
  if (!pass_) return kInvalidCall;
  pass_ = nullptr;
  return 0;
}

int32_t Effect::End() {
  SetStates(states_);
  std::ranges::fill(textures_, nullptr);
  return 0;
}

GUEST_TABLE(Effect, 0, {9, Fn<&Effect::GetParameterByName>}, {13, Fn<&Effect::GetTechniqueByName>},
            {20, Fn<&Effect::SetValue>}, {38, Fn<&Effect::SetMatrix>},
            {52, Fn<&Effect::SetTexture>}, {65, Fn<&Effect::Begin>}, {66, Fn<&Effect::BeginPass>},
            {67, Fn<&Effect::CommitChanges>}, {68, Fn<&Effect::EndPass>}, {69, Fn<&Effect::End>});

int32_t CreateEffectFromMemory(const char* name, const void* text, uint32_t size,
                               guest::Ptr<Effect>* effect, guest::Ptr<DataBuffer>* errors) {
  *effect = nullptr;
  std::string messages;
  const auto compiled = kiv::gpu::CompileEffect(name, {static_cast<const char*>(text), size},
                                                messages, std::bind_front(ReadIncluded, name));
  std::istringstream lines(messages);
  for (std::string line; std::getline(lines, line);) {
    if (compiled)
      kiv::LogWarning("gpu", "{}", line);
    else
      kiv::LogError("gpu", "{}", line);
  }
  if (compiled) {
    *effect = new Effect(compiled);
    return *effect ? 0 : kOutOfMemory;
  }
  if (errors) {
    *errors = new DataBuffer(static_cast<uint32_t>(messages.size() + 1));
    if (*errors && (*errors)->data)
      std::memcpy((*errors)->data, messages.c_str(), messages.size() + 1);
  }
  return kInvalidData;
}

}  // namespace console
