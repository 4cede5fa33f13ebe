#pragma once

#include "game/scene/scene_node.h"

namespace tavrin {

struct Layout;
struct TextElement;
struct TableLook;

// How a row shows its numbers: as one of three texts, or as they are.
struct TextGridRowFormat {
  static constexpr uint32_t kTexts = 3;

  Be<uint32_t> unused_0;
  Ptr<Ptr<const char>> keys;  // of the texts for 0, 1 and 2
};
GUEST_SIZE(TextGridRowFormat, 8);

// A table of numbers and texts that scrolls up and down: a header over each column, a label before
// each row.
struct TextGrid : Extends<TextGrid, SceneNode> {
  Be<float> scroll;                                   // +300: part of a row that is scrolled away
  Be<float> row_height = title::Float{0x820151B0};    // +304
  Be<float> column_width = title::Float{0x820151B0};  // +308
  Be<uint32_t> rows, columns, shown_columns;          // +312
  Vector3 label_offset;                               // +324: from a row's first cell
  Vector<Be<uint32_t>> values;                        // +336: column by column
  Vector<TextGridRowFormat> formats;                  // +352
  Vector<Be<uint32_t>> unused_rows;                   // +368
  Vector<RefPtr<TextElement>> headers;                // +384
  Vector<RefPtr<TextElement>> cells;                  // +400: in the order of the values
  RefPtr<SceneNode> companion;                        // +416: gets the grid's opacity
  Vector<RefPtr<Layout>> labels;                      // +420
  Be<float> opacity = 1;                              // +436

  // Once, before anything else is set.
  void Build(uint32_t rows, uint32_t columns);

  // Scrolls a list of `count` entries to a place within it. The grid's last row only shows while it
  // scrolls, so the last entry ends up above it. Returns the entry of the first row.
  uint32_t ScrollTo(Be<float>* place, uint32_t count);
  // These ignore rows and columns that don't exist.
  void SetRowLabelByKey(uint32_t row, const char* key);
  void SetRowFormat(uint32_t row, const TextGridRowFormat& format);
  void SetCell(uint32_t row, uint32_t column, uint32_t value);
  void ClearCells();
  void SetColumnHeader(uint32_t column, const char* text);
};
GUEST_SIZE(TextGrid, 440);

// Makes a complete grid, placed and styled as the configuration says.
RefPtr<TextGrid> MakeTextGrid(const TableLook& look, uint32_t columns);

}  // namespace tavrin
