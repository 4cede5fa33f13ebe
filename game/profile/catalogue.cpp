#include "game/profile/catalogue.h"

#include <algorithm>

#include "game/core/globals.h"
#include "game/data/game_config.h"
#include "game/engine/content_package.h"
#include "game/profile/save_data.h"

namespace tavrin {
namespace {

// In the order of their numbers. The records belong to the configuration and the packages.
template <class T>
using Catalogue = Vector<Ptr<T>>;
constexpr title::Global<Catalogue<ThemeRecord>> kThemes{0x826F340C};
constexpr title::Global<Catalogue<PathPairEntry>> kStages{0x826F341C};

constexpr uint32_t kSolvedToGoOn = 4;

uint32_t GetId(const ThemeRecord* theme) { return theme->unlock_index; }
uint32_t GetId(const PathPairEntry* stage) { return stage->stage_number; }

// Where the first record lies that isn't below a number.
template <class T>
uint32_t LowerBound(const Catalogue<T>& list, uint32_t id) {
  const auto* const found = std::lower_bound(
      list.begin(), list.end(), id, [](T* record, uint32_t id) { return GetId(record) < id; });
  return static_cast<uint32_t>(found - list.begin());
}

// The place of a record, or the size of the list.
template <class T>
uint32_t Find(const Catalogue<T>& list, uint32_t id) {
  const uint32_t place = LowerBound(list, id);
  return place < list.size() && GetId(list[place]) == id ? place : list.size();
}

// Of two records with the same number, the later one comes first: packages can replace what the
// game has.
template <class T>
void Add(Catalogue<T>* list, const Vector<T>& records) {
  for (T& record : records)
    list->insert(list->begin() + LowerBound(*list, GetId(&record)), Ptr<T>(&record));
}

// Whether a package opens a group: when it begins among the package's first five puzzles.
bool IsOpenedByPackage(uint32_t first_stage) {
  for (const auto& package : *kContentPackages) {
    const Vector<PathPairEntry>& stages = package->manifest.stages;
    if (stages.empty()) continue;
    const uint32_t place = first_stage - stages[0].stage_number;
    if (first_stage >= stages[0].stage_number && place < stages.size())
      return place < kStagesInGroup;
  }
  return false;
}

}  // namespace

void RebuildItemListA() {
  kThemes->clear();
  Add(kThemes.get(), GetGameConfig()->themes);
  for (const auto& package : *kContentPackages) Add(kThemes.get(), package->manifest.themes);
}

void RebuildItemListB() {
  kStages->clear();
  Add(kStages.get(), GetGameConfig()->stages);
  for (const auto& package : *kContentPackages) Add(kStages.get(), package->manifest.stages);
}

uint32_t GetListSizeA() { return kThemes->size(); }
ThemeRecord* GetListItemA(uint32_t index) { return (*kThemes)[index]; }
uint32_t GetListSizeB() { return kStages->size(); }
PathPairEntry* GetListItemB(uint32_t index) { return (*kStages)[index]; }

ThemeRecord* GetItemA(uint32_t id) {
  if (kThemes->empty()) return nullptr;
  const uint32_t place = Find(*kThemes, id);
  return (*kThemes)[place < kThemes->size() ? place : 0];
}

uint32_t NextUnlockedItemA(uint32_t id) {
  const uint32_t size = kThemes->size(), found = Find(*kThemes, id);
  const uint32_t start = found < size ? found : 0;
  for (uint32_t i = 1; i <= size; ++i) {
    const uint32_t next = GetId((*kThemes)[(start + i) % size]);
    if (TestUnlockBitA(next)) return next;
  }
  return id;
}

uint32_t PrevUnlockedItemA(uint32_t id) {
  const uint32_t size = kThemes->size(), start = Find(*kThemes, id);
  for (uint32_t i = 1; i <= size; ++i) {
    const uint32_t previous = GetId((*kThemes)[(start + size - i) % size]);
    if (TestUnlockBitA(previous)) return previous;
  }
  return id;
}

PathPairEntry* GetItemB(uint32_t id) {
  const uint32_t place = Find(*kStages, id);
  return place < kStages->size() ? (*kStages)[place].get() : nullptr;
}

uint32_t NextItemBId(uint32_t id) {
  const uint32_t size = kStages->size(), next = Find(*kStages, id) + 1;
  return size ? GetId((*kStages)[next < size ? next : 0]) : id;
}

uint32_t PrevItemBId(uint32_t id) {
  const uint32_t size = kStages->size(), place = Find(*kStages, id);
  return size ? GetId((*kStages)[(place ? place : size) - 1]) : id;
}

uint32_t GetItemGroup(uint32_t id) { return Find(*kStages, id) / kStagesInGroup; }

bool IsItemGroupOpen(uint32_t group) {
  if (group == 0) return true;
  if (group > kStages->size() / kStagesInGroup) return false;
  const uint32_t first = group * kStagesInGroup;
  if (first >= kStages->size()) return false;
  if (IsOpenedByPackage(GetId((*kStages)[first]))) return true;
  uint32_t solved = 0;
  for (uint32_t stage = first - kStagesInGroup; stage < first; ++stage)
    solved += HasSaveCounter(stage);
  return solved >= kSolvedToGoOn;
}

RELEASE_AT_END(ResetGlobal(kThemes));
RELEASE_AT_END(ResetGlobal(kStages));
GUEST_FUNCTION(0x820EAB70, RebuildItemListA);
GUEST_FUNCTION(0x820EAE60, RebuildItemListB);
GUEST_FUNCTION(0x820E9308, GetListSizeA);
GUEST_FUNCTION(0x820E92D0, GetListItemA);
GUEST_FUNCTION(0x820E93E0, GetListSizeB);
GUEST_FUNCTION(0x820E9410, GetListItemB);
GUEST_FUNCTION(0x820E9E20, GetItemA);
GUEST_FUNCTION(0x820E9EF0, NextUnlockedItemA);
GUEST_FUNCTION(0x820EA038, PrevUnlockedItemA);
GUEST_FUNCTION(0x820EA128, GetItemB);
GUEST_FUNCTION(0x820EA1F0, NextItemBId);
GUEST_FUNCTION(0x820EA2F8, PrevItemBId);
GUEST_FUNCTION(0x820EA408, GetItemGroup);
GUEST_FUNCTION(0x820E9448, IsItemGroupOpen);
GUEST_ALIAS(0x820E8E20, GetEntryCount528, Vector<PathPairEntry>::size);

}  // namespace tavrin
