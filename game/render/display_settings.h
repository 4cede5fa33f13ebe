#pragma once

#include "console/d3d.h"
#include "game/core/vector.h"

namespace tavrin {

// One band of the screen in pixels.
struct TileRect : console::Rectangle {};
GUEST_SIZE(TileRect, 16);

// What the graphics start-up makes the device and the targets from.
struct DisplaySettings {
  guest::Be<uint32_t> width, height;
  guest::Be<uint32_t> multisample_type;  // +8: 0 none, 1 two samples, 2 four
  guest::Be<uint32_t> tiling_flags, target_setting;
  guest::Be<uint32_t> tile_count;        // +20: of these, how many are used
  Vector<TileRect> tiles;                // +24: never empty
  guest::Be<uint32_t> present_interval;  // +40
};
GUEST_SIZE(DisplaySettings, 44);
GUEST_OFFSET(DisplaySettings, tiles, 24);

DisplaySettings* GetDisplaySettings();
// Reads a file over them, if there is one. At the title's start.
void LoadDisplaySettingsFile(const char* path);

}  // namespace tavrin
