#include "console/notify.h"

#include <algorithm>
#include <deque>
#include <mutex>
#include <vector>

namespace console {
namespace {

struct Listener : HandleObject {
  struct Notice {
    uint32_t id, parameter;
  };

  explicit Listener(uint64_t areas) : areas(areas) {}

  const uint64_t areas;
  std::deque<Notice> notices;
};

struct Listeners {
  std::mutex mutex;  // also for their notices
  std::vector<std::weak_ptr<Listener>> all;
};
Listeners& GetListeners() {
  static auto* const listeners = new Listeners;  // outlives every thread
  return *listeners;
}

}  // namespace

void PostNotification(Notification id, uint32_t parameter) {
  const auto number = static_cast<uint32_t>(id);
  Listeners& listeners = GetListeners();
  std::scoped_lock lock(listeners.mutex);
  std::erase_if(listeners.all, [](const auto& listener) { return listener.expired(); });
  for (const auto& entry : listeners.all) {
    const auto listener = entry.lock();
    if (listener && listener->areas >> (number >> 25) & 1)
      listener->notices.push_back({number, parameter});
  }
}

Handle CreateNotificationListener(uint64_t areas) {
  const auto listener = std::make_shared<Listener>(areas);
  Listeners& listeners = GetListeners();
  std::scoped_lock lock(listeners.mutex);
  listeners.all.push_back(listener);
  return AddHandle(listener);
}

bool XNotifyGetNext(Handle handle, uint32_t kind, guest::Be<uint32_t>* id,
                    guest::Be<uint32_t>* parameter) {
  const auto listener = FindHandle<Listener>(handle);
  if (!listener) return false;
  std::scoped_lock lock(GetListeners().mutex);
  auto& notices = listener->notices;
  const auto next = std::ranges::find_if(
      notices, [kind](const auto& notice) { return !kind || notice.id == kind; });
  if (next == notices.end()) return false;
  *id = next->id;
  *parameter = next->parameter;
  notices.erase(next);
  return true;
}

}  // namespace console
