#include "game/data/key_value_fields.h"

#include <span>

#include "console/format.h"

namespace tavrin {
namespace {

constexpr title::Text kHexPrefix{0x820021B8};
constexpr title::Text kElementKey{0x82002640};
constexpr title::Text kFalse{0x820102C0}, kNo{0x8200D0F4};

template <class T>
bool ReadWholeNumber(KeyValueFile* file, Be<T>* to) {
  const Tokenizer& tokenizer = file->tokenizer;
  if (!IsIntegerString(tokenizer.token, tokenizer.length)) return file->Refuse("a whole number");
  *to = static_cast<T>(console::ToInteger(tokenizer.token));
  file->Advance();
  return true;
}

template <template <class> class Scalar, class T>
bool ReadNumber(KeyValueFile* file, Scalar<T>* to) {
  if (!file->tokenizer.IsNumber()) return file->Refuse("a number");
  *to = static_cast<T>(console::ToDouble(file->tokenizer.token));
  file->Advance();
  return true;
}

// Each token between the brackets is one number. Without brackets there is a value, but an unknown
// one.
template <class T>
bool ReadNumbers(KeyValueFile* file, T* vector) {
  if (!file->IsAt(kVectorOpen)) {
    file->Refuse(kVectorOpen);
    file->tokenizer.Next();
    return true;
  }
  file->Advance();
  const std::span numbers(reinterpret_cast<Be<float>*>(vector), sizeof(T) / sizeof(float));
  for (Be<float>& number : numbers) {
    number = static_cast<float>(console::ToDouble(file->tokenizer.token));
    file->Advance();
  }
  file->Skip(kVectorClose);
  return true;
}

}  // namespace

bool FindValue(KeyValueFile* file, const char* key) {
  return !file->at_end && file->text && (!key || file->MatchKey(key));
}

bool ReadBareValue(KeyValueFile* file, Be<uint8_t>* to) { return ReadWholeNumber(file, to); }
bool ReadBareValue(KeyValueFile* file, Be<int32_t>* to) { return ReadWholeNumber(file, to); }
bool ReadBareValue(KeyValueFile* file, Be<float>* to) { return ReadNumber(file, to); }
bool ReadBareValue(KeyValueFile* file, Atomic<float>* to) { return ReadNumber(file, to); }
bool ReadBareValue(KeyValueFile* file, Be<double>* to) { return ReadNumber(file, to); }
bool ReadBareValue(KeyValueFile* file, Vector2* to) { return ReadNumbers(file, to); }
bool ReadBareValue(KeyValueFile* file, Vector3* to) { return ReadNumbers(file, to); }
bool ReadBareValue(KeyValueFile* file, Vector4* to) { return ReadNumbers(file, to); }
bool ReadBareValue(KeyValueFile* file, Colour* to) { return ReadNumbers(file, to); }

bool ReadBareValue(KeyValueFile* file, Be<uint32_t>* to) {
  const char* const token = file->tokenizer.token;
  const bool hex = console::CompareNoCase(token, kHexPrefix, 2) == 0;
  *to = hex ? console::ToUnsigned(token + 2, 16) : console::ToUnsigned(token);
  file->Advance();
  return true;
}

bool ReadBareValue(KeyValueFile* file, Be<bool>* to) {
  *to = !file->IsAt(kFalse) && !file->IsAt(kNo);
  file->Advance();
  return true;
}

bool ReadBareText(KeyValueFile* file, char* to, uint32_t capacity) {
  if (!file->IsAt(kQuote)) file->Report(kQuote);
  file->tokenizer.ScanUntil('"');
  if (file->tokenizer.length >= static_cast<int64_t>(capacity)) file->Report("a shorter text");
  file->tokenizer.CopyText(to, capacity);
  file->Advance();
  file->Skip(kQuote);
  return true;
}

Text<16> MakeElementKey(uint32_t index) {
  Text<16> key;
  console::Format(key, kElementKey, index);
  return key;
}

void ReportRest(const KeyValueFile* file) {
  if (!file->at_end && file->tokenizer.length != 0) file->Report("a known key");
}

GUEST_ALIAS(0x820ECC00, ReadStringValue, ReadValue<PathBuffer>);
GUEST_ALIAS(0x820ECD08, ReadFloat2Value, ReadValue<Vector2>);
GUEST_ALIAS(0x820ECE28, ReadFloat3Value, ReadValue<Vector3>);
GUEST_ALIAS(0x820ECF70, ReadFloat4Value, ReadValue<Vector4>);
GUEST_ALIAS(0x820ED0D8, ReadIntValue, ReadValue<Be<int32_t>>);
GUEST_ALIAS(0x820ED190, ReadUIntValue, ReadValue<Be<uint32_t>>);
GUEST_ALIAS(0x820ED250, ReadFloatValue, ReadValue<Be<float>>);
GUEST_ALIAS(0x8214A370, ReadBoolValue, ReadValue<Be<bool>>);
GUEST_ALIAS(0x82150A70, ReadDoubleValue, ReadValue<Be<double>>);
GUEST_ALIAS(0x820EFE90, ReadStringList, ReadValue<Vector<PathBuffer>>);
GUEST_ALIAS(0x820F0068, ReadVector3List, ReadValue<Vector<Vector3>>);

}  // namespace tavrin
