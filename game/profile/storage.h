#pragma once

#include "console/content.h"
#include "game/core/text.h"
#include "game/core/vector.h"
#include "game/engine/path_buffer.h"

namespace tavrin {

struct MemoryStream;

using console::ContentRecord;

// Games that the player has saved, each in a package of its own on the chosen device.

struct ContentWriteRequest {
  PathBuffer file_name;
  WideText<260> title;              // +260: for the player to read
  guest::Ptr<MemoryStream> stream;  // +780
};
GUEST_SIZE(ContentWriteRequest, 784);

// Lets the player choose a device with room for `bytes`, and waits for the choice. Asks even if
// there is only one device when `force` is set.
void SelectStorageDevice(uint32_t bytes, bool force);
uint32_t GetSelectedDevice();  // 0 for none
void ClearSelectedDevice();

// Whether the player has to be told that something couldn't be stored.
bool IsDevicePromptPending();
void ClearStorageError();

// Writes what is in a stream in the background, and deletes the stream.
void StartContentWrite(const char* file_name, const WideUnit* title, MemoryStream* stream);
// Returns false, and has the player told, when the file couldn't be stored whole. Without a device,
// the player isn't told.
bool WriteContentFile(const char* file_name, const WideUnit* title, const void* data,
                      uint32_t size);
// Returns how many bytes it has read.
uint32_t ReadContentFile(const ContentRecord* record, void* to, uint32_t size);
console::Status DeleteContent(const ContentRecord* record);
// Lists what the active user has saved.
void EnumerateSavedContent(Vector<ContentRecord>* records);

// All packages of a user and kind, in the console's order. Device 0 stands for all devices.
Vector<ContentRecord> ListContent(uint32_t user, uint32_t device, console::ContentType type);

}  // namespace tavrin
