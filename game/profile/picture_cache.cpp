#include "game/profile/picture_cache.h"

#include <cstring>
#include <mutex>

#include "console/texture_tools.h"
#include "game/core/globals.h"
#include "game/profile/profile_setting.h"
#include "game/render/gpu_surface.h"

namespace tavrin {
namespace {

constexpr title::Global<PictureCache> kCache{0x82702E58};
constexpr uint32_t kPictureSetting = 0x4064000F;
constexpr uint32_t kMostPictures = 200;  // more only while all of them are shown
constexpr uint32_t kPictureSize = 64, kLinearColour = 0x18280086;

}  // namespace

guest::CriticalSection& PlayerLock() { return kCache->lock; }

RefPtr<GpuSurface> LoadGamerPicture(uint64_t player) {
  const ProfileSettingReader setting(player, kPictureSetting);
  if (!setting) return nullptr;
  const RefPtr<GpuSurface> picture =
      new GpuSurface(kPictureSize, kPictureSize, 1, 0, kLinearColour, 0);
  if (!picture || !picture->GetTexture() || !picture->memory) return picture;
  console::LevelDescription level;
  console::GetTextureLevelDescription(picture->GetTexture(), 0, &level);
  std::memset(picture->memory, 0, level.row_pitch * kPictureSize);
  const bool read = console::ReadGamerPictureToTexture(&*setting, picture->memory, level.row_pitch,
                                                       kPictureSize) == console::kSuccess;
  std::scoped_lock guard(PlayerLock());
  auto& pictures = kCache->pictures;
  for (auto each = pictures.begin(); pictures.size() >= kMostPictures && each != pictures.end();)
    each = each->value && each->value->reference_count > 1 ? ++each : pictures.erase(each);
  pictures.insert(player, nullptr).first->value = read ? picture : nullptr;
  return picture;
}

RefPtr<GpuSurface> FindCachedPicture(uint64_t player) {
  std::scoped_lock guard(PlayerLock());
  const auto found = kCache->pictures.find(player);
  return found == kCache->pictures.end() ? nullptr : found->value;
}

void ForgetCachedPicture(uint64_t player) {
  std::scoped_lock guard(PlayerLock());
  const auto found = kCache->pictures.find(player);
  if (found != kCache->pictures.end()) kCache->pictures.erase(found);
}

RELEASE_AT_END(ResetGlobal(kCache));
GUEST_FUNCTION(0x821B7768, LoadGamerPicture);
GUEST_FUNCTION(0x821B71D8, FindCachedPicture);

}  // namespace tavrin
