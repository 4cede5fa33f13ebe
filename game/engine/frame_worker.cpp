#include "game/engine/frame_worker.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "console/thread.h"
#include "console/time.h"
#include "game/core/globals.h"
#include "game/engine/name_registry.h"
#include "game/engine/timer_table.h"

namespace tavrin {
namespace {

constexpr title::Global<Vector<Ptr<FrameWorker>>> kWorkers{0x8270A87C};
constexpr title::Global<guest::CriticalSection> kPlayerPassLock{0x8270A8B8};
constexpr uint32_t kProcessors = 6;
constexpr double kShortestPass = 0.001;  // in seconds

uint32_t UpdateCount() { return static_cast<uint32_t>(TimerGetUpdateCount()); }

void FrameWorkerRemoveObject(FrameWorker* worker, NamedObjectBase* object) {
  std::scoped_lock guard(worker->object_lock);
  for (auto* objects : {&worker->new_objects, &worker->objects}) {
    const auto place = std::ranges::find(*objects, object, &RefPtr<NamedObjectBase>::get);
    if (place != objects->end()) objects->erase(place);
  }
}

// Starts new objects, then updates all. They run without the lock, as they look up other objects:
// that takes the registry's lock, and a thread that adds an object here holds it.
void UpdateObjects(FrameWorker* worker, uint32_t frame) {
  std::unique_lock lock(worker->object_lock);
  while (!worker->new_objects.empty()) {
    const auto added = std::exchange(worker->new_objects, {});
    lock.unlock();
    for (const auto& object : added)
      if (object) StartObjectTree(object.get());
    lock.lock();
  }
  const auto objects = worker->objects;
  lock.unlock();
  for (const auto& object : objects)
    if (object) UpdateObjectTree(object.get(), frame);
}

void FrameWorkerProcess(FrameWorker* worker, uint32_t frame) {
  UpdateObjects(worker, frame);
  std::scoped_lock guard(worker->removal_lock);
  for (; !worker->removals.empty(); worker->removals.pop_back())
    FrameWorkerRemoveObject(worker, worker->removals.back());
}

void FrameWorkerMain(FrameWorker* worker) {
  while (worker->running) {
    const double start = TimerNowSeconds();
    FrameWorkerProcess(worker, UpdateCount());
    const uint32_t frame = UpdateCount();
    worker->frame = frame;
    // The worker that draws has waited for its picture already.
    if (!worker->synchronised && TimerNowSeconds() - start > kShortestPass) continue;
    // A worker in step with the frames waits for the next one here.
    do {
      console::SleepMilliseconds(1);
    } while (worker->synchronised && worker->running && frame == UpdateCount());
  }
  worker->thread = 0;
}

void StartFrameWorker(FrameWorker* worker) {
  worker->running = true;
  if (StartThread(Fn<FrameWorkerMain>, worker, worker->index % kProcessors, &worker->thread))
    return;
  guest::LogError("frame worker %u has no thread", +worker->index);
  worker->running = false;
}

void FrameWorkerRequestStop(FrameWorker* worker) { worker->running = false; }
bool FrameWorkerThreadAlive(FrameWorker* worker) { return worker->thread != 0; }

// Held while a match calls its players.
void LockPlayerPass() { kPlayerPassLock->lock(); }
void UnlockPlayerPass() { kPlayerPassLock->unlock(); }

}  // namespace

bool StartThread(FunctionPtr<void(void*)> entry, void* parameter, uint32_t processor,
                 Atomic<uint32_t>* number) {
  const console::Handle thread =
      console::BeginThread(0, 0, entry, parameter, console::kCreateSuspended, number);
  if (!thread) return false;
  console::SetThreadProcessor(thread, std::min(processor, kProcessors - 1));
  console::ResumeThreadByHandle(thread);
  return console::CloseSystemHandle(thread);
}

void FrameWorker::AddObject(RefPtr<NamedObjectBase> object) {
  {
    std::scoped_lock guard(removal_lock);
    removals.erase(std::remove(removals.begin(), removals.end(), object.get()), removals.end());
  }
  std::scoped_lock guard(object_lock);
  if (std::ranges::find(objects, object) != objects.end()) return;
  new_objects.push_back(object);
  objects.push_back(std::move(object));
}

void FrameWorker::QueueRemoval(RefPtr<NamedObjectBase> object) {
  std::scoped_lock guard(removal_lock);
  removals.push_back(object.get());
}

Vector<Ptr<FrameWorker>>& GetFrameWorkers() { return *kWorkers; }

FrameWorker* GetFrameWorker(uint32_t index) {
  Vector<Ptr<FrameWorker>>& workers = *kWorkers;
  const auto place = std::ranges::lower_bound(workers, index, {},
                                              [](FrameWorker* worker) { return +worker->index; });
  if (place != workers.end() && (*place)->index == index) return *place;
  auto* const worker = new FrameWorker(index);
  if (!worker) return nullptr;
  workers.insert(place, worker);
  if (index) StartFrameWorker(worker);
  return worker;
}

void RunFrameWorkers() {
  Vector<Ptr<FrameWorker>>& workers = *kWorkers;
  for (uint32_t i = 0; i < workers.size(); ++i) {
    FrameWorker* const worker = workers[i];
    if (worker->index > FrameWorker::kLastSynchronised) break;
    if (worker->index == 0u)
      FrameWorkerProcess(worker, static_cast<uint32_t>(TimerGetFrameCount()));
    while (worker->running && worker->frame != UpdateCount()) console::SleepMilliseconds(1);
  }
  PurgeNameRegistry();
}

void StopFrameWorkers() {
  for (FrameWorker* worker : *kWorkers) FrameWorkerRequestStop(worker);
  for (FrameWorker* worker : *kWorkers)
    while (FrameWorkerThreadAlive(worker)) console::SleepMilliseconds(1);
  // Only now: until its end, a thread may still look for the workers of an object.
  for (FrameWorker* worker : *kWorkers) delete worker;
  kWorkers->clear();
}

RELEASE_AT_END(ResetGlobal(kWorkers));
GUEST_FUNCTION(0x8221B990, StartThread);
GUEST_FUNCTION(0x8221C278, StartFrameWorker);
GUEST_FUNCTION(0x8221C1B8, FrameWorkerMain);
GUEST_FUNCTION(0x8221BED8, FrameWorkerProcess);
GUEST_ALIAS(0x8221C2C0, FrameWorkerAddObject, FrameWorker::AddObject);
GUEST_ALIAS(0x8221BAC0, FrameWorkerQueueRemoval, FrameWorker::QueueRemoval);
GUEST_FUNCTION(0x8221BCC8, FrameWorkerRemoveObject);
GUEST_FUNCTION(0x8221AD10, RunFrameWorkers);
GUEST_FUNCTION(0x8221AE30, StopFrameWorkers);
GUEST_FUNCTION(0x8221B968, FrameWorkerRequestStop);
GUEST_FUNCTION(0x8221B978, FrameWorkerThreadAlive);
GUEST_FUNCTION(0x8221C4D8, LockPlayerPass);
GUEST_FUNCTION(0x8221C4E8, UnlockPlayerPass);

}  // namespace tavrin
