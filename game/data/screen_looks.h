#pragma once

#include "game/core/types.h"
#include "game/core/vector.h"
#include "game/core/vector3.h"
#include "game/engine/path_buffer.h"

// How single screens look, as the game configuration describes them. Its file gives places and
// steps in pixels; once it is read they are parts of the picture's height.
namespace tavrin {

struct KeyValueFile;

// How a screen places its carousel.
struct CarouselPlace {
  Vector2 position{title::Float{0x82010280}, title::Float{0x820102B8}};
  Vector3 item_step{title::Float{0x82010274}, 0, 0};     // +8: from one item to the next
  Vector3 focus_offset{0, title::Float{0x820102B4}, 0};  // +20: of the item in the centre
  Be<float> far_scale = title::Float{0x82008B30};        // +32: of all others
  Be<float> duration = 0.5f;                             // +36: of a step, seconds
  Be<float> slide_duration = 0.5f;                       // +40: of the screen's way in and out

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(CarouselPlace, 44);

// The shop.
struct ShopLook : CarouselPlace {
  PathBuffer effect_name;     // +44: definition, when another item is selected
  PathBuffer bought_effect;   // +304: definitions of what is shown after a purchase
  PathBuffer refused_effect;  // +564: when the credits don't suffice
  PathBuffer owned_effect;    // +824: when the player has it already

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(ShopLook, 1084);

// The level selection.
struct LevelSelectLook : CarouselPlace {
  Colour idle_color{1, 0, 0, 1};  // +44: of entries that aren't selected
  PathBuffer effect_name;         // +60

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(LevelSelectLook, 320);

// A screen of pages.
struct PageCarouselLook : CarouselPlace {
  Vector<PathBuffer> page_layouts;  // +44
  PathBuffer effect_name;           // +60

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(PageCarouselLook, 320);

// The options.
struct OptionsLook : CarouselPlace {
  OptionsLook()
      : CarouselPlace{.item_step = {0, title::Float{0x820102B0}, 0},
                      .focus_offset = {},
                      .far_scale = title::Float{0x820102BC},
                      .slide_duration = 1} {}

  PathBuffer effect_name;                                     // +44
  PathBuffer change_effect;                                   // +304: when a value changes
  Colour highlight_color{2, title::Float{0x82001950}, 1, 1};  // +564: of the selected option

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(OptionsLook, 580);

// The leaderboards.
struct LeaderboardLook {
  Vector2 position{title::Float{0x82010280}, title::Float{0x820102B8}};
  Be<float> size = 1;                                    // +8: scale of it all
  Vector3 item_step{title::Float{0x82010274}, 0, 0};     // +12
  Vector3 focus_offset{0, title::Float{0x820102B4}, 0};  // +24
  Be<float> far_scale = title::Float{0x82008B30};        // +36
  Be<float> duration = 0.5f;                             // +40
  Be<float> slide_duration = 0.5f;                       // +44
  Colour active_tint{1, 1, 0, 1};                        // +48: of the selected table's name
  PathBuffer effect_name;                                // +64

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(LeaderboardLook, 324);

// The player's list of themes.
struct SaveListLook {
  Be<float> slide_duration = 1;
  PathBuffer effect_name;    // +4: when another row is selected
  PathBuffer delete_effect;  // +264: where a row goes
  PathBuffer open_effect;    // +524: where one is added
  PathBuffer switch_effect;  // +784: when the row's theme changes

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(SaveListLook, 1044);

// The recordings.
struct RecordingsLook {
  Be<float> slide_duration = 1;
  PathBuffer effect_name;              // +4
  Colour highlight_color{0, 0, 0, 1};  // +264

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(RecordingsLook, 280);

// A table of texts.
struct TableLook {
  Be<uint32_t> rows = 8u;  // that are shown at once
  Vector2 position;
  Vector2 header_offset, label_offset;                // +12: of columns and rows
  Be<float> row_height = title::Float{0x82010278};    // +28
  Be<float> column_width = title::Float{0x82010274};  // +32
  PathBuffer font;                                    // +36
  Be<float> text_size = 1, header_size = 1;           // +296
  Be<float> scroll_rate = 1;                          // +304: rows a second
  PathBuffer row_layout{title::Text{0x8201024C}};     // +308

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(TableLook, 568);

// The players of a match: their places in the lobby, and the page that compares them.
struct LobbyLook {
  Be<float> panel_distance = title::Float{0x820102B0};  // of the panels side by side
  Be<float> panel_y = title::Float{0x82010284};
  Be<float> panel_x = title::Float{0x82010280};       // of their middle
  Vector2 table_offset{0, title::Float{0x8201027C}};  // +12: from there
  PathBuffer taken_texture{title::Text{0x82010288}};  // +20: behind a player in the lobby,
  PathBuffer public_texture, private_texture;         // +280: and free places
  Colour highlight_color{0, 0, 0, 1};                 // +800: of the chosen player

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(LobbyLook, 816);

}  // namespace tavrin
