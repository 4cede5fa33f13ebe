#include "game/profile/stat_table.h"

#include <algorithm>
#include <cstring>

#include "game/core/number_text.h"

namespace tavrin {
namespace {

constexpr uint32_t kResults = 3;
constexpr title::Global<char[24]> kResultTexts{0x82011A38};
constexpr title::Global<char[36]> kLabelKeys{0x82011A80};
constexpr title::Global<Be<uint32_t>> kResultKeys{0x826A048C};  // the addresses of those texts
constexpr title::Global<Be<uint32_t>> kPlayRows{0x826A0498}, kMatchRows{0x826A0558},
    kVersusRows{0x826A0610};

void Limit(Be<uint32_t>* counter) { *counter = std::min<uint32_t>(*counter, StatTable::kMost); }

bool IsBestValue(uint32_t statistic) {
  return kStatPlace <= statistic && statistic <= kStatJunkSent;
}

StatTable* StatTableClear(StatTable* table) { return ::new (table) StatTable; }

uint32_t StatRowCountA() { return GetPlayStatRows().count; }
uint32_t StatRowA(uint32_t i) { return kPlayRows[i]; }
uint32_t StatRowCountB() { return GetMatchStatRows().count; }
uint32_t StatRowB(uint32_t i) { return kMatchRows[i]; }
uint32_t StatRowCountC() { return GetVersusStatRows().count; }
uint32_t StatRowC(uint32_t i) { return kVersusRows[i]; }
const Be<uint32_t>* StatRowHeaderC() { return kResultKeys; }

}  // namespace

void StatTable::Add(uint32_t statistic, uint32_t value) {
  Be<uint32_t>& counter = (*this)[statistic];
  counter += value;
  Limit(&counter);
}
void StatTable::RaiseTo(uint32_t statistic, uint32_t value) {
  Be<uint32_t>& counter = (*this)[statistic];
  counter = std::max<uint32_t>(counter, value);
  Limit(&counter);
}
void StatTable::Merge(const StatTable& source) {
  for (uint32_t i = 0; i < kCount; ++i) {
    const uint32_t value = source.counters[i];
    IsBestValue(i) ? RaiseTo(i, value) : Add(i, value);
  }
}

void StatTable::Format(uint32_t statistic, char* text) const {
  const uint32_t value = (*this)[statistic];
  if (statistic == kStatResult)
    std::strcpy(text, kResultTexts[std::min(value, kResults - 1)]);
  else
    FormatNumberForRegion(static_cast<int32_t>(value), text);
}
const char* StatLabelKey(uint32_t statistic) { return kLabelKeys[statistic % StatTable::kCount]; }

StatRows GetPlayStatRows() { return {kPlayRows, 48}; }
StatRows GetMatchStatRows() { return {kMatchRows, 46}; }
StatRows GetVersusStatRows() { return {kVersusRows, 47}; }

GUEST_ALIAS(0x82151470, StatDefinition, StatLabelKey);
GUEST_FUNCTION(0x821514B0, StatTableClear);
GUEST_FUNCTION(0x821514C0, StatRowCountA);
GUEST_FUNCTION(0x821514C8, StatRowA);
GUEST_FUNCTION(0x821514E0, StatRowCountB);
GUEST_FUNCTION(0x821514E8, StatRowB);
GUEST_FUNCTION(0x82151500, StatRowCountC);
GUEST_FUNCTION(0x82151508, StatRowC);
GUEST_FUNCTION(0x82151520, StatRowHeaderC);
GUEST_ALIAS(0x82151530, StatTableInit, StatTableClear);
GUEST_ALIAS(0x82151568, FormatStatValue, StatTable::Format);
GUEST_ALIAS(0x821515C0, StatRaiseTo, StatTable::RaiseTo);
GUEST_ALIAS(0x82151618, StatAdd, StatTable::Add);
GUEST_ALIAS(0x82151668, StatTableMerge, StatTable::Merge);

}  // namespace tavrin
