#include "game/ui/text_grid.h"

#include <algorithm>

#include "game/core/conversion.h"
#include "game/core/field.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/display_size.h"
#include "game/render/gfx.h"
#include "game/render/language_font.h"
#include "game/scene/text_element.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

constexpr int32_t kHeaderLayer = 200;
constexpr uint32_t kMostRows = 1000;

void Move(float x, float y) { GfxTranslate(MatrixStack::kModelView, x, y, 0); }

// The size of a font's pixel, for one that is given in pixels of the picture.
float ToTextSize(float pixels) { return pixels / static_cast<float>(GetScreenHeight()); }

RefPtr<TextElement> MakeText(Font* font, float size) {
  RefPtr<TextElement> text = new TextElement;
  text->SetFont(font);
  text->align = TextAlign::kCentre;
  text->vertical_align = TextVerticalAlign::kMiddle;
  text->colour = kWhite;
  text->size = ToTextSize(size);
  return text;
}

void DrawHeaders(const TextGrid* grid) {
  const GameConfig* const config = GetGameConfig();
  const Float2 offset = config->stats_header_offset;
  for (uint32_t i = 0; i < grid->shown_columns && i < grid->headers.size(); ++i) {
    TextElement* const header = grid->headers[i].get();
    header->size = ToTextSize(config->stats_header_size);
    Move(offset.x, offset.y);
    header->Draw();
    Move(grid->column_width - offset.x, -offset.y);
  }
}

void DrawRow(const TextGrid* grid, uint32_t row, float opacity) {
  Layout* const label = grid->labels[row].get();
  label->SetOpacity(opacity);
  GfxPushMatrix(MatrixStack::kModelView);
  Move(grid->label_offset.x, grid->label_offset.y);
  label->Draw();
  GfxPopMatrix(MatrixStack::kModelView);
  GfxPushMatrix(MatrixStack::kModelView);
  for (uint32_t column = 0; column < grid->columns; ++column) {
    if (TextElement* const cell = grid->cells[column * grid->rows + row].get()) {
      cell->colour = {1, 1, 1, opacity};
      cell->Draw();
    }
    Move(grid->column_width, 0);
  }
  GfxPopMatrix(MatrixStack::kModelView);
}

// While it scrolls, the first row fades out and the last one in.
void TextGridDraw(TextGrid* grid) {
  const float left = (static_cast<float>(grid->shown_columns) - 1) * grid->column_width * -0.5f;
  GfxPushMatrix(MatrixStack::kModelView);
  Move(left, 0);
  DrawHeaders(grid);
  GfxPopMatrix(MatrixStack::kModelView);

  GfxPushMatrix(MatrixStack::kModelView);
  Move(left, (1 + grid->scroll) * grid->row_height);
  for (uint32_t row = 0; row < grid->rows; ++row) {
    const float share = row == 0 ? 1 - grid->scroll : row + 1 == grid->rows ? +grid->scroll : 1;
    DrawRow(grid, row, grid->opacity * share);
    Move(0, -grid->row_height);
  }
  GfxPopMatrix(MatrixStack::kModelView);
}

void TextGridSetOpacity(TextGrid* grid, float opacity) {
  grid->opacity = opacity;
  for (const auto& header : grid->headers) header->SetOpacity(opacity);
  if (grid->companion) grid->companion->SetOpacity(opacity);
}

void TextGridEmptyA(TextGrid*) {}
void TextGridEmptyB(TextGrid*) {}

void TextGridSetScroll(TextGrid* grid, double row) { grid->scroll = row - ToInt(row); }

}  // namespace

void TextGrid::Build(uint32_t rows, uint32_t columns) {
  const GameConfig* const config = GetGameConfig();
  const RefPtr<Font> font = GetFontForLanguage(config->stats_font.c_str());
  rows = std::min(rows, kMostRows);  // a file says how many
  this->rows = rows;
  this->columns = columns;
  values.resize(rows * columns);
  formats.resize(rows);
  unused_rows.resize(rows);

  cells.resize(rows * columns);
  for (auto& cell : cells) cell = MakeText(font.get(), config->stats_text_size);
  headers.resize(columns);
  for (auto& header : headers) {
    header = MakeText(font.get(), GetSettings()->stats_header_size);
    header->SetLayer(kHeaderLayer);
  }

  labels.clear();
  for (uint32_t row = 0; row < rows; ++row)
    labels.push_back(row == 0 ? LoadLayout(config->stats_row_layout.c_str())
                              : CopyLayout(labels[0]));
}

