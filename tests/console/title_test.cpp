#include "console/title.h"

#include <gtest/gtest.h>

#include <mutex>
#include <string>

#include "console/notify.h"
#include "console/random.h"
#include "console/thread.h"
#include "console/time.h"
#include "guest/heap.h"
#include "guest/lock.h"
#include "guest/thread.h"
#include "runtime/saved_files.h"

namespace console {
namespace {

using guest::Atomic;
using guest::Be;
using guest::Fn;

std::string steps;

template <char step>
void Note() {
  steps += step;
}

TEST(Title, RunsExitHandlersLastFirst) {
  steps.clear();
  SetTitle({.initialize =
                [] {
                  Note<'i'>();
                  AtExit(Note<'1'>);
                  AtExit([] { AtExit(Note<'2'>); });
                },
            .main =
                [] {
                  Note<'m'>();
                  AtExit(Note<'3'>);
                  return 0;
                },
            .quit = nullptr});
  for (int start = 0; start < 2; ++start) {
    steps += ' ';
    guest::RunOnGuestThread(RunTitle);
  }
  EXPECT_EQ(steps, " im321 im321");
}

void Save(void*) {
  SleepMilliseconds(30);
  Note<'s'>();
}

void SaveToASlowDisk(void*) {
  const kiv::Saving saving;
  SleepMilliseconds(700);
  Note<'s'>();
}

constinit Atomic<uint32_t> answered;

void AskThePlayer(void*) {
  while (!answered) SleepMilliseconds(1);
  Note<'a'>();
}

template <auto F>
int EndWhileAnotherThreadRuns() {
  CloseSystemHandle(BeginThread(0, 0, Fn<F>, nullptr, 0, nullptr));
  return 0;
}

TEST(Title, LeavesItsDataToItsThreads) {
  for (const auto main :
       {EndWhileAnotherThreadRuns<Save>, EndWhileAnotherThreadRuns<SaveToASlowDisk>}) {
    SetTitle({.initialize = [] { AtExit(Note<'x'>); }, .main = main, .quit = nullptr});
    steps.clear();
    guest::RunOnGuestThread(RunTitle);
    EXPECT_EQ(steps, "sx");
  }

  SetTitle({.initialize = [] { AtExit(Note<'x'>); },
            .main = EndWhileAnotherThreadRuns<AskThePlayer>,
            .quit = nullptr});
  steps.clear();
  answered = 0;
  guest::RunOnGuestThread(RunTitle);
  answered = 1;
  WaitForAllThreads(kForever);
  EXPECT_EQ(steps, "a");
}

// A tiny title: workers that run once in each frame, as the game's do, a loader at its own pace,
// and a system that sends notifications meanwhile.
struct Game {
  static constexpr uint32_t kFrames = 60, kWorkers = 4;

  struct Worker {
    Atomic<uint32_t> frame, number, running;
    Be<int32_t> drawn;
  };

  guest::CriticalSection section;
  Be<uint32_t> passes;  // under the lock
  Atomic<uint32_t> frame;
  Worker workers[kWorkers], loader;
  Be<uint32_t> heard;
  Be<uint32_t> late;
};
constinit Game* game = nullptr;

void WorkerMain(Game::Worker* worker) {
  while (worker->running) {
    const uint32_t frame = game->frame;
    if (frame != worker->frame) {
      std::scoped_lock lock(game->section);
      ++game->passes;
      worker->drawn = Rand();
    }
    worker->frame = frame;
    while (worker->running && game->frame == frame) SleepMilliseconds(1);
  }
  worker->number = 0;
}

void LoaderMain(Game::Worker* loader) {
  while (loader->running) {
    PostNotification(Notification::kContentInstalled);
    SleepMilliseconds(1);
  }
  loader->number = 0;
}

Handle Start(ThreadEntry entry, Game::Worker* worker, uint32_t processor) {
  worker->running = 1;
  const Handle thread = BeginThread(0, 0, entry, worker, kCreateSuspended, &worker->number);
  SetThreadProcessor(thread, processor);
  ResumeThreadByHandle(thread);
  return thread;
}

int GameMain() {
  const Handle listener = CreateNotificationListener(0x6F);
  for (uint32_t i = 0; i < Game::kWorkers; ++i)
    CloseSystemHandle(Start(Fn<WorkerMain>, &game->workers[i], i));
  const Handle loader = Start(Fn<LoaderMain>, &game->loader, 4);
  while (game->frame < Game::kFrames || !game->heard) {
    Be<uint32_t> id, parameter;
    while (XNotifyGetNext(listener, 0, &id, &parameter)) ++game->heard;
    ++game->frame;
    for (const auto& worker : game->workers)
      while (worker.frame != game->frame) SleepMilliseconds(1);
    if (WaitForThreads(&loader, 1, true, 0) == -1) ++game->late;
  }
  for (auto& worker : game->workers) worker.running = 0;
  for (const auto& worker : game->workers)
    while (worker.number) SleepMilliseconds(1);
  game->loader.running = 0;
  EXPECT_EQ(WaitForThreads(&loader, 1, true, kForever), 0);
  CloseSystemHandle(loader);
  CloseSystemHandle(listener);
  return 0;
}

TEST(Title, RunsWorkersInStepWithItsFrames) {
  SetTitle({.initialize = [] { ::new (game) Game; }, .main = GameMain, .quit = nullptr});
  game = static_cast<Game*>(guest::Allocate(sizeof(Game)));
  for (int start = 0; start < 3; ++start) {
    guest::RunOnGuestThread(RunTitle);
    EXPECT_EQ(game->passes, game->frame * Game::kWorkers);
    EXPECT_EQ(game->late, game->frame);
    for (const auto& worker : game->workers)
      EXPECT_EQ(worker.drawn, game->workers[0].drawn) << "each thread draws its own numbers";
  }
  guest::Free(game);
}

}  // namespace
}  // namespace console
