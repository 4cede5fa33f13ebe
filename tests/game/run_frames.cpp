#include "tests/game/run_frames.h"

#include "game/engine/frame_worker.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"

namespace tests {

using namespace tavrin;

void RunFrames(StoppedClock* clock, double seconds, int count, const GamepadRecord& gamepad) {
  for (; count > 0; --count) {
    clock->Pass(seconds);
    UpdateTimers();
    UpdatePadState(0, &gamepad);
    RunFrameWorkers();
    ScreenManagerUpdate();
    DestroyPendingObjects();
  }
}

}  // namespace tests
