#include "game/match/match_player_record.h"

#include "game/board/hand_goal.h"
#include "game/core/vector_routines.h"
#include "game/engine/active_user.h"
#include "game/match/match_player_panel.h"

namespace tavrin {

MatchPlayerRecord::MatchPlayerRecord() : panel(new MatchPlayerPanel) {}
MatchPlayerRecord::~MatchPlayerRecord() = default;

void MatchPlayerRecord::Reset() {
  active = true;
  amount = kStartAmount;
  pending_amount = 0;
  chain_level = uint16_t{1};
  place = junk_rows = uint16_t{0};
  if (panel) panel->SetChainLevel(1);
}

void MatchPlayerRecord::SetRank(uint16_t rank) {
  previous_rank = this->rank;
  this->rank = rank;
}

void MatchPlayerRecord::RefreshPanel() {
  MatchPlayerPanel* const panel = this->panel.get();
  if (!panel || !member) return;
  panel->SetName(member->GetName());
  panel->SetAmount(amount);
  if (!hand_cards.empty()) {
    panel->AddHand(hand_cards, chain_level);
    panel->SetChainLevel(chain_level);
  }
  panel->is_local = member->GetId() == GetActiveUserXuid();
  hand_cards.clear();
}

Vector3 MatchPlayerRecord::PanelPosition() const {
  return panel ? panel->GetNumberPosition() : Float3{};
}

GUEST_ALIAS(0x82145FD0, InitGameRecord50000, MatchPlayerRecord::Reset);
GUEST_ALIAS(0x82146298, MatchPlayerRecordConstruct, guest::Construct<MatchPlayerRecord>);
GUEST_ALIAS(0x82146418, MatchPlayerRecordDestroy, guest::Destruct<MatchPlayerRecord>);
GUEST_ALIAS(0x82146188, MatchPlayerRecordRefreshPanel, MatchPlayerRecord::RefreshPanel);
GUEST_ALIAS(0x82145FC0, MatchPlayerRecordSetValue16, MatchPlayerRecord::SetRank);
GUEST_ALIAS(0x82146018, MatchPlayerRecordPanelPosition, MatchPlayerRecord::PanelPosition);
GUEST_ALIAS(0x821460B8, CopyHandEntryVector, VectorRoutines<CardValue>::Copy);

}  // namespace tavrin
