#include <algorithm>
#include <cmath>
#include <numbers>

#include "game/board/board_piece.h"
#include "game/core/cubic_curve.h"
#include "game/data/settings_object.h"
#include "game/engine/timer_table.h"
#include "game/scene/game_object.h"
#include "game/scene/resource_node.h"

// How a piece moves, turns and vanishes when its times have come.
namespace tavrin {
namespace {

constexpr float kPi = std::numbers::pi_v<float>;

float Sin(float angle) { return static_cast<float>(std::sin(static_cast<double>(angle))); }

Float3 CrushPlace(const BoardPiece* piece) {
  return Float3(piece->GetPosition()) + Float3(GetSettings()->pulse_offset);
}

void Turn(BoardPiece* piece, float angle) {
  if (!piece->transform) return;
  Matrix& matrix = piece->transform->matrix;
  for (int i = 0; i < 3; ++i) matrix.row(i) = kIdentity.row(i);
  if (angle != 0) matrix.Rotate({0, 1, 0}, angle);
}

void BoardPieceEndTurn(BoardPiece* piece) {
  piece->face_down = false;
  piece->turn_end = BoardPiece::kNoDeadline;
  Turn(piece, 0);
}

void UpdateTurn(BoardPiece* piece, double now) {
  if (!piece->IsTurning()) return;
  if (now > piece->turn_end)
    BoardPieceEndTurn(piece);
  else if (const double left = piece->turn_end - now; left < BoardPiece::kTurnTime)
    Turn(piece, static_cast<float>(kPi * left / BoardPiece::kTurnTime));
}

void UpdateCrush(BoardPiece* piece, double now) {
  if (!piece->IsCrushed()) return;
  if (now > piece->crush_end) {
    if (GameObject* const glow = piece->crush_glow.get()) {
      glow->SetEnabled(false);
      glow->SetSoundEnabled(false);
      piece->crush_glow = nullptr;
    }
    if (piece->crush_end_effect)
      SpawnObject<GameObject>(piece->crush_end_effect.get(), CrushPlace(piece));
    piece->crush_end = BoardPiece::kNoDeadline;
  } else if (piece->crush_glow) {
    piece->crush_glow->SetSpeed(static_cast<float>((piece->crush_end - now) * 0.5));
  }
}

void UpdateMove(BoardPiece* piece) {
  if (!piece->IsMoving()) return;
  const SettingsObject& settings = *GetSettings();
  const float duration = settings.slide_time * static_cast<float>(TimerGetScale(piece->clock));
  const float left = static_cast<float>(piece->move_end_time - piece->Now());
  const float progress = std::clamp(1 - left / duration, 0.0f, 1.0f);
  const Float3 start = piece->move_start, end = piece->move_end;
  Float3 position = start + (end - start) * progress;
  // When two cards change places, one passes in front of the other.
  if (end.x > start.x) position.z = Sin(progress * kPi) * settings.arc_height;
  piece->SetPosition(position);
}

void UpdateHide(BoardPiece* piece, double now) {
  if (piece->hide_time == BoardPiece::kNever || piece->hide_time > now) return;
  piece->hide_time = BoardPiece::kNever;
  piece->GetNode()->visible = false;
  if (piece->vanish_effect)
    SpawnObject<GameObject>(piece->vanish_effect.get(), piece->GetPosition());
}

void UpdateDrop(BoardPiece* piece, double now) {
  constexpr title::Float kTimeUnit{0x8200AB88};
  if (piece->drop_time == BoardPiece::kNever || piece->drop_time > now) return;
  const SettingsObject& settings = *GetSettings();
  const double duration = settings.vanish_step * static_cast<double>(kTimeUnit);
  auto progress = static_cast<float>((now - piece->drop_time) / duration);
  if (!(progress < 1)) {
    progress = 1;
    piece->drop_time = BoardPiece::kNever;
    PlayEffect(piece->drop_end_effect, piece->GetPosition());
  }
  const Float3 position = piece->GetPosition();
  piece->SetPosition({position.x, position.y, EvalSmoothCurve(progress) * settings.drop_height});
}

void UpdateCountdown(BoardPiece* piece, double now) {
  constexpr float kLeast = 0.1f;
  if (!piece->countdown) return;
  const double left = (piece->vanish_time - now) / (piece->vanish_time - piece->vanish_start);
  piece->countdown->SetSpeed(std::min(1.0f, kLeast + static_cast<float>(left)));
  piece->countdown->SetPosition(piece->GetPosition());
}

// The mark on a crushed piece grows, and bulges once.
void UpdateCrushMark(BoardPiece* piece) {
  constexpr float kBulge = 0.1f, kWholeTurn = 2 * std::numbers::pi_v<float>;
  constexpr title::Float kGrowth{0x8200AB80};
  constexpr title::Global<const Be<float>> kBulgeLength{0x826A03F8}, kBulgeDelay{0x826A03FC};
  if (!piece->IsCrushed()) return;
  const auto time = static_cast<float>(piece->Now() - piece->crush_start);
  float scale = std::min(kGrowth * time, 1.0f);
  if (time > *kBulgeDelay)
    scale += Sin(std::min(1.0f, 1 / *kBulgeLength * (time - *kBulgeDelay)) * kWholeTurn) * kBulge;
  if (piece->crush_node) {
    Matrix matrix = kIdentity;
    matrix.Scale(scale);
    piece->crush_node->SetLocal(matrix);
  }
  if (piece->crush_glow) piece->crush_glow->SetPosition(CrushPlace(piece));
}

}  // namespace

void BoardPiece::SetFaceDown(bool face_down) {
  this->face_down = face_down;
  if (face_down) Turn(this, kPi);
}

void BoardPiece::ShowCrush() {
  const RefPtr<ResourceNode> mark = new ResourceNode;
  if (mark) {
    mark->model = crush_model;
    mark->local.Scale(0);
    mark->SetPosition(GetSettings()->pulse_offset);
    node->children.push_back(mark);
  }
  crush_node = mark;
  if (crush_glow_effect)
    crush_glow = SpawnObject<GameObject>(crush_glow_effect.get(), CrushPlace(this));
}

void BoardPiece::Crush(double vanish_time) {
  if (IsCrushed() || !BoardPieceIsSettled(this)) return;
  crush_end = this->vanish_time = vanish_time;
  crush_start = Now();
  // Its removal raises the level again: within a chain, a crush isn't a step of its own.
  if (chain_level > 1u) --chain_level;
  ShowCrush();
}

void BoardPiece::VanishAfter(uint32_t delay) {
  OnVanish(delay);
  const double now = Now();
  vanish_time = now + delay * kTimeUnit;
  vanish_start = now;
  if (delay == 1 || countdown || !countdown_effect) return;
  countdown = countdown_effect->Spawn(Float3(GetPosition()) + Float3{0, 0, 1});
}

bool BoardPieceUpdate(BoardPiece* piece) {
  const bool stays = GameObjectBaseUpdate(piece);
  const double now = piece->Now();
  UpdateTurn(piece, now);
  UpdateCrush(piece, now);
  UpdateMove(piece);
  if (piece->hold_until <= now) piece->hold_until = 0;
  UpdateHide(piece, now);
  UpdateDrop(piece, now);
  UpdateCountdown(piece, now);
  UpdateCrushMark(piece);
  return stays;
}

GUEST_ALIAS(0x821238E0, BoardPieceSetTurned, BoardPiece::SetFaceDown);
GUEST_FUNCTION(0x82123990, BoardPieceEndTurn);
GUEST_ALIAS(0x821255F0, BoardPieceStartPulse, BoardPiece::Crush);
GUEST_ALIAS(0x821242E0, BoardPieceStartCountdown, BoardPiece::VanishAfter);
GUEST_FUNCTION(0x82123CA0, BoardPieceUpdate);
GUEST_ALIAS(0x82123628, BoardPieceUpdatePulse, UpdateCrushMark);

}  // namespace tavrin