RefPtr<TextGrid> MakeTextGrid(const TableLook& look, uint32_t columns) {
  const RefPtr<TextGrid> grid = new TextGrid;
  if (!grid) return nullptr;
  grid->Build(look.rows, columns);
  grid->row_height = look.row_height;
  grid->column_width = look.column_width;
  grid->label_offset = {look.label_offset.x, look.label_offset.y, 0};
  grid->SetPosition({look.position.x, look.position.y, 0});
  return grid;
}

uint32_t TextGrid::ScrollTo(Be<float>* place, uint32_t count) {
  const uint32_t last = count + 1 - std::min<uint32_t>(rows, count + 1);
  *place = std::clamp<float>(*place, 0, static_cast<float>(last));
  TextGridSetScroll(this, *place);
  return static_cast<uint32_t>(*place);
}

void TextGrid::SetRowLabelByKey(uint32_t row, const char* key) {
  if (row < labels.size() && labels[row]) labels[row]->SetTextByKey(0, key);
}

void TextGrid::SetRowFormat(uint32_t row, const TextGridRowFormat& format) {
  if (row < formats.size()) formats[row] = format;
}

void TextGrid::SetCell(uint32_t row, uint32_t column, uint32_t value) {
  if (column >= columns || row >= rows) return;
  const uint32_t index = column * rows + row;
  values[index] = value;
  TextElement* const cell = cells[index].get();
  if (!cell) return;
  const auto keys = formats[row].keys;
  if (!keys)
    cell->SetNumber(static_cast<int32_t>(value));
  else if (value < TextGridRowFormat::kTexts)
    cell->SetTextByKey(keys[value]);
  else
    cell->SetText("");  // from another player's program
}

void TextGrid::ClearCells() {
  for (auto& value : values) value = 0;
  for (const auto& cell : cells)
    if (cell) cell->SetText("");
}

void TextGrid::SetColumnHeader(uint32_t column, const char* text) {
  if (column < headers.size() && headers[column]) headers[column]->SetText(text);
}

GUEST_ALIAS(0x82162238, TextGridInit, guest::Construct<TextGrid>);
GUEST_ALIAS(0x82162448, TextGridDestroy, guest::Destruct<TextGrid>);
GUEST_ALIAS(0x82162630, TextGridDeletingDtor, guest::Delete<TextGrid>);
GUEST_ALIAS(0x82162688, TextGridBuild, TextGrid::Build);
GUEST_FUNCTION(0x82160DE8, TextGridDraw);
GUEST_ALIAS(0x82160DB0, TextGridSetShownColumns, SetField<&TextGrid::shown_columns>);
GUEST_FUNCTION(0x82160DB8, TextGridSetScroll);
GUEST_ALIAS(0x82161420, TextGridSetRowLabelByKey, TextGrid::SetRowLabelByKey);
GUEST_ALIAS(0x821614A8, TextGridSetCell, TextGrid::SetCell);
GUEST_ALIAS(0x82161890, TextGridSetRowFormat, TextGrid::SetRowFormat);
GUEST_ALIAS(0x821618F0, TextGridClearCells, TextGrid::ClearCells);
GUEST_ALIAS(0x82161A28, TextGridSetColumnHeader, TextGrid::SetColumnHeader);
GUEST_FUNCTION(0x82161AB0, TextGridSetOpacity);
GUEST_FUNCTION(0x821614A4, TextGridEmptyA);
GUEST_FUNCTION(0x82161AA8, TextGridEmptyB);
GUEST_TABLE(TextGrid, 0x820151B4, {kDrawContent, Fn<TextGridDraw>},
            {kSetOpacity, Fn<TextGridSetOpacity>});

}  // namespace tavrin
