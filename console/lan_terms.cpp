#include "console/lan_terms.h"

#include <fmt/format.h>

#include <algorithm>

#include "runtime/log.h"
#include "runtime/network/signature.h"
#include "runtime/ui/overlays.h"
#include "runtime/version.h"

namespace console {

const LanPlayer* LanTerms::Find(uint64_t player) const {
  const auto found = std::ranges::find(players, player, &LanPlayer::id);
  return found == players.end() ? nullptr : &*found;
}
bool LanTerms::IsOpen() const {
  return state == SessionState::kLobby &&
         players.size() < std::min<size_t>(public_places, kMostPlayers);
}

bool IsSound(const LanPlayer& player) {
  constexpr size_t kLongestName = 15, kLongestResults = 1000;  // with their signature
  return player.id != 0 && !player.name.empty() && player.name.size() <= kLongestName &&
         std::ranges::all_of(player.name, [](char c) { return c >= ' ' && c <= '~'; }) &&
         player.results.size() <= kLongestResults &&
         player.key.size() == kiv::net::SigningKey::kPublicSize;
}
bool IsSound(const LanTerms& terms) {
  const bool has_begun = terms.state == SessionState::kLobby ||
                         terms.state == SessionState::kMatch ||
                         terms.state == SessionState::kAfterMatch;
  return has_begun && !terms.players.empty() && terms.players.size() <= terms.public_places &&
         terms.public_places <= LanTerms::kMostPlayers &&
         std::ranges::all_of(terms.players, [&](const LanPlayer& player) {
           return IsSound(player) && terms.Find(player.id) == &player;
         });
}

void TellOfOtherVersion() {
  kiv::ui::ShowNotice(
      fmt::format("That match runs on another version of Tavrin. This is {}", kiv::kVersion));
}
void TellOfSamePlayer() {
  kiv::LogWarning("net", "This player is in that match already, or a copy of the same folder is");
  kiv::ui::ShowNotice(
      "You are in that match already. A copy of your folder counts as the same player");
}

}  // namespace console
