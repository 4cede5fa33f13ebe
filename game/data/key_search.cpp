#include "game/data/key_search.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <map>
#include <mutex>
#include <set>
#include <vector>

#include "game/core/characters.h"
#include "game/engine/preload.h"
#include "guest/log.h"

namespace tavrin {
namespace {

constexpr size_t kShortest = 3;  // shorter texts may be numbers

// Texts begin on a word, one right behind the other.
constexpr guest::Address RoomOfText(size_t length) { return (length / 4 + 1) * 4; }

// The longest row of keys in a part of the image, the uppermost first.
std::vector<guest::Address> FindLongestRow(guest::Range texts) {
  std::vector<guest::Address> row, longest;
  for (guest::Address at = texts.start; at < texts.end;) {
    const std::string_view text(title::Text{at});
    if (text.size() >= kShortest && std::ranges::none_of(text, IsKeyBreakChar))
      row.push_back(at);
    else
      row.clear();
    if (row.size() > longest.size()) longest = row;
    const bool is_text = std::ranges::all_of(text, [](unsigned char c) { return std::isprint(c); });
    at += is_text ? RoomOfText(text.size()) : 4;
  }
  std::ranges::reverse(longest);
  return longest;
}

// How the values of all keys begin in a file and those beside it.
std::map<std::string, char> ReadForms(const char* path) {
  std::map<std::string, char> forms;
  const std::string folder(path, PathLastComponent(path));
  for (const PathBuffer& beside : FindFilesToPreload(folder.c_str(), nullptr))
    for (KeyValueFile file(beside.c_str()); file.text && !file.at_end; file.Advance())
      if (const UnknownKey key(file); key.form) forms.emplace(key.text, key.form);
  return forms;
}

}  // namespace

UnknownKey::UnknownKey(const KeyValueFile& file) {
  Tokenizer ahead = file.tokenizer;
  if (file.at_end || !ahead.length || !std::isalpha(static_cast<unsigned char>(*ahead.token)))
    return;
  text.assign(ahead.token, ahead.length);
  ahead.Next();
  if (!ahead.Is(kSeparator, true) || !ahead.Next()) return;
  const auto is_at = [&](const char* token) { return ahead.Is(token, true); };
  form = is_at(kQuote)        ? '"'
         : is_at(kVectorOpen) ? '('
         : is_at(kOpenBrace)  ? '{'
         : ahead.IsNumber()   ? '0'
                              : 'a';
}

void SkipField(KeyValueFile* file) {
  file->Report("a known key");
  file->Advance();
  int depth = 0;
  do {
    file->Advance();
    if (file->IsAt(kQuote)) {
      file->tokenizer.ScanUntil('"');
      file->Advance();
    }
    depth += file->IsAt(kOpenBrace) || file->IsAt(kVectorOpen);
    depth -= file->IsAt(kCloseBrace) || file->IsAt(kVectorClose);
  } while (depth > 0 && !file->at_end);
  file->Advance();
}

void LogFoundKey(const char* file, const char* key, size_t field) {
  static std::mutex mutex;
  static std::set<std::string> told;
  const char* const extension = std::strrchr(file, '.');
  const std::string line = "\"" + std::string(key) + "\" is key " + std::to_string(field) +
                           " of a record in *" + (extension ? extension : "");
  if (std::scoped_lock guard(mutex); told.insert(line).second) guest::Log("%s", line.c_str());
}

void FindKeys(std::span<KeyText* const> keys, guest::Range texts, const char* file) {
  const std::vector<guest::Address> row = FindLongestRow(texts);
  const std::map<std::string, char> forms = ReadForms(file);
  std::vector<size_t> fields;  // whose keys may be in the row
  for (size_t i = 0; i < keys.size(); ++i)
    if (keys[i]->form && !(keys[i]->address && forms.contains(std::string(*keys[i]))))
      fields.push_back(i);
  const auto fits = [&](size_t text, const KeyText& key) {
    if (text >= row.size()) return false;
    const auto found = forms.find(std::string(title::Text{row[text]}));
    return found == forms.end() || found->second == key.form ||
           (found->second == '0' && key.form == 'a');
  };

  // Tries each set of fields with the texts from each place on. A first key counts double.
  std::vector<std::pair<size_t, guest::Address>> best;
  int best_score = 0;
  for (size_t start = 0; start < row.size(); ++start)
    for (uint32_t set = 1; set < 1u << fields.size(); ++set) {
      std::vector<std::pair<size_t, guest::Address>> found;
      int score = 0;
      for (size_t i = 0; i < fields.size(); ++i) {
        if (!(set >> i & 1)) continue;
        const KeyText& key = *keys[fields[i]];
        if (!fits(start + found.size(), key)) break;
        found.emplace_back(fields[i], row[start + found.size()]);
        score += key.address ? 1 : 2;
      }
      if (score <= best_score) continue;
      best_score = score;
      best = found;
    }
  for (const auto& [field, text] : best) {
    LogFoundKey(file, title::Text{text}, field);
    keys[field]->address = text;
  }
}

guest::Address FindTextAbove(guest::Address text) {
  return text + RoomOfText(std::strlen(title::Text{text}));
}
guest::Address FindTextBelow(guest::Address text) {
  guest::Address start = text - 4;
  const auto goes_on_below = [&] {
    return std::ranges::none_of(std::string_view(title::Text{start - 4}, 4), IsKeyBreakChar);
  };
  while (goes_on_below()) start -= 4;
  return start;
}

}  // namespace tavrin
