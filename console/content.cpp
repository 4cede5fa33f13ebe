#include "console/content.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstring>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "console/package_store.h"
#include "console/text.h"
#include "console/user.h"
#include "guest/function.h"
#include "guest/thread.h"
#include "runtime/file_system.h"
#include "runtime/folders.h"
#include "runtime/log.h"
#include "runtime/saved_files.h"

namespace console {
namespace {

namespace fs = std::filesystem;
using kiv::filesystem::GetFileSystem;

constexpr std::chrono::seconds kPatience{10};  // with each thread that has a name in use

PackageStore& GetStore(ContentType type) {
  static std::mutex mutex;
  static auto* const stores = new std::map<fs::path, PackageStore>;  // outlives every thread
  const fs::path folder =
      kiv::GetPaths().user_data_root / (type == ContentType::kSavedGame ? "saves" : "additions");
  std::scoped_lock lock(mutex);
  return stores->try_emplace(folder, folder).first->second;
}

// Empty when the record's name can't be that of a folder.
std::string GetName(const ContentRecord& record) {
  const std::string name(record.file_name, strnlen(record.file_name, sizeof record.file_name));
  return name.starts_with('.') || name.find_first_of("/\\:") != name.npos ? "" : name;
}

Status Report(std::error_code error, const std::string& name) {
  if (!error) return kSuccess;
  kiv::LogError("krnl", "Can't write the package {}: {}", name, error.message());
  return kRequestFailed;
}

// A package that is open as a device.
struct Drive {
  PackageStore& store;
  std::string package;
  std::optional<kiv::Saving> saving;  // only of a new one
  uint32_t thread;                    // that opened it
  bool failed = false;
};
struct Drives {
  std::mutex mutex;
  std::condition_variable closed;
  std::map<std::string, Drive> open;
};
Drives& GetDrives() {
  static auto* const drives = new Drives;  // outlives every thread
  return *drives;
}

class ContentList : public Enumerator {
 public:
  ContentList(ContentType type, std::vector<std::string> names, uint32_t at_once)
      : type_(type), names_(std::move(names)), at_once_(at_once) {}

  Status Next(void* buffer, uint32_t size, guest::Be<uint32_t>* count) override {
    std::scoped_lock lock(mutex_);
    const size_t now =
        std::min<size_t>({names_.size() - next_, at_once_, size / sizeof(ContentRecord)});
    for (size_t i = 0; i < now; ++i)
      ::new (static_cast<ContentRecord*>(buffer) + i) ContentRecord(Describe(names_[next_++]));
    *count = static_cast<uint32_t>(now);
    return now ? kSuccess : kNoMoreFiles;
  }

 private:
  ContentRecord Describe(const std::string& name) const {
    ContentRecord record;
    record.device = kStorageDevice;
    record.type = type_;
    CopyIfFits(record.file_name, sizeof record.file_name, name.c_str());
    const std::string title = GetStore(type_).ReadTitle(name);
    if (title.size() == sizeof record.title)
      std::memcpy(record.title, title.data(), title.size());
    else
      std::copy_n(name.begin(), std::min(name.size(), std::size(record.title) - 1), record.title);
    return record;
  }

