#pragma once

#include "game/core/ref_counted_object.h"
#include "game/core/text.h"
#include "game/core/vector.h"

namespace tavrin {

struct GpuSurface;

// One of a player's friends, as the console lists them.
struct ContactRecord {
  guest::Packed<uint64_t> user_id;
  uint8_t unused_8[188];
};
GUEST_SIZE(ContactRecord, 196);

// The player at a pad.
struct PlayerRecord {
  Be<bool> present;
  Be<uint64_t> user_id;            // +8
  Text<16> name;                   // +16
  Be<int32_t> score;               // +32: what the player has earned in all games
  RefPtr<GpuSurface> picture;      // +36: may be null
  Vector<ContactRecord> contacts;  // +40
};
GUEST_SIZE(PlayerRecord, 56);

// Copies, as other threads refresh the records.
PlayerRecord GetPlayerRecord(uint32_t user);
Text<16> GetPlayerName(uint32_t user);
RefPtr<GpuSurface> GetPlayerPicture(uint32_t user);
int32_t GetPlayerScore(uint32_t user);

// A player's friends, read again from the console.
Vector<ContactRecord> ReadPlayerContactList(uint32_t user);

// The second reads the records of new players again, or all of them after a call of the first.
void MarkPlayersChanged();
void RefreshPlayerRecords();

}  // namespace tavrin
