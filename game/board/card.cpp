#include "game/board/card.h"

#include <algorithm>

#include "console/format.h"
#include "console/random.h"
#include "game/board/card_visual.h"
#include "game/core/conversion.h"
#include "game/core/field.h"
#include "game/core/weight_curves.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/archive.h"
#include "game/engine/timer_table.h"
#include "game/render/language_font.h"
#include "game/scene/game_object.h"
#include "game/scene/text_element.h"

namespace tavrin {
namespace {

// Each rank may vanish with an effect of its own.
void CardRefreshFace(Card* card) {
  constexpr title::Text kEffects[CardValue::kRanks]{
      {0x8200DB9C}, {0x8200DBC0}, {0x8200DBE8}, {0x8200DC10}, {0x8200DC38}};
  constexpr title::Text kCommonEffect{0x8200DB70};
  card->face->SetValue(card->value);
  const uint32_t rank = card->value.rank - CardValue::kTen;
  RefPtr<Definition> effect;
  if (rank < CardValue::kRanks) effect = FindDefinition(kEffects[rank]);
  if (!effect) effect = FindDefinition(kCommonEffect);
  if (effect) card->vanish_effect = effect;
}

// The same with the title's parameters.
void CardSetDefinition(Card* card, RefPtr<Definition> effect) {
  card->vanish_effect = std::move(effect);
}

void ShowParts(Card* card) {
  auto& parts = card->parts->children;
  parts.clear();
  parts.push_back(card->face);
  if (card->level_label) parts.push_back(card->level_label);
}

RefPtr<TextElement> CreateLevelLabel() {
  constexpr title::Float kSize{0x8200DE1C}, kX{0x8200DE18}, kY{0x82008B30}, kZ{0x82008B2C};
  const RefPtr<TextElement> label = new TextElement;
  if (!label) return label;
  label->SetFont(GetFontForLanguage(GetSettings()->default_font.c_str()).get());
  label->align = TextAlign::kCentre;
  label->vertical_align = TextVerticalAlign::kMiddle;
  label->depth_write = false;
  label->size = kSize;
  label->SetPosition({kX, kY, kZ});
  label->colour = Colour{0, 0, 0, 1};
  label->SetText("");
  return label;
}

void CardSpawnEffect(Card* card) {
  if (card->beat_effect)
    card->beat_object = SpawnObject<GameObject>(card->beat_effect.get(), card->GetPosition()).get();
}

// The suits pulse in turn, each on its own beat of four. Beats count from 0 and suits from 1, so
// the last suit never does. How far this card's beat has come, from 0 to 1; below 0 while it is
// another suit's turn.
float BeatProgress(const Card* card) {
  const SettingsObject& settings = *GetSettings();
  const float period = settings.face_beat_period;
  const auto time = static_cast<float>(card->Now());
  const int32_t count = period > 0 ? ToInt(time / period) : 0;
  if (card->value.suit != count % CardValue::kSuits) return -1;
  return std::min((time - static_cast<float>(count) * period) / settings.face_pulse_time, 1.0f);
}

void UpdateBeat(Card* card) {
  constexpr title::Float kGrowth{0x8200DDA0};
  const float size = GetSettings()->card_models.face_scale, progress = BeatProgress(card);
  if (progress < 0) {
    card->on_beat = false;
    if (card->face->suit_scale != size) card->face->SetSuitScale(size);
    return;
  }
  if (!card->on_beat) {
    card->on_beat = true;
    CardSpawnEffect(card);
  }
  const float growth = InversePowerFalloff(progress, 2) * kGrowth;
  card->face->SetSuitScale(size + growth);
  if (const RefPtr<GameObject> effect = card->beat_object.Lock()) {
    effect->SetPosition(card->GetPosition());
    effect->SetScale({growth + 1, 0, 0});
  }
}

void ShowLevel(Card* card) {
  char text[12] = "";
  if (card->chain_level >= 2u) console::Format(text, title::Text{0x82002640}, +card->chain_level);
  card->level_label->SetText(text);
}

void CardUpdate(Card* card) {
  CardVisual* const face = card->face.get();
  face->face_down = card->face_down;
  if (card->value.suit != 0) UpdateBeat(card);
  face->ShowSymbol(card->IsVanishing() && !card->IsCrushed());
  if (card->level_label) ShowLevel(card);
}

bool CardCanMatch(Card* card) {
  return card->value.rank != CardValue::kSpecial && BoardPieceIsSettled(card);
}

void CardApplyCodeVisual(Card* card, uint8_t code) {
  if (code == CardValue::kSpecialCode)
    card->value = {CardValue::kSpecial, 0};
  else
    card->value = {CardValue::kTen + code / CardValue::kSuits, 1 + code % CardValue::kSuits};
  ShowParts(card);
  CardRefreshFace(card);
}

void CardReset(Card* card, uint8_t code) {
  BoardPieceReset(card, code);
  CardApplyCodeVisual(card, code);
}

void CardSerialize(Card* card, Archive* archive) {
  BoardPieceSerialize(card, archive);
  Be<uint8_t> code = card->GetCode();
  Serialize(archive, &code);
  if (archive->IsReading())
    CardApplyCodeVisual(card, std::min<uint8_t>(code, CardValue::kSpecialCode));
}

void CardSetFaceTint(Card* card, bool tinted) { card->face->tinted = tinted; }

int32_t CardGetRank(const Card* card) { return card->value.rank; }
int32_t CardGetSuit(const Card* card) { return card->value.suit; }

void CardValueRandomize(CardValue* value) {
  value->rank = CardValue::kTen + console::Rand() % CardValue::kRanks;
  value->suit = 1 + console::Rand() % CardValue::kSuits;
}

void CardRankCycle(Be<int32_t>* rank) {
  ++*rank;
  if (*rank > CardValue::kAce || *rank < CardValue::kTen) *rank = CardValue::kTen;
}

}  // namespace

Card::Card()
    : parts(node), face(new CardVisual), beat_effect(FindDefinition(title::Text{0x8200DDF0})) {
  CardValueRandomize(&value);
  if (GetGameConfig()->card_labels) level_label = CreateLevelLabel();
  ShowParts(this);
  CardRefreshFace(this);
}

uint8_t Card::GetCode() const {
  if (value.rank == CardValue::kSpecial) return CardValue::kSpecialCode;
  return (value.rank - CardValue::kTen) * CardValue::kSuits + value.suit - 1;
}

void Card::CycleRank() {
  value.rank = value.rank == CardValue::kAce ? CardValue::kTen : value.rank + 1;
  CardRefreshFace(this);
}

void Card::CycleSuit() {
  value.suit = value.suit == CardValue::kSuits ? 1 : value.suit + 1;
  CardRefreshFace(this);
}

GUEST_ALIAS(0x821370E8, CardConstruct, guest::Construct<Card>);
GUEST_ALIAS(0x82137620, CardDestruct, guest::Destruct<Card>);
GUEST_ALIAS(0x82137780, CardDeletingDtor, guest::Delete<Card>);
GUEST_ALIAS(0x82137608, CardGetClassTag, GetClassRecord<0x826A0420>);
GUEST_FUNCTION(0x82136918, CardGetRank);
GUEST_FUNCTION(0x82136920, CardGetSuit);
GUEST_ALIAS(0x82136928, CardGetCode, Card::GetCode);
GUEST_ALIAS(0x82136910, CardValueAddress, GetField<&Card::value>);
GUEST_FUNCTION(0x821377D8, CardApplyCodeVisual);
GUEST_FUNCTION(0x82136A10, CardRefreshFace);
GUEST_FUNCTION(0x82136980, CardSetDefinition);
GUEST_FUNCTION(0x821379F0, CardReset);
GUEST_ALIAS(0x82137948, CardSetCode, CardSerialize);
GUEST_ALIAS(0x82136D08, CardCycleRank, Card::CycleRank);
GUEST_ALIAS(0x82136D28, CardCycleSuit, Card::CycleSuit);
GUEST_FUNCTION(0x82136958, CardCanMatch);
GUEST_FUNCTION(0x820E0028, CardValueRandomize);
GUEST_FUNCTION(0x820E0000, CardRankCycle);
GUEST_FUNCTION(0x82136E60, CardUpdate);
GUEST_FUNCTION(0x82136D50, CardSpawnEffect);
GUEST_FUNCTION(0x82136970, CardSetFaceTint);
GUEST_TABLE(Card, 0x8200DE20, {kGetClassRecord, Fn<GetClassRecord<0x826A0420>>},
            {kOnFrame, Fn<CardUpdate>}, {kReset, Fn<CardReset>}, {kCanMatch, Fn<CardCanMatch>},
            {kSetTinted, Fn<CardSetFaceTint>}, {kSerialize, Fn<CardSerialize>});

}  // namespace tavrin
