#include <algorithm>
#include <mutex>

#include "console/statistics.h"
#include "game/board/match_messages.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/timer_table.h"
#include "game/match/match_player_panel.h"
#include "game/match/match_rules.h"
#include "game/match/match_steps.h"
#include "game/ui/scroll_list.h"

// What the match does when players come and go, and when the session changes its state.
namespace tavrin {
namespace {

using console::SessionMember;
using console::SessionState;

constexpr uint32_t kSkillView = 0xFFFF;
constexpr uint32_t kScoreProperty = 0x1000800A, kTeamProperty = 0x1000800B;

MatchSession* GetMatch(SessionEvents* events) { return static_cast<MatchSession*>(events); }

bool IsLocalPlayerInRound(const MatchSession* match) {
  return match->GetState() == SessionState::kMatch &&
         (match->play_state == PlayState::kDealing || match->play_state == PlayState::kPlaying);
}
// Also for a player who is out: the others may still play, or nobody knows the places yet.
bool IsRoundRunning(const MatchSession* match) {
  return IsLocalPlayerInRound(match) ||
         (match->GetState() == SessionState::kMatch && match->round_begun);
}

void ReadTerms(MatchSession* match) {
  if (const auto* const junk = match->engine->GetProperty(kJunkProperty))
    match->exchanges_junk = junk->value.int32 == 0;
  const auto* const speed = match->engine->GetProperty(kSpeedProperty);
  const int32_t value = speed ? +speed->value.int32 : 1;
  if (value >= 0 && value <= 2) match->round_values = GetGameConfig()->GetRoundValues(value);
}

RemotePlayerName* RemotePlayerNameLowerBound(const MatchSession* match, uint64_t player) {
  return std::lower_bound(
      match->others.begin(), match->others.end(), player,
      [](const RemotePlayerName& other, uint64_t id) { return other.player < id; });
}

void AddName(MatchSession* match, SessionMember* member) {
  const uint64_t id = member->GetId();
  RemotePlayerName* const place = RemotePlayerNameLowerBound(match, id);
  if (id == GetActiveUserXuid() || (place != match->others.end() && place->player == id)) return;
  RemotePlayerName name;
  name.name = member->GetName();
  name.player = id;
  match->others.insert(place, name);
}

// For bug reports: every machine must have the same result.
void LogResults(const MatchSession* match) {
  for (const MatchPlayerRecord* player : match->players)
    guest::Log("the match is over: %s is in place %d with %d points",
               ToUtf8(player->member->GetName()).c_str(), +player->place, +player->amount);
}

void MatchSessionOnState(SessionEvents* events, SessionState before, SessionState now,
                         int32_t result) {
  OnSessionState(events, before, now, result);
  MatchSession* const match = GetMatch(events);
  if (now == SessionState::kMatch && before == SessionState::kMatch) {
    match->slide_start = TimerNowSeconds();
    match->runs_match = match->round_begun = false;  // until the round starts
    match->ClearMessages();                          // those of the previous match
    // One that ends at once hasn't been played, whatever there was before.
    match->play_state.Set(PlayState::kLoading);
  }
  if (now == SessionState::kMatch) {
    ReadTerms(match);
    match->statistics.clear();
    match->others.clear();
    for (uint32_t i = 0; i < match->GetMemberCount(); ++i)
      if (SessionMember* const member = match->GetMember(i)) AddName(match, member);
  }
  if (now == SessionState::kAfterMatch) LogResults(match);
  if (before == SessionState::kMatch) ResetPlayers(match);
  if (result != 0) match->SetPlayState(PlayState::kResults);
}

void MatchSessionOnJoined(SessionEvents* events, SessionMember* member) {
  OnSessionJoined(events, member);
  MatchSession* const match = GetMatch(events);
  if (match->players.size() >= MatchSession::kMostPlayers) return;
  auto* const player = new MatchPlayerRecord;
  if (!player) return;
  player->member = member;
  player->player_id = member->GetId();
  match->players.push_back(player);
  match->standings.push_back(player);
  if (!player->panel) return;
  player->panel->player_id = player->player_id;
  if (match->panels) match->panels->items.push_back(player->panel);
}

void Remove(Vector<Ptr<MatchPlayerRecord>>* players, const MatchPlayerRecord* player) {
  const auto place = std::ranges::find(*players, player, &Ptr<MatchPlayerRecord>::get);
  if (place != players->end()) players->erase(place);
}

void RemovePlayer(MatchSession* match, uint16_t seat) {
  MatchPlayerRecord* const player = match->players[seat];
  if (match->panels) {
    auto& panels = match->panels->items;
    const auto panel = std::ranges::find_if(
        panels, [&](const auto& each) { return each.get() == player->panel.get(); });
    if (panel != panels.end()) panels.erase(panel);
  }
  Remove(&match->standings, player);
  Remove(&match->players, player);
  delete player;
  // The turn stays with the player who has it, or goes to the next one.
  if (seat < match->current_seat) --match->current_seat;
  if (match->current_seat >= static_cast<int32_t>(match->players.size())) match->current_seat = 0;
}

// The players who are still in the round share what the player had left.
void MatchSessionOnLeft(SessionEvents* events, SessionMember* member) {
  MatchSession* const match = GetMatch(events);
  const uint64_t id = member->GetId();
  TakeMatchMessages(match);
  if (IsLocalPlayerInRound(match)) match->left_time = TimerNowSeconds();
  OnSessionLeft(events, member);
  const uint16_t seat = match->FindSeat(id);
  if (seat != MatchSession::kNoSeat) {
    if (IsRoundRunning(match)) {
      match->players[seat]->active = false;
      CountActivePlayers(match);
      SettleRound(match);
    }
    RemovePlayer(match, seat);
  }
  CountActivePlayers(match);
  if (IsRoundRunning(match) && match->IsHost()) {
    PostPlayerUpdates(match);
    PostMatchState(match);  // with the new seats
  }
  if (const auto entry = match->statistics.find(id); entry != match->statistics.end())
    match->statistics.erase(entry);
}

// The player whose machine ran the match has left, so another one runs it from now on.
void MatchSessionOnNewHost(SessionEvents* events, SessionMember* host) {
  MatchSession* const match = GetMatch(events);
  if (IsLocalPlayerInRound(match)) match->new_host_time = TimerNowSeconds();
  const MatchPlayerRecord* const player = match->FindLocalPlayer();
  if (player && player->player_id == host->GetId()) match->runs_match = true;
  // The last one may have been lost before it told in which place this player is.
  const bool is_over =
      match->play_state == PlayState::kClosing || match->play_state == PlayState::kResults;
  if (IsRoundRunning(match) && is_over && player && player->place == 0) PostPlayerOut();
  CountActivePlayers(match);
  if (match->active_count <= 1) match->RequestEnd();
  match->value_step =
      static_cast<int32_t>(std::ranges::count_if(match->round_values, [&](uint32_t value) {
        return value < static_cast<uint32_t>(+match->round_value);
      }));
  OnSessionNewHost(events, host);
}

// Another machine may end a match before it has begun here.
bool HasPlayed(const MatchSession* match) {
  const PlayState state = match->play_state;
  return match->board && (state == PlayState::kPlaying || state == PlayState::kClosing ||
                          state == PlayState::kResults);
}

// The better the place, the higher the score that is reported.
void MatchSessionOnStatistics(SessionEvents* events, SessionMember* member) {
  OnSessionStatistics(events, member);
  MatchSession* const match = GetMatch(events);
  TakeMatchMessages(match);
  if (!HasPlayed(match)) return;
  if (!member->HasSkill() && match->GetContext(kGameTypeContext) != kRankedMatch) return;
  const uint16_t seat = match->FindSeat(member->GetId());
  if (seat == MatchSession::kNoSeat) return;
  const MatchPlayerRecord* const player = match->players[seat];
  const int32_t place = player->place != 0 ? +player->place : +player->rank;
  const auto players = static_cast<int32_t>(match->others.size()) + 1;
  const int32_t score = place ? std::max(players - place, 0) : 0;
  const console::PropertyRecord results[] = {MakeProperty(kScoreProperty, score),
                                             MakeProperty(kTeamProperty, seat)};
  const console::StatsWriteView view{kSkillView, 2u, results};
  member->WriteStats(1, &view);
}

}  // namespace

void MatchSession::RequestEnd() {
  std::scoped_lock guard(lock);
  if (!IsHost() || GetState() != SessionState::kMatch || engine->EndMatch() < 0 ||
      GetContext(kGameTypeContext) == kRankedMatch)
    return;
  const auto over = MakeProperty(kMatchOverProperty, 1);
  engine->SetProperty(&over);
}

GUEST_ALIAS(0x82140E08, MatchSessionOnStateChange, MatchSessionOnState);
GUEST_ALIAS(0x82143CD8, MatchSessionAddPlayer, MatchSessionOnJoined);
GUEST_ALIAS(0x82142A38, MatchSessionOnPlayerLeft, MatchSessionOnLeft);
GUEST_ALIAS(0x8213A318, MatchSessionOnPlayerNotice, MatchSessionOnNewHost);
GUEST_ALIAS(0x82139CC0, SessionWriteSkillStats, MatchSessionOnStatistics);
GUEST_ALIAS(0x821394D8, SessionRequestMatchEnd, MatchSession::RequestEnd);
GUEST_TABLE(MatchEvents, 0x8200EFDC, {kOnState, Fn<MatchSessionOnState>},
            {kOnJoined, Fn<MatchSessionOnJoined>}, {kOnLeft, Fn<MatchSessionOnLeft>},
            {kOnNewHost, Fn<MatchSessionOnNewHost>}, {kOnStatistics, Fn<MatchSessionOnStatistics>});

}  // namespace tavrin
