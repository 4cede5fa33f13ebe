#include "game/engine/tuning_value.h"

#include <algorithm>
#include <mutex>

#include "console/text.h"
#include "game/core/conversion.h"
#include "game/core/globals.h"
#include "game/core/number_text.h"
#include "game/engine/timer_table.h"

namespace tavrin {
namespace {

struct TuningValueRegistry {
  Vector<RefPtr<TuningValue>> values;  // by name
  guest::CriticalSection lock;
};
GUEST_SIZE(TuningValueRegistry, 44);
constexpr title::Global<TuningValueRegistry> kRegistry{0x8270A844};

constexpr title::Global<Be<uint32_t>> kClassRecord{0x826A2760};
const void* TuningValueClassAddress(TuningValue*) { return kClassRecord; }

RefPtr<TuningValue>* LowerBound(const char* name) {
  const auto& values = kRegistry->values;
  return std::lower_bound(values.begin(), values.end(), name,
                          [](const RefPtr<TuningValue>& value, const char* name) {
                            return console::CompareNoCase(value->name(), name) < 0;
                          });
}
bool IsAt(const RefPtr<TuningValue>* place, const char* name) {
  return place != kRegistry->values.end() && !console::CompareNoCase((*place)->name(), name);
}

}  // namespace

TuningValue::TuningValue() { FormatText(); }

void TuningValue::FormatText() {
  if (kind == kNumber) {
    FormatNumberForRegion(ToInt(value), text.data());
  } else if (kind == kChoice) {
    const auto option = ToWrapped<uint32_t>(value);
    if (option < options.size()) text = options[option].text;
  }
}

void TuningValue::Set(double to) {
  const double at_least = to > minimum ? to : +minimum;
  const double clamped = maximum > at_least ? at_least : +maximum;
  if (clamped == value) return;
  value = clamped;
  FormatText();
  change_time = TimerNowSeconds();
}

void TuningValue::SetText(const char* text) {
  kind = kText;
  this->text = text;
  change_time = TimerNowSeconds();
}

void TuningValue::SetObject(RefCountedObject* object) {
  // Two threads that replace the same object would both drop it.
  std::scoped_lock guard(kRegistry->lock);
  kind = kObject;
  if (this->object.get() == object) return;
  this->object = object;
  change_time = TimerNowSeconds();
}

void TuningValue::SetOptions(std::initializer_list<const char*> labels) {
  kind = kChoice;
  minimum = 0;
  maximum = static_cast<double>(labels.size()) - 1;
  options.clear();
  for (const char* label : labels) options.push_back({Text<40>(label)});
}

RefPtr<TuningValue> FindTuningValue(const char* name) {
  std::scoped_lock guard(kRegistry->lock);
  const RefPtr<TuningValue>* const place = LowerBound(name);
  return IsAt(place, name) ? *place : nullptr;
}

RefPtr<TuningValue> GetOrCreateTuningValue(const char* name) {
  std::scoped_lock guard(kRegistry->lock);
  if (auto value = FindTuningValue(name)) return value;
  RefPtr<TuningValue> value = new TuningValue;
  if (value) {
    value->SetName(name);
    RegisterTuningValue(value);
  }
  return value;
}

void RegisterTuningValue(RefPtr<TuningValue> value) {
  std::scoped_lock guard(kRegistry->lock);
  const char* const name = value->name();
  RefPtr<TuningValue>* const place = LowerBound(name);
  if (!IsAt(place, name)) kRegistry->values.insert(place, std::move(value));
}

RELEASE_AT_END(ResetGlobal(kRegistry));
GUEST_ALIAS(0x822173C0, TuningValueInit, guest::Construct<TuningValue>);
GUEST_ALIAS(0x82217550, TuningValueDestroy, guest::Destruct<TuningValue>);
GUEST_ALIAS(0x822175F8, TuningValueDelete, guest::Delete<TuningValue>);
GUEST_FUNCTION(0x82217530, TuningValueClassAddress);
GUEST_ALIAS(0x820E2310, TuningValueSetClamped, TuningValue::Set);
GUEST_ALIAS(0x8210EDF0, TuningValueSetText, TuningValue::SetText);
GUEST_ALIAS(0x8210EE58, TuningValueSetObject, TuningValue::SetObject);
GUEST_ALIAS(0x82215E88, FormatValueText, TuningValue::FormatText);
GUEST_FUNCTION(0x82217B20, FindTuningValue);
GUEST_ALIAS(0x82217C38, LookupTuningValue, FindTuningValue);
GUEST_FUNCTION(0x82217F08, GetOrCreateTuningValue);
GUEST_FUNCTION(0x82217E70, RegisterTuningValue);
GUEST_TABLE(TuningValue, 0x8202FAE8, {kGetClassRecord, Fn<TuningValueClassAddress>});

}  // namespace tavrin
