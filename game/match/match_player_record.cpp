#include "game/match/match_player_record.h"

#include "game/board/board_base.h"
#include "game/board/hand_goal.h"
#include "game/core/vector_routines.h"
#include "game/engine/active_user.h"
#include "game/match/match_player_panel.h"

namespace tavrin {

MatchPlayerRecord::MatchPlayerRecord() : panel(new MatchPlayerPanel) {}
MatchPlayerRecord::~MatchPlayerRecord() = default;

void ResetMatchPlayer(MatchPlayerRecord* player) {
  player->active = true;
  player->amount = MatchPlayerRecord::kStartAmount;
  player->pending_amount = 0;
  player->chain_level = uint16_t{1};
  player->place = player->junk_rows = player->hands = uint16_t{0};
  player->cards = static_cast<float>(BoardBase::kStartRows * BoardRow::kColumns);
  if (player->panel) MatchPlayerPanelSetChainLevel(player->panel.get(), 1);
}

void MatchPlayerRecordSetRank(MatchPlayerRecord* player, uint16_t rank) {
  player->previous_rank = player->rank;
  player->rank = rank;
}

void MatchPlayerRecordRefreshPanel(MatchPlayerRecord* player) {
  MatchPlayerPanel* const panel = player->panel.get();
  if (!panel || !player->member) return;
  MatchPlayerPanelSetName(panel, player->member->GetName());
  MatchPlayerPanelSetAmount(panel, player->amount);
  if (!player->hand_cards.empty()) {
    MatchPlayerPanelAddHand(panel, player->hand_cards, player->chain_level);
    MatchPlayerPanelSetChainLevel(panel, player->chain_level);
  }
  panel->is_local = player->member->GetId() == GetActiveUserXuid();
  player->hand_cards.clear();
}

Vector3 MatchPlayerRecordPanelPosition(const MatchPlayerRecord* player) {
  return player->panel ? GetNumberPosition(player->panel.get()) : Float3{};
}

GUEST_ALIAS(0x82145FD0, InitGameRecord50000, ResetMatchPlayer);
GUEST_ALIAS(0x82146298, MatchPlayerRecordConstruct, guest::Construct<MatchPlayerRecord>);
GUEST_ALIAS(0x82146418, MatchPlayerRecordDestroy, guest::Destruct<MatchPlayerRecord>);
GUEST_FUNCTION(0x82146188, MatchPlayerRecordRefreshPanel);
GUEST_ALIAS(0x82145FC0, MatchPlayerRecordSetValue16, MatchPlayerRecordSetRank);
GUEST_FUNCTION(0x82146018, MatchPlayerRecordPanelPosition);
GUEST_ALIAS(0x821460B8, CopyHandEntryVector, VectorRoutines<CardValue>::Copy);

}  // namespace tavrin
