#pragma once

#include "game/core/ref_counted_object.h"
#include "game/data/light_record.h"
#include "game/engine/content_package.h"

namespace tavrin {

struct Definition;
struct SoundGroup;

// A stage that can be bought and played.
struct PuzzleRecord {
  Be<uint32_t> stage_number;  // also its bit among the bought ones
  PathBuffer board_file, recording_file;
  Be<uint32_t> stage_price;  // +524: in credits

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(PuzzleRecord, 528);

// A theme that can be bought: the scene in which a board stands, its lights, camera and music. Each
// has a file of its own.
struct ThemeRecord {
  static constexpr int kPopupLayers = 4;

  PathBuffer name_key;  // in the string table
  PathBuffer picture;
  Be<uint32_t> price = 1000;  // +520: in credits
  Be<uint32_t> unlock_index;  // its bit among the bought ones; themes are shown in this order
  PathBuffer item_list;       // +528: list of what stands around the board
  Be<float> board_depth = title::Float{0x82002D20};  // +788
  Be<float> stack_limit, warn_height;   // the game ends at the first, and warns from the second on
  Vector2 board_position;               // +800
  Vector3 score_position, score_scale;  // +808
  Vector4 score_rotation{0, 0, 0, 1};   // +832: axis, and angle in degrees
  Vector3 anchor_position, anchor_scale;
  Vector4 anchor_rotation{0, 0, 0, 1};  // +872
  Vector3 points_position;              // +888
  Be<float> points_size = 1;            // in pixels
  Vector3 goal_position;                // +904
  Be<float> goal_scale = 1;
  Be<float> goal_timer_scale;                      // +920
  Vector3 goal_timer_offset;                       // from the goal's cards
  PathBuffer countdown_model, countdown_font;      // +936
  Be<float> countdown_scale = 1;                   // +1456
  Be<uint32_t> goal_timer_steps, goal_timer_kind;  // +1460
  Be<float> goal_wobble_amount, goal_wobble_rate;  // +1468
  Be<float> countdown_size;                        // +1476
  Vector3 countdown_position, goal_timer_turn;     // +1480
  Vector3 effect_position;                         // +1504
  Be<float> effect_scale, effect_duration;         // +1516
  Be<int32_t> effect_count;                        // +1524
  PathBuffer effect_name;
  Vector3 effect_direction;  // +1788
  Be<float> effect_speed;
  Vector3 camera_eye, camera_target, camera_up;  // +1804
  Vector<Vector3> eye_path, target_path;         // +1840: curves that the camera follows
  Vector<LightRecord> lights;                    // +1872
  Vector3 deal_start_offset;                     // +1888: from where the cards fly to their cells
  Be<float> deal_duration;
  PathBuffer music;  // +1904: a sound group
  PathBuffer backdrop;
  RefPtr<SoundGroup> music_group;  // +2424: the same, once a board has asked for it
  Vector3 popup_positions[kPopupLayers];
  Vector<PathBuffer> popup_effects[kPopupLayers];              // +2476: names of definitions
  Vector<RefPtr<Definition>> popup_definitions[kPopupLayers];  // +2540: the same, found

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(ThemeRecord, 2604);

// Makes as many themes as there are files, and reads those that exist. Fields that a file doesn't
// mention keep their values.
void LoadThemeFiles(Vector<PathBuffer>* files, Vector<ThemeRecord>* themes);
void ReadThemeRecord(PathBuffer* file, ThemeRecord* theme);
void NormalizeStagePaths(Vector<PuzzleRecord>* stages);
// Reads all themes that a package's manifest names.
void LoadThemeRecords(ContentManifest* manifest);

}  // namespace tavrin
