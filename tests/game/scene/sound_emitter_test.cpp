#include "game/scene/sound_emitter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "game/profile/save_data.h"
#include "game/sound/sound_object.h"
#include "game/sound/sound_system.h"
#include "tests/game/scene/world.h"
#include "tests/recorder.h"
#include "tests/title/wave.h"

namespace tavrin {
namespace {

constexpr double kFrame = 1.0 / 50;

struct SoundEmitters : testing::Test, World {
  SoundEmitters() {
    SoundStartup();
    folder.Write("data/tone.wav", tests::MakeWaveFile(tests::MakeTone(500, 0.3, 0.25)));
    Frame(1);
  }
  ~SoundEmitters() override { SoundShutdown(); }

  RefPtr<SoundEmitter> Spawn(Definition* definition) {
    return static_cast<SoundEmitter*>(definition->Spawn({}).get());
  }
  // Runs frames, and returns how loud a tone was meanwhile.
  float Listen(double frequency, double seconds) {
    tests::Recording recording;
    for (double time = 0; time < seconds - kFrame / 2; time += kFrame) {
      Frame(kFrame);
      SoundUpdate();
      const tests::Recording frame = recorder.Record(kFrame);
      recording.insert(recording.end(), frame.begin(), frame.end());
    }
    return tests::MeasureTone(recording, frequency).left;
  }

  tests::Recorder recorder;
};

// An entry without a name doesn't shift the volumes.
TEST_F(SoundEmitters, PlayOnceAsLoudAsTheWaveSays) {
  const auto definition = Load("emitters/tone", R"(lifetime = 9 waves = {
    0 = { volume = 1 } 1 = { wave_file = "data\tone.wav" volume = 0.5 } })");
  const auto emitter = Spawn(definition.get());
  ASSERT_TRUE(emitter);
  EXPECT_FALSE(Spawn(definition.get())) << "many at once would only crackle";
  Listen(500, 0.1);
  EXPECT_NEAR(Listen(500, 0.1), 0.125, 0.01);
  Listen(500, 0.2);
  EXPECT_LT(Listen(500, 0.5), 0.01);
  EXPECT_FALSE(emitter->IsPlaying());
}

TEST_F(SoundEmitters, ChooseAWaveWithItsVolume) {
  const auto definition = Load("emitters/steps", R"(lifetime = -1 waves = {
    0 = { wave_file = "data\tone.wav" volume = 0.5 }
    1 = { wave_file = "data\tone.wav" volume = 0.25 } })");
  const auto emitter = Spawn(definition.get());
  emitter->repeat_interval = 0.39f;
  std::set<long> heard;
  for (int i = 0; i < 8; ++i) {
    Listen(500, 0.1);
    heard.insert(std::lround(Listen(500, 0.1) * 64));
    Listen(500, 0.2);
  }
  EXPECT_EQ(heard, (std::set<long>{4, 8}));
}

TEST_F(SoundEmitters, RepeatUntilTheGameIsPaused) {
  const auto definition =
      Load("emitters/alarm", R"(lifetime = -1 waves = { 0 = { wave_file = "data\tone.wav" } })");
  const auto emitter = Spawn(definition.get());
  emitter->repeat_interval = 0.2f;
  Listen(500, 0.3);
  EXPECT_EQ(emitter->previous_sounds.size(), 1u) << "the first one plays to its end";
  Listen(500, 0.6);
  EXPECT_GT(Listen(500, 0.4), 0.2f);

  emitter->SetSoundEnabled(false);
  Listen(500, 0.04);
  EXPECT_LT(Listen(500, 0.4), 0.01f);
  emitter->SetSoundEnabled(true);
  Listen(500, 0.3);
  EXPECT_TRUE(emitter->IsPlaying());

  TimerPause(kClock);
  Listen(500, 0.04);
  EXPECT_LT(Listen(500, 0.2), 0.01f);
  EXPECT_FALSE(emitter->active);
}

TEST_F(SoundEmitters, AreAsLoudAsThePlayerWants) {
  const auto definition = Load("emitters/voice", R"(lifetime = 9 switchable = 1
      waves = { 0 = { wave_file = "data\tone.wav" } })");
  SetSoundLevel(0.5f);
  const auto emitter = Spawn(definition.get());
  Listen(500, 0.1);
  EXPECT_NEAR(Listen(500, 0.1), 0.125, 0.01);
  ToggleSaveOption(SaveData::kSwitchedSounds);
  Listen(500, 0.04);
  EXPECT_LT(Listen(500, 0.1), 0.01f);
  FinishSaving();
}

}  // namespace
}  // namespace tavrin
