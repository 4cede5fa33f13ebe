#include "game/match/match_player_panel.h"
#include "game/match/match_session.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] RefPtr<NamedObject> CreateMatchSession() { return UNBUILT(); }
[[gnu::weak]] void SessionSetStandingsVisible(MatchSession*, bool) { UNBUILT(); }
[[gnu::weak]] MatchPlayerPanel::MatchPlayerPanel() { UNBUILT(); }
[[gnu::weak]] MatchPlayerPanel::~MatchPlayerPanel() { UNBUILT(); }
[[gnu::weak]] void MatchPlayerPanelSetNumber(MatchPlayerPanel*, int32_t) { UNBUILT(); }
[[gnu::weak]] void MatchPlayerPanelSetName(MatchPlayerPanel*, const WideUnit*) { UNBUILT(); }
[[gnu::weak]] void MatchPlayerPanelSetCounter(MatchPlayerPanel*, uint32_t) { UNBUILT(); }
[[gnu::weak]] void MatchPlayerPanelAddItems(MatchPlayerPanel*, Vector<CardPair>, int32_t) {
  UNBUILT();
}

}  // namespace tavrin
