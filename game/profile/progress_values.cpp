#include <mutex>

#include "console/format.h"
#include "game/engine/resource_cache.h"
#include "game/engine/tuning_value.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/ui/display_panel.h"

// Menus and layouts show the player's progress by these tuning values.
namespace tavrin {
namespace {

constexpr title::Text kCredits{0x8200FEC0}, kTotalScore{0x8200CFC4};
constexpr title::Text kGroupCleared{0x82010018}, kStageCleared{0x8201000C};
constexpr uint32_t kGroupValues = 32, kStageValues = 128;
constexpr uint32_t kStagesOfGroupValue = 4;

constexpr title::Text kSummaryPanel{0x8200FFE8}, kSummary{0x8200FFE0};
constexpr uint32_t kSummaryText = 3;

void Publish(const char* name, double to) { SetValue(GetOrCreateTuningValue(name), to); }

void Publish(title::Text format, uint32_t number, bool cleared) {
  Text<64> name;
  console::Format(name, format, number);
  Publish(name.c_str(), cleared);
}

bool IsGroupCleared(uint32_t group) {
  for (uint32_t i = 0; i < kStagesOfGroupValue; ++i)
    if (!IsPuzzleSolved(group * kStagesOfGroupValue + i)) return false;
  return true;
}

// How many puzzles are solved of all that there are. The panel may not be loaded yet.
void ShowSummary() {
  const auto panel = FindResource<DisplayPanel>(kSummaryPanel);
  if (!panel || panel->texts.size() <= kSummaryText) return;
  Text<64> text;
  console::Format(text, kSummary, CountSolvedPuzzles(), GetPuzzleCount());
  panel->SetTextByKey(kSummaryText, text.c_str());
}

}  // namespace

void PublishCredits() { Publish(kCredits, GetSaveData()->credits); }

void PublishProgressValues() {
  for (uint32_t i = 0; i < kGroupValues; ++i) Publish(kGroupCleared, i + 2, IsGroupCleared(i));
  for (uint32_t i = 0; i < kStageValues; ++i) Publish(kStageCleared, i + 1, IsPuzzleSolved(i));
  Publish(kTotalScore, SumPuzzleScores());
  PublishCredits();
  ShowSummary();
}

void AddCredits(uint32_t amount) {
  std::scoped_lock guard(SaveLock());
  Be<uint32_t>& credits = GetSaveData()->credits;
  const uint64_t sum = uint64_t{credits} + amount;
  credits = sum < SaveData::kMostCredits ? static_cast<uint32_t>(sum) : SaveData::kMostCredits;
  PublishCredits();
}

GUEST_FUNCTION(0x82148778, PublishProgressValues);
GUEST_FUNCTION(0x82147FF8, AddCredits);

}  // namespace tavrin
