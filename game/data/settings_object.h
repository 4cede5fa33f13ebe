#pragma once

#include "game/core/title.h"
#include "game/data/image_spec.h"

namespace tavrin {

// A player's panel in a match.
struct PlayerPanelSettings {
  PathBuffer font_name;                // +0
  Be<float> name_size = 2;             // +260
  Vector2 name_position;               // +264
  Be<float> rank_size = 1;             // +272
  Vector2 rank_position;               // +276
  Be<float> money_size = 1;            // +284
  Vector2 hand_position;               // +288: strip of the last hands
  Be<float> hand_scale;                // +296
  Vector2 picture_position;            // +300
  Vector2 number_offset;               // +308: of floating numbers
  PathBuffer texture;                  // +316
  PathBuffer turn_texture;             // +576: while it is the player's turn
  Vector2 panel_offset;                // +836
  Vector2 panel_size;                  // +844
  Vector2 light_offset;                // +852
  Vector2 light_size;                  // +860
  PathBuffer light_texture;            // +868
  Vector2 counter_back_offset;         // +1128
  Vector2 counter_back_size;           // +1136
  PathBuffer counter_back_texture;     // +1144
  Vector2 picture_frame_offset;        // +1404
  Vector2 picture_frame_size;          // +1412
  PathBuffer picture_frame_texture;    // +1420
  Vector2 counter_position;            // +1680
  Be<float> counter_size = 1;          // +1688
  PathBuffer counter_font;             // +1692
  Be<float> counter_text_size = 2;     // +1952
  Vector2 bonus_offset;                // +1956
  Be<float> bonus_size = 1;            // +1964
  Be<double> fade_time = 2;            // +1968: seconds
  Be<float> place_change_time = 0.5f;  // +1976: seconds

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(PlayerPanelSettings, 1984);

// The models of cards, cursors and digits.
struct CardModelSettings {
  PathBuffer tile_model;                              // +0: under all pieces
  PathBuffer wild_face;                               // +260
  PathBuffer blank_face;                              // +520
  PathBuffer ace_face{title::Text{0x8201EE88}};       // +780
  PathBuffer king_face{title::Text{0x8201EE70}};      // +1040
  PathBuffer queen_face{title::Text{0x8201EE58}};     // +1300
  PathBuffer jack_face{title::Text{0x8201EE40}};      // +1560
  PathBuffer ten_face{title::Text{0x8201EE2C}};       // +1820
  PathBuffer spare_face;                              // +2080
  PathBuffer ace_alt{title::Text{0x8201EE0C}};        // +2340: second looks
  PathBuffer king_alt{title::Text{0x8201EDEC}};       // +2600
  PathBuffer queen_alt{title::Text{0x8201EDCC}};      // +2860
  PathBuffer jack_alt{title::Text{0x8201EDAC}};       // +3120
  PathBuffer ten_alt{title::Text{0x8201ED8C}};        // +3380
  PathBuffer ace_symbol{title::Text{0x8201ED6C}};     // +3640: pictures in place of the ranks
  PathBuffer king_symbol{title::Text{0x8201ED6C}};    // +3900
  PathBuffer queen_symbol{title::Text{0x8201ED6C}};   // +4160
  PathBuffer jack_symbol{title::Text{0x8201ED6C}};    // +4420
  PathBuffer ten_symbol{title::Text{0x8201ED6C}};     // +4680
  PathBuffer wild_symbol{title::Text{0x8201ED6C}};    // +4940
  PathBuffer cursor_idle{title::Text{0x8201ED50}};    // +5200: markers, by its direction
  PathBuffer cursor_left{title::Text{0x8201ED50}};    // +5460
  PathBuffer cursor_right{title::Text{0x8201ED50}};   // +5720
  PathBuffer pointer_idle{title::Text{0x8201ED50}};   // +5980: second markers
  PathBuffer pointer_right{title::Text{0x8201ED50}};  // +6240
  PathBuffer pointer_left{title::Text{0x8201ED50}};   // +6500
  Vector3 cursor_scale{1, 1, 1};                      // +6760
  Be<float> cursor_speed = 0.5f;                      // +6772: of its pulse
  Be<float> cursor_amplitude = 0.1f;                  // +6776
  Vector3 pointer_scale{1, 1, 1};                     // +6780
  Be<float> pointer_speed = 0.5f;                     // +6792
  Be<float> pointer_amplitude = 0.1f;                 // +6796
  PathBuffer frame_model;                             // +6800
  Vector3 frame_offset;                               // +7060
  PathBuffer suit_1{title::Text{0x8201ED38}};         // +7072
  PathBuffer suit_2{title::Text{0x8201ED20}};         // +7332
  PathBuffer suit_4{title::Text{0x8201ED08}};         // +7592
  PathBuffer suit_3{title::Text{0x8201ECF0}};         // +7852
  Vector<PathBuffer> digit_models;                    // +8112: nine first
  Vector3 suit_offset;                                // +8128: on a card
  Be<float> face_scale = 1;                           // +8140: at rest

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(CardModelSettings, 8144);

// Cells that fly past behind the scene.
struct BackdropSettings {
  Be<float> period = 2;                                                   // +0: seconds
  Be<float> speed = title::Float{0x8201E608};                             // +4
  Be<float> start_depth = -1;                                             // +8
  Be<float> near_depth = title::Float{0x8201E604};                        // +12
  Be<float> spacing = 3;                                                  // +16
  Be<float> fade = title::Float{0x8200558C};                              // +20
  Be<float> row_length = title::Float{0x8201E600};                        // +24
  Be<float> turn_rate = title::Float{0x8201E5FC};                         // +28
  Be<float> density = title::Float{0x82001958};                           // +32
  Be<float> distance = title::Float{0x8200AB80};                          // +36
  Be<float> hold_time = 2;                                                // +40: seconds
  PathBuffer cell_texture{title::Text{0x8201E5D0}};                       // +44
  Vector2 cell_size{title::Float{0x8201E5F8}, title::Float{0x8201E5F8}};  // +304

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(BackdropSettings, 312);

// Two pictures, one after the other.
struct IntroPictures {
  PathBuffer first_picture;    // +0
  Be<float> first_time;        // +260: seconds
  Be<float> first_scale = 1;   // +264
  PathBuffer second_picture;   // +268
  Be<float> second_time;       // +528
  Be<float> second_scale = 1;  // +532
  Be<bool> crossfade;          // +536

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(IntroPictures, 540);

// A font that is loaded at the start.
struct FontSettings {
  PathBuffer font_name;       // +0
  Be<float> spacing;          // +260
  Be<float> space_width = 2;  // +264

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(FontSettings, 268);

// A name that stands for another one.
struct NameSubstitute {
  PathBuffer source_name;  // +0
  PathBuffer target_name;  // +260

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(NameSubstitute, 520);

// What can be set about the game without changing its code: sizes, places, speeds, fonts, models
// and volumes, each with the name of its key in the settings file. That gives places and sizes in
// pixels of a picture 720 lines high; ApplySettings turns them into parts of the picture's height.
struct SettingsObject {
  PathBuffer first_screen{title::Text{0x820031D8}};  // +0

