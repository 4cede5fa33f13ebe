#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "console/lan_terms.h"
#include "runtime/network/datagrams.h"
#include "runtime/network/node.h"
#include "runtime/network/signature.h"

// Matches over the local network. The machine that leads a session keeps the list of its players,
// and passes on what each of them sends, so that all hear everything in the same order. When it
// leaves, the player who has been there longest takes over. All of it runs on the caller's thread;
// connections are kept alive by a thread of their own (see kiv::net::Node).
//
// Players trust the leader. But a new leader has only the others' word for who they are and what
// was said before. So each player has a secret key for the session, and signs with it; everybody
// knows the public halves from the terms. That way nobody can take a player's place, or make up
// another player's messages.
namespace console {

// Hears of a session from Update.
struct LanListener {
  virtual void OnState(SessionState before, SessionState now, int32_t result) = 0;
  virtual void OnJoined(const LanPlayer& player) = 0;
  virtual void OnLeft(uint64_t player) = 0;
  virtual void OnNewLeader(uint64_t player) = 0;
  virtual void OnData(uint64_t from, uint64_t to, uint32_t flags, std::string_view data) = 0;

 protected:
  ~LanListener() = default;
};

// This machine's part in a session.
class LanSession {
 public:
  // Searches ask at the port; the session itself uses one behind it.
  LanSession(LanPlayer self, uint16_t port);

  // These return whether it has begun. The listener hears how it ends.
  bool Host(LanTerms terms);
  bool Join(kiv::net::Address leader, uint64_t session);

  void Update(LanListener& listener);

  // The terms that the listener has heard of.
  const LanTerms& terms() const { return terms_; }
  SessionState state() const { return state_; }
  bool IsLeader() const { return leads_ && awaited_.empty(); }
  // Also when the listener hasn't heard yet that somebody no longer is.
  bool IsEveryoneReady() const;

  void SetReady(bool ready);
  // To one player, or to all with 0. This one hears it too, in its turn.
  void Send(uint64_t to, uint32_t flags, std::string_view data);

  // These do nothing unless this machine leads.
  void SetState(SessionState state);
  void SetProperty(uint32_t id, int32_t value);
  void ClearReady();

 private:
  using Peer = kiv::net::Node::Peer;

  using Data = LanData;

  // Somebody at the other end of a connection.
  struct Guest {
    double since = 0;
    std::string address;  // for the log
    uint64_t player = 0;  // 0 until it has been greeted
    std::string hello{};  // that waits until this machine leads and has time for it
  };

  void SayHello();
  void HandleEvents();
  void CheckTimes();
  void AnswerSearches();
  void Apply(const LanTerms& next, LanListener& listener);
  void Deliver(const Data& data, LanListener& listener);
  void Fail(int32_t result) { failure_ = result; }
  const LanPlayer* FindPlayer(uint64_t player) const;
  bool IsForged(const Data& data) const;
  bool IsNew(const Data& data);
  void Adopt();

  // While this machine leads.
  void HandleGuest(Peer peer, uint64_t player, std::string_view message);
  void Greet(Peer peer, std::string_view hello);
  void Drop(Peer peer, const char* why);
  void RemovePlayer(uint64_t player);
  void SendToGuests(const std::string& message);
  bool MayTellChange() const;
  void Publish();
  void Relay(Data data);

  // While another one leads.
  void HandleLeader(std::string_view message);
  void FollowNextLeader();

  // When this machine becomes the leader. Nobody hears anything new until all have found this
  // machine.
  void TakeTheLead();
  void Arrive(uint64_t player);

  const kiv::net::SigningKey key_;
  LanPlayer self_;
  const uint16_t port_;
  std::unique_ptr<kiv::net::Node> node_;
  std::unique_ptr<kiv::net::Datagrams> announcements_;

  SessionState state_ = SessionState::kIdle;
  SessionState told_ = SessionState::kIdle;
  bool leads_ = false;
  LanTerms terms_;   // that the listener has heard of,
  LanTerms newest_;  // and those that it will
  std::deque<std::variant<LanTerms, Data>> inbox_;
  int32_t failure_ = 0;
  std::map<uint64_t, uint32_t> heard_;  // the last number of each player
  // The latest messages that the leader has passed on. A leader that fails may have reached only
  // some players, who then tell the next leader.
  std::deque<Data> recent_;

  std::map<Peer, Guest> guests_;
  std::map<uint64_t, double> awaited_;  // players who haven't found this new leader yet
  std::vector<Data> held_;              // what is relayed once they have
  double match_end_ = 0;
  double next_change_ = 0;  // when another one may follow those that were told
  bool ready_changed_ = false;

  Peer leader_ = 0;
  double leader_since_ = 0;
  bool is_connected_ = false;
  bool is_greeted_ = false;  // by the leader, with the terms
  uint64_t session_ = 0;
  uint32_t sent_ = 0;
  std::deque<Data> unconfirmed_;  // sent, and not come back yet
};

}  // namespace console
