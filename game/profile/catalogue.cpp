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
constexpr title::Global<Catalogue<PuzzleRecord>> kPuzzles{0x826F341C};

constexpr uint32_t kSolvedToGoOn = 4;

uint32_t GetId(const ThemeRecord* theme) { return theme->unlock_index; }
uint32_t GetId(const PuzzleRecord* puzzle) { return puzzle->stage_number; }

// The place of the first record whose number isn't lower.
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

// If two records have the same number, the later one comes first: packages can replace what the
// game has.
template <class T>
void Add(Catalogue<T>* list, const Vector<T>& records) {
  for (T& record : records)
    list->insert(list->begin() + LowerBound(*list, GetId(&record)), Ptr<T>(&record));
}

// Whether a package opens a group: when it begins among the package's first five puzzles.
bool IsOpenedByPackage(uint32_t first_puzzle) {
  for (const auto& package : *kContentPackages) {
    const Vector<PuzzleRecord>& puzzles = package->manifest.stages;
    if (puzzles.empty()) continue;
    const uint32_t place = first_puzzle - puzzles[0].stage_number;
    if (first_puzzle >= puzzles[0].stage_number && place < puzzles.size())
      return place < kPuzzlesInGroup;
  }
  return false;
}

}  // namespace

void RebuildThemeList() {
  kThemes->clear();
  Add(kThemes.get(), GetGameConfig()->themes);
  for (const auto& package : *kContentPackages) Add(kThemes.get(), package->manifest.themes);
}

void RebuildPuzzleList() {
  kPuzzles->clear();
  Add(kPuzzles.get(), GetGameConfig()->stages);
  for (const auto& package : *kContentPackages) Add(kPuzzles.get(), package->manifest.stages);
}

uint32_t GetThemeCount() { return kThemes->size(); }
ThemeRecord* GetThemeAt(uint32_t index) { return (*kThemes)[index]; }
uint32_t GetPuzzleCount() { return kPuzzles->size(); }
PuzzleRecord* GetPuzzleAt(uint32_t index) { return (*kPuzzles)[index]; }

ThemeRecord* GetTheme(uint32_t id) {
  if (kThemes->empty()) return nullptr;
  const uint32_t place = Find(*kThemes, id);
  return (*kThemes)[place < kThemes->size() ? place : 0];
}

uint32_t NextOwnedTheme(uint32_t id) {
  const uint32_t size = kThemes->size(), found = Find(*kThemes, id);
  const uint32_t start = found < size ? found : 0;
  for (uint32_t i = 1; i <= size; ++i) {
    const uint32_t next = GetId((*kThemes)[(start + i) % size]);
    if (OwnsTheme(next)) return next;
  }
  return id;
}

uint32_t PreviousOwnedTheme(uint32_t id) {
  const uint32_t size = kThemes->size(), start = Find(*kThemes, id);
  for (uint32_t i = 1; i <= size; ++i) {
    const uint32_t previous = GetId((*kThemes)[(start + size - i) % size]);
    if (OwnsTheme(previous)) return previous;
  }
  return id;
}

PuzzleRecord* GetPuzzle(uint32_t id) {
  const uint32_t place = Find(*kPuzzles, id);
  return place < kPuzzles->size() ? (*kPuzzles)[place].get() : nullptr;
}

uint32_t NextPuzzle(uint32_t id) {
  const uint32_t size = kPuzzles->size(), next = Find(*kPuzzles, id) + 1;
  return size ? GetId((*kPuzzles)[next < size ? next : 0]) : id;
}

uint32_t PreviousPuzzle(uint32_t id) {
  const uint32_t size = kPuzzles->size(), place = Find(*kPuzzles, id);
  return size ? GetId((*kPuzzles)[(place ? place : size) - 1]) : id;
}

uint32_t GetPuzzlePlace(uint32_t id) { return Find(*kPuzzles, id); }

uint32_t GetPuzzleGroup(uint32_t id) { return GetPuzzlePlace(id) / kPuzzlesInGroup; }

bool IsPuzzleGroupOpen(uint32_t group) {
  if (group == 0) return true;
  if (group > kPuzzles->size() / kPuzzlesInGroup) return false;
  const uint32_t first = group * kPuzzlesInGroup;
  if (first >= kPuzzles->size()) return false;
  if (IsOpenedByPackage(GetId((*kPuzzles)[first]))) return true;
  uint32_t solved = 0;
  for (uint32_t place = first - kPuzzlesInGroup; place < first; ++place)
    solved += IsPuzzleSolved(GetId((*kPuzzles)[place]));
  return solved >= kSolvedToGoOn;
}

RELEASE_AT_END(ResetGlobal(kThemes));
RELEASE_AT_END(ResetGlobal(kPuzzles));
GUEST_ALIAS(0x820EAB70, RebuildItemListA, RebuildThemeList);
GUEST_ALIAS(0x820EAE60, RebuildItemListB, RebuildPuzzleList);
GUEST_ALIAS(0x820E9308, GetListSizeA, GetThemeCount);
GUEST_ALIAS(0x820E92D0, GetListItemA, GetThemeAt);
GUEST_ALIAS(0x820E93E0, GetListSizeB, GetPuzzleCount);
GUEST_ALIAS(0x820E9410, GetListItemB, GetPuzzleAt);
GUEST_ALIAS(0x820E9E20, GetItemA, GetTheme);
GUEST_ALIAS(0x820E9EF0, NextUnlockedItemA, NextOwnedTheme);
GUEST_ALIAS(0x820EA038, PrevUnlockedItemA, PreviousOwnedTheme);
GUEST_ALIAS(0x820EA128, GetItemB, GetPuzzle);
GUEST_ALIAS(0x820EA1F0, NextItemBId, NextPuzzle);
GUEST_ALIAS(0x820EA2F8, PrevItemBId, PreviousPuzzle);
GUEST_ALIAS(0x820EA408, GetItemGroup, GetPuzzleGroup);
GUEST_ALIAS(0x820E9448, IsItemGroupOpen, IsPuzzleGroupOpen);
GUEST_ALIAS(0x820E8E20, GetEntryCount528, Vector<PuzzleRecord>::size);

}  // namespace tavrin
