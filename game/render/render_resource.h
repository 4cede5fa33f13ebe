#pragma once

#include "game/core/vector3.h"
#include "game/render/texture.h"

namespace console {
class Effect;
}

namespace tavrin {

struct Material;

// A compiled effect, and the values that the renderer passes to it. Found by the name of its file:
// GetOrLoadResource<RenderResource>(path, load_now).
struct RenderResource : Extends<RenderResource, Resource> {
  static constexpr int32_t kKind = 3;
  static constexpr uint32_t kStages = 6;

  ~RenderResource();

  Ptr<console::Effect> effect;        // +88: null until it is loaded, and when it doesn't compile
  Be<uint32_t> handles[45];           // +92: 0 where the effect has no such input
  Atomic<bool> draws_late;            // +272: after the others of a layer
  RefPtr<Texture> textures[kStages];  // +276: in place of the material's

  // Values of the draw that uses it (see DrawRecord).
  Colour colour_factor{1, 1, 1, 1};  // +300: of the material's first vector, the colour
  Colour vector_factor{1, 1, 1, 1};  // of its second
  Be<bool> effect_flag = true;       // +332

  // A value that only this effect has. Returns 0 for an input that it doesn't have; setting that
  // does nothing.
  uint32_t FindParameter(const char* name) const;
  void SetValue(uint32_t handle, const void* value, uint32_t size);
  // This texture replaces those that materials have for a stage.
  void SetStageTexture(uint32_t stage, RefPtr<Texture> texture);

  // Whether its draws come after the others of a layer.
  bool DrawsLate() const;

  // Passes everything to the effect that the next draw needs. The material may be null.
  void Apply(Material* material);
  // The colour in place of the material's, after that.
  void SetColour(const Colour& colour);
};
GUEST_SIZE(RenderResource, 336);

// For all effects: the time in seconds, and how strong lights are.
void SetEffectTime(float seconds);
void SetEffectGlobalScalar(float value);

}  // namespace tavrin
