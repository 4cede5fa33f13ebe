#pragma once

#include "console/async_block.h"
#include "console/enumerator.h"

namespace console {

// Packages of files: saved games, which the title writes, and additions to the game. Each is a
// folder among the player's data, and a device of its own while the title has it open.

enum class ContentType : uint32_t { kSavedGame = 1, kAddition = 2 };

// There is one storage device.
inline constexpr uint32_t kStorageDevice = 1;

// Names a package.
struct ContentRecord {
  guest::Be<uint32_t> device;
  guest::Be<ContentType> type;
  guest::Be<char16_t> title[128];  // for the player to read
  char file_name[42] = {};
  [[maybe_unused]] char unused_306[2];
};
GUEST_SIZE(ContentRecord, 308);

// Lists packages by name, from a place in the list on; EnumerateNextItems returns their records.
// Fails, and writes nothing, when there are none from there on. The buffer size may be null.
Status CreateContentEnumerator(uint32_t user, uint32_t device, ContentType type, uint32_t first,
                               uint32_t at_once, guest::Be<uint32_t>* buffer_size,
                               guest::Be<Handle>* list);

enum class ContentMode : uint32_t {
  kReplace = 2,  // an empty package, which takes the place of an old one when it is closed
  kOpenExisting = 3,
};
// Opens a package as the device "DRIVE:". Waits while another thread has that name in use.
Status OpenOrCreateContent(uint32_t user, const char* drive, const ContentRecord& record,
                           ContentMode mode);
// A new package is on the disk when this returns kSuccess. If anything went wrong with it, the old
// one stays.
Status CloseContent(const char* drive);
Status XamContentDelete(uint32_t user, const ContentRecord& record);

// The file functions call this when bytes of a file could not be written.
void ReportFailedWrite(const char* file);

// How many bytes a package takes for `data` bytes in `files` files.
uint64_t CalculateContentSize(uint64_t data, uint32_t files);

struct DeviceData {
  guest::Be<uint32_t> device, type;
  guest::Be<uint64_t> total_bytes, free_bytes;
  guest::Be<char16_t> name[28];
};
GUEST_SIZE(DeviceData, 80);
Status XamContentGetDeviceData(uint32_t device, DeviceData* data);

// Lets the player choose a device with enough room. There is only one, so it is chosen at once.
Status XamShowDeviceSelectorUI(uint32_t user, ContentType type, uint32_t flags, uint64_t bytes,
                               guest::Be<uint32_t>* device, AsyncBlock* block);

}  // namespace console
