#include "console/profile.h"

#include <fmt/format.h>

#include <cstring>
#include <filesystem>
#include <string>

#include "console/dialogs.h"
#include "console/player_picture.h"
#include "console/user.h"
#include "runtime/folders.h"
#include "runtime/saved_files.h"

namespace console {
namespace {

constexpr uint32_t kPicture = 0x4064000F;

// Each setting is a file of its own.
std::filesystem::path GetPlace(uint32_t setting) {
  return kiv::GetPaths().user_data_root / "profile" / fmt::format("{:08X}", setting);
}

}  // namespace

Status XamUserReadProfileSettings(uint32_t user, uint32_t setting, guest::Be<uint32_t>* size,
                                  ProfileSettings* buffer) {
  if (const Status status = CheckUser(user)) return status;
  std::error_code error;
  const std::string bytes = kiv::ReadSavedFile(GetPlace(setting), error);
  if (error) return kRequestFailed;
  if (bytes.empty()) return kFileNotFound;
  const auto length = static_cast<uint32_t>(bytes.size());
  const uint32_t needed = sizeof(ProfileSettings) + sizeof(ProfileSetting) + length;
  if (!buffer || *size < needed) {
    *size = needed;
    return kBufferTooSmall;
  }
  auto* const record = ::new (buffer + 1) ProfileSetting;
  void* const data = record + 1;
  std::memcpy(data, bytes.data(), length);
  buffer->count = 1u;
  buffer->settings = record;
  record->user = user;
  record->id = setting;
  record->value.type = ValueType::kBinary;
  record->value.bytes = {length, data};
  return kSuccess;
}

Status ReadProfileSettingsByXuid(uint64_t player, uint32_t setting, guest::Be<uint32_t>* size,
                                 ProfileSettings* buffer) {
  if (setting != kPicture)
    return player == GetLocalPlayerId() ? XamUserReadProfileSettings(0, setting, size, buffer)
                                        : kFileNotFound;
  constexpr uint32_t kNeeded = sizeof(ProfileSettings) + sizeof(ProfileSetting);
  if (!buffer || *size < kNeeded) {
    *size = kNeeded;
    return kBufferTooSmall;
  }
  auto* const record = ::new (buffer + 1) ProfileSetting;
  buffer->count = 1u;
  buffer->settings = record;
  record->id = setting;
  record->value.type = ValueType::kInt64;
  record->value.int64 = static_cast<int64_t>(player);
  return kSuccess;
}

Status XamUserWriteProfileSettings(uint32_t user, const ProfileSetting& setting) {
  if (const Status status = CheckUser(user)) return status;
  if (setting.value.type != ValueType::kBinary) return kInvalidParameter;
  const auto place = GetPlace(setting.id);
  const Value::Bytes& bytes = setting.value.bytes;
  const std::error_code error =
      kiv::WriteSavedFile(place, {static_cast<const char*>(bytes.data.get()), bytes.size});
  if (!error) return kSuccess;
  TellOfLoss(place, error);
  return kRequestFailed;
}

void SetProfileSettingAside(uint32_t setting) {
  kiv::SetAside(GetPlace(setting), "Your progress is damaged, or of another version of the game");
}

Status ReadGamerPictureToTexture(const Value* picture, void* texels, uint32_t row_pitch,
                                 uint32_t rows) {
  if (picture->type != ValueType::kInt64) return kFileNotFound;
  DrawPlayerPicture(static_cast<uint64_t>(+picture->int64), texels, row_pitch, rows);
  return kSuccess;
}

}  // namespace console
