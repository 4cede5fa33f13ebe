#include "game/match/match_player_record.h"
#include "game/match/match_session.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] RefPtr<NamedObject> CreateMatchSession() { return UNBUILT(); }
[[gnu::weak]] void InitGameRecord50000(MatchPlayerRecord*) { UNBUILT(); }
[[gnu::weak]] void MatchPlayerRecordSetRank(MatchPlayerRecord*, uint16_t) { UNBUILT(); }
[[gnu::weak]] void MatchPlayerRecordRefreshPanel(MatchPlayerRecord*) { UNBUILT(); }
[[gnu::weak]] Vector3 MatchPlayerRecordPanelPosition(const MatchPlayerRecord*) { return UNBUILT(); }

}  // namespace tavrin
