#include "game/engine/frame_worker.h"

#include <gtest/gtest.h>

#include "console/time.h"
#include "game/engine/name_registry.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"

namespace tavrin {
namespace {

struct Counter : Extends<Counter, NamedObjectBase> {
  Atomic<int32_t> starts, updates;
};
void CounterStart(Counter* counter) { ++counter->starts; }
void CounterUpdate(Counter* counter, uint32_t) { ++counter->updates; }
GUEST_TABLE(Counter, 0, {kStart, Fn<CounterStart>}, {kUpdate, Fn<CounterUpdate>});

// Goes through all workers, and takes its time.
struct Leaver : Extends<Leaver, NamedObjectBase> {};
void LeaverUpdate(Leaver* leaver, uint32_t) {
  console::SleepMilliseconds(5);
  DetachFromFrameWorkers(leaver);
}
GUEST_TABLE(Leaver, 0, {kUpdate, Fn<LeaverUpdate>});

struct FrameWorkers : testing::Test {
  FrameWorkers() {
    InitTimers();
    RegisterNamedObject("counter", Fn<Create<Counter>>);
  }

  static void RunFrames(int frames) {
    for (; frames; --frames) {
      UpdateTimers();
      RunFrameWorkers();
      DestroyPendingObjects();
    }
  }
  static RefPtr<Counter> Make(const char* name, uint32_t worker) {
    return static_cast<Counter*>(CreateRegisteredObject(name, "counter", worker).get());
  }
};

TEST_F(FrameWorkers, UpdateTheirObjectsUntilTheseAreDetached) {
  for (uint32_t worker : {0, 2, 7}) {
    const std::string name = "data\\counter" + std::to_string(worker);
    RefPtr<Counter> counter = Make(name.c_str(), worker);
    ASSERT_TRUE(counter);
    RunFrames(1);  // a thread may have begun before the first frame
    const int before = counter->updates;
    RunFrames(5);
    while (!counter->updates) console::SleepMilliseconds(1);
    EXPECT_EQ(counter->starts, 1);
    if (worker <= FrameWorker::kLastSynchronised) {
      EXPECT_EQ(counter->updates, before + 5) << worker;
    }

    DetachFromFrameWorkers(counter);
    counter.Reset();
    while (FindRegisteredObject(name.c_str())) RunFrames(1);
  }
}

TEST_F(FrameWorkers, KeepWhatIsAddedAgainBeforeItsRemoval) {
  RefPtr<Counter> counter = Make("counter", 0);
  FrameWorker* const worker = GetFrameWorker(0);
  worker->QueueRemoval(counter);
  worker->AddObject(counter);
  RunFrames(2);
  EXPECT_EQ(counter->updates, 2);
  worker->QueueRemoval(counter);
  RunFrames(2);
  EXPECT_EQ(counter->updates, 3);
}

TEST_F(FrameWorkers, UpdateChildrenOnlyWhenTheParentIsDue) {
  RefPtr<Counter> parent = Make("parent", 0), child = new Counter;
  parent->children.push_back(child.get());
  parent->interval = 3u;
  RunFrames(9);
  EXPECT_EQ(child->starts, 1);
  EXPECT_EQ(parent->updates, 3);
  EXPECT_EQ(child->updates, 3);
}

TEST_F(FrameWorkers, AreThereUntilAllThreadsHaveEnded) {
  const RefPtr<Counter> counter = Make("counter", 6);
  const RefPtr<Leaver> leaver = new Leaver;
  RegisterAndAttachObject(leaver, 7);
  while (!leaver->started) console::SleepMilliseconds(1);
  StopFrameWorkers();
  EXPECT_TRUE(GetFrameWorkers().empty());
}

struct Searcher : Extends<Searcher, NamedObjectBase> {};
void Search(Searcher*, uint32_t) { FindRegisteredObject("searcher"); }
GUEST_TABLE(Searcher, 0, {kUpdate, Fn<Search>});

TEST_F(FrameWorkers, TakeObjectsWhileOthersLookUpNames) {
  RegisterNamedObject("searcher", Fn<Create<Searcher>>);
  for (int i = 0; i < 200; ++i)
    ASSERT_TRUE(CreateRegisteredObject(("searcher" + std::to_string(i)).c_str(), "searcher", 6));
}

TEST_F(FrameWorkers, KnowObjectsByTheirPathKey) {
  const RefPtr<Counter> found = Make("data\\one", 0), hidden = Make("Data/Two", 0);
  EXPECT_FALSE(Make("data\\one", 0)) << "the name is taken";
  EXPECT_FALSE(GetOrCreateRegisteredObject("unknown", 0));
  EXPECT_EQ(FindRegisteredObject("DATA//One").get(), found.get());
  EXPECT_EQ(FindRegisteredObject("data\\two").get(), hidden.get()) << "names are kept as keys";
  EXPECT_FALSE(FindRegisteredObject(std::string(300, 'x').c_str()));
  EXPECT_EQ(GetOrCreateRegisteredObject("counter", 0), GetOrCreateRegisteredObject("counter", 0));
}

}  // namespace
}  // namespace tavrin
