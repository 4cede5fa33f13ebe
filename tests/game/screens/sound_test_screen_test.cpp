#include "game/screens/sound_test_screen.h"

#include <gtest/gtest.h>

#include "game/core/globals.h"
#include "game/engine/frame_worker.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/scene/text_element.h"
#include "game/sound/sound_system.h"
#include "runtime/file_system.h"
#include "tests/clock.h"
#include "tests/folder.h"
#include "tests/recorder.h"
#include "tests/title/wave.h"

namespace tavrin {
namespace {

// A page with seven sounds and a piece of music.
struct SoundTest : testing::Test {
  SoundTest() {
    InitTimers();
    SoundStartup();
    RegisterNamedObject("SoundTest", Fn<Create<SoundTestScreen>>);
    for (int i = 1; i <= 7; ++i)
      folder.Write(("data/sounds/" + std::to_string(i) + ".wav").c_str(),
                   tests::MakeWaveFile(tests::MakeTone(100.0 * i, 1, 0.25)));
    folder.Write("data/cues/all.cue", R"(waves = { 0 = { file = "data\sounds\7.wav" } })");
    folder.Write("data/page.scr", "class_name = \"SoundTest\" any_pad = yes");
    kiv::filesystem::GetFileSystem().RegisterDevice("data", folder.path / "data");
    ShowScreenByName("data/page.scr");
    screen = static_cast<SoundTestScreen*>(GetShownScreen().get());
    Frames(5);
  }
  ~SoundTest() override {
    screen.Reset();
    StopFrameWorkers();
    SoundShutdown();
    ReleaseGlobals();
    kiv::filesystem::GetFileSystem().Unregister("data");
  }

  // How loud this tone was during these frames.
  float Frames(int count, uint16_t buttons = 0, float x = 0, float y = 0, double tone = 700) {
    tests::Recording recording;
    for (; count > 0; --count) {
      clock.Pass(0.02);
      UpdateTimers();
      const auto axis = [](float value) { return static_cast<int16_t>(value * 32767); };
      const GamepadRecord gamepad{buttons, 0, 0, axis(x), axis(y), 0, 0};
      UpdatePadState(0, &gamepad);
      RunFrameWorkers();
      SoundUpdate();
      ScreenManagerUpdate();
      DestroyPendingObjects();
      const auto more = recorder.Record(0.02);
      recording.insert(recording.end(), more.begin(), more.end());
    }
    return tests::MeasureTone(recording, tone).left;
  }
  // The rows of the page; the chosen one in brackets.
  std::string Rows() const {
    std::string rows;
    for (const auto& row : screen->rows) {
      std::string text = ToUtf8(row->text.c_str());
      text = text.substr(std::min(text.size(), text.rfind('\\') + 1));
      rows += row->colour.r < 1 ? "(" + text + ")" : text;
      rows += ' ';
    }
    return rows;
  }

  tests::StoppedClock clock;
  const tests::GameFolder folder;
  tests::Recorder recorder;
  RefPtr<SoundTestScreen> screen;
};

TEST_F(SoundTest, PlaysWhatIsChosen) {
  EXPECT_EQ(Rows(), "(all.cue)     ");
  Frames(1, kPadA);
  EXPECT_NEAR(Frames(10), 0.25, 0.03);
  Frames(1, kPadB);
  Frames(2);
  EXPECT_LT(Frames(10), 0.001);

  Frames(1, 0, 1);
  EXPECT_EQ(Rows(), "(1.wav) 2.wav 3.wav 4.wav 5.wav ");
  Frames(20);
  Frames(1, 0, 0, 1);
  EXPECT_EQ(Rows(), "3.wav 4.wav 5.wav 6.wav (7.wav) ");
  Frames(1, 0, 0, 1);
  EXPECT_EQ(Rows(), "3.wav 4.wav 5.wav 6.wav (7.wav) ") << "a held stick repeats slowly";
  Frames(30, 0, 0, 1);
  Frames(20);
  Frames(1, kPadA);
  Frames(2);
  EXPECT_GT(Frames(10, 0, 0, 0, 100.0 * (screen->selected + 1)), 0.2);
}

}  // namespace
}  // namespace tavrin