  // The board.
  Be<uint32_t> board_columns;  // +260
  Be<uint32_t> board_rows;     // +264
  Be<uint32_t> start_rows;     // +268
  Be<uint32_t> match_rounds;   // +272
  Be<float> cell_width;        // +276
  Be<float> cell_height;       // +280
  Be<float> card_scale;        // +284
  Be<uint32_t> vanish_step;    // +288: between the pieces that vanish together
  Be<float> slide_time;        // +292: seconds
  Be<float> gravity;           // +296: not above zero
  Be<float> base_rise_speed;   // +300: cells per second
  Be<float> max_rise_speed;    // +304
  Be<float> level_rise_speed;  // +308: more for each level

  // Texts during the play.
  Vector2 bonus_text_position{title::Float{0x8200CE90}, title::Float{0x820102BC}};  // +312
  Be<float> bonus_text_time = 0.5f;                                                 // +320: seconds
  Vector2 score_target_position;     // +324: where floating numbers fly to
  Be<float> label_text_size = 0.5f;  // +332
  Vector2 label_offset;              // +336
  Be<float> label_time;              // +344
  Vector2 standings_position;        // +348
  Be<float> standings_spacing;       // +356
  Be<float> standings_turn_offset;   // +360: of the player whose turn it is

  // Fonts, and the colour of points.
  PathBuffer title_font;                   // +364
  Be<float> title_size = 1;                // +624
  PathBuffer default_font;                 // +628: for texts that name no other
  Be<float> default_size = 1;              // +888
  PathBuffer small_font;                   // +892
  PathBuffer font_language_2;              // +1152: for this language of the console
  PathBuffer font_language_7;              // +1412
  PathBuffer font_language_8;              // +1672
  Be<uint32_t> points_color = 0xFFFFFFFF;  // +1932: bytes: red, green, blue, opacity

