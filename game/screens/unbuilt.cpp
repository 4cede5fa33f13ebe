#include "game/screens/factories.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] RefPtr<NamedObject> CreatePlainScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateOptionListScreen() { return UNBUILT(); }

}  // namespace tavrin
