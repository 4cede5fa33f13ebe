#pragma once

#include "game/core/map.h"
#include "game/core/text.h"
#include "game/match/play_state.h"
#include "game/online/session_manager.h"

namespace tavrin {

struct Definition;
struct DisplayPanel;
struct MatchPlayerRecord;
struct PlayBoard;
struct PlayerStatsRecord;
struct ScrollList;

// Another player of the match. Players who have left stay in the list.
struct RemotePlayerName {
  WideText<16> name;
  Be<uint64_t> player;  // +32
};
GUEST_SIZE(RemotePlayerName, 40);

// A match between several players. One machine runs it: it keeps everybody's points and tells the
// others. Times are in seconds on the game clock.
struct MatchSession : Extends<MatchSession, SessionManager> {
  static constexpr uint32_t kMostPlayers = console::kMostMembers;
  static constexpr uint16_t kNoSeat = 0xFFFF;

  MatchSession();
  ~MatchSession();

  Be<bool> runs_match;                       // +568: this machine runs the match
  Be<int32_t> match_state = 1;               // +572: always 1, but sent to the others
  Be<int32_t> current_seat;                  // +576: whose turn it is
  Vector<Ptr<MatchPlayerRecord>> players;    // +580: owned; a player's seat is the index here
  Vector<Ptr<MatchPlayerRecord>> standings;  // +596: the same, the richest first
  Be<uint16_t> active_count;                 // +612: players who are still in the round
  Be<double> turn_start;                     // +616
  Be<double> turn_length = title::Double{0x8200CA70};  // +624
  Vector<RefPtr<RefCountedObject>> unused_632;
  RefPtr<ScrollList> panels;  // +648: of all players
  Be<double> slide_start;     // +656: when the panels began to come or go
  // What has come in since the last frame.
  Be<bool> round_started;            // +664
  Be<int32_t> junk_rows;             // +668: for this player, from the others' hands
  Be<bool> statistics_came;          // +672
  Ptr<PlayBoard> board;              // +676: of this player; without it, messages have to wait
  CurrentPlayState play_state;       // +680: of this player
  RefPtr<DisplayPanel> value_panel;  // +696: shows the round value
  Be<double> value_start;            // +704
  Be<double> value_length = title::Double{0x82006508};  // +712
  Be<int32_t> round_value;                              // +720: what each point is worth
  Be<int32_t> value_step;                               // +724: its index in the list
  Vector<Be<uint32_t>> round_values;                    // +728
  RefPtr<Definition> cues[12];                          // +744: by MatchCue
  RefPtr<Definition> raise_cue;                         // +792
  Be<int32_t> unused_796 = -1;
  Map<Be<uint64_t>, RefPtr<PlayerStatsRecord>> statistics;  // +800: the latest ones of each player
  Be<double> new_host_time, left_time;  // +816: of the last new host, and the last player to leave
  RefPtr<TuningValue> new_host_value, left_value;  // +832: 1 for a while after that
  Be<bool> standings_shown;                        // +840
  Vector<RemotePlayerName> others;                 // +844: sorted by id
  Be<int32_t> start_time;                          // +860: of the round, seconds since 1970
  // Players take turns. Long chains of the player whose turn it is send junk to the others.
  Be<bool> exchanges_junk = true;  // +864
  Be<bool> round_begun;            // in this match
  Be<float> open_until;            // +868: last time that this player played, or nobody had won yet

  // Whether this player's machine leads: the one who has been there longest. Unlike IsHost, this
  // changes only after the last leader's messages have been taken.
  bool IsLedBy(uint64_t player) const;

  // The player at this machine, or null.
  MatchPlayerRecord* FindLocalPlayer() const;
  // A player's seat, or kNoSeat.
  uint16_t FindSeat(uint64_t player) const;
  bool IsLocalPlayersTurn() const;
  // Whether the statistics of all players have arrived.
  bool HasAllStatistics() const;
  // The latest statistics of a player, or null.
  RefPtr<PlayerStatsRecord> FindStatistics(uint64_t player) const;
  void ForgetStatistics();

  // Sets this player's state and tells the others.
  void SetPlayState(PlayState state);
  // Ends the match for everybody, if this machine runs it.
  void RequestEnd();
  // Shows or hides the panels of the players.
  void SetStandingsVisible(bool visible);
};
GUEST_SIZE(MatchSession, 872);

// There is one match object, which exists from the start of the program to its end.
inline constexpr title::Text kMatchSession{0x82003718};  // its name
RefPtr<MatchSession> FindMatchSession();

}  // namespace tavrin
