#pragma once

#include <array>
#include <span>
#include <string>

#include "game/data/key_value_fields.h"
#include "guest/memory.h"

// For some keys, we don't know where the title's image has the text. Tables of fields then say how
// the value of the key begins, and the game's files show which key it is:
//   {'(', Field<&DisplayPanel::hidden_offset>},
namespace tavrin {

// The key at a file's current token, and how its value begins.
struct UnknownKey {
  explicit UnknownKey(const KeyValueFile& file);

  std::string text;
  char form = 0;  // as in KeyText; 0 when no key comes next
};

// Moves past a key and its value.
void SkipField(KeyValueFile* file);

// Says in the log which field of a table a key belongs to, once.
void LogFoundKey(const char* file, const char* key, size_t field);

// Like ReadFields. A value under an unknown key goes to the one field that lacks a key and has such
// values. As long as any field lacks its key, what fits none is passed over: a page without one of
// its pictures is better than none.
template <class T, class Fields>
bool ReadFieldsByForm(KeyValueFile* file, T* record, const Fields& fields) {
  if (ReadFields(file, record, fields)) return true;
  const UnknownKey key(*file);
  if (!key.form) return false;
  const KeyField<T>* found = nullptr;
  int unknown = 0, fitting = 0;
  for (const KeyField<T>& field : fields) {
    if (field.key.address) continue;
    ++unknown;
    if (field.key.form != key.form) continue;
    ++fitting;
    found = &field;
  }
  if (!unknown) return false;
  if (fitting == 1) {
    LogFoundKey(file->path.c_str(), key.text.c_str(), found - std::begin(fields));
    return found->read(file, key.text.c_str(), record);
  }
  SkipField(file);
  return true;
}

// Several fields may have such values. Then the order tells: one below the other, the image has the
// texts that are new to the reader of a record. Looks for the longest row of keys between two
// addresses, and completes the table by them. The files beside the given one show how the value of
// each key begins. A field that has a form and an address keeps its key if these files use it.
void FindKeys(std::span<KeyText* const> keys, guest::Range texts, const char* file);

template <class T, size_t N>
std::array<KeyField<T>, N> FindKeys(const KeyField<T> (&table)[N], guest::Range texts,
                                    const char* file) {
  std::array fields = std::to_array(table);
  std::array<KeyText*, N> keys;
  for (size_t i = 0; i < N; ++i) keys[i] = &fields[i].key;
  FindKeys(keys, texts, file);
  return fields;
}

// The texts on both sides of one in the image.
guest::Address FindTextAbove(guest::Address text);
guest::Address FindTextBelow(guest::Address text);

}  // namespace tavrin
