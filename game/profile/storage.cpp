#include "game/profile/storage.h"

#include <algorithm>
#include <cstring>

#include "console/format.h"
#include "console/time.h"
#include "game/engine/active_user.h"
#include "game/engine/disk_file.h"
#include "game/engine/frame_worker.h"
#include "game/engine/memory_stream.h"
#include "game/profile/console_list.h"

namespace tavrin {
namespace {

constexpr title::Global<Atomic<bool>> kStorageError{0x826F3CD0};
constexpr title::Global<Be<uint32_t>> kSelectedDevice{0x826F3CD4};
constexpr title::Text kDrive{0x820101AC}, kFilePath{0x820101A0};
constexpr uint32_t kForceSelector = 0x200;
constexpr uint32_t kWriterProcessor = 2, kRecordsAtOnce = 50;

PathBuffer GetFilePath(const ContentRecord& record) {
  const Text<sizeof record.file_name + 1> name(
      std::string_view(record.file_name, strnlen(record.file_name, sizeof record.file_name)));
  PathBuffer path;
  console::Format(path, kFilePath, name);
  return path;
}

bool WriteFile(const char* path, const void* data, uint32_t size) {
  DiskFile file;
  return file.Open(path, StreamMode::kWrite) && file.Write(data, size) == size;
}

// The package is on the disk only once it is closed.
bool WritePackage(const ContentRecord& record, const void* data, uint32_t size) {
  if (console::OpenOrCreateContent(GetActiveUserIndex(), kDrive, record,
                                   console::ContentMode::kReplace) != console::kSuccess)
    return false;
  const bool written = WriteFile(GetFilePath(record).c_str(), data, size);
  return console::CloseContent(kDrive) == console::kSuccess && written;
}

void ContentWriteThread(void* parameter) {
  auto* const request = static_cast<ContentWriteRequest*>(parameter);
  if (MemoryStream* const stream = request->stream) {
    WriteContentFile(request->file_name.c_str(), request->title.c_str(), stream->data,
                     stream->GetSize());
    delete stream;
  }
  TrackedDelete(request);
}

}  // namespace

void SelectStorageDevice(uint32_t bytes, bool force) {
  *kSelectedDevice = 0;
  console::AsyncBlock block{};
  console::XamShowDeviceSelectorUI(
      GetActiveUserIndex(), console::ContentType::kSavedGame, force ? kForceSelector : 0,
      console::CalculateContentSize(bytes, 1), kSelectedDevice, &block);
  while (block.status == console::kStillRunning) console::SleepMilliseconds(10);
}

uint32_t GetSelectedDevice() { return *kSelectedDevice; }
void ClearSelectedDevice() { *kSelectedDevice = 0; }
bool IsDevicePromptPending() { return *kStorageError; }
void ClearStorageError() { *kStorageError = false; }

void StartContentWrite(const char* file_name, const WideUnit* title, MemoryStream* stream) {
  void* const memory = TrackedNew(sizeof(ContentWriteRequest));
  if (memory) {
    auto* const request = ::new (memory) ContentWriteRequest;
    request->file_name = file_name;
    request->title = title;
    request->stream = stream;
    if (StartThread(Fn<ContentWriteThread>, request, kWriterProcessor, nullptr)) return;
    TrackedDelete(request);
  }
  delete stream;
  *kStorageError = true;
}

bool WriteContentFile(const char* file_name, const WideUnit* title, const void* data,
                      uint32_t size) {
  if (!*kSelectedDevice) return false;
  ContentRecord record{};
  record.device = *kSelectedDevice;
  record.type = console::ContentType::kSavedGame;
  // A shortened name might be that of another saved game.
  const size_t length = std::strlen(file_name);
  const bool fits = length < sizeof record.file_name;
  if (fits) std::memcpy(record.file_name, file_name, length);
  std::copy_n(title, std::min(WideLength(title), std::size(record.title) - 1), record.title);
  const bool written = fits && WritePackage(record, data, size);
  *kStorageError = !written;
  return written;
}

uint32_t ReadContentFile(const ContentRecord* record, void* to, uint32_t size) {
  if (console::OpenOrCreateContent(GetActiveUserIndex(), kDrive, *record,
                                   console::ContentMode::kOpenExisting) != console::kSuccess)
    return 0;
  uint32_t read = 0;
  {
    DiskFile file;
    if (file.Open(GetFilePath(*record).c_str(), StreamMode::kRead)) read = file.Read(to, size);
  }
  console::CloseContent(kDrive);
  return read;
}

console::Status DeleteContent(const ContentRecord* record) {
  return console::XamContentDelete(GetActiveUserIndex(), *record);
}

void EnumerateSavedContent(Vector<ContentRecord>* records) {
  *records = ListContent(GetActiveUserIndex(), 0, console::ContentType::kSavedGame);
}

Vector<ContentRecord> ListContent(uint32_t user, uint32_t device, console::ContentType type) {
  return ReadConsoleList<ContentRecord>(kRecordsAtOnce, [=](uint32_t first) {
    Be<console::Handle> list;
    console::CreateContentEnumerator(user, device, type, first, kRecordsAtOnce, nullptr, &list);
    return +list;
  });
}

GUEST_FUNCTION(0x82149650, ClearStorageError);
GUEST_FUNCTION(0x82149670, GetSelectedDevice);
GUEST_FUNCTION(0x82149680, SelectStorageDevice);
GUEST_FUNCTION(0x82149938, StartContentWrite);
GUEST_FUNCTION(0x821498A8, ContentWriteThread);
GUEST_FUNCTION(0x82149508, ReadContentFile);
GUEST_FUNCTION(0x82149608, DeleteContent);
GUEST_FUNCTION(0x82149A70, EnumerateSavedContent);

}  // namespace tavrin
