#include <gtest/gtest.h>

#include <cstring>

#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/sound/sound_group.h"
#include "game/sound/sound_object.h"
#include "game/sound/sound_system.h"
#include "game/sound/wave_resource.h"
#include "tests/clock.h"
#include "tests/folder.h"
#include "tests/recorder.h"
#include "tests/title/wave.h"

namespace tavrin {
namespace {

constexpr double kFrame = 1.0 / 50;

struct Sounds : testing::Test {
  Sounds() {
    InitTimers();
    SoundStartup();
  }
  ~Sounds() override { SoundShutdown(); }

  void WriteTone(const char* name, double frequency, double seconds) {
    folder.Write(name, tests::MakeWaveFile(tests::MakeTone(frequency, seconds, 0.25)));
  }
  RefPtr<SoundGroup> Load(const char* text) {
    folder.Write("data/music.cue", text);
    return GetOrLoadResource<SoundGroup>("data\\music.cue", true);
  }

  // Runs frames of the game, and returns how loud a tone was meanwhile.
  float Listen(double frequency, double seconds) {
    tests::Recording recording;
    for (double time = 0; time < seconds - kFrame / 2; time += kFrame) {
      UpdateTimers();
      SoundUpdate();
      const tests::Recording frame = recorder.Record(kFrame);
      recording.insert(recording.end(), frame.begin(), frame.end());
      clock.Pass(kFrame);
    }
    return tests::MeasureTone(recording, frequency).left;
  }

  tests::StoppedClock clock;
  const tests::GameFolder folder;
  tests::Recorder recorder;
};

TEST_F(Sounds, WavesOfAGroupStartOnItsClock) {
  WriteTone("data/low.wav", 500, 0.2);
  WriteTone("data/high.wav", 2000, 1);
  const auto group = Load(R"(waves = {
    0 = { file = "data\low.wav" loops = 0 }
    1 = { file = "data\high.wav" start = 0.5 volume = 0.5 loops = 255 }
    2 = { file = "data\missing.wav" }
    3 = { file = "data\low.wav" start = 2.45 }
  })");
  Listen(500, 0.1);
  group->Start();
  EXPECT_NEAR(Listen(500, 0.2), 0.25, 0.01);
  EXPECT_LT(Listen(500, 0.2), 0.03);
  Listen(2000, 0.12);
  EXPECT_NEAR(Listen(2000, 1.5), 0.125, 0.005) << "it is repeated";

  // While the music waits, its clock may go on.
  group->SetPaused(true);
  Listen(2000, 0.02);
  EXPECT_EQ(Listen(2000, 3), 0);
  group->SetPaused(false);
  EXPECT_NEAR(Listen(2000, 0.2), 0.125, 0.01);
  EXPECT_LT(Listen(500, 0.2), 0.01) << "it goes on where it stood";
  Listen(500, 0.08);
  EXPECT_GT(Listen(500, 0.1), 0.2) << "what is still to come does";
  Listen(500, 0.1);

  group->speed = 0.5f;
  Listen(1000, 0.04);
  EXPECT_NEAR(Listen(1000, 0.2), 0.125, 0.01) << "slow motion";

  SoundSetMusicAllowed(false);  // the player's own plays
  Listen(1000, 0.04);
  EXPECT_LT(Listen(1000, 0.2), 0.001);
  SoundSetMusicAllowed(true);

  SoundSetMusicVolume(0.5f);
  SoundSetEffectsVolume(0.5f);
  Listen(1000, 0.04);
  EXPECT_NEAR(Listen(1000, 0.2), 0.125 / 4, 0.003);
  SoundSetMusicVolume(1);
  SoundSetEffectsVolume(1);

