#include "game/render/display_settings.h"

#include <gtest/gtest.h>

#include "tests/folder.h"

namespace tavrin {
namespace {

struct Display : testing::Test {
  const DisplaySettings& Load(std::string_view text) {
    folder.Write("data/display.cfg", text);
    LoadDisplaySettingsFile("data\\display.cfg");
    return *GetDisplaySettings();
  }

  tests::GameFolder folder;
};

TEST_F(Display, StartsWithThreeBands) {
  LoadDisplaySettingsFile("data\\display.cfg");  // there is none
  const DisplaySettings& settings = *GetDisplaySettings();
  EXPECT_EQ(settings.width, 1280u);
  EXPECT_EQ(settings.height, 720u);
  EXPECT_EQ(settings.tiling.tile_count, 3u);
  guest::Be<uint32_t> size[2];
  GetDisplayMaxTileSize(size);
  EXPECT_EQ(size[0], 1280u);
  EXPECT_EQ(size[1], 256u);
}

TEST_F(Display, IsReadFromAFile) {
  const DisplaySettings& settings = Load(
      "back_buffer_height = 400 present_interval = 1\n"
      "tiling = { tile_count = 2 multisample = 2 tile_list = {\n"
      "  0 = { x0 = 0 y0 = 0 x1 = 640 y1 = 200 }\n"
      "  1 = { x0 = 0 y0 = 200 x1 = 640 y1 = 400 } } }\n"
      "back_buffer_width = 640");
  EXPECT_EQ(settings.width, 640u);
  EXPECT_EQ(settings.height, 400u);
  EXPECT_EQ(settings.present_interval, 1u);
  EXPECT_EQ(settings.tiling.multisample_type, 2u);
  ASSERT_EQ(settings.tiling.tiles.size(), 2u);
  EXPECT_EQ(settings.tiling.tiles[1].top, 200);
}

TEST_F(Display, KeepsTheBandsWhenAFileHasNoneThatWork) {
  for (const char* tiling : {"tile_count = 4", "tile_count = 0", "multisample = 3",
                             "tile_list = { }", "tile_list = { 1 = { x1 = 640 y1 = 400 } }",
                             "tile_list = { 0 = { x0 = 9 x1 = 9 y1 = 400 } } tile_count = 1"}) {
    const DisplaySettings& settings =
        Load(std::string("back_buffer_width = 640 tiling = { ") + tiling + " }");
    EXPECT_EQ(settings.width, 640u);
    EXPECT_EQ(settings.tiling.tile_count, 3u);
    EXPECT_EQ(settings.tiling.tiles.size(), 3u);
  }
}

TEST_F(Display, HasASizeWhateverAFileSays) {
  for (const char* size : {"back_buffer_width = 0", "back_buffer_height = -720",
                           "back_buffer_width = 100000 back_buffer_height = 100000"}) {
    const DisplaySettings& settings = Load(size);
    EXPECT_EQ(settings.width, 1280u) << size;
    EXPECT_EQ(settings.height, 720u) << size;
  }
}

}  // namespace
}  // namespace tavrin
