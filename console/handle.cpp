#include "console/handle.h"

#include <mutex>
#include <unordered_map>

#include "guest/function.h"

namespace console {
namespace {

constinit thread_local Status last_error = kSuccess;

struct Handles {
  std::mutex mutex;
  std::unordered_map<Handle, std::shared_ptr<HandleObject>> open;
  Handle next = 4;
};
Handles& GetHandles() {
  static auto* const handles = new Handles;  // outlives every thread
  return *handles;
}

}  // namespace

Status GetLastErrorCode() { return last_error; }
void SetLastErrorCode(Status status) { last_error = status; }

Handle AddHandle(std::shared_ptr<HandleObject> object) {
  Handles& handles = GetHandles();
  std::scoped_lock lock(handles.mutex);
  // Numbers aren't used again for a long time, so that a closed handle stays closed.
  Handle handle;
  do {
    handle = handles.next;
    handles.next += 4;
  } while (!handle || !handles.open.try_emplace(handle, object).second);
  return handle;
}

std::shared_ptr<HandleObject> FindHandleObject(Handle handle) {
  Handles& handles = GetHandles();
  std::scoped_lock lock(handles.mutex);
  const auto found = handles.open.find(handle);
  return found == handles.open.end() ? nullptr : found->second;
}

bool CloseSystemHandle(Handle handle) {
  Handles& handles = GetHandles();
  std::unique_lock lock(handles.mutex);
  const auto closed = handles.open.extract(handle);  // the object ends after the lock
  lock.unlock();
  SetLastErrorCode(closed ? kSuccess : kWrongHandle);
  return !closed.empty();
}

GUEST_FUNCTION(0x8216D2E8, CloseSystemHandle);

}  // namespace console
