#pragma once

#include <optional>

#include "console/d3d.h"
#include "runtime/gpu/commands.h"
#include "runtime/gpu/resources.h"

// The objects behind console/d3d.h.
namespace console {

struct TargetSurface : Surface {
  // Larger than the surface once it was used for tiles.
  kiv::gpu::Target* target;
  uint32_t target_width, target_height;
};

struct VertexForm : VertexLayout {
  kiv::gpu::VertexFormat format;
  uint64_t half_words;  // bit n: the word n of a vertex holds two values of 16 bits
};

struct Device : guest::HeapObject {
  guest::Be<uint32_t> unused_0;
  guest::Atomic<int32_t> references = 1;
  guest::Be<uint32_t> unused_8[14];
  guest::FunctionPtr<void(Device*, uint32_t)> setters[82];  // +64

  // What the drawing thread has set.
  kiv::gpu::States states;
  std::optional<kiv::gpu::States> used_states;  // those of the frame's last draw
  guest::Atomic<bool> wireframe;  // a key of the main thread sets it; shows from the next frame on
  guest::Ptr<TargetSurface> colours[kiv::gpu::kColourTargets];
  guest::Ptr<TargetSurface> depth;
  guest::Be<uint32_t> tiled_width, tiled_height;  // 0 outside of a tiled pass
  bool targets_changed = true;
  guest::Ptr<BufferHeader> vertices, indices;
  guest::Be<uint32_t> stride;
  kiv::gpu::VertexFormat format;
  uint64_t half_words;
};

// These tell the back end what has changed.
void UseStates(Device* device);
void UseTargets(Device* device);

}  // namespace console