  group->Stop(1);
  Listen(1000, 0.5);
  const float half = Listen(1000, 0.04);
  EXPECT_GT(half, 0.03);
  EXPECT_LT(half, 0.1);
  group->Continue();  // the player is back already
  Listen(1000, 0.04);
  EXPECT_NEAR(Listen(1000, 0.2), 0.125, 0.01);
  group->Stop(1);
  Listen(1000, 1.1);
  EXPECT_FALSE(group->HasStarted());
  EXPECT_EQ(Listen(1000, 0.1), 0);
}

// A screen that opens again may start its music anew in the frame in which that has ended.
TEST_F(Sounds, AGroupStartsAnewWithinAFrame) {
  WriteTone("data/low.wav", 500, 1);
  const auto group = Load(R"(waves = { 0 = { file = "data\low.wav" } })");
  group->Start();
  Listen(500, 0.1);
  UpdateTimers();
  SoundUpdate();
  group->Stop(0);
  group->Start();
  DestroyPendingObjects();
  Listen(500, 0.1);
  EXPECT_NEAR(Listen(500, 0.2), 0.25, 0.01);
  SoundStopAllGroups();
  DestroyPendingObjects();
  Listen(500, 0.1);
  EXPECT_EQ(Listen(500, 0.1), 0);
}

TEST_F(Sounds, CompressedWavesPlay) {
  const std::string samples = tests::EncodeXma({tests::MakeTone(1000, 0.5, 0.25)});
  std::string format(32, '\0');
  const auto put = [&](size_t place, uint32_t number, int size) {
    std::memcpy(&format[place], &number, size);
  };
  put(0, 0x165, 2);
  put(8, 1, 2);
  put(16, 48'000, 4);
  format[29] = 1;
  std::string file = "RIFF    WAVE";
  const auto add = [&](const char* name, const std::string& data) {
    const auto size = static_cast<uint32_t>(data.size());
    file.append(name).append(reinterpret_cast<const char*>(&size), 4).append(data);
  };
  add("seek", "1234");
  add("fmt ", format);
  add("data", samples);
  folder.Write("tone.xma", file);
  const auto sound = SoundPlay(GetOrLoadResource<WaveResource>("tone.xma", true), 0);
  ASSERT_TRUE(sound);
  EXPECT_NEAR(Listen(1000, 0.4), 0.25, 0.02);
  EXPECT_TRUE(sound->IsPlaying());
  Listen(1000, 0.2);
  EXPECT_FALSE(sound->IsPlaying());
}

TEST_F(Sounds, AnyBytesInAWaveFileDoNoHarm) {
  const std::string good = tests::MakeWaveFile(tests::MakeTone(1000, 0.1, 0.25));
  const size_t format = good.find("fmt "), data = good.find("data");
  ASSERT_NE(data, std::string::npos);
  const auto with = [&](size_t place, uint32_t number) {
    std::string file = good;
    std::memcpy(&file[place], &number, sizeof number);
    return file;
  };
  const std::string files[] = {
      "",
      "RIFF",
      good.substr(0, data + 6),
      with(format + 4, 0xFFFF'FFF8),  // back to the chunk itself
      with(format + 4, 0x7FFF'FFFF),
      with(format + 8, 0x0001'1234),
      with(format + 10, 0),
      with(format + 12, 0),
      with(data + 4, 0xFFFF'FFFF),
      with(data + 4, 0),
      with(8, 0x12345678),
  };
  int number = 0;
  for (const std::string& file : files) {
    const std::string name = "wave" + std::to_string(number++) + ".wav";
    folder.Write(name.c_str(), file);
    const auto wave = GetOrLoadResource<WaveResource>(name.c_str(), true);
    ASSERT_TRUE(wave);
    EXPECT_TRUE(wave->IsReady()) << "music would wait for it for ever";
    EXPECT_LE(wave->size, good.size());
    const auto sound = SoundPlay(wave, 0);
    Listen(1000, 0.04);
  }
  // Of a file that was cut off, the rest is heard.
  folder.Write("cut.wav", with(data + 4, 0xFFFF'FFFF));
  const auto sound = SoundPlay(GetOrLoadResource<WaveResource>("cut.wav", true), 0);
  DestroyPendingObjects();
  Listen(1000, 0.02);
  EXPECT_NEAR(Listen(1000, 0.06), 0.25, 0.02);
}

}  // namespace
}  // namespace tavrin
