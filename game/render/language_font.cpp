#include "game/render/language_font.h"

#include "console/system.h"
#include "game/data/settings_object.h"
#include "game/engine/resource_cache.h"

namespace tavrin {
namespace {

const char* NameForLanguage(const char* name) {
  switch (console::GetSystemLanguage()) {
    case console::Language::kJapanese:
      return GetSettings()->font_language_2.c_str();
    case console::Language::kKorean:
      return GetSettings()->font_language_7.c_str();
    case console::Language::kChinese:
      return GetSettings()->font_language_8.c_str();
    default:
      return name;
  }
}

}  // namespace

RefPtr<Font> LoadFontForLanguage(const char* name, bool load_now) {
  const auto font = GetOrLoadResource<Font>(NameForLanguage(name), load_now);
  // A copy of the game for other countries has neither that font nor texts that need it.
  return font ? font : GetOrLoadResource<Font>(name, load_now);
}

RefPtr<Font> GetFontForLanguage(const char* name) { return LoadFontForLanguage(name, false); }

void PreloadFonts() {
  for (const auto& listed : GetSettings()->fonts) {
    const auto font = GetOrLoadResource<Font>(listed.font_name.c_str(), true);
    if (!font) continue;
    font->spacing = 0;  // whatever the settings say
    font->space_width = 1;
  }
}

GUEST_ALIAS(0x8219CE68, LoadFontByName, GetOrLoadResource<Font>);
GUEST_ALIAS(0x8219E128, LoadByNameForLanguage, LoadFontForLanguage);
GUEST_ALIAS(0x8219E1B8, GetByNameForLanguage, GetFontForLanguage);
GUEST_FUNCTION(0x8219E010, PreloadFonts);

}  // namespace tavrin
