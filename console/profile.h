#pragma once

#include "console/error.h"
#include "console/property.h"

namespace console {

// What the title keeps in a player's profile. The top four bits of a setting's id are its type, as
// in a property.
struct ProfileSetting {
  guest::Be<uint32_t> source;
  guest::Be<uint32_t> reserved_4;
  guest::Be<uint32_t> user;
  guest::Be<uint32_t> reserved_12;
  guest::Be<uint32_t> id;
  guest::Be<uint32_t> reserved_20;
  Value value;  // +24
};
GUEST_SIZE(ProfileSetting, 40);

struct ProfileSettings {
  guest::Be<uint32_t> count;
  guest::Ptr<ProfileSetting> settings;
};

// Reads one setting, followed by its data. Returns kBufferTooSmall and the size that it needs when
// there is less room, or no buffer at all; kFileNotFound for a setting that was never written.
Status XamUserReadProfileSettings(uint32_t user, uint32_t setting, guest::Be<uint32_t>* size,
                                  ProfileSettings* buffer);
// The same for any player. For all but the local one, only the picture is known.
Status ReadProfileSettingsByXuid(uint64_t player, uint32_t setting, guest::Be<uint32_t>* size,
                                 ProfileSettings* buffer);

// Writes one setting of binary data. It is safe on the disk when this returns kSuccess; otherwise
// the setting keeps its old data.
Status XamUserWriteProfileSettings(uint32_t user, const ProfileSetting& setting);

// For a setting whose data the title doesn't understand. It's missing from then on, and the player
// finds the file beside its place.
void SetProfileSettingAside(uint32_t setting);

// Draws the picture of a player, which setting 0x4064000F names, into a square of linear texels.
Status ReadGamerPictureToTexture(const Value* picture, void* texels, uint32_t row_pitch,
                                 uint32_t rows);

}  // namespace console
