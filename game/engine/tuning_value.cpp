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

TuningValue::TuningValue() { FormatValueText(this); }

void FormatValueText(TuningValue* value) {
  if (value->kind == TuningValue::kNumber) {
    FormatNumberForRegion(ToInt(value->value), value->text.data());
  } else if (value->kind == TuningValue::kChoice) {
    const auto option = ToWrapped<uint32_t>(value->value);
    if (option < value->options.size()) value->text = value->options[option].text;
  }
}

void TuningValueSetClamped(TuningValue* value, double to) {
  const double at_least = to > value->minimum ? to : +value->minimum;
  const double clamped = value->maximum > at_least ? at_least : +value->maximum;
  if (clamped == value->value) return;
  value->value = clamped;
  FormatValueText(value);
  value->change_time = TimerNowSeconds();
}

void TuningValueSetText(TuningValue* value, const char* text) {
  value->kind = TuningValue::kText;
  value->text = text;
  value->change_time = TimerNowSeconds();
}

void TuningValueSetObject(TuningValue* value, RefCountedObject* object) {
  value->kind = TuningValue::kObject;
  if (value->object.get() == object) return;
  value->object = object;
  value->change_time = TimerNowSeconds();
}

void TuningValueSetOptions(TuningValue* value, std::initializer_list<const char*> labels) {
  value->kind = TuningValue::kChoice;
  value->minimum = 0;
  value->maximum = static_cast<double>(labels.size()) - 1;
  value->options.clear();
  for (const char* label : labels) value->options.push_back({Text<40>(label)});
}

RefPtr<TuningValue> FindTuningValue(const char* name) {
  std::scoped_lock lock(kRegistry->lock);
  const RefPtr<TuningValue>* const place = LowerBound(name);
  return IsAt(place, name) ? *place : nullptr;
}

RefPtr<TuningValue> GetOrCreateTuningValue(const char* name) {
  std::scoped_lock lock(kRegistry->lock);
  if (auto value = FindTuningValue(name)) return value;
  RefPtr<TuningValue> value = new TuningValue;
  if (value) {
    value->SetName(name);
    RegisterTuningValue(value);
  }
  return value;
}

void RegisterTuningValue(RefPtr<TuningValue> value) {
  std::scoped_lock lock(kRegistry->lock);
  const char* const name = value->name();
  RefPtr<TuningValue>* const place = LowerBound(name);
  if (!IsAt(place, name)) kRegistry->values.insert(place, std::move(value));
}

RELEASE_AT_END(ResetGlobal(kRegistry));
GUEST_ALIAS(0x822173C0, TuningValueInit, guest::Construct<TuningValue>);
GUEST_ALIAS(0x82217550, TuningValueDestroy, guest::Destruct<TuningValue>);
GUEST_ALIAS(0x822175F8, TuningValueDelete, guest::Delete<TuningValue>);
GUEST_FUNCTION(0x82217530, TuningValueClassAddress);
GUEST_FUNCTION(0x820E2310, TuningValueSetClamped);
GUEST_FUNCTION(0x8210EDF0, TuningValueSetText);
GUEST_FUNCTION(0x8210EE58, TuningValueSetObject);
GUEST_FUNCTION(0x82215E88, FormatValueText);
GUEST_FUNCTION(0x82217B20, FindTuningValue);
GUEST_ALIAS(0x82217C38, LookupTuningValue, FindTuningValue);
GUEST_FUNCTION(0x82217F08, GetOrCreateTuningValue);
GUEST_FUNCTION(0x82217E70, RegisterTuningValue);
GUEST_TABLE(TuningValue, 0x8202FAE8, {kGetClassRecord, Fn<TuningValueClassAddress>});

}  // namespace tavrin
