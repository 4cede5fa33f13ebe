#include "game/board/board_effects.h"

#include <algorithm>

#include "game/board/board_cursor.h"
#include "game/data/game_config.h"
#include "game/engine/tuning_value.h"

namespace tavrin {
namespace {

constexpr title::Float kLandingOffset{0x82008EC0};  // towards the viewer

// The configuration lists them by level.
RefPtr<Definition> FindChainEffectDefinition(uint32_t level) {
  const auto& effects = GetGameConfig()->chain_effects;
  const NumberedDefinitionEntry* const effect =
      std::lower_bound(effects.begin(), effects.end(), level,
                       [](const auto& entry, uint32_t level) { return entry.number < level; });
  if (effect == effects.end() || effect->number != level) return nullptr;
  return FindDefinition(effect->definition.c_str());
}

RefPtr<TuningValue> ChainValue(const BoardBase* board) {
  if (board->mode != BoardMode::kVersus) return board->chain_value;
  return board->player_chain_values[board->Player()];
}

// Chains made with slow motion glow.
void ShowChainGlow(BoardBase* board) {
  const Float2 place = GetGameConfig()->chain_effect_pos;
  PlayPlainEffect(board->chain_glow_effect, {place.x, place.y, 0});
}

}  // namespace

void PlayPlainEffect(const RefPtr<Definition>& definition, Float3 position) {
  if (definition) SpawnObject<GameObject>(definition.get(), position);
}

void EndEffect(RefPtr<GameObject>* effect) {
  if (!*effect) return;
  (*effect)->Deactivate();
  effect->Reset();
}

void SpawnCursorEffect(BoardBase* board) {
  if (board->cursor) PlayPlainEffect(board->swap_effect, board->cursor->GetPosition());
}

void SpawnCursorMoveEffect(BoardBase* board) {
  if (board->cursor) PlayPlainEffect(board->cursor_move_effect, board->cursor->GetPosition());
}

void HidePuzzleMark(BoardBase* board) {
  EndEffect(&board->puzzle_mark);
  SetValue(board->crush_ready_value, 0);
}

void SpawnLandingEffect(BoardBase* board, const Vector3& position) {
  PlayPlainEffect(board->landing_effect, Float3(position) + Float3{0, 0, kLandingOffset});
}

void BoardBase::SpawnScoreEffect(const Vector3& position) { PlayEffect(score_effect, position); }

void BoardBase::AnnounceChain(uint32_t level, const Vector3& position, bool slowed) {
  constexpr float kPopupOffset = 0.1f;
  constexpr title::Float kBurstOffset{0x82005590};

  chain_time = Now();
  PlayEffect(FindChainEffectDefinition(level), position);
  SetValue(ChainValue(this), level);
  if (slowed && mode != BoardMode::kVersus && mode != BoardMode::kPuzzle) ShowChainGlow(this);
  // Levels without a popup of their own have the last one.
  const uint32_t popup = std::min<uint32_t>(level - 2, std::size(chain_popups) - 1);
  PlayPlainEffect(chain_popups[popup], Float3(position) + Float3{0, 0, kPopupOffset});
  PlayEffect(chain_effect, Float3(position) + Float3{0, 0, kBurstOffset});
  ++chain_hands;
}

GUEST_FUNCTION(0x82116030, SpawnCursorEffect);
GUEST_FUNCTION(0x82116130, SpawnCursorMoveEffect);
GUEST_ALIAS(0x821170E0, SpawnEffectAtOffset, SpawnLandingEffect);
GUEST_ALIAS(0x82118108, BoardSpawnEffectAt, BoardBase::SpawnScoreEffect);
GUEST_ALIAS(0x8214E390, FindConfigDefinitionByNumber, FindChainEffectDefinition);
GUEST_ALIAS(0x82116CE0, AnnounceChain, BoardBase::AnnounceChain);

}  // namespace tavrin
