#pragma once

#include "game/data/image_spec.h"
#include "game/data/screen_looks.h"
#include "game/data/theme_record.h"

namespace tavrin {

// An effect for chains of one length.
struct NumberedDefinitionEntry {
  Be<uint32_t> number;
  PathBuffer definition;

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(NumberedDefinitionEntry, 264);

// A player picture for sale.
struct PictureOfferEntry {
  PathBuffer name_key;      // in the string table
  Be<uint32_t> picture_id;  // +260: what the console knows it by
  Be<uint32_t> price;       // +264: in credits
  PathBuffer texture;

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(PictureOfferEntry, 528);

// Leaderboards by their numbers. That of matches is console::kMatchBoard.
enum Leaderboard : uint32_t {
  kChainBoard = 2,  // the longest chain of a normal game
  kScoreBoard = 3,
  kSlowedChainBoard = 4,  // with slow motion's help
  kAnyChainBoard = 5,     // of games of all kinds
  kTimedBoard = 6,        // games against the clock, with recordings
  kTimedTotalBoard = 7,
  kPuzzleBoard = 10,
  kLevelBoard = 11,
};

// The game's configuration: what there is to play and to buy, and how most screens look. Fields
// bear the names of their keys. The file gives places and sizes in pixels of a picture 720 lines
// high; once it is read they are parts of the picture's height.
struct GameConfig {
  GameConfig();

  // Themes, each with a file of its own. The list is for endless games.
  Be<float> stage_period = title::Float{0x82011530};  // of a theme in a game, seconds; has no key
  Vector<PathBuffer> theme_files;                     // +4
  Vector<ThemeRecord> themes;                         // +20
  PathBuffer tutorial_theme_file;                     // +36
  ThemeRecord tutorial_theme;                         // +296
  PathBuffer level_theme_file;                        // +2900
  ThemeRecord level_theme;                            // +3160
  PathBuffer versus_theme_file;                       // +5764
  ThemeRecord versus_theme;                           // +6024

  // Two players at one machine.
  Be<float> board_separation = title::Float{0x8200AB80};                            // +8628
  Vector2 versus_name_pos{title::Float{0x8201152C}, title::Float{0x82011528}};      // +8632
  Vector2 versus_picture_pos{title::Float{0x8201152C}, title::Float{0x82011528}};   // +8640
  Vector2 versus_level_pos{title::Float{0x8201152C}, title::Float{0x82011528}};     // +8648
  Vector2 versus_score_a_pos{title::Float{0x8201152C}, title::Float{0x82011528}};   // +8656
  Vector2 versus_score_b_pos{title::Float{0x82011524}, title::Float{0x8201152C}};   // +8664
  Vector2 versus_clock_pos{title::Float{0x82011520}, title::Float{0x82011528}};     // +8672
  Vector2 versus_wins_pos{title::Float{0x8201151C}, title::Float{0x8201152C}};      // +8680
  Be<float> versus_panel_scale = 1;                                                 // +8688
  Vector2 versus_panel_offset{title::Float{0x820114F4}, title::Float{0x82010278}};  // +8692
  PathBuffer versus_panel_texture{title::Text{0x820114F8}};                         // +8700
  PathBuffer versus_divider_texture{title::Text{0x820114CC}};                       // +8960

  // The gauges beside the board.
  Vector2 meter_position, meter_size;                   // +9220
  Vector2 meter_label_position, meter_value_offset;     // +9236
  PathBuffer meter_texture;                             // +9252
  Vector2 meter_frame_position, meter_frame_size;       // +9512
  PathBuffer meter_frame_texture;                       // +9528
  Vector2 clock_position, clock_size;                   // +9788
  Vector2 clock_uv_start, clock_uv_end;                 // +9804: in the texture
  Vector2 clock_label_position, clock_label_size;       // +9820
  Vector2 clock_value_position, clock_value_size;       // +9836
  Vector2 clock_face_pos, clock_face_size;              // +9852
  PathBuffer clock_face_texture;                        // +9868
  ImageSpec left_bar, left_back_bar, left_glow_bar;     // +10128
  ImageSpec right_bar, right_back_bar, right_glow_bar;  // +11136

  // Tables of statistics: between two players, of several players, and of one.
  TableLook versus_stats;                                // +12144
  TableLook player_stats_table;                          // +12712
  Be<uint32_t> stats_rows = 5u;                          // +13280: that are shown at once
  Vector2 stats_position;                                // +13284
  Vector2 stats_label_offset, stats_header_offset;       // +13292: of rows and columns
  Be<float> stats_row_height, stats_column_width;        // +13308
  PathBuffer stats_font;                                 // +13316
  Be<float> stats_text_size, stats_header_size;          // +13576
  Be<float> stats_scroll_rate;                           // +13584: rows a second
  PathBuffer stats_row_layout{title::Text{0x8201024C}};  // +13588

  // Values that sounds are played with: from a goal's start to its deadline, from a low stack to a
  // high one.
  Be<float> goal_signal_start = 1, goal_signal_end = 0.5f;                          // +13848
  Be<float> height_sound_a_from = 1, height_sound_a_to = 0.5f;                      // +13856
  Be<float> height_sound_b_from = title::Float{0x82008B30}, height_sound_b_to = 1;  // +13864
  Be<float> top_effects_volume = title::Float{0x82008B30};                          // +13872

