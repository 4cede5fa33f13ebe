#include "game/screens/match/match_start.h"

#include <iterator>
#include <mutex>

#include "console/user.h"
#include "game/core/conversion.h"
#include "game/engine/active_user.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/match/match_rules.h"
#include "game/match/match_session.h"
#include "game/screens/match/match_lobby_screen.h"
#include "game/screens/match/match_search_screen.h"

// The ways into a match. Creating one of these screens already opens a match, or starts the search
// for one.
namespace tavrin {
namespace {

using console::ContextRecord;
using console::PropertyRecord;

constexpr double kAnyJunk = 2;
constexpr title::Double kAnySpeed{0x820039E8};
constexpr uint32_t kListed = 10;  // matches that a search shows

double GetValue(const char* name) {
  const auto value = GetOrCreateTuningValue(name);
  return value ? +value->value : 0;
}

// The contexts that a match is opened with, and that a search asks for.
struct GameType {
  explicit GameType(uint32_t type) : contexts{{kGameTypeContext, type}, {kGameModeContext, 0u}} {}
  ContextRecord contexts[2];
};
PropertyRecord MakeOpen() { return MakeProperty(kMatchOverProperty, 1); }
PropertyRecord MakeNetwork(uint32_t kind) {
  return MakeProperty(console::kNetworkProperty, static_cast<int32_t>(kind));
}

RefPtr<NamedObject> Host(uint32_t type, uint32_t public_places, uint32_t private_places) {
  const GameType game(type);
  const PropertyRecord terms[] = {MakeProperty(kSpeedProperty, ToInt(GetValue(kSpeedRule))),
                                  MakeProperty(kJunkProperty, ToInt(GetValue(kJunkRule))),
                                  MakeNetwork(console::SystemQueryDword()), MakeOpen()};
  const auto match = FindMatchSession();
  bool open = false;
  if (match) {
    std::scoped_lock guard(match->lock);
    match->SetKind(type == kRankedMatch ? kRankedSession : kStandardSession);
    if (type == kRankedMatch)
      for (int i = 0; i < 3; ++i) console::SetUserPropertyValue(GetActiveUserIndex(), terms[i]);
    open = match->Host(public_places, private_places, std::size(game.contexts), game.contexts,
                       std::size(terms), terms) == 0;
  }
  if (open) return new MatchLobbyScreen;
  if (const auto active = GetActiveScreen()) active->OpenChild(kOnlineErrorScreen);
  return nullptr;
}

RefPtr<NamedObject> Search(uint32_t type, uint32_t most, uint32_t term_count,
                           const PropertyRecord* terms) {
  const RefPtr<MatchSearchScreen> screen = new MatchSearchScreen;
  if (!screen) return nullptr;
  const GameType game(type);
  screen->SetParameters(most, 0, std::size(game.contexts), game.contexts, term_count, terms);
  return screen;
}

RefPtr<NamedObject> SearchAny(uint32_t type) {
  const PropertyRecord terms[] = {MakeNetwork(console::SystemQueryDword()), MakeOpen()};
  return Search(type, 1, std::size(terms), terms);
}

RefPtr<NamedObject> SearchFiltered(uint32_t type) {
  PropertyRecord terms[4];
  uint32_t count = 0;
  const double junk = GetValue(kWantedJunkRule), speed = GetValue(kWantedSpeedRule);
  if (junk != kAnyJunk) terms[count++] = MakeProperty(kJunkProperty, ToInt(junk));
  if (speed != kAnySpeed) terms[count++] = MakeProperty(kSpeedProperty, ToInt(speed));
  // The more restricted this player's network is, the more open the host's has to be.
  terms[count++] = MakeNetwork(4 - console::SystemQueryDword());
  terms[count++] = MakeOpen();
  return Search(type, kListed, count, terms);
}

}  // namespace

RefPtr<NamedObject> CreateHostRankedScreen() {
  return Host(kRankedMatch, ToWrapped<uint32_t>(GetValue(kPlacesRule)), 0);
}
// Some of the places can be reserved for friends.
RefPtr<NamedObject> CreateHostStandardScreen() {
  const double places = GetValue(kPlacesRule);
  const auto open = GetOrCreateTuningValue(kPublicPlacesRule);
  if (!open) return nullptr;
  if (open->value > places) open->Set(places);
  return Host(kStandardMatch, ToWrapped<uint32_t>(open->value),
              ToWrapped<uint32_t>(places - open->value));
}
RefPtr<NamedObject> CreateSearchRankedScreen() { return SearchFiltered(kRankedMatch); }
RefPtr<NamedObject> CreateSearchStandardScreen() { return SearchFiltered(kStandardMatch); }
RefPtr<NamedObject> CreateQuickMatchRankedScreen() { return SearchAny(kRankedMatch); }
RefPtr<NamedObject> CreateQuickMatchStandardScreen() { return SearchAny(kStandardMatch); }

}  // namespace tavrin
