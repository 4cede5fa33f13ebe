#include "game/app/main.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "console/time.h"
#include "console/title.h"
#include "game/core/title.h"
#include "game/engine/app_state.h"
#include "game/engine/frame_worker.h"
#include "game/engine/name_registry.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/profile/save_data.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_resource.h"
#include "guest/thread.h"
#include "runtime/file_system.h"
#include "runtime/runtime.h"
#include "tests/folder.h"
#include "tests/recorder.h"
#include "tests/title/title.h"

// The whole title on threads of its own, without a display.
namespace tavrin {
namespace {

constexpr title::Global<Be<double>> kShortestSplash{0x82004838};

// What the title does with its resources at the end, and what is still running then.
struct Unloading {
  int32_t kind;
  bool clock, workers;
  bool operator==(const Unloading&) const = default;
};
std::vector<Unloading> unloadings;
constexpr int32_t kFailing = 99;

struct Witness : Extends<Witness, Resource> {
  Be<int32_t> kind;
};
int32_t GetWitnessKind(const Witness* witness) { return witness->kind; }
void NoteUnloading(Witness* witness) {
  if (witness->kind == kFailing) throw std::length_error("too many witnesses");
  unloadings.push_back({witness->kind, !TimerIsPaused(), !GetFrameWorkers().empty()});
}
GUEST_TABLE(Witness, 0, {kGetKind, Fn<GetWitnessKind>}, {kBeginUnload, Fn<NoteUnloading>});

struct WholeTitle : testing::Test {
  WholeTitle() {
    *kShortestSplash = 0.0;
    InstallTitle();
  }
  ~WholeTitle() { kiv::SetTitleProgram({}); }

  static void Start() {
    ended_ = false;
    ASSERT_TRUE(guest::StartThread([] {
      console::RunTitle();
      ended_ = true;
    }));
  }
  static void WaitForFrames(int32_t count) {
    while (!FindRegisteredObject("framepresenter") && !ended_) console::SleepMilliseconds(1);
    const int32_t first = TimerGetUpdateCount();
    while (TimerGetUpdateCount() - first < count && !ended_) console::SleepMilliseconds(1);
  }
  // Asks repeatedly, as the program does: a title that is just starting misses the first request.
  static void End(void (*ask)()) {
    while (!ended_) {
      ask();
      console::SleepMilliseconds(1);
    }
    guest::JoinEndedThreads();
  }

  tests::UserFolder user_folder_;
  static inline std::atomic<bool> ended_{false};
};

TEST_F(WholeTitle, RunsFramesUntilItIsAskedToEnd) {
  constexpr int32_t kTexture = GpuSurface::kKind, kEffect = RenderResource::kKind;
  unloadings.clear();
  for (const int32_t kind : {kTexture, kEffect}) {
    const RefPtr<Witness> witness = new Witness;
    witness->kind = kind;
    witness->SetName("witness");
    AddCachedResource(witness);
  }
  Start();
  WaitForFrames(300);
  EXPECT_TRUE(FindRegisteredObject("framepresenter"));
  End(RequestQuit);
  EXPECT_FALSE(AppState().relaunch);
  EXPECT_TRUE(AppState().exit_ready);
  EXPECT_TRUE(GetFrameWorkers().empty());
  EXPECT_EQ(GetNameRegistry()->size(), 0u);
  // Effects are released while the presenter still can, everything else once nothing uses it.
  const std::vector<Unloading> expected{
      {kEffect, false, true}, {kTexture, false, false}, {kEffect, false, false}};
  EXPECT_EQ(unloadings, expected);
}

TEST_F(WholeTitle, StartsAsLoudAsThePlayerWantsIt) {
  auto& files = kiv::filesystem::GetFileSystem();
  files.RegisterDevice("game:", tests::TitleFolder());
  files.RegisterSymbolicLink("data", "game:\\data");
  tests::Recorder recorder;
  const auto measure = [&](uint16_t music_level) {
    SaveData save;
    save.music_level = music_level;
    user_folder_.Write("profile/63E83FFF", {reinterpret_cast<const char*>(&save), sizeof save});
    tests::Recording recording;
    Start();
    while (!GetShownScreen() && !ended_) {
      const auto part = recorder.Record(0.01);
      recording.insert(recording.end(), part.begin(), part.end());
      console::SleepMilliseconds(1);
    }
    End(RequestQuit);
    return tests::MeasureAll(recording).left;
  };
  const float full = measure(SaveData::kFullLevel);
  EXPECT_GT(full, 0);
  EXPECT_LT(measure(0), full / 20);
  files.Unregister("data");
  files.Unregister("game:");
}

TEST_F(WholeTitle, StartsAgainWhenItIsAskedTo) {
  Start();
  WaitForFrames(3);
  End(RequestQuitAndLaunch);
  EXPECT_TRUE(AppState().relaunch);
  EXPECT_TRUE(kiv::RestartRequested());
}

TEST_F(WholeTitle, TellsThePlayerWhatErrorHasEndedIt) {
  const RefPtr<Witness> witness = new Witness;
  witness->kind = kFailing;
  witness->SetName("witness");
  AddCachedResource(witness);
  EXPECT_EQ(kiv::GetFailure(), "");
  Start();
  WaitForFrames(1);
  End(RequestQuit);
  EXPECT_EQ(kiv::GetFailure(), "too many witnesses");
  kiv::ReportFailure("");
}

TEST_F(WholeTitle, StartsAndEndsManyTimes) {
  for (int i = 0; i < 50; ++i) {
    Start();
    if (i % 3) WaitForFrames(i % 3);
    End(RequestQuit);
  }
}

}  // namespace
}  // namespace tavrin
