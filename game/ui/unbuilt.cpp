#include "game/ui/display_panel_list.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] RefPtr<NamedObject> CreateDisplayUpdateService() { return UNBUILT(); }

}  // namespace tavrin
