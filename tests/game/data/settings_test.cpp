#include <gtest/gtest.h>

#include "game/data/key_value_fields.h"
#include "game/data/settings_object.h"
#include "tests/folder.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

struct Settings : testing::Test {
  tests::GameFolder folder;
  SettingsObject* const settings = GetSettings();

  void Read(std::string_view text) {
    folder.Write("data/test.cfg", text);
    KeyValueFile file("data\\test.cfg");
    ReadAllFields(&file, settings);
    rest = file.at_end ? "" : file.tokenizer.token.get();
  }
  std::string rest;  // what wasn't read
};

TEST_F(Settings, StartWithTheTitlesValues) {
  EXPECT_EQ(settings->first_screen, "data\\screens\\main.scr");
  EXPECT_EQ(settings->environment_texture, "data\\gfx\\sky.dds");
  EXPECT_EQ(settings->card_models.ace_face, "data\\models\\ace.mdl");
  EXPECT_EQ(settings->points_color, 0xFFFFFFFFu);
  EXPECT_EQ(Float2(settings->center_text_position), (Float2{640, 360}));
  EXPECT_EQ(Float4(settings->rise_meter.end_color), (Float4{1, 0.2f, 0, 1}));
  EXPECT_EQ(settings->backdrop.speed, 12);
  EXPECT_TRUE(settings->objects_enabled);
  EXPECT_FALSE(settings->keyboard_enabled);
}

// The file has every key, in a fixed order and with values that differ from those of the start.
TEST_F(Settings, OfTheSampleTitleAreReadWhole) {
  Read(tests::ReadTitleFile("data/all_settings.cfg"));
  EXPECT_EQ(rest, "");
  EXPECT_EQ(settings->board_columns, 5u);
  EXPECT_EQ(settings->points_color, 0xF8F1E0FFu);
  EXPECT_EQ(settings->match_player_panel.fade_time, 0.5);
  EXPECT_EQ(settings->card_models.suit_3, "data\\models\\suit_3.mdl");
  ASSERT_EQ(settings->card_models.digit_models.size(), 10u);
  EXPECT_EQ(settings->card_models.digit_models[9], "data\\models\\slices\\9.mdl");
  ASSERT_EQ(settings->intro_pictures.size(), 1u);
  EXPECT_EQ(settings->intro_pictures[0].second_time, 0.5);
  EXPECT_EQ(settings->rise_meter.pulse_count, 5u);
  EXPECT_TRUE(settings->slow_motion_bar.vertical);
  EXPECT_EQ(Float2(settings->backdrop.cell_size), (Float2{120, 120}));
  EXPECT_FALSE(settings->keyboard_enabled);
  ASSERT_EQ(settings->fonts.size(), 3u);
  EXPECT_EQ(settings->fonts[0].space_width, 8);
  EXPECT_EQ(settings->fonts[1].space_width, 2) << "as long as nothing else is said";
  EXPECT_EQ(settings->back_effect, "data\\objects\\back.def");
}

TEST_F(Settings, KeepWhatTheFileDoesNotName) {
  Read("back_effect = \"a\" first_screen = \"b\"");
  EXPECT_EQ(settings->back_effect, "a");
  EXPECT_EQ(settings->first_screen, "b");
  EXPECT_EQ(settings->stats_page_rows, 24u);
  Read("stats_page_rows = 9 unknown = 5 board_rows = 3");
  EXPECT_EQ(settings->stats_page_rows, 9u);
  EXPECT_EQ(settings->back_effect, "a");
  EXPECT_EQ(rest, "unknown = 5 board_rows = 3");
  EXPECT_EQ(settings->board_rows, 0u);
}

TEST_F(Settings, TakeColoursInThreeForms) {
  const std::pair<const char*, uint32_t> cases[] = {
      {"[11223344]", 0x11223344}, {"<11223344>", 0x33221144}, {"(1 0 0 1)", 0xFF0000FF},
      {"(2 0 0 0)", 254},         {"[1122334]", 7},           {"red", 7},
  };
  for (const auto& [text, color] : cases) {
    settings->points_color = 7u;
    settings->board_rows = 0u;
    Read(std::string("points_color = ") + text + " board_rows = 3");
    EXPECT_EQ(settings->points_color, color) << text;
    EXPECT_EQ(settings->board_rows, color == 7 ? 0u : 3u) << text;
  }
}

}  // namespace
}  // namespace tavrin
