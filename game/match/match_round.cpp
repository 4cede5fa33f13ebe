#include <algorithm>
#include <array>

#include "console/random.h"
#include "console/time.h"
#include "game/board/match_messages.h"
#include "game/board/play_board.h"
#include "game/core/conversion.h"
#include "game/engine/active_user.h"
#include "game/engine/timer_table.h"
#include "game/match/match_steps.h"
#include "game/scene/definition.h"

// A round of a match. The machine that runs it settles who pays whom, and tells the others.
namespace tavrin {
namespace {

constexpr title::Float kMostWon{0x8200F1C8};  // with one hand
// Limits for one hand, and for all hands of a player in one frame. Messages may claim more.
constexpr uint16_t kMostJunkOfHand = 1, kMostJunk = 12;

// By seat: how much every other player owes that player.
using PendingWins = std::array<int64_t, MatchSession::kMostPlayers>;

// From time to time, points become worth more.
void RaiseRoundValue(MatchSession* match) {
  ++match->value_step;
  const auto step = static_cast<uint32_t>(+match->value_step);
  match->round_value = step < match->round_values.size()
                           ? static_cast<int32_t>(+match->round_values[step])
                           : ToWrapped<int32_t>(int64_t{match->round_value} * 2);
  match->value_start = TimerGetTime();
  PlayEffect(match->raise_cue);
}

void PassTurn(MatchSession* match) {
  const uint32_t count = match->players.size();
  auto seat = static_cast<uint32_t>(+match->current_seat);
  for (uint32_t i = 0; i < count; ++i) {
    seat = seat + 1 < count ? seat + 1 : 0;
    if (match->players[seat]->active) break;
  }
  match->current_seat = static_cast<int32_t>(seat);
  PlayTurnCue(match);
  match->turn_start = TimerGetTime();
}

void RunClocks(MatchSession* match) {
  CountActivePlayers(match);
  bool changed = false;
  if (TimerGetTime() - match->value_start > match->value_length) {
    RaiseRoundValue(match);
    changed = true;
  }
  if (match->exchanges_junk && IsAnyPlayerPlaying(match) &&
      TimerGetTime() - match->turn_start > match->turn_length) {
    PassTurn(match);
    changed = true;
  }
  if (changed) PostMatchState(match);
}

void DropOut(MatchSession* match, MatchPlayerRecord* player) {
  player->place = match->active_count;
  player->active = false;
  CountActivePlayers(match);
}

// All players in the round pay every winner. Anyone who can't is out.
void SettlePendingWins(MatchSession* match, PendingWins* wins) {
  const auto& players = match->players;
  const uint32_t count = std::min<uint32_t>(players.size(), MatchSession::kMostPlayers);
  for (uint32_t j = 0; j < count; ++j) {
    for (uint32_t i = 0; i < count; ++i) {
      MatchPlayerRecord* const winner = players[i];
      MatchPlayerRecord* const payer = players[j];
      if (i == j || !winner->active || !payer->active) continue;
      const int64_t owed = (*wins)[i];
      const auto paid = static_cast<int32_t>(std::min<int64_t>(owed, payer->amount));
      winner->amount += paid;
      payer->amount -= paid;
      if (owed > paid) DropOut(match, payer);
    }
  }
  wins->fill(0);
  SettleRound(match);
}

// Junk from another player will come down on this player's board. This player's own is only
// counted.
void TakeJunk(MatchSession* match, uint64_t from, uint16_t rows) {
  if (from != GetActiveUserXuid())
    match->junk_rows = std::min<int32_t>(match->junk_rows + rows, kMostJunk);
  else if (match->board)
    match->board->statistics.Add(kStatJunkSent, rows);
}

// Only the player whose turn it is can send junk to the others.
void SendJunk(MatchSession* match, MatchPlayerRecord* player, uint16_t rows) {
  if (!match->exchanges_junk || !HasTurn(match, player)) return;
  rows = std::min(rows, kMostJunkOfHand);
  player->junk_rows = std::min<uint16_t>(player->junk_rows + rows, kMostJunk);
  TakeJunk(match, player->player_id, rows);
}

// Returns how much the hand wins from each other player.
int32_t ScoreMatchHand(MatchSession* match, MatchPlayerRecord* player,
                       const HandScoredMessage* hand) {
  const int64_t points = int64_t{std::max(+hand->points, 0)} * match->round_value;
  const float amount = std::min<float>(static_cast<float>(points), kMostWon);
  const int32_t won = ToInt(player->win_factor * amount);
  player->pending_amount = ToWrapped<int32_t>(int64_t{player->pending_amount} + won);
  player->hand_cards = hand->cards;
  if (!player->hand_cards.empty()) {
    player->chain_level = hand->chain_level;
    SendJunk(match, player, hand->junk_rows);
  }
  player->hand_frame = TimerGetFrameCount();
  return won;
}

// Handles a message that means the same to the host and to the others.
void ApplyCommonMessage(MatchSession* match, MatchMessage* message) {
  MatchPlayerRecord* const player = FindPlayerById(match, message->player);
  if (!player) return;
  switch (message->class_number) {
    case RoundStartMessage::kClassNumber:
      if (!match->IsLedBy(message->player)) return;
      match->start_time = static_cast<const RoundStartMessage*>(message)->start_time;
      match->turn_start = match->value_start = TimerGetTime();
      ResetPlayers(match);
      match->round_started = match->round_begun = true;
      return;
    case SessionStateMessage::kClassNumber:
      player->play_state =
          static_cast<PlayState>(+static_cast<const SessionStateMessage*>(message)->state);
      return;
    case PlayerStatsRecord::kClassNumber:
      match->statistics_came = true;
      KeepStatistics(match, player->player_id, static_cast<PlayerStatsRecord*>(message));
      return;
  }
}

// Returns whether the other players have to be told.
bool HandleMatchMessage(MatchSession* match, MatchMessage* message, PendingWins* wins) {
  const uint16_t seat = match->FindSeat(message->player);
  if (seat >= wins->size()) return false;
  MatchPlayerRecord* const player = match->players[seat];
  if (message->class_number == HandScoredMessage::kClassNumber) {
    if (player->active)
      (*wins)[seat] +=
          ScoreMatchHand(match, player, static_cast<const HandScoredMessage*>(message));
    return true;
  }
  if (message->class_number == kPlayerOutMessage) {
    if (player->place == 0) DropOut(match, player);
    return true;
  }
  ApplyCommonMessage(match, message);
  return false;
}

// Hands of the first frame are settled together.
bool HandleMessages(MatchSession* match, MatchMessages* messages) {
  if (messages->empty()) return false;
  const auto key = [](const RefPtr<MatchMessage>& message) {
    return std::pair<uint32_t, uint64_t>(message->frame, message->player);
  };
  std::stable_sort(messages->begin(), messages->end(),
                   [&](const auto& a, const auto& b) { return key(a) < key(b); });
  const int32_t first_frame = (*messages)[0]->frame;
  PendingWins wins{};
  bool changed = false;
  for (const auto& message : *messages) {
    if (message->frame != first_frame) SettlePendingWins(match, &wins);
    changed |= HandleMatchMessage(match, message.get(), &wins);
  }
  SettlePendingWins(match, &wins);
  return changed;
}

// Takes over what the machine that runs the match says about a player.
void ApplyPlayerUpdate(MatchSession* match, const PlayerUpdate* message) {
  const uint16_t seat = match->FindSeat(message->subject);
  if (seat == MatchSession::kNoSeat) return;
  MatchPlayerRecord* const player = match->players[seat];
  player->amount = message->amount;
  ShowTransferNumbers(match, seat, message->pending_amount);
  player->hand_cards = message->cards;
  player->place = message->place;
  player->active = player->place <= 1;  // in case this machine has to take over the match
  if (!message->cards.empty()) {
    player->chain_level = message->chain_level;
    TakeJunk(match, player->player_id, std::min<uint16_t>(message->junk_rows, kMostJunk));
  }
  CountActivePlayers(match);
}

void ApplyMatchState(MatchSession* match, const PlayerTurnMessage* message) {
  // Keeps the clocks right in case this machine has to take over the match.
  if (match->current_seat != message->player_index) match->turn_start = TimerGetTime();
  if (match->round_value != message->round_value) match->value_start = TimerGetTime();
  match->match_state = message->match_state;
  match->current_seat = message->player_index;
  match->round_value = message->round_value;
}

}  // namespace

void SettleRound(MatchSession* match) {
  SharePool(match);
  if (match->active_count != 1) return;
  for (MatchPlayerRecord* player : match->players)
    if (player->active) player->place = uint16_t{1};
}

void MatchSession::SetPlayState(PlayState state) {
  play_state.Set(state);
  const RefPtr<SessionStateMessage> message = new SessionStateMessage;
  if (!message) return;
  message->state = static_cast<int32_t>(state);
  PostToListener(message.get());
}

void StartRound(MatchSession* match) {
  match->SetPlayState(PlayState::kPlaying);
  match->new_host_time = match->left_time = 0;
  ResetPlayers(match);
  if (match->board) match->board->statistics = {};
  match->value_start = TimerGetTime();
  match->value_step = 0;
  match->round_value =
      match->round_values.empty() ? 1 : static_cast<int32_t>(+match->round_values[0]);
  match->match_state = 1;
  match->runs_match = true;
  match->current_seat = static_cast<int32_t>(static_cast<uint32_t>(console::Rand()) %
                                             std::max(match->players.size(), 1u));
  match->start_time = static_cast<int32_t>(console::Time());
  match->turn_start = TimerGetTime();
  if (const RefPtr<RoundStartMessage> message = new RoundStartMessage) {
    message->start_time = match->start_time;
    PostToListener(message.get());
  }
  PostMatchState(match);
}

void MatchSessionHostStep(MatchSession* match, MatchMessages* messages) {
  // Whoever led may have left before the round.
  const bool waits =
      match->play_state == PlayState::kLoading || match->play_state == PlayState::kReady;
  if (match->runs_match && !waits) RunClocks(match);
  const bool changed = HandleMessages(match, messages);
  RankPlayers(match);
  if (match->runs_match && changed) PostPlayerUpdates(match);
  for (MatchPlayerRecord* player : match->players) player->junk_rows = uint16_t{0};
}

void MatchSessionApplyMessages(MatchSession* match, MatchMessages* messages) {
  const int32_t seat = match->current_seat;
  for (const auto& message : *messages) {
    const bool from_host = match->IsLedBy(message->player);  // nobody else may say how it goes
    if (message->class_number == PlayerUpdate::kClassNumber && from_host)
      ApplyPlayerUpdate(match, static_cast<const PlayerUpdate*>(message.get()));
    else if (message->class_number == PlayerTurnMessage::kClassNumber && from_host)
      ApplyMatchState(match, static_cast<const PlayerTurnMessage*>(message.get()));
    else
      ApplyCommonMessage(match, message.get());
  }
  if (match->exchanges_junk && match->current_seat != seat) PlayTurnCue(match);
  RankPlayers(match);
}

GUEST_ALIAS(0x8213BB08, SessionSetPhase, MatchSession::SetPlayState);
GUEST_ALIAS(0x8213CDF8, SessionStartRound, StartRound);
GUEST_FUNCTION(0x821419C0, MatchSessionHostStep);
GUEST_FUNCTION(0x821402F0, MatchSessionApplyMessages);

}  // namespace tavrin
