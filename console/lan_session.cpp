#include "console/lan_session.h"

#include <algorithm>
#include <random>

#include "console/lan_search.h"
#include "runtime/log.h"

namespace console {
namespace {

using kiv::net::Address;
using kiv::net::GetTime;
using kiv::net::IsSigned;
using kiv::net::Node;

enum Kind : uint8_t { kHello, kReady, kData, kTerms, kRefused };
enum class Refusal : uint8_t { kOtherVersion, kClosed, kPlaysAlready };

// Seconds.
constexpr double kLongestHello = 3;    // until somebody who connects says hello
constexpr double kLongestAnswer = 5;   // until a leader answers at all, or opens the lobby again
constexpr double kLongestWait = 6;     // of a new leader for the others,
constexpr double kLongestChange = 12;  // and theirs, as it may hear later that the old one is gone
constexpr double kAfterMatchTime = 0.3;  // until the lobby opens again
// Guests may come, go and change their minds as often as they like. But the others drop a leader
// who tells them too much. So there is a change every so often, and ten may come at once.
constexpr double kChangeTime = 0.2, kChangesAtOnce = 10 * kChangeTime;
constexpr int kAnswersAtOnce = 20;
constexpr int kMostWaiting = 500;  // new lists that the listener hasn't heard of

constexpr size_t kMostRecent = 200, kLongestRecent = Node::kLongest / 2;  // messages, and bytes

uint64_t MakeSessionId() {
  std::random_device random;
  return uint64_t{random()} << 32 | random();
}

std::string GetSignedPart(const LanData& data) {
  MessageWriter text;
  CarrySignedPart(text, data);
  return text.data();
}
// What players sign when they follow a new leader. It is of no use to anybody else.
std::string GetPledge(uint64_t leader) {
  MessageWriter text;
  text.Carry(leader);
  return text.data();
}

MessageWriter Begin(Kind kind) {
  MessageWriter message;
  message.Carry(kind);
  return message;
}

// The game's messages each begin with a number and their size.
bool HasWholeMessages(std::string_view data) {
  while (!data.empty()) {
    if (data.size() < 4) return false;
    const size_t size = static_cast<uint8_t>(data[2]) << 8 | static_cast<uint8_t>(data[3]);
    if (size < 4 || size > data.size()) return false;
    data.remove_prefix(size);
  }
  return true;
}

}  // namespace

LanSession::LanSession(LanPlayer self, uint16_t port) : self_(std::move(self)), port_(port) {
  self_.key = key_.public_half();
}

bool LanSession::Host(LanTerms terms) {
  node_ = std::make_unique<Node>(port_ + 1);
  if (!node_->is_open()) return false;
  state_ = SessionState::kHosting;
  leads_ = true;
  newest_ = std::move(terms);
  newest_.session = MakeSessionId();
  newest_.players = {self_};
  newest_.public_places = std::min<uint32_t>(newest_.public_places, LanTerms::kMostPlayers);
  announcements_ = std::make_unique<kiv::net::Datagrams>(port_);
  Publish();
  return true;
}

bool LanSession::Join(Address leader, uint64_t session) {
  node_ = std::make_unique<Node>(port_ + 1);
  if (!node_->is_open()) return false;
  state_ = SessionState::kJoining;
  session_ = session;
  leader_ = node_->Connect(leader);
  leader_since_ = GetTime();
  return leader_ != 0;
}

void LanSession::Update(LanListener& listener) {
  if (!node_) return;
  if (told_ == SessionState::kIdle && state_ != told_) {
    told_ = state_;
    listener.OnState(SessionState::kIdle, state_, 0);
  }
  HandleEvents();
  if (!failure_) CheckTimes();
  AnswerSearches();
  // The game takes a while for those who come and go, so it hears of one new list in a frame.
  const auto is_list = [](const auto& news) { return std::holds_alternative<LanTerms>(news); };
  for (int lists = 0; !inbox_.empty();) {
    if (is_list(inbox_.front()) && ++lists > 1) break;
    const auto next = std::move(inbox_.front());
    inbox_.pop_front();
    if (const auto* const terms = std::get_if<LanTerms>(&next))
      Apply(*terms, listener);
    else
      Deliver(std::get<Data>(next), listener);
  }
  if (std::ranges::count_if(inbox_, is_list) > kMostWaiting) {
    kiv::LogWarning("net", "Whoever leads the match changes it without end");
    Fail(kMatchIsGone);
  }
  if (const int32_t result = std::exchange(failure_, 0)) {
    const SessionState before = std::exchange(state_, SessionState::kIdle);
    told_ = state_;
    node_ = nullptr;
    listener.OnState(before, state_, result);
  }
}

void LanSession::Apply(const LanTerms& next, LanListener& listener) {
  const LanTerms before = std::exchange(terms_, next);
  for (const LanPlayer& player : before.players)
    if (!next.Find(player.id)) listener.OnLeft(player.id);
  for (const LanPlayer& player : next.players)
    if (!before.Find(player.id)) listener.OnJoined(player);
  if (!before.players.empty() && before.players[0].id != next.players[0].id)
    listener.OnNewLeader(next.players[0].id);
  if (state_ == next.state) return;
  const SessionState old = std::exchange(state_, next.state);
  told_ = state_;
  listener.OnState(state_ == SessionState::kMatch ? state_ : old, state_, 0);
}

void LanSession::Deliver(const Data& data, LanListener& listener) {
  if (terms_.Find(data.from) && (data.to == 0 || data.to == self_.id))
    listener.OnData(data.from, data.to, data.flags, data.bytes);
}

// Messages from a player who has left count until the listener has been told.
const LanPlayer* LanSession::FindPlayer(uint64_t player) const {
  const LanPlayer* const found = newest_.Find(player);
  return found ? found : terms_.Find(player);
}

// Whether another player has made up this one's message. A new leader would refuse it.
bool LanSession::IsForged(const Data& data) const {
  const LanPlayer* const sender = FindPlayer(data.from);
  return sender && !IsSigned(GetSignedPart(data), data.signature, sender->key);
}

bool LanSession::IsNew(const Data& data) {
  if (!FindPlayer(data.from)) return false;
  uint32_t& heard = heard_[data.from];
  if (data.number <= heard) return false;
  heard = data.number;
  return true;
}

// Tells the listener of the newest terms. A player who comes back counts messages from 1 again.
void LanSession::Adopt() {
  std::erase_if(heard_, [&](const auto& each) { return !newest_.Find(each.first); });
  std::erase_if(recent_, [&](const Data& data) { return !newest_.Find(data.from); });
  inbox_.push_back(newest_);
  std::vector<Address> addresses;
  for (const LanPlayer& player : newest_.players) addresses.push_back(player.address);
  node_->KeepRoomFor(std::move(addresses));
}

void LanSession::SayHello() {
  MessageWriter hello = Begin(kHello);
  WriteGreeting(hello);
  hello.Carry(session_);
  CarryPlayer(hello, self_);
  hello.Carry(newest_.players.empty() ? "" : key_.Sign(GetPledge(newest_.players[0].id)));
  auto first = recent_.end();
  for (size_t size = 0; first != recent_.begin(); --first)
    if ((size += sizeof(Data) + first[-1].bytes.size()) > kLongestRecent) break;
  std::vector<Data> recent(first, recent_.end());
  CarryList(hello, recent, kMostRecent, [&](const Data& data) { CarryData(hello, data); });
  node_->Send(leader_, hello.data());
}

void LanSession::HandleEvents() {
  for (Node::Event& event : node_->Take()) {
    if (failure_) return;
    if (event.kind == Node::Event::kSlept) {
      // The others play on without this player, who would seem to be the last one, and win.
      if (newest_.players.size() != 1) return Fail(kMatchIsGone);
      continue;
    }
    const bool of_leader = event.peer == leader_;
    if (event.kind == Node::Event::kConnected) {
      if (of_leader) {
        is_connected_ = true;
        SayHello();
      } else {
        guests_[event.peer] = {.since = GetTime(), .address = std::move(event.data)};
      }
    } else if (event.kind == Node::Event::kReceived) {
      if (of_leader) {
        HandleLeader(event.data);
      } else if (const auto guest = guests_.find(event.peer); guest != guests_.end()) {
        if (const uint64_t player = guest->second.player)
          HandleGuest(event.peer, player, event.data);
        else
          guest->second.hello = std::move(event.data);
      }
    } else if (of_leader) {
      leader_ = 0;
      FollowNextLeader();
    } else if (const auto guest = guests_.extract(event.peer); !guest.empty()) {
      if (guest.mapped().player) RemovePlayer(guest.mapped().player);
    }
  }
}

void LanSession::CheckTimes() {
  const double now = GetTime();
  const bool changes = is_connected_ && !newest_.players.empty();
  const double patience = changes ? kLongestChange : kLongestAnswer;
  // The game stands still after a match, until whoever leads opens the lobby.
  const bool is_held_up =
      newest_.state == SessionState::kAfterMatch && now - match_end_ > kLongestAnswer;
  if (leader_ && (is_greeted_ ? is_held_up : now - leader_since_ > patience)) {
    node_->Close(std::exchange(leader_, 0));
    FollowNextLeader();
  }
  const double longest = IsLeader() ? kLongestHello : kLongestChange;
  for (auto next = guests_.begin(); next != guests_.end();) {
    auto& [peer, guest] = *next++;
    if (guest.player) continue;
    if (leads_ && !guest.hello.empty())
      Greet(peer, guest.hello);
    else if (now - guest.since > longest)
      Drop(peer, "doesn't say who it is");
  }
  if (!leads_) return;
  if (ready_changed_ && MayTellChange()) Publish();
  for (const auto& [player, since] : std::map(awaited_))
    if (now - since > kLongestWait) RemovePlayer(player);
  if (newest_.state == SessionState::kAfterMatch && now - match_end_ > kAfterMatchTime)
    SetState(SessionState::kLobby);
}

void LanSession::AnswerSearches() {
  for (int i = 0; i < kAnswersAtOnce && announcements_; ++i) {
    const auto question = announcements_->Receive();
    if (!question) return;
    if (!newest_.IsOpen()) continue;
    const std::string answer = AnswerSearch(question->second, newest_, node_->port());
    if (!answer.empty()) announcements_->Send(question->first, answer);
  }
}

void LanSession::SetReady(bool ready) {
  if (leads_) {
    const auto self = std::ranges::find(newest_.players, self_.id, &LanPlayer::id);
    if (self == newest_.players.end() || self->is_ready == ready) return;
    self->is_ready = ready;
    ready_changed_ = true;
    return;
  }
  if (!is_greeted_) return;
  MessageWriter message = Begin(kReady);
  message.Carry(ready);
  node_->Send(leader_, message.data());
}

void LanSession::Send(uint64_t to, uint32_t flags, std::string_view data) {
  Data message{self_.id, to, ++sent_, flags, std::string(data)};
  message.signature = key_.Sign(GetSignedPart(message));
  if (leads_) return Relay(std::move(message));
  if (is_greeted_) {
    MessageWriter writer = Begin(kData);
    CarryData(writer, message);
    node_->Send(leader_, writer.data());
  }
  unconfirmed_.push_back(std::move(message));
}

void LanSession::SetState(SessionState state) {
  if (!IsLeader() || newest_.state == state) return;
  newest_.state = state;
  match_end_ = GetTime();
  Publish();
}

void LanSession::SetProperty(uint32_t id, int32_t value) {
  if (!IsLeader()) return;
  auto& properties = newest_.properties;
  const auto found = std::ranges::find(properties, id, &std::pair<uint32_t, int32_t>::first);
  if (found != properties.end() && found->second == value) return;
  if (found != properties.end())
    found->second = value;
  else if (properties.size() < LanTerms::kMostTerms)
    properties.emplace_back(id, value);
  Publish();
}

bool LanSession::IsEveryoneReady() const {
  return std::ranges::all_of(newest_.players, &LanPlayer::is_ready);
}

void LanSession::ClearReady() {
  if (!IsLeader()) return;
  for (LanPlayer& player : newest_.players) player.is_ready = false;
  Publish();
}

// The part of the machine that leads.

void LanSession::SendToGuests(const std::string& message) {
  for (const auto& [peer, guest] : guests_)
    if (guest.player) node_->Send(peer, message);
}

bool LanSession::MayTellChange() const {
  return awaited_.empty() && next_change_ < GetTime() + kChangesAtOnce;
}

void LanSession::Publish() {
  if (!awaited_.empty()) return;
  next_change_ = std::max(next_change_, GetTime()) + kChangeTime;
  ready_changed_ = false;
  MessageWriter message = Begin(kTerms);
  CarryTerms(message, newest_);
  SendToGuests(message.data());
  Adopt();
}

void LanSession::Relay(Data data) {
  if (!awaited_.empty()) return held_.push_back(std::move(data));
  if (!IsNew(data)) return;
  MessageWriter message = Begin(kData);
  CarryData(message, data);
  SendToGuests(message.data());
  inbox_.push_back(std::move(data));
}

void LanSession::Drop(Peer peer, const char* why) {
  const auto guest = guests_.extract(peer);
  if (guest.empty()) return;
  kiv::LogWarning("net", "{} {} and is dropped", guest.mapped().address, why);
  MessageWriter message = Begin(kRefused);
  message.Carry(Refusal::kClosed);
  node_->Send(peer, message.data());
  node_->Close(peer);
  if (guest.mapped().player) RemovePlayer(guest.mapped().player);
}

void LanSession::RemovePlayer(uint64_t player) {
  if (std::erase_if(newest_.players, [&](const auto& each) { return each.id == player; }))
    Publish();
  Arrive(player);
}

void LanSession::HandleGuest(Peer peer, uint64_t id, std::string_view message) {
  MessageReader reader(message);
  const auto kind = reader.Get<Kind>();
  if (kind == kReady) {
    const bool ready = reader.Get<bool>();
    if (!reader.IsWhole()) return Drop(peer, "sends broken messages");
    const auto player = std::ranges::find(newest_.players, id, &LanPlayer::id);
    if (player == newest_.players.end() || player->is_ready == ready) return;
    player->is_ready = ready;
    ready_changed_ = true;
    return;
  }
  Data data;
  CarryData(reader, data);
  if (kind != kData || !reader.IsWhole() || !HasWholeMessages(data.bytes) || data.from != id ||
      IsForged(data))
    return Drop(peer, "sends broken messages");
  Relay(std::move(data));
}

void LanSession::Greet(Peer peer, std::string_view hello) {
  const auto refuse = [&](Refusal reason) {
    MessageWriter message = Begin(kRefused);
    message.Carry(reason);
    node_->Send(peer, message.data());
    node_->Close(peer);
    guests_.erase(peer);
  };
  MessageReader reader(hello);
  if (reader.Get<Kind>() != kHello) return Drop(peer, "sends broken messages");
  if (reader.Get<uint32_t>() != kGreeting || reader.Get<uint16_t>() != kVersion)
    return refuse(Refusal::kOtherVersion);
  const auto session = reader.Get<uint64_t>();
  LanPlayer player;
  CarryPlayer(reader, player);
  const auto pledge = reader.Get<std::string>();
  std::vector<Data> recent;
  CarryList(reader, recent, kMostRecent, [&](Data& data) { CarryData(reader, data); });
  if (!reader.IsWhole() || !IsSound(player) ||
      !std::ranges::all_of(recent, HasWholeMessages, &Data::bytes))
    return Drop(peer, "sends broken messages");
  if (session != newest_.session) return refuse(Refusal::kClosed);
  const LanPlayer* const known = newest_.Find(player.id);
  const bool is_awaited = awaited_.contains(player.id);
  if (!is_awaited) {
    if (known) {
      kiv::LogWarning("net", "{} has the same id as {}, who plays already", player.name,
                      known->name);
      return refuse(Refusal::kPlaysAlready);
    }
    if (!newest_.IsOpen()) return refuse(Refusal::kClosed);
    if (!MayTellChange()) return;  // later
  } else if (!IsSigned(GetPledge(self_.id), pledge, known->key)) {
    return Drop(peer, "claims to be another player");
  }
  guests_[peer].player = player.id;
  if (is_awaited) {
    // Messages that the player has heard and this machine hasn't can only be the next ones.
    for (Data& data : recent) {
      const auto heard = heard_.find(data.from);
      if (!FindPlayer(data.from) || IsForged(data) ||
          (heard != heard_.end() && data.number != heard->second + 1))
        continue;
      heard_[data.from] = data.number;
      inbox_.push_back(data);
      recent_.push_back(std::move(data));
    }
    return Arrive(player.id);
  }
  player.address = node_->GetAddress(peer);
  player.is_ready = false;
  newest_.players.push_back(std::move(player));
  Publish();
}

// The part of the others.

void LanSession::HandleLeader(std::string_view message) {
  MessageReader reader(message);
  const auto kind = reader.Get<Kind>();
  if (kind == kTerms) {
    LanTerms terms;
    CarryTerms(reader, terms);
    if (reader.IsWhole() && IsSound(terms) && terms.Find(self_.id)) {
      if (!is_greeted_ || terms.state != newest_.state) match_end_ = GetTime();
      // Who has just come would take earlier messages from the next leader for new ones.
      if (terms.players.size() > newest_.players.size()) recent_.clear();
      newest_ = std::move(terms);
      Adopt();
      if (std::exchange(is_greeted_, true)) return;
      // A new leader may have missed some of our messages.
      for (const Data& data : unconfirmed_) {
        MessageWriter again = Begin(kData);
        CarryData(again, data);
        node_->Send(leader_, again.data());
      }
      return;
    }
  } else if (kind == kData) {
    Data data;
    CarryData(reader, data);
    if (reader.IsWhole() && HasWholeMessages(data.bytes) && !IsForged(data)) {
      if (!IsNew(data)) return;
      if (data.from == self_.id)
        std::erase_if(unconfirmed_, [&](const Data& own) { return own.number <= data.number; });
      if (recent_.size() == kMostRecent) recent_.pop_front();
      recent_.push_back(data);
      inbox_.push_back(std::move(data));
      return;
    }
  } else if (kind == kRefused) {
    const auto reason = reader.Get<Refusal>();
    if (reason == Refusal::kOtherVersion) TellOfOtherVersion();
    if (reason == Refusal::kPlaysAlready) TellOfSamePlayer();
    return Fail(kMatchIsGone);
  }
  kiv::LogWarning("net", "The leader of the match sends broken messages");
  node_->Close(std::exchange(leader_, 0));
  FollowNextLeader();
}

void LanSession::FollowNextLeader() {
  is_greeted_ = is_connected_ = false;
  leader_since_ = GetTime();
  while (!newest_.players.empty()) {
    newest_.players.erase(newest_.players.begin());
    if (newest_.players.empty()) break;
    const LanPlayer& next = newest_.players.front();
    if (next.id == self_.id) return TakeTheLead();
    session_ = newest_.session;
    if ((leader_ = node_->Connect(next.address))) return;
  }
  Fail(kMatchIsGone);
}

void LanSession::TakeTheLead() {
  leads_ = true;
  announcements_ = std::make_unique<kiv::net::Datagrams>(port_);
  match_end_ = GetTime();
  for (const LanPlayer& player : newest_.players) awaited_[player.id] = match_end_;
  for (Data& data : std::exchange(unconfirmed_, {})) Relay(std::move(data));
  Arrive(self_.id);
}

// Once all players are there, sends the messages that some have missed, and then names the new
// leader.
void LanSession::Arrive(uint64_t player) {
  if (!awaited_.erase(player) || !awaited_.empty()) return;
  for (const Data& data : recent_) {
    MessageWriter message = Begin(kData);
    CarryData(message, data);
    SendToGuests(message.data());
  }
  recent_.clear();
  Publish();
  for (Data& data : std::exchange(held_, {})) Relay(std::move(data));
}

}  // namespace console