  // What the console shows of saved games.
  Text<256> save_title;        // +1936
  Text<256> save_description;  // +2192

  // Cards and pieces.
  PlayerPanelSettings match_player_panel;  // +2448
  CardModelSettings card_models;           // +4432
  Vector3 card_offset;                     // +12576
  Be<float> drop_height;                   // +12588
  Be<float> goal_timer_scale;              // +12592
  Vector3 goal_timer_offset;               // +12596
  Be<uint32_t> goal_timer_steps;           // +12608
  Be<uint32_t> goal_timer_kind;            // +12612
  Be<float> arc_height;                    // +12616: of a moving piece

  // Hands that were found.
  Vector2 hand_row_anchor;               // +12620
  Be<float> hand_row_spacing;            // +12628
  Be<float> hand_row_time;               // +12632: seconds
  Be<float> face_beat_period;            // +12636: seconds
  Be<float> face_pulse_time;             // +12640
  Be<float> face_pulse_size;             // +12644
  Vector<IntroPictures> intro_pictures;  // +12648

  // Effects, which are names of definitions, and pictures during the play.
  PathBuffer shadow_texture;                                  // +12664: of a piece
  Be<float> shadow_size;                                      // +12924
  Be<float> stage_fade_half_time = title::Float{0x8200AB80};  // +12928: seconds
  PathBuffer clear_effect;                 // +12932: definition; so are all effects
  Be<float> match_end_duration;            // +13192: seconds
  PathBuffer match_end_texture;            // +13196
  Vector2 match_end_position;              // +13456
  Be<float> match_end_fade_time = 0.5f;    // +13464
  Be<float> ease_duration = 1;             // +13468: of the intro, seconds
  PathBuffer intro_effect;                 // +13472
  PathBuffer game_over_effect;             // +13732
  PathBuffer stage_clear_effect;           // +13992
  Vector<PathBuffer> preload_definitions;  // +14252

  // Menus.
  Be<float> panel_slide_distance;                              // +14268
  Be<float> panel_slide_time;                                  // +14272: seconds
  Be<float> repeat_delay = title::Float{0x82002050};           // +14276: seconds
  Be<float> tutorial_repeat_delay = title::Float{0x820151B0};  // +14280

  // The gauge of the rising rows.
  ImageSpec rise_meter;            // +14284
  PathBuffer meter_frame_texture;  // +14620
  Vector2 meter_frame_position;    // +14880
  Be<float> meter_frame_width;     // +14888
  Be<float> meter_frame_height;    // +14892
  Be<float> meter_warning_level;   // +14896
  Be<float> meter_warning_rate;    // +14900

