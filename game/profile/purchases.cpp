#include "game/profile/purchases.h"

#include <mutex>

#include "game/core/globals.h"
#include "game/data/game_config.h"
#include "game/profile/achievements.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/scene/definition.h"

namespace tavrin {
namespace {

// Effects that tell the player how a purchase went.
enum Outcome { kBought, kTooPoor, kOwned, kOutcomes };
constexpr title::Global<WeakPtr<Definition>> kEffects{0x826F3C4C};
constexpr title::Float kEffectX{0x8200CE90};

void Announce(Outcome outcome) { PlayEffect(kEffects[outcome].Lock(), {kEffectX, 0.5f, 0}); }

bool Pay(uint32_t price) {
  std::scoped_lock guard(SaveLock());
  Be<uint32_t>& credits = GetSaveData()->credits;
  if (price > credits) {
    Announce(kTooPoor);
    return false;
  }
  credits -= price;
  PublishCredits();
  return true;
}

// Numbers come from text files. An item whose number doesn't fit into the progress can't be sold.
template <uint32_t kWords>
bool HasPlace(const UnlockSet<kWords>&, uint32_t item, const char* what) {
  if (item < UnlockSet<kWords>::kSize) return true;
  guest::LogWarning("%s %u can't be bought: the highest number is %u", what, item,
                    UnlockSet<kWords>::kSize - 1);
  return false;
}

bool HasAllThemes() {
  for (const ThemeRecord& theme : GetGameConfig()->themes)
    if (!OwnsTheme(theme.unlock_index)) return false;
  return true;
}

void AddOwnedTheme(uint32_t theme) {
  ChangeProgress([=](SaveData* save) { save->themes.Set(theme); });
  if (HasAllThemes()) AwardAchievementAsync(kAwardAllThemes);
}

void AddOwnedPicture(uint32_t picture) {
  AwardGamerPictureAsync(GetGameConfig()->picture_offers[picture].picture_id);
  ChangeProgress([=](SaveData* save) { save->pictures.Set(picture); });
}

void Select(int32_t entry, uint32_t (*next)(uint32_t)) {
  if (entry < 0 || entry >= CountThemeList()) return;
  ChangeProgress([=](SaveData* save) {
    uint8_t& theme = save->theme_list[entry];
    theme = static_cast<uint8_t>(next(theme));
  });
}

}  // namespace

void BindPurchaseEffects() {
  const ShopLook& spec = GetGameConfig()->shop_carousel;
  kEffects[kBought] = FindDefinition(spec.bought_effect.c_str()).get();
  kEffects[kTooPoor] = FindDefinition(spec.refused_effect.c_str()).get();
  kEffects[kOwned] = FindDefinition(spec.owned_effect.c_str()).get();
}

// Paying and owning happen in one step, in case another thread saves the progress meanwhile.
void BuyTheme(uint32_t theme) {
  std::scoped_lock guard(SaveLock());
  if (OwnsTheme(theme)) return Announce(kOwned);
  const ThemeRecord* const record = GetTheme(theme);
  if (!record || record->unlock_index != theme) return;
  if (!HasPlace(GetSaveData()->themes, theme, "theme") || !Pay(record->price)) return;
  AddOwnedTheme(theme);
  Announce(kBought);
}

void BuyPicture(uint32_t picture) {
  std::scoped_lock guard(SaveLock());
  const Vector<PictureOfferEntry>& offers = GetGameConfig()->picture_offers;
  if (picture >= offers.size()) return;
  if (OwnsPicture(picture)) {
    AddOwnedPicture(picture);  // the player may have lost it
    return Announce(kOwned);
  }
  if (!HasPlace(GetSaveData()->pictures, picture, "picture") || !Pay(offers[picture].price)) return;
  AddOwnedPicture(picture);
  Announce(kBought);
}

void BuySolution(uint32_t puzzle) {
  std::scoped_lock guard(SaveLock());
  if (OwnsSolution(puzzle)) return Announce(kOwned);
  const PuzzleRecord* const record = GetPuzzle(puzzle);
  if (!record) return;
  if (!HasPlace(GetSaveData()->solutions, puzzle, "puzzle") || !Pay(record->stage_price)) return;
  ChangeProgress([=](SaveData* save) { save->solutions.Set(puzzle); });
  Announce(kBought);
}

void ReplaceByNextTheme(int32_t entry) { Select(entry, NextOwnedTheme); }
void ReplaceByPreviousTheme(int32_t entry) { Select(entry, PreviousOwnedTheme); }

RELEASE_AT_END(ResetGlobal(kEffects, kOutcomes));
GUEST_ALIAS(0x821480B8, GrantUnlockA, BuyTheme);
GUEST_ALIAS(0x821482C8, GrantUnlockB, BuyPicture);
GUEST_ALIAS(0x82148540, GrantUnlockC, BuySolution);
GUEST_ALIAS(0x821472C8, SelectNextOwnedItem, ReplaceByNextTheme);
GUEST_ALIAS(0x82147370, SelectPreviousOwnedItem, ReplaceByPreviousTheme);

}  // namespace tavrin
