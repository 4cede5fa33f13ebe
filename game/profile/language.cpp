#include "game/profile/language.h"

#include "console/system.h"
#include "game/data/string_table.h"
#include "game/engine/resource_cache.h"
#include "game/profile/achievements.h"
#include "game/scene/text_element.h"

namespace tavrin {
namespace {

constexpr auto kLastLanguage = static_cast<uint32_t>(console::Language::kPortuguese);

constexpr title::Global<Atomic<console::Language>> kLoadedLanguage{0x82702E50};

const char* FindTextFile(console::Language language) {
  switch (language) {
    case console::Language::kJapanese:
      return title::Text{0x82023918};
    case console::Language::kGerman:
      return title::Text{0x820238F8};
    case console::Language::kFrench:
      return title::Text{0x820238D8};
    case console::Language::kSpanish:
      return title::Text{0x820238B8};
    case console::Language::kItalian:
      return title::Text{0x82023898};
    case console::Language::kKorean:
      return title::Text{0x82023878};
    case console::Language::kChinese:
      return title::Text{0x8202384C};
    case console::Language::kPortuguese:
      return title::Text{0x82023828};
    default:
      return title::Text{0x82023808};
  }
}

RefPtr<StringTable> LoadTexts(console::Language language) {
  return GetOrLoadResource<StringTable>(FindTextFile(language), true);
}

}  // namespace

void LoadLocalizedResources() {
  const console::Language language = console::GetSystemLanguage();
  if (kLoadedLanguage->Exchange(language) == language) return;
  RefPtr<StringTable> texts = LoadTexts(language);
  // The copy of the game may have been made for other countries.
  for (uint32_t other = 1; !texts && other <= kLastLanguage; ++other)
    texts = LoadTexts(static_cast<console::Language>(other));
  *kLanguageTexts = texts;
  TextSetStringTable(texts);
  if (*kLanguageTexts) NameAchievements(kLanguageTexts->get());
}

GUEST_FUNCTION(0x821B7328, LoadLocalizedResources);

}  // namespace tavrin
