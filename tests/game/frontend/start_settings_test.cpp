#include "game/frontend/start_settings.h"

#include <gtest/gtest.h>

#include <limits>

#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/app_state.h"
#include "game/engine/display_size.h"
#include "game/frontend/screen_base.h"
#include "game/profile/catalogue.h"
#include "game/sound/sound_system.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

struct StartSettings : testing::Test {
  tests::GameFolder folder;
  SettingsObject* const settings = GetSettings();
  GameConfig* const config = GetGameConfig();

  StartSettings() { SetScreenSize(1280, 720); }
};

TEST_F(StartSettings, WithoutFilesStayAsTheyAre) {
  LoadSettingsFile();
  LoadGameConfig();
  EXPECT_EQ(settings->center_text_position.x, 640);
  EXPECT_EQ(config->shop_carousel.position.x, 640);
}

TEST_F(StartSettings, ArePartsOfThePicturesHeight) {
  folder.Write("data/all_settings.cfg",
               "score_target_position = (360.4 -90) gravity = 3 panel_slide_distance = 72\n"
               "rise_meter = { position = (720 1.5) width = 0.5 height = 1440 grow_rate = 720 }\n"
               "opening_fall_time = 0.1 opening_settle_time = 2 music_volume = 0.25");
  LoadSettingsFile();
  EXPECT_EQ(Float2(settings->score_target_position), (Float2{0.5f, -0.125f})) << "whole pixels";
  EXPECT_EQ(settings->gravity, -3);
  EXPECT_FLOAT_EQ(settings->panel_slide_distance, 0.1f);
  EXPECT_FLOAT_EQ(settings->rise_meter.position.x, 1);
  EXPECT_FLOAT_EQ(settings->rise_meter.height, 2);
  EXPECT_FLOAT_EQ(settings->rise_meter.grow_rate, 1);
  EXPECT_FLOAT_EQ(settings->opening_time, 2.3f)
      << "a phase lasts three tenths of a second at least";
  EXPECT_EQ(SoundGetMusicVolume(), 0.25f);
}

TEST_F(StartSettings, BringTheThemesWithThem) {
  folder.Write("data/a.cfg", "unlock_index = 7 price = 50");
  folder.Write("data/c.cfg", "unlock_index = 3 camera_eye = (1 2 3)");
  folder.Write("data/game_configuration.cfg",
               "themes = { 0 = \"data/A.cfg\" 1 = \"data/b.cfg\" 2 = \"data/c.cfg\" }\n"
               "versus_theme_file = \"data\\a.cfg\" level_gravity = 0.1\n"
               "chain_effects = { 0 = { number = 5 } 1 = { number = 1 } 2 = { number = 3 } }\n"
               "lobby_textures = { panel_distance = 72 } clock_uv_end = (64 64)");
  LoadGameConfig();
  ASSERT_EQ(config->themes.size(), 3u);
  EXPECT_EQ(config->themes[0].price, 50u);
  EXPECT_EQ(config->themes[1].price, 1000u) << "has no file";
  EXPECT_EQ(config->themes[2].camera_eye.z, 3);
  EXPECT_EQ(config->versus_theme.unlock_index, 7u);
  EXPECT_EQ(config->level_gravity, -0.5f) << "pieces never stand still";
  EXPECT_EQ(config->chain_effects[1].number, 3u);
  EXPECT_FLOAT_EQ(config->lobby_textures.panel_distance, 0.1f);
  EXPECT_EQ(config->clock_uv_end.x, 64) << "in the texture";
  EXPECT_FLOAT_EQ(config->versus_stats.row_height, 50 / 720.0f);

  RebuildContentLists();
  ASSERT_EQ(GetThemeCount(), 3u);
  EXPECT_EQ(GetThemeAt(1), &config->themes[2]) << "in the order of their numbers";

  const RefPtr<ScreenBase> game = new ScreenBase;
  SetActiveGameScreen(game.get());
  for (const char* themes : {"themes = { 0 = \"data/a.cfg\" }",
                             "themes = { 0 = \"\" 1 = \"\" 2 = \"\" 3 = \"data/a.cfg\" }"}) {
    folder.Write("data/game_configuration.cfg", themes);
    LoadGameConfig();
    EXPECT_EQ(config->themes.size(), 3u) << "the game that is played goes through them";
  }
}

}  // namespace
}  // namespace tavrin
