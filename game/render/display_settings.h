#pragma once

#include "console/d3d.h"
#include "game/core/vector.h"

namespace tavrin {

struct KeyValueFile;

// One band of the screen in pixels.
struct TileRect : console::Rectangle {
  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(TileRect, 16);

// How the scene is drawn in bands, as the frame memory is too small for the whole of it.
struct DisplayTiling {
  guest::Be<uint32_t> multisample_type;  // 0 none, 1 two samples, 2 four
  guest::Be<uint32_t> flags;             // for console::BeginTiledPass
  guest::Be<uint32_t> target_setting;
  guest::Be<uint32_t> tile_count;  // of these, how many are used; at least one
  Vector<TileRect> tiles;

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(DisplayTiling, 32);

// The settings from which the graphics start-up makes the device and the targets.
struct DisplaySettings {
  guest::Be<uint32_t> width, height;  // of the picture
  DisplayTiling tiling;
  guest::Be<uint32_t> present_interval;  // +40

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(DisplaySettings, 44);

DisplaySettings* GetDisplaySettings();
// Sets three bands of a screen of 1280 x 720, before the title's start.
void ResetDisplaySettings();
// Reads the file, if there is one.
void LoadDisplaySettingsFile(const char* path);
// The largest width and height of a tile.
void GetDisplayMaxTileSize(guest::Be<uint32_t>* size);

}  // namespace tavrin
