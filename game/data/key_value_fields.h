#pragma once

#include "game/core/title.h"
#include "game/core/vector.h"
#include "game/core/vector3.h"
#include "game/data/key_value_file.h"

// Reads the values of a text file into the fields of game objects. A record lists its keys in a
// table, in the order in which they are tried, and has a member function that the readers of blocks
// and lists find:
//
//   constexpr KeyField<LightRecord> kFields[] = {
//       {0x820021FC, Field<&LightRecord::position>},
//       {0x820021EC, Field<&LightRecord::ambient>},
//   };
//   bool LightRecord::ReadFields(KeyValueFile* file) {
//     return tavrin::ReadFields(file, this, kFields);
//   }
//
// A token matches every key that it is the beginning of. In the sample title, therefore, no key of
// a table may be the beginning of another; a test checks that.
namespace tavrin {

// The forms of values, by the type that they are read into. These functions take the value at the
// current token and move past it. Anything else ends the file: nothing after it is read.
bool ReadBareValue(KeyValueFile* file, Be<uint8_t>* to);
bool ReadBareValue(KeyValueFile* file, Be<int32_t>* to);
bool ReadBareValue(KeyValueFile* file, Be<uint32_t>* to);  // takes anything for a number; also 0x1F
bool ReadBareValue(KeyValueFile* file, Be<float>* to);
bool ReadBareValue(KeyValueFile* file, Atomic<float>* to);
bool ReadBareValue(KeyValueFile* file, Be<double>* to);
bool ReadBareValue(KeyValueFile* file, Be<bool>* to);  // true but for "false" and "no"
bool ReadBareValue(KeyValueFile* file, Vector2* to);   // (1 0.5)
bool ReadBareValue(KeyValueFile* file, Vector3* to);
bool ReadBareValue(KeyValueFile* file, Vector4* to);
bool ReadBareValue(KeyValueFile* file, Colour* to);
bool ReadBareText(KeyValueFile* file, char* to, uint32_t capacity);  // "text"
template <size_t N>
bool ReadBareValue(KeyValueFile* file, Text<N>* to) {
  return ReadBareText(file, to->data(), N);
}
template <class T>
requires std::is_enum_v<T>
bool ReadBareValue(KeyValueFile* file, Be<T>* to) {  // its number
  return ReadBareValue(file, reinterpret_cast<Be<std::underlying_type_t<T>>*>(to));
}
template <class T>
bool ReadBareValue(KeyValueFile* file, Vector<T>* list);  // { 0 = value 1 = value }

// Braces around lists and blocks, brackets around vectors, and quotes around texts.
inline constexpr title::Text kOpenBrace{0x82002258}, kCloseBrace{0x82002254};
inline constexpr title::Text kVectorOpen{0x820021B4}, kVectorClose{0x820021B0};
inline constexpr title::Text kQuote{0x820021AC};

// The key of a list's element.
Text<16> MakeElementKey(uint32_t index);

// Whether the key comes next, or any value when there is no key. Then moves to the value.
bool FindValue(KeyValueFile* file, const char* key);

template <class T>
concept KeyRecord = requires(T* record, KeyValueFile* file) {
  record->ReadFields(file);
};

// Reads a value of any type, also a list or a record in braces, if its key comes next. Without a
// key (null) it reads the value alone. False when it read nothing, or a list only in part.
template <class T>
bool ReadValue(KeyValueFile* file, const char* key, T* to) {
  if (!FindValue(file, key)) return false;
  if constexpr (KeyRecord<T>) {
    const bool braces = key || file->IsAt(kOpenBrace);
    if (braces) file->Skip(kOpenBrace);
    while (to->ReadFields(file)) {
    }
    if (braces) file->Skip(kCloseBrace);
    return true;
  } else {
    return ReadBareValue(file, to);
  }
}

// The key of each element is its number. Any other key ends the list early, and so does the closing
// brace of an empty one: what came before stays, and the function returns false.
template <class T>
bool ReadBareValue(KeyValueFile* file, Vector<T>* list) {
  file->Skip(kOpenBrace);
  list->clear();
  do {
    T element{};
    const Text<16> key = MakeElementKey(list->size());
    if (!file->IsAt(key.c_str())) file->Report(key.c_str());
    if (!ReadValue(file, key.c_str(), &element)) return false;
    list->push_back(std::move(element));
  } while (!file->IsAt(kCloseBrace));
  file->Skip(kCloseBrace);
  return true;
}

// Names a field in a table. Where a type's own reader isn't the right one, another function
// follows; for one element of an array, its number.
template <auto kField, auto kHow = nullptr>
struct FieldName {};
template <auto kField, auto kHow = nullptr>
inline constexpr FieldName<kField, kHow> Field;

// The text of a key in the title's image. Where that isn't known, key_search.h finds it by the form
// of its values: '"', '(' and '{' begin one, '0' stands for numbers and 'a' for words.
struct KeyText {
  constexpr KeyText(guest::Address address, char form = 0) : address(address), form(form) {}
  constexpr KeyText(char form) : form(form) {}
  operator const char*() const { return address ? title::Text{address} : ""; }

  guest::Address address = 0;
  char form;
};

// A key and what it fills in a record.
template <class T>
struct KeyField {
  using Reader = bool(KeyValueFile* file, const char* key, T* record);

  template <auto kField, auto kHow>
  constexpr KeyField(KeyText key, FieldName<kField, kHow>)
      : key(key), read([](KeyValueFile* file, const char* text, T* record) {
          if constexpr (std::is_null_pointer_v<decltype(kHow)>)
            return ReadValue(file, text, &(record->*kField));
          else if constexpr (std::is_integral_v<decltype(kHow)>)
            return ReadValue(file, text, &(record->*kField)[kHow]);
          else
            return kHow(file, text, &(record->*kField));
        }) {}
  constexpr KeyField(KeyText key, Reader* read) : key(key), read(read) {}

  KeyText key;
  Reader* read;
};

// Tries each key once, in the table's order, and tells whether it read any. The caller repeats it
// until nothing is read, so a file may have its keys in any order.
template <class T, class Fields>
bool ReadFields(KeyValueFile* file, T* record, const Fields& fields) {
  bool any = false;
  for (const KeyField<T>& field : fields) {
    const char* const key = field.key;
    const char* const token = file->tokenizer.token;
    if (token && *token == *key) any |= field.read(file, key, record);
  }
  return any;
}
// The same for a record that has a base, after the keys of that.
template <class Base, class T, class Fields>
bool ReadFieldsAfter(KeyValueFile* file, T* record, const Fields& fields) {
  const bool any = record->Base::ReadFields(file);
  return ReadFields(file, record, fields) || any;
}

// Logs where reading has stopped, if that is before the file's end.
void ReportRest(const KeyValueFile* file);

// Reads a file that consists of one record's keys, in any order. False when it read nothing.
template <KeyRecord T>
bool ReadAllFields(KeyValueFile* file, T* record) {
  bool any = false;
  while (!file->at_end && record->ReadFields(file)) any = true;
  ReportRest(file);
  return any;
}

}  // namespace tavrin
