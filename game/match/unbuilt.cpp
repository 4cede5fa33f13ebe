#include "game/match/match_session.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] RefPtr<NamedObject> CreateMatchSession() { return UNBUILT(); }

}  // namespace tavrin
