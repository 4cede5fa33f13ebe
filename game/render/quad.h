#pragma once

#include "game/core/ref_counted_object.h"
#include "game/core/title.h"
#include "game/core/vector3.h"

namespace tavrin {

struct RenderObject;

// An upright rectangle with a picture on it, or with a part of one.
struct Quad {
  Float2 min, max;
  float z = 0;
  float picture_left = 0, picture_right = 1;
};

// The effect that shows the picture as it is.
inline constexpr title::Text kPictureEffect{0x82023D28};

// The model of a quad that all objects of a class share, under a name of its own. The first one
// makes it. Null when memory is used up.
RefPtr<RenderObject> GetSharedQuad(const char* name, const Quad& quad);

}  // namespace tavrin
