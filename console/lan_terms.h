#pragma once

#include <string>
#include <utility>
#include <vector>

#include "console/lan_message.h"
#include "console/session.h"
#include "runtime/network/address.h"

// What the machines in a match know about it, and the form in which they tell each other.
namespace console {

struct LanPlayer {
  uint64_t id = 0;
  std::string name;           // of plain letters
  kiv::net::Address address;  // as the leader sees it
  bool is_ready = false;
  std::string results;   // the best ones of this player, for the others' leaderboards; signed
  uint32_t picture = 0;  // the number of the one that the player has earned
  std::string key{};     // tells what this player has signed; see lan_session.h
};

// A message from one player to another, or to all if that is 0.
struct LanData {
  uint64_t from = 0, to = 0;
  uint32_t number = 0;  // of those of its sender, so that none counts twice
  uint32_t flags = 0;
  std::string bytes;
  std::string signature{};  // of all that
};

// Everything that the players of a session agree on.
struct LanTerms {
  static constexpr size_t kMostPlayers = kMostMembers, kMostTerms = 16;

  uint64_t session = 0;
  SessionState state = SessionState::kLobby;
  uint32_t public_places = 0, private_places = 0;
  std::vector<std::pair<uint32_t, uint32_t>> contexts;
  std::vector<std::pair<uint32_t, int32_t>> properties;
  std::vector<LanPlayer> players;  // in the order in which they came; the first one leads

  const LanPlayer* Find(uint64_t player) const;
  bool IsOpen() const;
};

// Whether another machine's description of a player, or of a whole session, makes sense.
bool IsSound(const LanPlayer& player);
bool IsSound(const LanTerms& terms);

template <class Message, class Player>
void CarryPlayer(Message& message, Player& player) {
  message.Carry(player.id);
  message.Carry(player.name);
  message.Carry(player.address.ip);
  message.Carry(player.address.port);
  message.Carry(player.is_ready);
  message.Carry(player.results);
  message.Carry(player.picture);
  message.Carry(player.key);
}
template <class Message, class Data>
void CarrySignedPart(Message& message, Data& data) {
  message.Carry(data.from);
  message.Carry(data.to);
  message.Carry(data.number);
  message.Carry(data.flags);
  message.Carry(data.bytes);
}
template <class Message, class Data>
void CarryData(Message& message, Data& data) {
  CarrySignedPart(message, data);
  message.Carry(data.signature);
}
template <class Message, class Terms>
void CarryTerms(Message& message, Terms& terms) {
  const auto pair = [&](auto& each) {
    message.Carry(each.first);
    message.Carry(each.second);
  };
  message.Carry(terms.session);
  message.Carry(terms.state);
  message.Carry(terms.public_places);
  message.Carry(terms.private_places);
  CarryList(message, terms.contexts, LanTerms::kMostTerms, pair);
  CarryList(message, terms.properties, LanTerms::kMostTerms, pair);
  CarryList(message, terms.players, LanTerms::kMostPlayers,
            [&](auto& player) { CarryPlayer(message, player); });
}

// Every conversation begins with these. Raise the version when a message changes: what follows the
// greeting of another one can't be read.
inline constexpr uint32_t kGreeting = 0x5456524E;
inline constexpr uint16_t kVersion = 5;

inline void WriteGreeting(MessageWriter& message) {
  message.Carry(kGreeting);
  message.Carry(kVersion);
}
// These tell the player why a match with somebody isn't possible.
void TellOfOtherVersion();
void TellOfSamePlayer();

}  // namespace console
