/*
 * Makes and frees the device, routes render states to their setters and closes each frame. A
 * setter writes to the device's states, and UseStates hands them to the back end at a draw when
 * they differ from those used last. PresentFrame forgets what was used, so the next frame's first
 * draw sends states and targets again. Effects reach the same states through the_device.
 */
#include "console/d3d.h"

#include <atomic>
#include <iterator>

#include "console/d3d_device.h"
#include "console/d3d_pass.h"
#include "console/error.h"
#include "console/texture_cache.h"
#include "guest/turns.h"

namespace console {
namespace {

using kiv::gpu::Cull;
using kiv::gpu::Factor;
using kiv::gpu::States;

// The one device, for effects.
constinit std::atomic<Device*> the_device{nullptr};

template <bool States::*kState>
void SetTruth(Device* device, uint32_t on) {
  device->states.*kState = on != 0;
}

void SetFill(Device* device, uint32_t mode) {
  constexpr uint32_t kWireframe = 37;
  // Kept apart from the states until PresentFrame copies it, so that it can't change in the middle
  // of a frame.
  device->wireframe = mode == kWireframe;
}

void SetCull(Device* device, uint32_t mode) {
  if (mode == 0 || mode == 2 || mode == 6) device->states.cull = static_cast<Cull>(mode);
}

template <Factor States::*kState>
void SetFactor(Device* device, uint32_t factor) {
  // Lets 0, 1, 4 to 11 and 16 through. With another value, such as 3 or 12, the factor set before
  // stays.
  if (factor < 2 || (factor > 3 && factor < 12) || factor == 16)
    device->states.*kState = static_cast<Factor>(factor);
  else
    guest::LogError("blend factor %u is unknown", factor);
}

void IgnoreState(Device*, uint32_t) {}

}  // namespace

int32_t CreateDevice(uint32_t /*adapter*/, uint32_t /*type*/, void* /*focus_window*/,
                     uint32_t /*behaviour*/, const PresentationParameters* /*parameters*/,
                     guest::Ptr<Device>* result) {
  auto* const device = new Device;
  if (!device) return kOutOfMemory;
  // Fills every slot first, as the game may call any of them directly.
  for (auto& setter : device->setters) setter = guest::Fn<IgnoreState>;
  // A state's number is its byte offset in a table of 4-byte pointers: kCullState, 56, is slot 14,
  // and kHalfPixelState, 324, is slot 81, the last.
  const auto place = [&](RenderState state) -> auto& { return device->setters[state / 4]; };
  place(kDepthTestState) = guest::Fn<SetTruth<&States::depth_test>>;
  place(kDepthWriteState) = guest::Fn<SetTruth<&States::depth_write>>;
  place(kFillState) = guest::Fn<SetFill>;
  place(kCullState) = guest::Fn<SetCull>;
  place(kBlendState) = guest::Fn<SetTruth<&States::blend>>;
  place(kSourceFactorState) = guest::Fn<SetFactor<&States::source>>;
  place(kDestinationFactorState) = guest::Fn<SetFactor<&States::destination>>;
  place(kHalfPixelState) = guest::Fn<SetTruth<&States::half_pixel>>;
  the_device = device;
  *result = device;
  return 0;
}

int32_t ReleaseDeviceReference(Device* device) {
  const int32_t left = --device->references;
  if (left) return left;
  the_device = nullptr;
  // Unbinding gives back the references that the device holds, so it must come before the delete.
  for (uint32_t i = 0; i < std::size(device->colours); ++i) BindColourTarget(device, i, nullptr);
  BindDepthTarget(device, nullptr);
  delete device;
  return 0;
}

int32_t BeginScene(Device*) { return 0; }
int32_t EndScene(Device*) { return 0; }
void SplitShaderRegisters(Device*, uint32_t, uint32_t, uint32_t) {}
void ApplyDisplayOption(Device*, uint32_t) {}
void KickCommandBuffer(Device*) {}

void PresentFrame(Device* device, const TextureHeader* picture, uint32_t /*flags*/) {
  kiv::gpu::Present(FindTexture(picture));
  guest::SleepUntilNextFrame();
  // Each frame holds everything that it needs, as the back end may not have seen the one before.
  device->targets_changed = true;
  device->used_states.reset();
  device->states.wireframe = device->wireframe;
}

void SetRenderState(Device* device, uint32_t state, uint32_t value) {
  // State 328 would be slot 82, one past the end, so it and all above are ignored.
  if (state / 4 < std::size(device->setters)) device->setters[state / 4](device, value);
}

States* GetDeviceStates() {
  Device* const device = the_device;
  return device ? &device->states : nullptr;
}
void UseStates(Device* device) {
  // Empty used_states differ from any states, so a frame's first draw gets past this test.
  if (device->used_states != device->states)
    kiv::gpu::SetStates(device->used_states.emplace(device->states));
}

void BindTexture(int unit, const TextureHeader* texture, const kiv::gpu::Sampler& sampler) {
  kiv::gpu::SetTexture(unit, FindTexture(texture), sampler);
}

}  // namespace console
