#include "game/profile/save_data.h"

#include <algorithm>

namespace tavrin {
namespace {

constexpr uint32_t kFirstFreeTheme = 11, kLastFreeTheme = 23;

}  // namespace

SaveData::SaveData() {
  themes.Set(0);
  for (uint32_t theme = kFirstFreeTheme; theme <= kLastFreeTheme; ++theme) themes.Set(theme);
  stages.Set(0);
  std::fill(theme_list + 1, theme_list + kListSize, kListEnd);
}

}  // namespace tavrin