  // The leaderboards.
  Vector2 leader_rank_pos{title::Float{0x82010278}, title::Float{0x820114C8}};     // +13876
  Vector2 leader_name_pos{title::Float{0x820102B0}, title::Float{0x820114C8}};     // +13884
  Vector2 leader_picture_pos{title::Float{0x82010280}, title::Float{0x820114C4}};  // +13892
  Vector2 leader_score_pos{title::Float{0x820114C0}, title::Float{0x820114C8}};    // +13900
  Be<float> leader_row_spacing = title::Float{0x8201149C};                         // +13908
  Be<float> leader_scroll_rate;                                                    // +13912
  Colour leader_title_color{0, 0, 0, 1};                                           // +13916
  Colour leader_text_color{0, 0, 0, 1};                                            // +13932
  Colour leader_own_row_color{0, 0, 0, 1};                                         // +13948

  // The board.
  Vector2 chain_effect_pos{title::Float{0x82011498}, title::Float{0x82011494}};  // +13964
  Vector2 chain_icon_size{title::Float{0x82011490}, title::Float{0x82011490}};   // +13972
  PathBuffer chain_icon_texture{title::Text{0x820114A0}};                        // +13980
  Vector2 level_marker_pos{title::Float{0x820114C8}, title::Float{0x82011494}};  // +14240
  Be<uint32_t> removals_per_step = 50u;                  // +14248: of the meter
  Be<float> label_fade_time = title::Float{0x82001958};  // +14252: seconds
  Be<float> hold_time = title::Float{0x82001958};        // +14256: seconds
  Be<float> label_rise;                                  // +14260
  PathBuffer label_font, label_texture;                  // +14264
  Be<float> gravity = title::Float{0x82001B24};          // +14784: of pieces; never upwards
  Be<float> level_gravity = title::Float{0x82005594};    // +14788: the same in puzzles
  Be<int32_t> idle_seconds = 60;                         // +14792

  // Texts over the board.
  Vector2 goal_text_position, goal_text_size;  // +14796
  PathBuffer goal_text_font;                   // +14812
  Vector2 result_position, result_size;        // +15072
  PathBuffer result_texture, result_font;      // +15088
  Vector2 advice_position;                     // +15608
  PathBuffer advice_font;                      // +15616
  Be<float> advice_time;                       // +15876: seconds

  Vector<PathBuffer> lesson_files;           // +15880
  Be<bool> lessons_enabled = true;           // +15896
  Be<uint32_t> versus_start_score = 10000u;  // +15900

  // Screens.
  LeaderboardLook leader_carousel;        // +15904
  ShopLook shop_carousel;                 // +16228
  LevelSelectLook level_select_carousel;  // +17312
  SaveListLook save_list_effects;         // +17632
  RecordingsLook sign_in_panel;           // +18676
  PageCarouselLook page_carousel;         // +18956
  OptionsLook options_carousel;           // +19276
  Be<bool> progress_events = true;        // +19856: whether a theme's progress starts effects
  Colour card_highlight_color{title::Float{0x8201148C}, title::Float{0x8201148C},
                              title::Float{0x8201148C}, 1};  // +19860
  LobbyLook lobby_textures;                                  // +19876
  Be<bool> card_labels;                                      // +20692

  // What a point is worth in slow, normal and fast matches: it rises step by step.
  Vector<Be<uint32_t>> round_values_a, round_values_b, round_values_c;  // +20696

  // Markers.
  PathBuffer play_marker_model{title::Text{0x82011478}};    // +20744
  PathBuffer versus_marker_model{title::Text{0x82011478}};  // +21004
  Vector3 marker_offset, marker_rotation;                   // +21264
  Be<float> marker_pulse = 0.1f;                            // +21288

  // Chains, and hands that are found at once.
  Vector<NumberedDefinitionEntry> chain_effects;  // +21292: by length
  Be<uint32_t> bonus_two_hands = 250u;            // +21308
  Be<uint32_t> bonus_three_hands = 500u, bonus_four_hands = 1000u;
  Be<uint32_t> bonus_five_hands = 2000u, bonus_six_hands = 5000u;  // +21320

  Vector<Be<uint32_t>> leader_views;  // +21328: the leaderboards' numbers
  Vector<PathBuffer> leader_titles;   // +21344: their names in the string table; has no key

  Vector<PictureOfferEntry> picture_offers;  // +21360
  Vector<PuzzleRecord> stages;               // +21376: the puzzles

  Be<bool> record_levels;                                  // +21392: whether puzzles are
  Be<float> prompt_pulse_rate = title::Float{0x82001954};  // +21396: of the lessons' prompt
  Be<float> prompt_pulse_amount = 0.1f;                    // +21400
  Vector<PathBuffer> debug_values;                         // +21404: tuning values to show

  // The number beside a row of hands.
  PathBuffer hand_count_font{title::Text{0x82011460}};              // +21420
  Be<float> hand_count_size = title::Float{0x820009F0};             // +21680
  Colour hand_count_color = kWhite;                                 // +21684
  Vector2 hand_count_offset;                                        // +21700

  bool ReadFields(KeyValueFile* file);
  // By the speed that the players have chosen: 0 for slow, 1 for normal, 2 for fast.
  const Vector<Be<uint32_t>>& GetRoundValues(int32_t speed) const {
    return speed == 0 ? round_values_a : speed == 2 ? round_values_c : round_values_b;
  }
};
GUEST_SIZE(GameConfig, 21708);

inline GameConfig* GetGameConfig() { return title::Global<GameConfig>{0x826F3CE8}; }

}  // namespace tavrin
