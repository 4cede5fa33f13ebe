#include "game/board/card_visual.h"

#include "game/core/field.h"
#include "game/core/globals.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/resource_cache.h"
#include "game/render/gfx.h"
#include "game/render/render_object.h"
#include "game/scene/resource_node.h"

namespace tavrin {
namespace {

using Models = title::Global<RefPtr<RenderObject>>;

// Models that all cards share: the faces in two looks and the symbols by rank, the rest by suit.
constexpr uint32_t kRankModels = 16, kSuitModels = 5;
constexpr Models kFaces{0x826F3320}, kSecondFaces{0x826F3360}, kSymbols{0x826F33A0};
constexpr Models kSuits{0x826F33E0};

void LoadModels() {
  const CardModelSettings& names = GetSettings()->card_models;
  const auto load = [](Models models, int32_t index, const PathBuffer& name) {
    models[index] = GetOrLoadResource<RenderObject>(name.c_str());
  };
  load(kFaces, 0, names.blank_face);
  load(kFaces, CardValue::kAce, names.ace_face);
  load(kFaces, CardValue::kKing, names.king_face);
  load(kFaces, CardValue::kQueen, names.queen_face);
  load(kFaces, CardValue::kJack, names.jack_face);
  load(kFaces, CardValue::kTen, names.ten_face);
  load(kFaces, CardValue::kSpecial, names.wild_face);
  load(kSecondFaces, CardValue::kAce, names.ace_alt);
  load(kSecondFaces, CardValue::kKing, names.king_alt);
  load(kSecondFaces, CardValue::kQueen, names.queen_alt);
  load(kSecondFaces, CardValue::kJack, names.jack_alt);
  load(kSecondFaces, CardValue::kTen, names.ten_alt);
  load(kSymbols, CardValue::kAce, names.ace_symbol);
  load(kSymbols, CardValue::kKing, names.king_symbol);
  load(kSymbols, CardValue::kQueen, names.queen_symbol);
  load(kSymbols, CardValue::kJack, names.jack_symbol);
  load(kSymbols, CardValue::kTen, names.ten_symbol);
  load(kSuits, 1, names.suit_1);
  load(kSuits, 4, names.suit_4);
  load(kSuits, 2, names.suit_2);
  load(kSuits, 3, names.suit_3);
}

RefPtr<ResourceNode> AddPicture(CardVisual* face, int32_t layer) {
  const RefPtr<ResourceNode> node = new ResourceNode;
  node->SetLayer(layer);
  face->children.push_back(node);
  return node;
}

// The suit lies a little in front of the face.
void PlaceSuit(CardVisual* face) {
  constexpr title::Float kInFront{0x820009F0};
  Matrix& matrix = face->suit_node->local;
  matrix = kIdentity;
  matrix.position() = Float3(face->suit_position) + Float3{0, 0, kInFront};
  const float size = 0.5f * face->suit_scale;
  matrix.Scale({size, size, 1});
}

void CardVisualBuild(CardVisual* face) {
  if (!kFaces[CardValue::kAce]) LoadModels();
  face->suit_position = GetSettings()->card_models.suit_offset;
  face->rank_node = AddPicture(face, 1);
  face->symbol_node = AddPicture(face, 3);
  face->symbol_node->visible = false;
  face->suit_node = AddPicture(face, 2);
  PlaceSuit(face);
}

bool CardVisualDraw(CardVisual* face) {
  const Float4 tint = face->tinted ? GetGameConfig()->card_highlight_color : kWhite;
  const Colour first{tint.x, tint.y, tint.z, face->opacity}, second{tint.x, tint.y, tint.z, 1};
  GfxSetColourFactor(first);
  GfxSetVectorFactor(second);
  const bool stays = SceneNodeDraw(face);
  GfxSetColourFactor(kWhite);
  GfxSetVectorFactor(kWhite);
  return stays;
}

// Shows the pictures of its value and look.
void CardVisualApplyFaces(CardVisual* face) {
  const uint32_t rank = face->value.rank, suit = face->value.suit;
  const bool has_rank = rank < kRankModels;
  face->rank_node->model =
      has_rank ? (face->second_look ? kSecondFaces : kFaces)[rank] : RefPtr<RenderObject>();
  face->symbol_node->model = has_rank ? kSymbols[rank] : RefPtr<RenderObject>();
  face->suit_node->model = suit < kSuitModels ? kSuits[suit] : RefPtr<RenderObject>();
  for (ResourceNode* const node : {face->rank_node.get(), face->symbol_node.get()})
    for (int i = 0; i < 3; ++i) node->local.m[i][i] = GetSettings()->card_scale;
}

}  // namespace

CardVisual::CardVisual() { CardVisualBuild(this); }

void CardVisual::SetSecondLook(bool second_look) {
  this->second_look = second_look;
  CardVisualApplyFaces(this);
}

void CardVisual::SetValue(const CardValue& value) {
  this->value = value;
  CardVisualApplyFaces(this);
}

void CardVisual::SetSuitPosition(const Vector3& suit_position) {
  this->suit_position = suit_position;
  PlaceSuit(this);
}

void CardVisual::SetSuitScale(float suit_scale) {
  this->suit_scale = suit_scale;
  PlaceSuit(this);
}

void CardVisual::ShowSymbol(bool symbol) {
  symbol_node->visible = symbol;
  rank_node->visible = !symbol;
}

GUEST_ALIAS(0x820E2110, CardVisualConstruct, guest::Construct<CardVisual>);
GUEST_ALIAS(0x820E1F10, CardVisualDestruct, guest::Destruct<CardVisual>);
GUEST_ALIAS(0x820E20B8, CardVisualDeletingDtor, guest::Delete<CardVisual>);
GUEST_ALIAS(0x820E1EF8, CardVisualStaticRecord, GetClassRecord<0x826A0290>);
GUEST_FUNCTION(0x820E14B0, CardVisualBuild);
GUEST_ALIAS(0x820E0768, SetByteAt300AndNotify, CardVisual::SetSecondLook);
GUEST_ALIAS(0x820E07E0, SetPairAt304AndNotify, CardVisual::SetValue);
GUEST_FUNCTION(0x820E0510, CardVisualApplyFaces);
GUEST_ALIAS(0x820E0458, CardVisualSetPosition, CardVisual::SetSuitPosition);
GUEST_ALIAS(0x820E03A0, CardVisualSetScale, CardVisual::SetSuitScale);
GUEST_ALIAS(0x820E0610, CardVisualShowAltRank, CardVisual::ShowSymbol);
GUEST_ALIAS(0x820E0260, CardVisualSetOpacity, SetField<&CardVisual::opacity>);
GUEST_ALIAS(0x820E0268, CardVisualSetByte344, SetField<&CardVisual::face_down>);
GUEST_ALIAS(0x820E0270, CardVisualSetHighlight, SetField<&CardVisual::tinted>);
GUEST_FUNCTION(0x820E0668, CardVisualDraw);
GUEST_TABLE(CardVisual, 0x82000E88, {kGetClassRecord, Fn<GetClassRecord<0x826A0290>>},
            {kDraw, Fn<CardVisualDraw>}, {kSetOpacity, Fn<SetField<&CardVisual::opacity>>});
RELEASE_AT_END(ResetGlobal(kFaces, kRankModels); ResetGlobal(kSecondFaces, kRankModels);
               ResetGlobal(kSymbols, kRankModels); ResetGlobal(kSuits, kSuitModels));

}  // namespace tavrin
