#include "game/board/board_piece.h"

#include "console/random.h"
#include "game/core/field.h"
#include "game/core/globals.h"
#include "game/data/settings_object.h"
#include "game/engine/archive.h"
#include "game/engine/display_size.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/context_names.h"
#include "game/render/material.h"
#include "game/render/render_object.h"
#include "game/scene/game_object.h"
#include "game/scene/resource_node.h"
#include "game/scene/visual.h"

namespace tavrin {
namespace {

constexpr title::Global<const Vector4> kColourTable{0x826A03A8};
constexpr title::Global<WeakPtr<RenderObject>> kTileModel{0x826F387C};

// One pixel is left free between neighbouring pictures.
float PictureSize(float cell) {
  const auto height = static_cast<float>(GetScreenHeight());
  return static_cast<float>(ScreenFractionToPixels(cell) - 1) / height;
}

void ShowColour(BoardPiece* piece, uint32_t colour) {
  piece->colour = colour;
  piece->GetMaterial()->SetVector(0, kColourTable[colour]);
}

void AddTile(BoardPiece* piece, uint32_t row, uint32_t column) {
  const SettingsObject& settings = *GetSettings();
  const RefPtr<ResourceNode> tile = new ResourceNode;
  if (!tile) return;
  tile->model = kTileModel->Lock();
  tile->SetPosition({static_cast<float>(column) * settings.cell_width,
                     static_cast<float>(row) * piece->height, 0});
  tile->local.Scale(settings.card_scale);
  piece->tiles.push_back(tile);
  piece->node->children.push_back(tile);
}

// Shows a piece that covers several cells as a tile for each.
void BoardPieceBuildGrid(BoardPiece* piece) {
  if (!piece->IsJunk()) return;
  piece->node->children.clear();
  piece->tiles.clear();
  for (uint32_t column = 0; column < piece->columns; ++column)
    for (uint32_t row = 0; row < piece->rows; ++row) AddTile(piece, row, column);
}

SceneNode* BoardPieceGetNode(BoardPiece* piece) { return piece->node.get(); }
Material* BoardPieceGetMaterial(BoardPiece* piece) { return piece->visual->material.get(); }
uint32_t BoardPieceGetColourIndex(BoardPiece* piece) { return piece->colour; }
void BoardPieceSetTinted(BoardPiece*, bool) {}

void PieceSetColour(BoardPiece* piece, const Colour* colour) {
  if (colour) piece->GetMaterial()->SetColour(*colour);
}
void PieceResetColour(BoardPiece* piece) { piece->GetMaterial()->SetColour(kWhite); }
// How a piece looks that is about to vanish.
void BoardPieceSetPlainColour(BoardPiece* piece, uint32_t) {
  constexpr Colour kYellow{1, 1, 0, 1};
  piece->visual->material->SetColour(kYellow);
}

bool PieceIsReady(BoardPiece* piece) {
  return !piece->IsVanishing() && piece->loose && piece->Now() > piece->hold_until;
}

// Ends the effects that follow it until it vanishes.
void EndFollowers(BoardPiece* piece) {
  for (RefPtr<GameObject>* const follower : {&piece->countdown, &piece->crush_glow}) {
    if (!*follower) continue;
    follower->get()->SetEnabled(false);
    follower->get()->SetSoundEnabled(false);
    (*follower)->Deactivate();
    follower->Reset();
  }
}

}  // namespace

BoardPiece::BoardPiece()
    : visual(new Visual),
      node(new SceneNode),
      width(PictureSize(GetSettings()->cell_width)),
      height(PictureSize(GetSettings()->cell_height)),
      vanish_effect(FindDefinition(title::Text{0x8200AE4C})),
      crush_model(GetOrLoadResource<RenderObject>(title::Text{0x8200AE78})),
      crush_glow_effect(FindDefinition(title::Text{0x8200AE24})),
      crush_end_effect(FindDefinition(title::Text{0x8200ADFC})),
      drop_end_effect(FindDefinition(title::Text{0x8200ADD4})),
      countdown_effect(FindDefinition(title::Text{0x8200ADA8})) {
  constexpr title::Float kFarBelow{0x82008B28};
  node->SetPosition({kFarBelow, kFarBelow, kFarBelow});
  visual->size = {width, height};
  node->children.push_back(visual);
  colour = console::Rand() % kColours;
  visual->material->SetVector(0, kColourTable[colour]);
  CreateTransform();
  AttachNode(node, kPiecesContext);
  if (kTileModel->IsNull())
    *kTileModel =
        GetOrLoadResource<RenderObject>(GetSettings()->card_models.tile_model.c_str()).get();
}

BoardPiece::~BoardPiece() { EndFollowers(this); }

bool BoardPiece::IsFalling() const { return transform && transform->IsMoving(); }

double BoardPiece::Now() const { return TimerGetTime(clock); }

void BoardPieceReset(BoardPiece* piece, uint8_t colour) {
  EndFollowers(piece);
  piece->node->children.clear();
  ShowColour(piece, colour % BoardPiece::kColours);
  piece->GetNode()->visible = true;
  piece->columns = piece->rows = 1u;
  piece->chain_level = 1u;
  piece->chain_argument = 0u;
  piece->vanish_time = piece->vanish_start = piece->hide_time = BoardPiece::kNever;
  piece->drop_time = piece->loose_time = BoardPiece::kNever;
  piece->turn_end = piece->crush_end = piece->chain_time = BoardPiece::kNoDeadline;
  piece->move_end_time = 0;
}

bool BoardPieceIsSettled(BoardPiece* piece) {
  return piece->loose && !piece->face_down && !piece->IsJunk() && !piece->IsVanishing() &&
         !piece->IsFalling() && !piece->IsMoving();
}

void BoardPiece::SetColumns(uint32_t columns) {
  this->columns = columns;
  BoardPieceBuildGrid(this);
}

bool BoardPiece::IsRestingJunk() const { return IsJunk() && !IsFalling(); }

void BoardPiece::SetLoose(bool loose) {
  this->loose = loose;
  loose_time = kNever;
}

void BoardPiece::LoosenAfter(double seconds) { loose_time = Now() + seconds; }

void BoardPiece::EndTurnAfter(double seconds) { turn_end = Now() + seconds; }

void BoardPiece::HoldUntil(double time) {
  if (Now() > hold_until) hold_until = time;
}

void BoardPiece::SetChain(uint32_t chain_level, uint32_t argument, double chain_time) {
  const double now = Now();
  this->chain_time = chain_level == 2 ? now : chain_time;
  chain_set_time = now;
  this->chain_level = chain_level;
  chain_argument = argument;
}

void BoardPiece::EndChain() {
  chain_time = kNoDeadline;
  chain_level = 1u;
  chain_argument = 0u;
}

void BoardPiece::BeginMove(const Vector3& target) {
  const double duration = GetSettings()->slide_time * TimerGetScale(clock);
  move_end_time = Now() + duration;
  move_start = GetPosition();
  move_end = target;
  SetVelocity({});
  SetAcceleration({});
  if (loose) EndChain();
}

bool BoardPiece::IsMoving() const { return !(Now() > move_end_time); }
bool BoardPiece::IsMovingToLowerX() const { return IsMoving() && move_start.x > move_end.x; }
bool BoardPiece::IsMovingToHigherX() const { return IsMoving() && move_end.x > move_start.x; }

void BoardPiece::HideAfter(uint32_t delay) { hide_time = std::fma(delay, kTimeUnit, Now()); }
void BoardPiece::DropAfter(uint32_t delay) { drop_time = std::fma(delay, kTimeUnit, Now()); }

void BoardPieceSerialize(BoardPiece* piece, Archive* archive) {
  Serialize(archive, &piece->loose);
  Serialize(archive, &piece->face_down);
  Serialize(archive, &piece->vanish_time);
  Serialize(archive, &piece->vanish_start);
  Serialize(archive, &piece->hide_time);
  Serialize(archive, &piece->drop_time);
  Serialize(archive, &piece->chain_level);
  Serialize(archive, &piece->chain_set_time);
  Serialize(archive, &piece->chain_time);
  Serialize(archive, &piece->loose_time);
  Serialize(archive, &piece->turn_end);
  Serialize(archive, &piece->hold_until);
  for (Vector3* const place : {&piece->move_start, &piece->move_end}) {
    Serialize(archive, &place->x);
    Serialize(archive, &place->y);
    Serialize(archive, &place->z);
  }
  Serialize(archive, &piece->move_end_time);
  Serialize(archive, &piece->crush_end);
  Serialize(archive, &piece->crush_start);
  Vector3 position = piece->GetPosition(), velocity = piece->GetVelocity();
  Vector3 acceleration = piece->GetAcceleration();
  Serialize(archive, &position.x);
  Serialize(archive, &position.y);
  Serialize(archive, &position.z);
  Serialize(archive, &velocity.y);
  Serialize(archive, &acceleration.y);
  if (!archive->IsReading()) return;
  piece->SetPosition(position);
  piece->SetVelocity(velocity);
  piece->SetAcceleration(acceleration);
  piece->SetFaceDown(piece->face_down);
}

GUEST_ALIAS(0x82124828, BoardPieceCtor, guest::Construct<BoardPiece>);
GUEST_ALIAS(0x82124418, BoardPieceDtor, guest::Destruct<BoardPiece>);
GUEST_ALIAS(0x821247D0, BoardPieceDeletingDtor, guest::Delete<BoardPiece>);
GUEST_ALIAS(0x821247B8, BoardPieceClassAddress, GetClassRecord<0x826A0400>);
GUEST_FUNCTION(0x82123620, BoardPieceGetNode);
GUEST_FUNCTION(0x821238D0, BoardPieceGetMaterial);
GUEST_FUNCTION(0x821247C8, BoardPieceGetColourIndex);
GUEST_FUNCTION(0x821238A8, BoardPieceSetPlainColour);
GUEST_FUNCTION(0x82125190, BoardPieceBuildGrid);
GUEST_ALIAS(0x821255E0, BoardPieceSetGridColumns, BoardPiece::SetColumns);
GUEST_FUNCTION(0x821258A0, BoardPieceReset);
GUEST_FUNCTION(0x821237D8, BoardPieceIsSettled);
GUEST_FUNCTION(0x82123A40, BoardPieceSerialize);
GUEST_ALIAS(0x82122ED8, GetDouble128, GetField<&BoardPiece::vanish_time>);
GUEST_ALIAS(0x82122EE0, IsPieceEnabled, GetField<&BoardPiece::loose>);
GUEST_ALIAS(0x82123050, GetStateValue, GetField<&BoardPiece::chain_level>);
GUEST_ALIAS(0x82123058, GetDouble176, GetField<&BoardPiece::chain_time>);
GUEST_ALIAS(0x82123060, GetStateWord, GetField<&BoardPiece::chain_argument>);
GUEST_ALIAS(0x821230C0, GetReenableTime, GetField<&BoardPiece::loose_time>);
GUEST_ALIAS(0x821231B8, GetByte85, GetField<&BoardPiece::face_down>);
GUEST_ALIAS(0x82122EE8, IsTime128Set, BoardPiece::IsVanishing);
GUEST_ALIAS(0x82123190, IsTime200Set, BoardPiece::IsTurning);
GUEST_ALIAS(0x82123500, IsTime272Set, BoardPiece::IsCrushed);
GUEST_ALIAS(0x82122F10, ResetTimedState, BoardPiece::EndChain);
GUEST_ALIAS(0x82122F30, SetTime144FromNow, BoardPiece::HideAfter);
GUEST_ALIAS(0x82122F90, SetTime152FromNow, BoardPiece::DropAfter);
GUEST_ALIAS(0x82122FF0, SetPieceEnabled, BoardPiece::SetLoose);
GUEST_ALIAS(0x82123008, SetTimedState, BoardPiece::SetChain);
GUEST_ALIAS(0x82123068, CountsAboveOneAndScaled, BoardPiece::IsRestingJunk);
GUEST_ALIAS(0x821230C8, SetReenableTimeFromNow, BoardPiece::LoosenAfter);
GUEST_FUNCTION(0x82123110, PieceIsReady);
GUEST_ALIAS(0x821231C0, SetTime200FromNow, BoardPiece::EndTurnAfter);
GUEST_FUNCTION(0x82123208, PieceResetColour);
GUEST_ALIAS(0x82123248, PieceBeginMove, BoardPiece::BeginMove);
GUEST_ALIAS(0x82123340, PieceIsMoving, BoardPiece::IsMoving);
GUEST_ALIAS(0x82123388, IsMovingToLowerX, BoardPiece::IsMovingToLowerX);
GUEST_ALIAS(0x821233F8, IsMovingToHigherX, BoardPiece::IsMovingToHigherX);
GUEST_ALIAS(0x82123468, RaiseDeadlineIfPassed, BoardPiece::HoldUntil);
GUEST_FUNCTION(0x821234B8, PieceSetColour);
GUEST_TABLE(BoardPiece, 0x8200AC58, {kGetClassRecord, Fn<GetClassRecord<0x826A0400>>},
            {kUpdate, Fn<BoardPieceUpdate>}, {kGetNode, Fn<BoardPieceGetNode>},
            {kReset, Fn<BoardPieceReset>}, {kCanMatch, Fn<BoardPieceIsSettled>},
            {kGetMaterial, Fn<BoardPieceGetMaterial>},
            {kGetMatchGroup, Fn<BoardPieceGetColourIndex>},
            {kOnVanish, Fn<BoardPieceSetPlainColour>}, {kCanFall, Fn<PieceIsReady>},
            {kSetTinted, Fn<BoardPieceSetTinted>}, {kSerialize, Fn<BoardPieceSerialize>});
RELEASE_AT_END(ResetGlobal(kTileModel));

}  // namespace tavrin
