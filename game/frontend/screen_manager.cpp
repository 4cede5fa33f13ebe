#include "game/frontend/screen_manager.h"

#include <algorithm>

#include "game/core/globals.h"
#include "game/engine/active_user.h"
#include "game/engine/name_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/profile/player_record.h"
#include "game/render/gpu_surface.h"

namespace tavrin {
namespace {

constexpr title::Global<Be<uint64_t>> kLastUser{0x82702DE8};
constexpr title::Global<WeakPtr<ScreenBase>> kActiveScreen{0x82702DF0}, kShownScreen{0x82702E0C};
// Screens that were shown and haven't faded out yet, by address.
constexpr title::Global<Vector<RefPtr<ScreenBase>>> kShownScreens{0x82702DFC};
constexpr title::Global<RefPtr<TuningValue>> kPlayerScore{0x82702E18};
constexpr title::Text kPlayerScoreName{0x820076A8}, kPlayerPictureName{0x820076C0},
    kPlayerNameName{0x820076D4};

bool MayRetire(ScreenBase* screen, const ScreenBase* shown) {
  return screen != shown && !screen->IsBusy() && screen->fade == 0.0f &&
         TimerNowSeconds(0) > screen->activation_time;
}

void RetireScreens(const ScreenBase* shown) {
  auto& screens = *kShownScreens;
  // Of a copy: one that leaves may show others, which have their turn in the next frame.
  for (const auto& screen : Vector<RefPtr<ScreenBase>>(screens)) {
    ScreenFadeStep(screen.get());
    if (!MayRetire(screen.get(), shown)) continue;
    screen->OnLeave();
    DetachFromFrameWorkers(screen);
    screens.erase(std::ranges::find(screens, screen));
  }
}

void ShowPlayerScore(TuningValue* value) {
  TuningValueSetClamped(value, GetPlayerRecord(GetActiveUserIndex()).score);
}

// Layouts show the player by these values.
void RefreshPlayerValues() {
  const uint64_t user = GetActiveUserXuid();
  if (!user || user == *kLastUser) return;
  *kLastUser = user;
  const uint32_t index = GetActiveUserIndex();
  if (const auto name = GetOrCreateTuningValue(kPlayerNameName))
    TuningValueSetText(name.get(), GetPlayerRecord(index).name.c_str());
  if (const auto picture = GetOrCreateTuningValue(kPlayerPictureName))
    TuningValueSetObject(picture.get(), GetPlayerRecord(index).picture.get());
  if (const auto score = GetOrCreateTuningValue(kPlayerScoreName)) ShowPlayerScore(score.get());
}

}  // namespace

RefPtr<ScreenBase> GetShownScreen() { return kShownScreen->Lock(); }
RefPtr<ScreenBase> GetActiveScreen() { return kActiveScreen->Lock(); }

void ScreenManagerUpdate() {
  const RefPtr<ScreenBase> shown = GetShownScreen();
  *kActiveScreen = shown ? GetCurrentChildOrSelf(shown.get()) : nullptr;
  RetireScreens(shown.get());
  RefreshPlayerValues();
  if (!*kPlayerScore) *kPlayerScore = GetOrCreateTuningValue(kPlayerScoreName);
  if (*kPlayerScore) ShowPlayerScore(kPlayerScore->get());
}

void NotifyShownScreen(uint32_t id, uint32_t parameter) {
  if (const auto screen = GetShownScreen()) screen->OnNotification(id, parameter);
}

RELEASE_AT_END(ResetGlobal(kActiveScreen); ResetGlobal(kShownScreen); ResetGlobal(kShownScreens);
               ResetGlobal(kPlayerScore));
GUEST_FUNCTION(0x821A5820, ScreenManagerUpdate);
GUEST_FUNCTION(0x821A5700, GetActiveScreen);
GUEST_FUNCTION(0x821A5740, GetShownScreen);
GUEST_FUNCTION(0x821A5788, NotifyShownScreen);

}  // namespace tavrin
