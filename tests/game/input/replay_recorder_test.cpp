#include "game/input/replay_recorder.h"

#include <gtest/gtest.h>

#include "game/engine/memory_stream.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

struct Replays : testing::Test {
  Replays() {
    InitTimers();
    recorder = new ReplayRecorder;
  }

  // What the game sees in one frame.
  struct Frame {
    double delta;
    uint32_t pressed;
    bool operator==(const Frame&) const = default;
  };
  Frame Run(uint16_t buttons) {
    UpdateTimers();
    GamepadRecord gamepad;
    gamepad.buttons = buttons;
    UpdatePadState(0, &gamepad);
    recorder->Update();
    const PadState* const pad = GetPadState(0);
    return {TimerGetDelta(), pad->buttons & ~pad->previous_buttons};
  }
  std::vector<Frame> RunAll(std::initializer_list<uint16_t> buttons) {
    std::vector<Frame> frames;
    for (uint16_t each : buttons) frames.push_back(Run(each));
    return frames;
  }

  RefPtr<ReplayRecorder> recorder;
};

TEST_F(Replays, PlayTheSameStepsAndButtonsAgain) {
  tests::GameFolder folder;
  recorder->StartRecording();
  const double start = TimerGetTime();
  const auto recorded = RunAll({0, kPadX, kPadX, kPadLeft | kPadStart, 0});
  const double end = TimerGetTime();
  recorder->FinishRecording();
  Run(0);
  EXPECT_EQ(recorder->state, ReplayState::kIdle);
  EXPECT_EQ(recorder->ticks.size(), 6u);
  EXPECT_EQ(recorder->GetSerializedSize(),
            56 + 4 * recorder->ticks.size() + 16 * recorder->inputs.size());
  recorder->SaveToFile("game:\\replay.rec");

  recorder = new ReplayRecorder;
  ASSERT_TRUE(recorder->LoadFromFile("game:\\replay.rec"));
  recorder->StartPlayback();
  TimerPause();  // before the first frame
  TimerResume();
  EXPECT_EQ(TimerGetTime(), start);
  auto played = RunAll({0, 0, 0, 0, 0});
  EXPECT_EQ(TimerGetTime(), end);
  EXPECT_EQ(played[3].pressed, kPadLeft) << "the recording leaves START out";
  played[3].pressed |= kPadStart;
  EXPECT_EQ(played, recorded);
  RunAll({0, 0});
  EXPECT_EQ(recorder->state, ReplayState::kIdle);
  EXPECT_EQ(GetTimeSource(), nullptr);
}

TEST_F(Replays, WaitWhileTheViewerPausesThem) {
  recorder->StartRecording();
  RunAll({0, kPadX, kPadX | kPadB, kPadLeft, kPadLeft, 0, 0});
  recorder->StartPlayback();
  Run(0);
  EXPECT_EQ(Run(kPadA).pressed, kPadX);
  const Frame standing{0, 0};
  EXPECT_EQ(RunAll({0, 0, kPadA}), std::vector<Frame>(3, standing));
  EXPECT_EQ(recorder->frame, 2u);
  EXPECT_EQ(Run(0).pressed, kPadB);
  recorder->Seek(1);
  EXPECT_EQ(Run(0).pressed, kPadX);
  recorder->Seek(4);
  EXPECT_TRUE(GetPadState(0)->buttons & kPadLeft) << "it was held there";
  Run(kPadB);
  EXPECT_EQ(recorder->state, ReplayState::kIdle);
}

TEST_F(Replays, GoOnFromWhereTheyWerePaused) {
  recorder->StartRecording();
  RunAll({0, 0, 0});
  recorder->StartPlayback();
  Run(0);
  TimerSetScale(0.5);  // slow motion begins after the recording's part of the frame
  TimerPause();
  TimerSetScale(1);
  TimerResume();
  EXPECT_EQ(TimerGetScale(), 0.5);
}

TEST_F(Replays, LoadWhatThereIsOfADamagedFile) {
  recorder->StartRecording();
  RunAll({kPadX, 0, kPadX});
  MemoryStream whole;
  recorder->SerializeThrough(&whole);
  for (uint32_t size = 0; size < whole.GetSize(); size += 7) {
    MemoryStream part(whole.data, size);
    recorder = new ReplayRecorder;
    recorder->LoadFromStream(&part);
    EXPECT_LE(recorder->ticks.size(), 3u);
    recorder->StartPlayback();
    RunAll({0, 0, 0, 0});
    recorder->Seek(1000);
    recorder->Stop();
    Run(0);
    EXPECT_GT(TimerGetDelta(), 0) << "the clock still runs";
  }
}

}  // namespace
}  // namespace tavrin
