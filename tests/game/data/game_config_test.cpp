#include "game/data/game_config.h"

#include <gtest/gtest.h>

#include "game/data/key_value_fields.h"
#include "tests/folder.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

struct Configuration : testing::Test {
  tests::GameFolder folder;
  GameConfig* const config = GetGameConfig();

  void Read(std::string_view text) {
    folder.Write("data/test.cfg", text);
    KeyValueFile file("data\\test.cfg");
    ReadAllFields(&file, config);
    rest = file.at_end ? "" : file.tokenizer.token.get();
  }
  std::string rest;  // what wasn't read
};

TEST_F(Configuration, StartsWithTheTitlesValues) {
  EXPECT_EQ(config->bonus_six_hands, 5000u);
  EXPECT_EQ(config->hand_count_font, "data\\fonts\\count.fnt");
  EXPECT_EQ(Float3(config->options_carousel.item_step), (Float3{0, 150, 0}));
  EXPECT_EQ(config->options_carousel.slide_duration, 1);
  EXPECT_EQ(Float3(config->shop_carousel.item_step), (Float3{300, 0, 0}));
  EXPECT_EQ(config->versus_theme.price, 1000u);
  ASSERT_EQ(config->leader_views.size(), 9u);
  EXPECT_EQ(config->leader_views[8], 0xFFFF0000u);
  ASSERT_EQ(config->leader_titles.size(), 9u);
  EXPECT_EQ(config->leader_titles[8], "skill_rank");
}

TEST_F(Configuration, OfTheSampleTitleIsReadWhole) {
  Read(tests::ReadTitleFile("data/game_configuration.cfg"));
  EXPECT_EQ(rest, "");
  ASSERT_EQ(config->theme_files.size(), 4u);
  for (const PathBuffer& name : config->theme_files) {
    ThemeRecord theme;
    folder.Write(
        "data/theme.cfg",
        tests::ReadTitleFile("data/themes/" + std::string(PathLastComponent(name.c_str()))));
    KeyValueFile file("data\\theme.cfg");
    ReadAllFields(&file, &theme);
    EXPECT_TRUE(file.at_end) << name.c_str();
    EXPECT_EQ(theme.unlock_index, &name - config->theme_files.begin());
    EXPECT_EQ(theme.eye_path.size(), theme.target_path.size());
  }
}

TEST_F(Configuration, ScreensShareTheKeysOfTheirCarousels) {
  Read(
      "options_carousel = { change_effect = \"data\\change.def\" position = (1 2) }\n"
      "stats_label_offset = (3 4) stats_header_offset = (5 6)\n"
      "versus_stats = { stats_label_offset = (7 8) stats_header_offset = (9 10) }");
  EXPECT_EQ(rest, "");
  EXPECT_EQ(config->options_carousel.change_effect, "data\\change.def");
  EXPECT_EQ(Float2(config->options_carousel.position), (Float2{1, 2}));
  EXPECT_EQ(config->options_carousel.duration, 0.5f);
  EXPECT_EQ(Float2(config->stats_label_offset), (Float2{3, 4}));
  EXPECT_EQ(Float2(config->versus_stats.label_offset), (Float2{7, 8}));
  EXPECT_EQ(Float2(config->versus_stats.header_offset), (Float2{9, 10}));
}

TEST_F(Configuration, AnOfferCostsAsMuchAsTheOneBeforeIt) {
  Read(
      "picture_offers = { 0 = { name_key = \"a\" price = 70 picture_id = 5 }"
      " 1 = { picture_id = 6 } 2 = { name_key = \"c\" price = 90 } }");
  EXPECT_EQ(rest, "");
  const auto& offers = config->picture_offers;
  ASSERT_EQ(offers.size(), 3u);
  EXPECT_EQ(offers[1].price, 70u);
  EXPECT_EQ(offers[1].name_key, "") << "texts aren't taken over";
  EXPECT_EQ(offers[2].picture_id, 6u);
}

}  // namespace
}  // namespace tavrin