  const ContentType type_;
  const std::vector<std::string> names_;
  const uint32_t at_once_;
  std::mutex mutex_;
  size_t next_ = 0;
};

}  // namespace

Status CreateContentEnumerator(uint32_t user, uint32_t device, ContentType type, uint32_t first,
                               uint32_t at_once, guest::Be<uint32_t>* buffer_size,
                               guest::Be<Handle>* list) {
  if (const Status status = CheckUser(user)) return status;
  std::vector<std::string> names = GetStore(type).List();
  std::erase_if(names, [](const std::string& name) {
    return name.size() >= sizeof ContentRecord::file_name;
  });
  if (first >= names.size() || (device != 0 && device != kStorageDevice)) return kNoMoreFiles;
  names.erase(names.begin(), names.begin() + first);
  if (buffer_size) *buffer_size = at_once * uint32_t{sizeof(ContentRecord)};
  *list = AddHandle(std::make_shared<ContentList>(type, std::move(names), at_once));
  return kSuccess;
}

Status OpenOrCreateContent(uint32_t user, const char* name, const ContentRecord& record,
                           ContentMode mode) {
  if (const Status status = CheckUser(user)) return status;
  const std::string package = GetName(record);
  if (package.empty()) return kInvalidParameter;
  Drives& drives = GetDrives();
  const uint32_t thread = guest::ThreadNumber();
  std::unique_lock lock(drives.mutex);
  const auto is_busy = [&] {
    const auto other = drives.open.find(name);
    return other != drives.open.end() && other->second.thread != thread;
  };
  while (is_busy() && drives.closed.wait_for(lock, kPatience) == std::cv_status::no_timeout) {
  }
  if (drives.open.contains(name)) return kAlreadyExists;

  PackageStore& store = GetStore(record.type);
  std::optional<kiv::Saving> saving;
  fs::path files = store.GetFiles(package);
  if (mode == ContentMode::kReplace) {
    saving.emplace();
    std::error_code error;
    const std::string_view title(reinterpret_cast<const char*>(record.title), sizeof record.title);
    files = store.Begin(package, title, error);
    if (error) return Report(error, package);
  }
  if (GetFileSystem().RegisterDevice(std::string(name) + ":", files)) {
    drives.open.insert({name, {store, package, std::move(saving), thread}});
    return kSuccess;
  }
  if (saving) store.Drop(package);
  return kFileNotFound;
}

Status CloseContent(const char* name) {
  Drives& drives = GetDrives();
  std::scoped_lock lock(drives.mutex);
  const auto open = drives.open.extract(name);
  if (!open) return kFileNotFound;
  GetFileSystem().Unregister(std::string(name) + ":");
  drives.closed.notify_all();
  const Drive& drive = open.mapped();
  if (!drive.saving) return kSuccess;
  Status status = kRequestFailed;
  if (drive.failed) {
    kiv::LogError("krnl", "Can't write all of the package {}; it is left out", drive.package);
    drive.store.Drop(drive.package);
  } else {
    status = Report(drive.store.Complete(drive.package), drive.package);
  }
  return status;
}

Status XamContentDelete(uint32_t user, const ContentRecord& record) {
  if (const Status status = CheckUser(user)) return status;
  const std::string name = GetName(record);
  if (name.empty()) return kInvalidParameter;
  return GetStore(record.type).Remove(name) ? kFileNotFound : kSuccess;
}

void ReportFailedWrite(const char* file) {
  Drives& drives = GetDrives();
  std::scoped_lock lock(drives.mutex);
  for (auto& [name, drive] : drives.open) {
    if (std::string_view(file).starts_with(GetFileSystem().Resolve(name + ":").string()))
      drive.failed = true;
  }
}

uint64_t CalculateContentSize(uint64_t data, uint32_t files) {
  constexpr uint64_t kBlock = 4096, kHashes = 170;  // hashes that a block of them holds
  const auto hash_blocks = [](uint64_t blocks) { return (blocks + kHashes - 1) / kHashes; };
  const uint64_t directory = (uint64_t{files} * 128 + 8318) / 8192 * 8192;
  const uint64_t blocks = (data + kBlock - 1) / kBlock + directory / kBlock;
  const uint64_t first = hash_blocks(blocks), second = blocks > kHashes ? hash_blocks(first) : 0;
  const uint64_t third = second >= 2;
  return kBlock * (2 * (first + second + third) + blocks + 26);
}

Status XamContentGetDeviceData(uint32_t device, DeviceData* data) {
  if (device != kStorageDevice) return kFileNotFound;
  std::error_code error;
  const fs::path& folder = kiv::GetPaths().user_data_root;
  fs::create_directories(folder, error);
  const fs::space_info space = fs::space(folder, error);
  if (error) return kRequestFailed;
  *data = {};
  data->device = device;
  data->type = 1u;  // a hard disk
  data->total_bytes = space.capacity;
  data->free_bytes = space.available;
  return kSuccess;
}

Status XamShowDeviceSelectorUI(uint32_t user, ContentType, uint32_t, uint64_t,
                               guest::Be<uint32_t>* device, AsyncBlock* block) {
  const Status status = CheckUser(user);
  if (status == kSuccess) *device = kStorageDevice;
  block->Finish(status, status);
  return status ? status : kStillRunning;
}

GUEST_FUNCTION(0x8216D3E8, CreateContentEnumerator);
GUEST_FUNCTION(0x8216D3F0, XamContentGetDeviceData);

}  // namespace console
