#include <algorithm>

#include "game/board/hand_scoring.h"
#include "game/data/theme_record.h"
#include "game/scene/particle_emitter.h"
#include "game/scene/resource_node.h"

namespace tavrin {
namespace {

constexpr int32_t kChipValueTable[PlayBoard::kChipValues] = {1, 5, 25, 100, 500, 1000, 10'000};
constexpr title::Float kSmallestShare{0x8200C8E0};  // of an amount, for its chips to show

struct Chips {
  uint32_t kind;
  int32_t count;
};
// The most valuable kind of chip that shows most of the amount, and how many of them.
Chips ChipsFor(int32_t amount) {
  for (uint32_t kind = PlayBoard::kChipValues; kind--;) {
    const int32_t count = amount / kChipValueTable[kind];
    const auto shown = static_cast<float>(int64_t{count} * kChipValueTable[kind]);
    if (count != 0 && shown > static_cast<float>(amount) * kSmallestShare) return {kind, count};
  }
  return {0, amount};
}

}  // namespace

void ShowChainPopup(PlayBoard* board, uint32_t chain_level) {
  const uint32_t index = std::min(chain_level - 2, PlayBoard::kPopups - 1);
  for (const auto& popup : board->popups)
    if (popup) popup->SetEnabled(false);
  for (uint32_t i = 0; i < PlayBoard::kPopupLayers; ++i)
    if (const auto& definition = board->popup_definitions[i][index])
      board->popups[i] = RefPtr<GameObject>(new GameObject(definition.get()));
  for (uint32_t i = 0; i < PlayBoard::kPopupLayers; ++i)
    if (board->popups[i] && board->theme)
      board->popups[i]->SetPosition(board->theme->popup_positions[i]);
  for (const auto& popup : board->popups)
    if (popup) popup->Start();
}

void ShowAsChips(PlayBoard* board, int32_t amount, GameObject* effect) {
  for (uint32_t i = 0; i < effect->children.size(); ++i) {
    const RefPtr<GameObject> child = effect->children[i];
    if (!child || !board->chip_definition || !(child->definition == board->chip_definition))
      continue;
    const Chips chips = ChipsFor(amount);
    auto* const emitter = static_cast<ParticleEmitter*>(child.get());
    emitter->SetTarget(board->chip_models[chips.kind].get());
    emitter->SetCapacity(static_cast<uint32_t>(chips.count));
  }
}

GUEST_ALIAS(0x82130820, ShowComboPopup, ShowChainPopup);
GUEST_ALIAS(0x8212FEE8, SetDenominationStacks, ShowAsChips);

}  // namespace tavrin
