#include "game/board/hand_card_row.h"

#include <algorithm>

#include "game/board/card_visual.h"
#include "game/core/field.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/timer_table.h"
#include "game/render/gfx.h"
#include "game/render/language_font.h"
#include "game/scene/text_element.h"

namespace tavrin {
namespace {

RefPtr<TextElement> CreateCountText(const char* text) {
  const GameConfig& config = *GetGameConfig();
  const RefPtr<TextElement> element = new TextElement;
  if (!element) return element;
  element->SetFont(LoadFontForLanguage(config.hand_count_font.c_str(), false).get());
  element->size = config.hand_count_size;
  element->colour = config.hand_count_color;
  element->align = TextAlign::kCentre;
  element->vertical_align = TextVerticalAlign::kMiddle;
  element->SetText(text);
  element->SetLayer(3);
  return element;
}

// Side by side around the middle of the row.
void PlaceCards(HandCardRow* row, uint32_t count) {
  const float pitch = row->card_width + row->gap;
  const float half = 0.5f * static_cast<float>(count - 1) * pitch;
  for (uint32_t i = 0; i < count; ++i)
    row->places[i] = {MulAdd(static_cast<float>(i), pitch, -half), 0, 0};
}

HandCardRow* HandCardRowConstructWithCards(void* storage, const Vector<CardValue>* values) {
  return ::new (storage) HandCardRow(*values);
}

void DrawCount(HandCardRow* row) {
  const Float2 offset = GetGameConfig()->hand_count_offset;
  GfxPushMatrix(MatrixStack::kModelView);
  GfxTranslate(MatrixStack::kModelView, offset.x, offset.y, 0);
  row->count_text->Draw();
  GfxPopMatrix(MatrixStack::kModelView);
}

bool HandCardRowDraw(HandCardRow* row) {
  const bool arrived = !row->leaving && (row->at_rest || TimerGetTime() >= row->start_time);
  const Colour tint{1, 1, 1, row->opacity};
  GfxPushMatrix(MatrixStack::kModelView);
  GfxMultMatrix(MatrixStack::kModelView, row->local);
  GfxReplaceColour(tint);
  for (uint32_t i = 0; i < row->cards.size(); ++i) {
    CardVisual* const card = row->cards[i].get();
    card->SetPosition(arrived ? row->places[i] : row->start);
    card->SetOpacity(row->opacity);
    card->Draw();
  }
  GfxResetColour();
  if (row->count >= 2u && row->count_text) DrawCount(row);
  GfxPopMatrix(MatrixStack::kModelView);
  return true;
}

}  // namespace

HandCardRow::HandCardRow()
    : card_width(title::Float{0x8200559C} * GetSettings()->cell_width),
      gap(title::Float{0x82005590} * GetSettings()->cell_width),
      start{title::Float{0x82001954}, title::Float{0x82005594}, 0},
      count_text(CreateCountText(title::Text{0x82005598})) {}

HandCardRow::HandCardRow(const Vector<CardValue>& values) : HandCardRow() {
  count_text->SetText("");
  SetCards(values);
}

void HandCardRow::SetCards(const Vector<CardValue>& values) {
  constexpr title::Float kSuitScale{0x82001950};
  const uint32_t count = std::min(values.size(), kMaxCards);
  cards.clear();
  PlaceCards(this, count);
  for (uint32_t i = 0; i < count; ++i) {
    const RefPtr<CardVisual> card = new CardVisual;
    if (!card) break;
    card->second_look = second_look;
    card->SetSuitScale(kSuitScale);
    card->SetPosition(start);
    card->SetValue(values[i]);
    cards.push_back(card);
  }
  start_time = TimerGetTime();
  leaving = false;
}

void HandCardRow::ClearCards() { cards.clear(); }

void HandCardRow::SetSecondLook(bool second_look) {
  this->second_look = second_look;
  for (const auto& card : cards) card->SetSecondLook(second_look);
}

void HandCardRow::SetSuitSize(float size) {
  for (const auto& card : cards) card->SetSuitScale(size);
}

void HandCardRow::SetSuitPosition(const Vector3& offset) {
  for (const auto& card : cards) card->SetSuitPosition(offset);
}

void HandCardRow::SetGap(float gap) {
  this->gap = gap;
  PlaceCards(this, cards.size());
}

float HandCardRow::GetWidth() const {
  const auto size = static_cast<float>(cards.size());
  return MulAdd(size, card_width, (size - 1) * gap);
}

void HandCardRow::SendBack() {
  leaving = true;
  start_time = TimerGetTime();
}

GUEST_ALIAS(0x82100F88, HandCardRowConstruct, guest::Construct<HandCardRow>);
GUEST_FUNCTION(0x821016B8, HandCardRowConstructWithCards);
GUEST_ALIAS(0x82101250, HandCardRowDestruct, guest::Destruct<HandCardRow>);
GUEST_ALIAS(0x821013B8, HandCardRowDelete, guest::Delete<HandCardRow>);
GUEST_ALIAS(0x82101410, HandCardRowSetCards, HandCardRow::SetCards);
GUEST_ALIAS(0x82101308, HandCardRowClearCards, HandCardRow::ClearCards);
GUEST_ALIAS(0x821003B0, HandCardRowSetFaceVariant, HandCardRow::SetSecondLook);
GUEST_ALIAS(0x821002A8, HandCardRowSetCardSize, HandCardRow::SetSuitSize);
GUEST_ALIAS(0x82100330, HandCardRowSetCardOffset, HandCardRow::SetSuitPosition);
GUEST_ALIAS(0x82100098, HandCardRowSetGap, HandCardRow::SetGap);
GUEST_ALIAS(0x82100048, HandCardRowGetWidth, HandCardRow::GetWidth);
GUEST_ALIAS(0x820FFD20, HandCardRowSetAlpha, SetField<&HandCardRow::opacity>);
GUEST_ALIAS(0x820FFD28, HandCardRowStartDismiss, HandCardRow::SendBack);
GUEST_FUNCTION(0x820FFDB8, HandCardRowDraw);
GUEST_ALIAS(0x820FFD68, SetMatrixAndTranspose, SceneNode::SetLocal);
GUEST_TABLE(HandCardRow, 0x820055A0, {kDraw, Fn<HandCardRowDraw>},
            {kSetOpacity, Fn<SetField<&HandCardRow::opacity>>});

}  // namespace tavrin
