#pragma once

#include "game/engine/named_object_base.h"
#include "guest/lock.h"

namespace tavrin {

// Starts a thread of the game on one of the console's six processors; the entry gets the parameter.
// The thread's number goes where `number` points, which may be null; the entry may clear it at its
// end. Returns false if no thread could be started.
bool StartThread(FunctionPtr<void(void*)> entry, void* parameter, uint32_t processor,
                 Atomic<uint32_t>* number);

// Keeps named objects up to date: starts each once and updates it in every pass. Worker 0 runs on
// the main thread; 1 to 5 have threads that run in step with the frames; those from 6 on run
// freely.
struct FrameWorker : TrackedObject {
  static constexpr uint32_t kLastSynchronised = 5;

  explicit FrameWorker(uint32_t index) : index(index), synchronised(index <= kLastSynchronised) {}

  Atomic<uint32_t> frame;  // +0: number of the last finished pass
  Be<uint32_t> index;
  Vector<RefPtr<NamedObjectBase>> objects;  // +8
  Atomic<uint32_t> thread;                  // +24: 0 once it has ended
  Atomic<bool> running;
  guest::CriticalSection object_lock;           // +32: for objects and new_objects
  Be<bool> synchronised;                        // +60
  Vector<RefPtr<NamedObjectBase>> new_objects;  // +64: to be started
  Be<uint32_t> unused_80;
  guest::CriticalSection removal_lock;    // +84: taken before object_lock
  Vector<Ptr<NamedObjectBase>> removals;  // +112: only compared, not owned

  void AddObject(RefPtr<NamedObjectBase> object);
  // The object goes at the end of the next pass, unless it's added again before.
  void QueueRemoval(RefPtr<NamedObjectBase> object);
};
GUEST_SIZE(FrameWorker, 128);

// The worker of an index, made and started when it is new; null when memory is used up.
FrameWorker* GetFrameWorker(uint32_t index);
Vector<Ptr<FrameWorker>>& GetFrameWorkers();  // by index

// The main thread's part of a frame: its own worker, then the wait for those in step with it.
void RunFrameWorkers();
// Ends all threads and drops all objects.
void StopFrameWorkers();

}  // namespace tavrin
