// A recording, played to its end.
#include "game/engine/memory_stream.h"
#include "game/input/replay_recorder.h"
#include "tests/fuzz/guest.h"

using namespace tavrin;

static void Run(const uint8_t* data, size_t size) {
  MemoryStream file;
  file.Write(data, static_cast<uint32_t>(size));
  {
    const RefPtr<ReplayRecorder> recorder = new ReplayRecorder;
    MemoryStream stream(file.data, file.size);
    recorder->LoadFromStream(&stream);
    InitTimers();
    recorder->StartPlayback();
    for (int frame = 0; frame < 100 && GetTimeSource(); ++frame) {
      UpdateTimers();
      recorder->Update();
    }
    recorder->Seek(recorder->ticks.size() / 2);
  }
  DestroyAllPendingObjects();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  tests::RunOnLoadedTitle([=] { Run(data, size); });
  return 0;
}
