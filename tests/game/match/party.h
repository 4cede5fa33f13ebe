#pragma once

#include <functional>
#include <vector>

#include "game/match/match_player_record.h"
#include "game/match/match_session.h"
#include "tests/game/board/board_in_play.h"

namespace tests {

// Several machines in one process that play a match against each other. Each has a session and a
// board. What one sends reaches all of them in the next frame, the sender included.
class Party {
 public:
  // Whether the players exchange junk, and which list of round values the match has.
  struct Terms {
    bool junk = true;
    int32_t speed = 1;
  };
  explicit Party(int machines) : Party(machines, Terms()) {}
  Party(int machines, const Terms& terms);
  ~Party();

  // The session of a machine. The game treats it as its own from now on.
  tavrin::MatchSession* Use(int machine);
  // What a machine knows about a player, who is given by the number of their own machine.
  tavrin::MatchPlayerRecord* Player(int machine, int player);

  void Post(int machine, tavrin::RefPtr<tavrin::NumberedMessage> message);
  void PostHand(int machine, int32_t points, uint16_t junk = 0);
  // Sends any bytes, as another program might.
  void Send(int machine, const void* data, uint32_t size);

  void Frame();
  void Frames(int count) {
    while (count--) Frame();
  }
  // Tells all machines about a new state of the session, such as the start of a match.
  void SetState(console::SessionState next);
  // Starts the match. All players are ready, so the first round starts too.
  void StartRound();
  void Leave(int machine);
  // It's time for each to write a result for the leaderboard: what a player writes.
  void TellStatistics();
  int32_t Result(int player) const;
  // A machine that hangs does nothing, and hears later what has happened.
  void SetSlow(int machine, bool slow) { machines_[machine].is_slow = slow; }

  // What all machines know about a player, or `otherwise` if they disagree.
  template <class T>
  T Agreed(int player, T (*get)(const tavrin::MatchPlayerRecord&), T otherwise) {
    const T first = get(*Player(members_.front(), player));
    for (int machine : members_)
      if (get(*Player(machine, player)) != first) return otherwise;
    return first;
  }
  int32_t Amount(int player) {
    return Agreed<int32_t>(
        player, [](const auto& record) { return +record.amount; }, -1);
  }
  int32_t Place(int player) {
    return Agreed<int32_t>(
        player, [](const auto& record) { return +record.place; }, -1);
  }

  tavrin::PlayBoard* board(int machine) const { return machines_[machine].session->board; }

 private:
  friend struct PartyEngine;
  struct Machine;
  using Event = std::function<void(Machine&)>;
  struct Machine {
    tavrin::RefPtr<tavrin::MatchSession> session;
    console::SessionMember* member;
    tavrin::PlayBoard* board;  // until a page brings its own
    std::vector<Event> events = {};
    // What this machine has been told.
    std::vector<int> members = {};  // in the order in which they came; the first one leads
    console::SessionState state = console::SessionState::kLobby;
    bool is_slow = false;
  };

  void TellAll(const Event& event);

  BoardInPlay world_;
  const Terms terms_;
  std::vector<Machine> machines_;
  std::vector<int> members_;  // as above, and so is the state
  console::SessionState state_ = console::SessionState::kLobby;
};

}  // namespace tests
