#include "game/data/string_table.h"

#include <mutex>

#include "console/format.h"
#include "console/system.h"
#include "game/core/globals.h"
#include "game/data/tokenizer.h"
#include "game/engine/file_index.h"
#include "game/engine/game_file.h"
#include "game/engine/resource_cache.h"

namespace tavrin {
namespace {

constexpr title::WideText kOpen{0x82025908}, kClose{0x8202590C};
constexpr char kTextEnd = '}';
constexpr guest::Address kClassRecord = 0x826A2234;

// The units of a file in the console's order, without the mark in front, and with a zero at the
// end.
Vector<WideUnit> ReadUnits(const FileContent& file) {
  Vector<WideUnit> units;
  const uint32_t size = file.size() / sizeof(WideUnit);
  units.resize(size + 1);
  std::memcpy(static_cast<void*>(units.data()), file.data(), size * sizeof(WideUnit));
  if (units[0] == 0xFFFE)
    for (WideUnit& unit : units) unit = __builtin_bswap16(unit);
  if (size) units.erase(units.begin());
  return units;
}

// Reads a key and its text, and puts a zero behind each of them.
bool ReadEntry(StringTable* table, WideTokenCursor* at) {
  const WideUnit* const key = at->token;
  const int32_t length = at->length;
  if (!at->Next() || !at->Is(kOpen, true)) return false;
  at->ScanUntil(kTextEnd);
  const WideUnit* const text = at->token;
  const int32_t text_length = at->length;
  if (!at->Next() || !at->Is(kClose, true)) return false;
  const auto end_at = [table](const WideUnit* unit) {
    table->text[unit - table->text.data()] = u'\0';
  };
  end_at(key + length);
  end_at(text + text_length);
  table->entries.insert({key}, text);
  return true;
}

void StringTableLoad(StringTable* table) {
  if (!table->named) return;
  const FileContent file(table->name());
  if (!file.data()) return;
  Vector<WideUnit> text = ReadUnits(file);

  std::scoped_lock guard(table->lock);
  table->entries.clear();
  if (!table->text.empty()) table->old_texts.push_back(std::move(table->text));
  table->text = std::move(text);
  WideTokenCursor at;
  at.cursor = at.token = table->text.data();
  while (at.Next()) {
    if (ReadEntry(table, &at)) continue;
    guest::LogWarning("%s, line %u: no text between braces; what follows isn't read", table->name(),
                      +at.line);
    break;
  }
}

}  // namespace

bool operator==(const WideKey& a, const WideKey& b) {
  return console::WideCompare(a.text, b.text) == 0;
}
bool operator<(const WideKey& a, const WideKey& b) {
  return console::WideCompare(a.text, b.text) < 0;
}

const WideUnit* StringTable::Find(const char* key) {
  const WideText<256> wide(key);
  std::scoped_lock guard(lock);
  const auto entry = entries.find(WideKey{wide.c_str()});
  return entry == entries.end() ? nullptr : entry->value.get();
}

RefPtr<StringTable> GetLanguageTexts() { return *kLanguageTexts; }

const char* GetLanguageFolder() {
  switch (console::GetSystemLanguage()) {
    case console::Language::kJapanese:
      return title::Text{0x826A21E0};
    case console::Language::kGerman:
      return title::Text{0x826A21D8};
    case console::Language::kFrench:
      return title::Text{0x826A21D0};
    case console::Language::kSpanish:
      return title::Text{0x826A21C8};
    case console::Language::kItalian:
      return title::Text{0x826A21C0};
    case console::Language::kKorean:
      return title::Text{0x826A21B8};
    case console::Language::kChinese:
      return title::Text{0x826A21B0};
    case console::Language::kPortuguese:
      return title::Text{0x826A21A4};
    default:
      return title::Text{0x826A219C};
  }
}

PathBuffer PathForLanguage(const char* format, const char* path) {
  PathBuffer key, own;
  MakePathKey(path, &key);
  console::Format(own, format, GetLanguageFolder(), PathLastComponent(key.c_str()));
  return FileExists(own.c_str()) ? own : PathBuffer(path);
}

RELEASE_AT_END(ResetGlobal(kLanguageTexts));
GUEST_ALIAS(0x821C6B00, StringTableCtor, guest::Construct<StringTable>);
GUEST_ALIAS(0x821C66E8, StringTableDtor, guest::Destruct<StringTable>);
GUEST_ALIAS(0x821C6C10, StringTableDelete, guest::Delete<StringTable>);
GUEST_ALIAS(0x821C67F0, StringTableDeleteThunk, DeleteByName);
GUEST_ALIAS(0x821C67D8, StringTableKind, GetKindOf<StringTable>);
GUEST_ALIAS(0x821C67E0, StringTableStaticRecord, GetClassRecord<kClassRecord>);
GUEST_FUNCTION(0x821C6800, StringTableLoad);
GUEST_ALIAS(0x821C6338, StringTableFind, StringTable::Find);
GUEST_ALIAS(0x8210FAA0, GetOrCreateServiceType18, GetOrLoadResource<StringTable>);
GUEST_ALIAS(0x821C63E8, Vector16Clear, Vector<WideUnit>::clear);
GUEST_ALIAS(0x821B6518, GetLanguageResourceName, GetLanguageFolder);
GUEST_ALIAS(0x821B72D8, GetLocalizedResource, GetLanguageTexts);
GUEST_TABLE(StringTable, 0x82025898, {kGetClassRecord, Fn<GetClassRecord<kClassRecord>>},
            {kGetKind, Fn<GetKindOf<StringTable>>}, {kCompleteLoad, Fn<StringTableLoad>});

}  // namespace tavrin
