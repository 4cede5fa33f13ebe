#pragma once

#include "game/core/ref_counted_object.h"
#include "game/core/title.h"
#include "game/core/vector3.h"
#include "game/engine/path_buffer.h"

namespace tavrin {

struct GpuSurface;
struct KeyValueFile;

// How a bar looks that shows a value, and how it follows that. In files its position and sizes are
// in pixels.
struct ImageSpec {
  Vector2 position;
  Colour color{0, 0, 0, 1}, end_color{1, title::Float{0x82008B30}, 0, 1};  // +8, +24
  Be<float> height, width;                                                 // +40
  PathBuffer texture_name;                                                 // +48
  RefPtr<GpuSurface> texture;                       // +308: of that name, once it is loaded
  Be<bool> vertical, grows_slowly, shrinks_slowly;  // +312
  Be<float> grow_rate = title::Float{0x82011308};   // +316: of the value, a second
  Be<float> shrink_rate = title::Float{0x82011308};
  Be<bool> pulses;               // +324: between the colours, when the value falls
  Be<float> pulse_duration = 2;  // +328: seconds
  Be<uint32_t> pulse_count = 3;

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(ImageSpec, 336);

}  // namespace tavrin
