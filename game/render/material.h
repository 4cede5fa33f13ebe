#pragma once

#include "game/core/cubic_path.h"
#include "game/core/text.h"
#include "game/render/texture.h"

namespace tavrin {

struct Archive;

// Colours, textures and values that a surface gives to its effect. Found by name:
// GetOrCreateResource<Material>(name).
struct Material : Extends<Material, Resource> {
  static constexpr int32_t kKind = 4;
  static constexpr uint32_t kVectors = 8, kStages = 8;
  enum class Cull : uint32_t { kNone, kClockwise, kCounterClockwise };
  // What effects get until another is set, also without a material.
  static constexpr title::Float kFirstScalar{0x8201E5FC}, kSecondScalar{0x82001954};

  Material();

  // Which values were ever set: bit n for vector n, bit 16 + n for texture n. Nothing here reads
  // it, but model files keep it.
  Be<uint32_t> set_mask = 7u;                            // +88
  Vector4 vectors[kVectors];                             // +92: the first is the colour
  RefPtr<Texture> textures[kStages];                     // +220: white ones at first
  Vector2 offsets[4], scales[4];                         // +252: of texture coordinates, by stage
  Be<float> scalars[3]{kFirstScalar, kSecondScalar, 1};  // +316

  // Values of the draw that uses it. Each draw sets its own (see DrawRecord).
  Vector4 vector_a, vector_b;  // +328
  Be<float> scalar_a;          // +360

  Text<256> effect_name;  // +364

  // As above.
  PathSegment path;    // +620
  Be<float> scalar_b;  // +672

  Be<Cull> cull = Cull::kClockwise;  // +676

  // These also note that it was set.
  void SetVector(uint32_t index, Float4 vector);
  void SetColour(const Colour& colour);
  void SetTexture(uint32_t stage, Texture* texture);
  RefPtr<Texture> GetTexture(uint32_t stage);
  // The texture of a file, or the one that the stage had at first when there is no such file.
  void SetTextureByName(uint32_t stage, const char* path);
};
GUEST_SIZE(Material, 680);

// Writes, reads or measures the material. Textures are stored by name.
void MaterialSerialize(Material* material, Archive* archive);

}  // namespace tavrin
