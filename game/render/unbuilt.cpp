#include "game/render/resource_classes.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] RefPtr<NamedObject> CreateFont() { return UNBUILT(); }

}  // namespace tavrin
