#pragma once

#include "game/core/ref_counted_object.h"
#include "game/core/title.h"
#include "game/core/vector3.h"
#include "game/engine/path_buffer.h"

namespace tavrin {

struct GpuSurface;
struct KeyValueFile;

// A picture that shows a value, as a gauge does: its size, colours and texture. In files its
// position and sizes are in pixels.
struct ImageSpec {
  Vector2 position;
  Colour color{0, 0, 0, 1}, end_color{1, title::Float{0x82008B30}, 0, 1};  // +8, +24
  Be<float> height, width;                                                 // +40
  PathBuffer texture_name;                                                 // +48
  RefPtr<GpuSurface> texture;  // +308: of that name, once it is loaded
  Be<bool> vertical, mirrored, wraps;
  Be<float> segment_width = title::Float{0x82011308};  // +316
  Be<float> segment_height = title::Float{0x82011308};
  Be<bool> segmented;
  Be<float> blend_rate = 2;  // +328: speed at which the shown value follows
  Be<uint32_t> segment_count = 3;

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(ImageSpec, 336);
GUEST_OFFSET(ImageSpec, texture_name, 48);
GUEST_OFFSET(ImageSpec, vertical, 312);
GUEST_OFFSET(ImageSpec, segment_width, 316);
GUEST_OFFSET(ImageSpec, blend_rate, 328);

}  // namespace tavrin
