#include "game/render/display_settings.h"

#include <algorithm>

#include "game/core/globals.h"
#include "game/data/key_value_fields.h"
#include "game/engine/file_index.h"
#include "game/render/render_target_set.h"

namespace tavrin {
namespace {

constexpr title::Global<DisplaySettings> kSettings{0x826A24EC};

constexpr KeyField<TileRect> kTileFields[] = {
    {0x8202E3EC, Field<&TileRect::left>},
    {0x8202E3E8, Field<&TileRect::right>},
    {0x8202E3E4, Field<&TileRect::top>},
    {0x8202E3E0, Field<&TileRect::bottom>},
};
constexpr KeyField<DisplayTiling> kTilingFields[] = {
    {0x8202E474, Field<&DisplayTiling::multisample_type>},
    {0x8202E464, Field<&DisplayTiling::flags>},
    {0x8202E448, Field<&DisplayTiling::target_setting>},
    {0x8202E438, Field<&DisplayTiling::tile_count>},
    {0x8202E428, Field<&DisplayTiling::tiles>},
};
constexpr KeyField<DisplaySettings> kSettingsFields[] = {
    {0x8202E4C0, Field<&DisplaySettings::width>},
    {0x8202E4AC, Field<&DisplaySettings::height>},
    {0x8202E4A0, Field<&DisplaySettings::tiling>},
    {0x8202E484, Field<&DisplaySettings::present_interval>},
};

void DisplaySettingsInit(DisplayTiling* tiling) {
  tiling->multisample_type = 1u;
  tiling->flags = 0u;
  tiling->target_setting = 2u;
  tiling->tile_count = 3u;
  tiling->tiles.clear();
  for (const int32_t top : {0, 256, 512})
    tiling->tiles.push_back({{0, top, 1280, std::min(top + 256, 720)}});
}

// Whether a picture can have this size.
bool IsSize(int64_t width, int64_t height) {
  constexpr int64_t kLargest = 4096;
  return width > 0 && width <= kLargest && height > 0 && height <= kLargest;
}

// The start-up relies on these limits.
bool IsUsable(const DisplayTiling& tiling) {
  return tiling.multisample_type <= 2 && tiling.tile_count - 1 < RenderTargetSet::kMaxTiles &&
         tiling.tile_count <= tiling.tiles.size() &&
         std::all_of(tiling.tiles.begin(), tiling.tiles.end(), [](const TileRect& tile) {
           return IsSize(int64_t{tile.right} - tile.left, int64_t{tile.bottom} - tile.top);
         });
}

uint32_t GetDisplayTileCount() { return kSettings->tiling.tile_count; }

}  // namespace

bool TileRect::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kTileFields);
}
bool DisplayTiling::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kTilingFields);
}
bool DisplaySettings::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kSettingsFields);
}

DisplaySettings* GetDisplaySettings() { return kSettings; }

void ResetDisplaySettings() {
  DisplaySettingsInit(&kSettings->tiling);
  kSettings->present_interval = 0u;
}

void LoadDisplaySettingsFile(const char* path) {
  if (!FileExists(path)) return;
  DisplayTiling& tiling = kSettings->tiling;
  const uint32_t width = kSettings->width, height = kSettings->height;
  KeyValueFile file(path);
  ReadAllFields(&file, kSettings.get());
  if (!IsSize(kSettings->width, kSettings->height)) {
    guest::LogError("%s: there is no screen of %u x %u", path, +kSettings->width,
                    +kSettings->height);
    kSettings->width = width;
    kSettings->height = height;
  }
  if (IsUsable(tiling)) return;
  guest::LogError("%s: no screen can be drawn with %u of these %u tiles and multisampling %u", path,
                  +tiling.tile_count, tiling.tiles.size(), +tiling.multisample_type);
  DisplaySettingsInit(&tiling);
}

void GetDisplayMaxTileSize(guest::Be<uint32_t>* size) {
  size[0] = size[1] = 0u;
  for (const TileRect& tile : kSettings->tiling.tiles) {
    size[0] = std::max<uint32_t>(size[0], tile.right - tile.left);
    size[1] = std::max<uint32_t>(size[1], tile.bottom - tile.top);
  }
}

RELEASE_AT_END(kSettings->tiling.tiles.Free());
GUEST_FUNCTION(0x82204528, GetDisplaySettings);
GUEST_FUNCTION(0x82204538, GetDisplayTileCount);
GUEST_FUNCTION(0x82204548, GetDisplayMaxTileSize);
GUEST_FUNCTION(0x82204B20, DisplaySettingsInit);
GUEST_FUNCTION(0x82204F28, LoadDisplaySettingsFile);
GUEST_ALIAS(0x82204DF8, ReadDisplaySettings, ReadAllFields<DisplaySettings>);
GUEST_ALIAS(0x82204CC0, ReadTilingBlock, ReadValue<DisplayTiling>);
GUEST_ALIAS(0x82204C08, ReadTilingFields, DisplayTiling::ReadFields);
GUEST_ALIAS(0x82204938, ReadTileList, ReadValue<Vector<TileRect>>);
GUEST_ALIAS(0x82204798, ReadTileRect, ReadValue<TileRect>);
GUEST_ALIAS(0x82204700, ReadTileRectFields, TileRect::ReadFields);

}  // namespace tavrin
