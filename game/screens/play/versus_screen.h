#pragma once

#include "game/core/cubic_path.h"
#include "game/frontend/screen_base.h"
#include "game/match/play_state.h"

namespace tavrin {

struct DisplayPanel;
struct PlayBoard;
struct RenderContext;
struct TextGrid;
struct ThemeRecord;
struct ScreenPicture;

// Two players at one machine, each with a board and a clock. The first player's clock is the game
// clock, and times are in seconds on it. What one player scores, the other one loses.
struct VersusScreen : Extends<VersusScreen, ScreenBase> {
  static constexpr int kPlayers = 2;

  VersusScreen();
  ~VersusScreen();

  Ptr<PlayBoard> boards[kPlayers];  // +4896: owned; null before the first match
  RefPtr<Camera> scene_camera;      // +4904
  RefPtr<RefCountedObject> unused_4908;
  Be<int16_t> unused_4912;
  Be<int16_t> unused_4914 = int16_t{32767};
  Be<uint32_t> unused_4916;
  RefPtr<ItemList> scenery;                             // +4920
  RefPtr<RenderContext> scene_context, marker_context;  // +4924
  RefPtr<ScreenPicture> curtain;                        // +4932: black between screens
  Be<double> start_time;                                // +4936: of the match
  CubicPath eye_path, target_path;                      // +4944: of the camera at the start
  Be<int32_t> unused_5080;
  Ptr<ThemeRecord> theme;  // +5084: owned by the configuration
  Be<uint32_t> unused_5088[8];
  Be<int32_t> start_frame;   // +5120: of the match
  RefPtr<SoundGroup> music;  // +5124: that plays
  Be<uint32_t> unused_5128;
  Be<bool> unused_5132;
  CurrentPlayState state;             // +5136: from kResults to kDealing again
  RefPtr<RenderContext> unused_5152;  // +5152: of the screen effects
  RefPtr<RefCountedObject> unused_5156;
  Be<double> stick_lock_time = title::Double{0x82004E38};  // +5160: sticks rest a while after
  Be<double> unused_5168 = title::Double{0x82004E38};
  Be<bool> scenery_is_new;                // +5176
  RefPtr<Definition> end_effect;          // +5180
  RefPtr<RenderContext> results_context;  // +5184
  RefPtr<ItemList> results_list;          // +5188: what stands around the results
  Be<uint32_t> unused_5192[2];
  Vector3 unused_5200[2];
  RefPtr<Definition> unused_5224[13];
  Be<double> unused_5280;
  Be<uint32_t> unused_5288;
  RefPtr<TextGrid> statistics;     // +5292: the table of the results
  Be<int32_t> second_player_wins;  // +5296
  Vector<RefPtr<RefCountedObject>> unused_5300;
  Be<float> first_row;  // +5316: of the table; the fraction is scrolled away
  // Each shows a part of the interface while it is 1.
  RefPtr<TuningValue> play_value;     // +5320
  RefPtr<TuningValue> score_value_a;  // +5324
  RefPtr<TuningValue> unused_5328;
  RefPtr<TuningValue> score_value_b;  // +5332
  RefPtr<TuningValue> unused_5336;
  Be<int32_t> users[kPlayers] = {-1, -1};               // +5340: and their pads
  RefPtr<TuningValue> name_values[kPlayers];            // +5348
  RefPtr<TuningValue> picture_values[kPlayers];         // +5356
  RefPtr<TuningValue> results_value;                    // +5364
  RefPtr<DisplayPanel> level_panel;                     // +5368
  RefPtr<Definition> level_effect;                      // +5372
  Be<double> level_time;                                // +5376: when the level last rose
  Be<uint32_t> level = 1u;                              // +5384: multiplies the points of all hands
  Be<uint32_t> level_step;                              // +5388: its index in the list
  Vector<Be<uint32_t>> levels;                          // +5392: of this match
  Be<double> level_length = title::Double{0x82006508};  // +5408: seconds
  Be<int32_t> matches;                                  // +5416: begun since the screen was opened
  Be<int32_t> first_player_wins;                        // +5420
  RefPtr<DisplayPanel> result_panels[kPlayers];         // +5424
  RefPtr<TuningValue> junk_value;   // +5432: option: with 0, chains send junk to the other player
  RefPtr<TuningValue> speed_value;  // +5436: option: which list of levels
  RefPtr<ResourceNode> markers[kPlayers];  // +5440: shown while a stack is high

  // Sets the pads of the two players. Call it before the screen is shown.
  void SetUsers(int32_t first, int32_t second);
};
GUEST_SIZE(VersusScreen, 5448);

}  // namespace tavrin