  // The page of statistics.
  Be<uint32_t> stats_page_rows = 24u;  // +14904
  PathBuffer stats_font;               // +14908
  Be<float> stats_width;               // +15168
  Be<float> stats_value_width;         // +15172
  Be<float> stats_line_height;         // +15176
  Be<float> stats_text_size;           // +15180
  Vector2 stats_name_pos;              // +15184
  Vector2 stats_picture_pos;           // +15192
  Vector2 stats_total_pos;             // +15200
  Vector2 stats_arrow_pos;             // +15208
  PathBuffer stats_arrow_texture;      // +15216
  Vector2 stats_header_offset;         // +15476
  Be<float> stats_header_size = 1;     // +15484
  Vector2 stats_position;              // +15488
  Vector2 stats_arrow_size;            // +15496
  PathBuffer stats_back_texture;       // +15504
  PathBuffer stats_title_texture;      // +15764
  Vector2 stats_title_pos;             // +16024
  Vector2 stats_title_size;            // +16032
  Vector2 stats_title_uv;              // +16040

  // The opening of a game.
  Vector3 deal_start_offset;      // +16048
  Be<float> opening_fall_time;    // +16060: seconds
  Be<float> opening_settle_time;  // +16064
  Be<float> opening_time;         // +16068: the sum, not in the file

  // Slow motion.
  Be<float> time_scale_rate = title::Float{0x82009060};     // +16072: per second
  Vector3 pulse_offset;                                     // +16076
  ImageSpec slow_motion_bar;                                // +16088
  Be<float> slow_meter_seconds = title::Float{0x82001958};  // +16424
  Be<float> slow_meter_refill = title::Float{0x82008B30};   // +16428: per second
  Be<float> slow_time_scale = title::Float{0x8201FD40};     // +16432
  PathBuffer slow_motion_effect;                            // +16436

  // Danger, when the stack is high.
  Vector2 indicator_position;                                // +16696
  Be<float> indicator_spacing;                               // +16704
  Be<float> indicator_width;                                 // +16708
  Be<float> indicator_height;                                // +16712
  Be<float> danger_pulse_speed = title::Float{0x82001958};   // +16716
  Be<float> danger_pulse_amount = title::Float{0x82002050};  // +16720
  Be<float> danger_pulse_phase = title::Float{0x82002050};   // +16724: per unit of height
  Be<float> danger_height = 0.5f;                            // +16728
  Be<float> danger_scale = 1;                                // +16732

  // The scene.
  Vector3 light_direction{0, title::Float{0x8201FD1C}, title::Float{0x8200AB80}};    // +16736
  Atomic<float> light_strength = 0.1f;                                               // +16748
  PathBuffer environment_texture{title::Text{0x8201FD20}};                           // +16752
  Vector2 center_text_position{title::Float{0x82010280}, title::Float{0x820102B8}};  // +17012
  Vector2 corner_text_position{title::Float{0x8201E5F8}, title::Float{0x8201FD18}};  // +17020

  // The goal.
  Be<float> goal_item_scale = 2;                                                // +17028
  Vector3 goal_item_offset;                                                     // +17032
  PathBuffer goal_frame_texture;                                                // +17044
  Vector2 goal_frame_size{title::Float{0x82011490}, title::Float{0x82011490}};  // +17304
  BackdropSettings backdrop;                                                    // +17312

  // Sound, and what else can be turned off.
  Be<float> effects_volume = 1;         // +17624
  Be<float> music_volume = 1;           // +17628
  Be<float> emitter_volume = 1;         // +17632
  Be<float> voice_volume = 1;           // +17636
  Vector2 screen_safe_offset;           // +17640
  Colour overlay_color{1, 1, 1, 1};     // +17648
  Be<bool> objects_enabled = true;      // +17664: whether game objects start at all
  Be<bool> sound_enabled = true;        // +17665
  Be<bool> keyboard_enabled;            // +17666
  Vector<FontSettings> fonts;           // +17668: loaded at the start
  Vector<NameSubstitute> name_aliases;  // +17684
  Be<uint32_t> unused_17700[3];
  PathBuffer back_effect;  // +17712: on the way back from a screen

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(SettingsObject, 17976);

inline SettingsObject* GetSettings() { return title::Global<SettingsObject>{0x826FE7B0}; }

}  // namespace tavrin
