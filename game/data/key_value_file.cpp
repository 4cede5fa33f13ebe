#include "game/data/key_value_file.h"

#include <algorithm>

namespace tavrin {
namespace {

KeyValueFile* KeyValueFileOpen(void* place, const char* path) {
  return ::new (place) KeyValueFile(path);
}

}  // namespace

KeyValueFile::KeyValueFile(const char* to_read) : path(to_read) {
  if (!Open(path.c_str())) return;
  text = static_cast<char*>(TrackedNew(kCapacity + 1));
  if (text) {
    capacity = kCapacity;
    text[Read(text, kCapacity)] = 0;
    if (GetSize() > kCapacity)
      guest::LogWarning("%s is cut after %u bytes", path.c_str(), kCapacity);
    tokenizer.cursor = tokenizer.token = text.get();
    tokenizer.Next();
  }
  Close();
}

KeyValueFile::~KeyValueFile() {
  TrackedDelete(text);
  text = nullptr;
}

void KeyValueFile::Advance() {
  if (!tokenizer.Next()) at_end = true;
}
void KeyValueFile::Skip(const char* token) {
  if (!IsAt(token)) Report(token);
  Advance();
}
void KeyValueFile::Report(const char* expected) const {
  const int length = std::min<int>(tokenizer.length, 40);
  guest::LogWarning("%s, line %u: %s expected, not %.*s", path.c_str(), +tokenizer.line, expected,
                    length ? length : 7, length ? tokenizer.token.get() : "the end");
}
bool KeyValueFile::Refuse(const char* expected) {
  Report(expected);
  at_end = true;
  return false;
}

bool KeyValueFile::MatchKey(const char* key) {
  if (!tokenizer.Is(key, true)) return false;
  Advance();
  Skip(kSeparator);
  return true;
}

GUEST_FUNCTION(0x820ECA08, KeyValueFileOpen);
GUEST_ALIAS(0x820EBF70, KeyValueFileDestroy, guest::Destruct<KeyValueFile>);
GUEST_ALIAS(0x820ECB58, MatchKey, KeyValueFile::MatchKey);

}  // namespace tavrin
