#include "game/engine/hot_reload.h"

#include <mutex>

#include "console/file.h"
#include "console/text_stream.h"
#include "game/core/title.h"
#include "game/engine/content_package.h"
#include "game/engine/file_index.h"
#include "game/engine/resource_cache.h"

namespace tavrin {
namespace {

constexpr title::Global<Be<bool>> kFirstPoll{0x826A2708};
constexpr title::Global<console::FileTime> kLastPoll{0x8270A3A0}, kThisPoll{0x8270A398};
constexpr title::Text kWriteText{0x8202F680}, kNameLine{0x82017EDC};

bool IsWrittenSince(const char* path, const console::FileTime& since) {
  console::FindData data;
  const console::Handle search = console::FindFirstFile(path, &data);
  if (search == console::kInvalidHandle) return false;
  console::CloseSystemHandle(search);
  return console::CompareTimeStamps(&data.last_write_time, &since) >= 0;
}

// Whether the file that the resource comes from was written since then.
bool IsChanged(Resource* resource, const console::FileTime& since) {
  PathBuffer source, full;
  resource->GetSourcePath(&source);
  ResolveGamePath(&full, FileExists(source.c_str()) ? source.c_str() : resource->name());
  return IsWrittenSince(full.c_str(), since);
}

}  // namespace

bool WasWrittenSince(const char* path, console::FileTime* last_call) {
  console::FileTime now;
  console::QuerySystemTime(&now);
  if (*last_call == 0u) *last_call = now;
  const bool written = IsWrittenSince(path, *last_call);
  *last_call = now;
  return written;
}

void PollResourceFiles() {
  if (*kFirstPoll) {
    console::QuerySystemTime(kLastPoll);
    *kFirstPoll = false;
  }
  console::QuerySystemTime(kThisPoll);
  std::scoped_lock guard(ResourceCacheLock());
  for (int32_t i = 0; i < ResourceCacheCount(); ++i) {
    const RefPtr<Resource> resource = ResourceCacheAt(i);
    if (!resource || !resource->text || !IsChanged(resource.get(), *kLastPoll)) continue;
    resource->named = true;
    ResourceRequestLoad(resource);
  }
  *kLastPoll = *kThisPoll;
}

void WriteLoadedResourceList(const char* path) {
  const console::Handle file = console::OpenTextStream(path, kWriteText);
  if (!file) return;
  {
    std::scoped_lock guard(ResourceCacheLock());
    for (int32_t i = 0; i < ResourceCacheCount(); ++i) {
      const RefPtr<Resource> resource = ResourceCacheAt(i);
      if (resource && resource->named) console::PrintTo(file, kNameLine, resource->name());
    }
  }
  console::CloseTextStream(file);
}

GUEST_FUNCTION(0x82213D58, WriteLoadedResourceList);
GUEST_FUNCTION(0x82213B78, PollResourceFiles);

}  // namespace tavrin
