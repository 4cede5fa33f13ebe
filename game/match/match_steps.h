#pragma once

#include "game/engine/numbered_message.h"
#include "game/match/match_player_record.h"
#include "game/match/match_session.h"

// What the files of a match share with each other.
namespace tavrin {

using MatchMessages = Vector<RefPtr<MatchMessage>>;

// How the engine tells a match about the session: a match does more with some of the events.
struct MatchEvents : Extends<MatchEvents, SessionEvents> {};

// Players.
MatchPlayerRecord* FindPlayerById(const MatchSession* match, uint64_t player);
// False for null.
bool HasTurn(const MatchSession* match, const MatchPlayerRecord* player);
void CountActivePlayers(MatchSession* match);
void ResetPlayers(MatchSession* match);  // for a new round
bool IsAnyPlayerPlaying(const MatchSession* match);
bool AreAllPlayersReady(const MatchSession* match);  // and there are at least two
// Sorts the players by their points. Called exactly once a frame, so that a change of the lead
// shows.
void RankPlayers(MatchSession* match);
// The players who are still in the round share what the others had.
void SharePool(MatchSession* match);
// Shares likewise. If only one player is left, that player has won.
void SettleRound(MatchSession* match);

// Keeps a player's statistics, in place of earlier ones.
void KeepStatistics(MatchSession* match, uint64_t player, RefPtr<PlayerStatsRecord> record);

// Messages to all machines.
void PostMatchState(MatchSession* match);
void PostPlayerUpdates(MatchSession* match);

void StartRound(MatchSession* match);

// Shows what a player has won as numbers that fly from the panels.
void ShowTransferNumbers(MatchSession* match, uint32_t seat, int32_t amount);
void PlayTurnCue(MatchSession* match);
void PlayStandingCue(MatchSession* match);

// Handles the messages that have come so far. Call it before a player is removed, so that what the
// player did before still counts.
void TakeMatchMessages(MatchSession* match);
// Handle messages on the machine that runs the match, and on the others.
void MatchSessionHostStep(MatchSession* match, MatchMessages* messages);
void MatchSessionApplyMessages(MatchSession* match, MatchMessages* messages);

}  // namespace tavrin
