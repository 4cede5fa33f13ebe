#include <algorithm>

#include "console/random.h"
#include "game/board/match_messages.h"
#include "game/board/play_board.h"
#include "game/board/score_numbers.h"
#include "game/engine/active_user.h"
#include "game/engine/timer_table.h"
#include "game/match/match_cues.h"
#include "game/match/match_steps.h"
#include "game/scene/definition.h"

// The players of a match: who they are, what they have, and the sounds that tell this player about
// it.
namespace tavrin {
namespace {

constexpr int32_t kLeader = 1;           // rank
constexpr uint32_t kLowAmount = 15000;   // below this the player is warned,
constexpr uint32_t kSafeAmount = 17500;  // and from here on the warning ends

uint32_t Amount(const MatchPlayerRecord* player) { return player->amount; }

// The same with the title's result: -1 when there is none.
int16_t FindPlayerIndex(const MatchSession* match, uint64_t player) {
  return static_cast<int16_t>(match->FindSeat(player));
}

}  // namespace

bool MatchSession::IsLedBy(uint64_t player) const {
  return !players.empty() && players[0]->player_id == player;
}
MatchPlayerRecord* FindPlayerById(const MatchSession* match, uint64_t player) {
  const uint16_t seat = match->FindSeat(player);
  return seat == MatchSession::kNoSeat ? nullptr : match->players[seat].get();
}
uint16_t MatchSession::FindSeat(uint64_t player) const {
  for (uint16_t i = 0; i < players.size(); ++i)
    if (players[i]->player_id == player) return i;
  return kNoSeat;
}
MatchPlayerRecord* MatchSession::FindLocalPlayer() const {
  return players.empty() ? nullptr : FindPlayerById(this, GetActiveUserXuid());
}

bool HasTurn(const MatchSession* match, const MatchPlayerRecord* player) {
  return player && match->FindSeat(player->player_id) == match->current_seat;
}
bool MatchSession::IsLocalPlayersTurn() const {
  const MatchPlayerRecord* const player = FindLocalPlayer();
  return exchanges_junk && HasTurn(this, player) && player->active;
}

void CountActivePlayers(MatchSession* match) {
  match->active_count = static_cast<uint16_t>(
      std::ranges::count_if(match->players, [](const auto& player) { return player->active; }));
}
void ResetPlayers(MatchSession* match) {
  for (MatchPlayerRecord* player : match->players) player->Reset();
  CountActivePlayers(match);
}
bool IsAnyPlayerPlaying(const MatchSession* match) {
  return std::ranges::any_of(
      match->players, [](const auto& player) { return player->play_state == PlayState::kPlaying; });
}
bool AreAllPlayersReady(const MatchSession* match) {
  return match->players.size() >= 2 && std::ranges::all_of(match->players, [](const auto& player) {
           return player->play_state == PlayState::kReady;
         });
}

void RankPlayers(MatchSession* match) {
  auto& standings = match->standings;
  std::stable_sort(standings.begin(), standings.end(),
                   [](const auto& a, const auto& b) { return Amount(a) > Amount(b); });
  for (uint16_t i = 0; i < standings.size(); ++i) standings[i]->SetRank(i + 1);
}

void SharePool(MatchSession* match) {
  uint32_t active = 0, pool = 0;
  for (MatchPlayerRecord* player : match->players) {
    if (player->active) {
      ++active;
    } else {
      pool += Amount(player);
      player->amount = 0;
    }
  }
  if (active == 0) return;
  for (MatchPlayerRecord* player : match->players)
    if (player->active) player->amount += static_cast<int32_t>(pool / active);
  // The remainder goes to random players. The first random number isn't used, but the later ones
  // depend on it being drawn.
  console::Rand();
  for (uint32_t left = pool % active; left != 0;) {
    MatchPlayerRecord* const player =
        match->players[static_cast<uint32_t>(console::Rand()) % match->players.size()];
    if (!player->active) continue;
    ++player->amount;
    --left;
  }
}

void PostMatchState(MatchSession* match) {
  const RefPtr<PlayerTurnMessage> message = new PlayerTurnMessage;
  if (!message) return;
  message->match_state = match->match_state;
  message->player_index = match->current_seat;
  message->round_value = match->round_value;
  PostToListener(message.get());
}

void PostPlayerUpdates(MatchSession* match) {
  for (uint32_t i = 0; i < match->players.size(); ++i) {
    MatchPlayerRecord* const player = match->players[i];
    const RefPtr<PlayerUpdate> message = new PlayerUpdate;
    if (!message) return;
    message->amount = player->amount;
    message->pending_amount = player->pending_amount;
    player->pending_amount = 0;
    if (player->hand_frame == TimerGetFrameCount()) {
      message->cards = player->hand_cards;
      message->chain_level = player->chain_level;
    }
    message->subject = player->player_id;
    message->place = player->place;
    message->rank = player->rank;
    message->junk_rows = player->junk_rows;
    ShowTransferNumbers(match, i, message->pending_amount);
    PostToListener(message.get());
  }
}

void ShowTransferNumbers(MatchSession* match, uint32_t seat, int32_t amount) {
  const MatchPlayerRecord* const own = match->FindLocalPlayer();
  if (!own || !match->board || amount == 0) return;
  const MatchPlayerRecord* const winner = match->players[seat];
  if (winner != own) return AddScoreNumber(match->board, -amount, winner->PanelPosition());
  for (const MatchPlayerRecord* player : match->players)
    if (player != own && player->amount != 0)
      AddScoreNumber(match->board, amount, player->PanelPosition());
}

void PlayTurnCue(MatchSession* match) {
  PlayEffect(match->cues[HasTurn(match, match->FindLocalPlayer()) ? kOwnTurnCue : kOtherTurnCue]);
}

// The board still has the points of the previous frame.
void PlayStandingCue(MatchSession* match) {
  const MatchPlayerRecord* const player = match->FindLocalPlayer();
  if (!player || !match->board) return;
  const uint32_t amount = Amount(player), before = match->board->score;
  if (amount > 0 && amount < kLowAmount && before >= kLowAmount)
    PlayEffect(match->cues[kLowPointsCue]);
  else if (amount >= kSafeAmount && before < kSafeAmount)
    PlayEffect(match->cues[kSafePointsCue]);
  else if (player->place != 0)
    return;
  else if (player->previous_rank == kLeader && player->rank != kLeader)
    PlayEffect(match->cues[kLeadLostCue]);
  else if (player->previous_rank != kLeader && player->rank == kLeader)
    PlayEffect(match->cues[kLeadTakenCue]);
}

GUEST_ALIAS(0x82139F38, SessionCountActive, CountActivePlayers);
GUEST_ALIAS(0x82139BC0, SessionFindPlayer, MatchSession::FindLocalPlayer);
GUEST_ALIAS(0x82139A90, SessionFindPlayerIndex, FindPlayerIndex);
GUEST_ALIAS(0x82139E98, SessionIsLocalPlayersTurn, MatchSession::IsLocalPlayersTurn);
GUEST_ALIAS(0x82139FB8, SessionAnyPlayerInPhase3, IsAnyPlayerPlaying);
GUEST_ALIAS(0x82139B18, SessionAllPlayersInPhase5, AreAllPlayersReady);
GUEST_ALIAS(0x821397B8, SessionRedistributePool, SharePool);
GUEST_ALIAS(0x82139408, SessionPostMatchState, PostMatchState);
GUEST_ALIAS(0x8213B518, SessionPostPlayerUpdates, PostPlayerUpdates);
GUEST_ALIAS(0x8213A188, SessionShowTransferNumbers, ShowTransferNumbers);
GUEST_ALIAS(0x8213BBE8, SessionPlayValueCue, PlayStandingCue);

}  // namespace tavrin
