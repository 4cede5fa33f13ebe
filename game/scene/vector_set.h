#pragma once

#include "game/scene/game_object.h"

namespace tavrin {

// Values that nothing reads. Its objects only serve to spawn their children.
struct VectorSetDefinition : Extends<VectorSetDefinition, Definition> {
  struct Set {
    Vector4 factor{1, 1, 1, 1}, offset;
  };

  Set sets[3];           // +360
  Be<float> weight = 1;  // +456

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(VectorSetDefinition, 460);

struct VectorSetObject : Extends<VectorSetObject, GameObject> {
  explicit VectorSetObject(VectorSetDefinition* definition)
      : Extends(definition), set_definition(definition) {}

  RefPtr<VectorSetDefinition> set_definition;  // +184
  Be<uint8_t> padding_188[4];
};
GUEST_SIZE(VectorSetObject, 192);

}  // namespace tavrin
