// What the main thread does in a frame in which nothing happens, besides its waiting.
#include <benchmark/benchmark.h>

#include <string>

#include "game/app/notifications.h"
#include "game/core/ref_counted_object.h"
#include "game/engine/frame_worker.h"
#include "game/engine/name_registry.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/render/frame.h"

namespace tavrin {
namespace {

void EmptyFrame(benchmark::State& state) {
  InitTimers();
  StartNotifications();
  if (!CreateObjectByClassName("service"))
    RegisterNamedObject("service", Fn<Create<NamedObjectBase>>);
  // Free running workers, for which the main thread doesn't wait, and one of its own.
  for (uint32_t worker : {0, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15})
    CreateRegisteredObject(("service" + std::to_string(worker)).c_str(), "service", worker);
  for (auto _ : state) {
    NotificationPump();
    UpdateTimers();
    RunFrameWorkers();
    GfxBeginFrame();
    ScreenManagerUpdate();
    DestroyPendingObjects();
    RunDelayedReactions();
  }
  StopFrameWorkers();
}
BENCHMARK(EmptyFrame);

}  // namespace
}  // namespace tavrin
