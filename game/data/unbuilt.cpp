#include "game/data/string_table.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] const WideUnit* StringTableFind(StringTable*, const char*) { return UNBUILT(); }
[[gnu::weak]] RefPtr<StringTable> GetLocalizedResource() { return UNBUILT(); }
[[gnu::weak]] const char* GetLanguageResourceName() { return UNBUILT(); }
[[gnu::weak]] PathBuffer PathForLanguage(const char*, const char*) { return UNBUILT(); }
[[gnu::weak]] bool operator==(const WideKey&, const WideKey&) { return UNBUILT(); }
[[gnu::weak]] bool operator<(const WideKey&, const WideKey&) { return UNBUILT(); }

}  // namespace tavrin
