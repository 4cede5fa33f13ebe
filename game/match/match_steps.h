#pragma once

#include "game/engine/numbered_message.h"
#include "game/match/match_player_record.h"
#include "game/match/match_session.h"

// What the files of a match share with each other.
namespace tavrin {

using MatchMessages = Vector<RefPtr<TimerBoundObject>>;

// The face that a match shows to its engine: events of a session, with more to do.
struct MatchEvents : Extends<MatchEvents, SessionEvents> {};

// Players.
// The player who came first leads the session and runs the match.
bool IsMatchHost(const MatchSession* match, uint64_t player);
MatchPlayerRecord* FindPlayerById(const MatchSession* match, uint64_t player);
// Null never has it.
bool HasTurn(const MatchSession* match, const MatchPlayerRecord* player);
void SessionCountActive(MatchSession* match);
void ResetPlayers(MatchSession* match);  // for a new round
bool IsAnyPlayerPlaying(const MatchSession* match);
bool AreAllPlayersReady(const MatchSession* match);  // and not alone
// Sorts the players by what they have. Once a frame, as it tells who took the lead.
void RankPlayers(MatchSession* match);
// Those who are in the round share what the others had.
void SessionRedistributePool(MatchSession* match);
// The same, and the last one of them has won.
void SettleRound(MatchSession* match);

// Keeps a player's statistics in place of earlier ones.
void KeepStatistics(MatchSession* match, uint64_t player, RefPtr<PlayerStatsRecord> record);

// Messages to all machines.
void SessionPostMatchState(MatchSession* match);
void SessionPostPlayerUpdates(MatchSession* match);

void SessionStartRound(MatchSession* match);

// What a player has won, as numbers that fly from those who paid.
void SessionShowTransferNumbers(MatchSession* match, uint32_t seat, int32_t amount);
void PlayCue(const RefPtr<Definition>& cue);
void PlayTurnCue(MatchSession* match);
void PlayStandingCue(MatchSession* match);

// Takes in what the players have said so far. The order counts when somebody leaves: what a player
// did before still holds.
void TakeMatchMessages(MatchSession* match);
// The same: on the machine that runs the match, and on the others.
void MatchSessionHostStep(MatchSession* match, MatchMessages* messages);
void MatchSessionApplyMessages(MatchSession* match, MatchMessages* messages);
// Those that both take in the same way.
void ApplyCommonMessage(MatchSession* match, TimerBoundObject* message);

}  // namespace tavrin
