#pragma once

#include "game/core/title.h"
#include "game/core/vector3.h"

namespace tavrin {

struct KeyValueFile;

// One light of the scene.
struct LightRecord {
  Vector3 position;
  Colour ambient{1, 1, 1, 1}, diffuse{1, 1, 1, 1}, specular{1, 1, 1, 1};  // +12
  Vector4 attenuation{1, 0, 0, 0};                                        // +60: with the distance

  bool ReadFields(KeyValueFile* file);

  void Apply(int32_t slot) const;
};
GUEST_SIZE(LightRecord, 76);

// The effects know two lights. Each binding of an effect passes these tables on.
inline constexpr int32_t kLightSlots = 2;
inline constexpr title::Global<Vector3> kLightPositions{0x826A249C};
inline constexpr title::Global<Colour> kLightAmbients{0x827042BC};
inline constexpr title::Global<Colour> kLightSpeculars{0x827042DC};
inline constexpr title::Global<Colour> kLightDiffuses{0x827042FC};
inline constexpr title::Global<Vector4> kLightAttenuations{0x826A24B4};

}  // namespace tavrin
