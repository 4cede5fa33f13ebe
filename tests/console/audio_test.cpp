#include "console/audio.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <numbers>
#include <thread>

#include "guest/heap.h"
#include "tests/folder.h"
#include "tests/recorder.h"
#include "tests/system.h"
#include "tests/title/wave.h"

namespace console {
namespace {

using tests::Recording;

constexpr float kTone = 1000;
constexpr float kToneStep = 0.0654;  // from one frame to the next, at most, for a tone of 0.5

std::string EncodePcm16(const tests::Samples& samples) {
  std::string data;
  for (const float sample : samples) {
    const guest::Be<int16_t> word = std::lround(sample * 32767);
    data.append(reinterpret_cast<const char*>(&word), 2);
  }
  return data;
}

// A tone of 1 kHz for one second, or two of different loudness.
std::string EncodePcm(int bits, uint32_t rate, int channels) {
  std::string data;
  for (uint32_t i = 0; i < rate; ++i) {
    for (int channel = 0; channel < channels; ++channel) {
      const double level =
          (channel ? 0.25 : 0.5) * std::sin(2 * std::numbers::pi * kTone * i / rate);
      if (bits == 16)
        data += EncodePcm16({static_cast<float>(level)});
      else
        data += static_cast<char>(std::lround(level * 127 + 128));
    }
  }
  return data;
}

struct Sound {
  SampleType type;
  uint32_t rate;
  int channels;
  std::string data;
};

VoiceHandle CreateVoice(const Sound& sound) {
  VoiceInitRecord record{};
  record.type = sound.type;
  record.count = sound.type == SampleType::kXma ? 1 : sound.channels;
  record.streams[0] = {sound.rate, static_cast<uint8_t>(sound.channels)};
  guest::Be<VoiceHandle> voice = 1;
  const int32_t status = AudioCreateVoice(&record, &voice);
  EXPECT_EQ(status >= 0, voice != 0u);
  return voice;
}

// The game may free its samples while the voice plays.
int32_t Submit(VoiceHandle voice, const std::string& data, uint32_t loops = 0,
               const VoicePacketRecord::Loop& loop = {}) {
  auto* const memory = static_cast<uint8_t*>(guest::Allocate(data.size()));
  std::memcpy(memory, data.data(), data.size());
  VoicePacketRecord packet{};
  packet.data = memory;
  packet.size = data.size();
  packet.loop_count = loops;
  packet.loops[0] = loop;
  const int32_t status = AudioSubmitPacket(voice, &packet);
  std::memset(memory, 0x55, data.size());
  guest::Free(memory);
  return status;
}

VoiceHandle Play(const Sound& sound, uint32_t loops = 0, const VoicePacketRecord::Loop& loop = {}) {
  const VoiceHandle voice = CreateVoice(sound);
  EXPECT_EQ(Submit(voice, sound.data, loops, loop), 0);
  EXPECT_EQ(AudioStartVoice(voice, 0), 0);
  return voice;
}

bool Sounds(VoiceHandle voice) {
  guest::Be<uint8_t> state = 7;
  return AudioGetVoiceState(voice, &state) == 0 && (state == 1 || state == 2);
}

Sound Tone(double seconds, double loudness = 0.5) {
  return {SampleType::kPcm16, 48'000, 1, EncodePcm16(tests::MakeTone(kTone, seconds, loudness))};
}

class Audio : public testing::Test {
 protected:
  tests::Recorder recorder_;
};

TEST_F(Audio, SoundsHaveTheirPitchAndLoudness) {
  const auto left = tests::MakeTone(kTone, 1, 0.5), right = tests::MakeTone(kTone, 1, 0.25);
  const Sound kSounds[] = {
      {SampleType::kPcm16, 48'000, 1, EncodePcm(16, 48'000, 1)},
      {SampleType::kPcm16, 44'100, 2, EncodePcm(16, 44'100, 2)},
      {SampleType::kPcm8, 22'050, 1, EncodePcm(8, 22'050, 1)},
      {SampleType::kPcm8, 32'000, 2, EncodePcm(8, 32'000, 2)},
      {SampleType::kXma, 48'000, 1, tests::EncodeXma({left})},
      {SampleType::kXma, 48'000, 2, tests::EncodeXma({left, right})},
  };
  for (const Sound& sound : kSounds) {
    SCOPED_TRACE(testing::Message()
                 << int(sound.type) << ' ' << sound.rate << ' ' << sound.channels);
    const VoiceHandle voice = Play(sound);
    AudioSetVoiceVolume(voice, 0.4);
    recorder_.Record(0.1);
    const Recording recording = recorder_.Record(0.8);
    const auto tone = tests::MeasureTone(recording, kTone), all = tests::MeasureAll(recording);
    EXPECT_NEAR(tone.left, 0.2, 0.002);
    EXPECT_NEAR(tone.right, sound.channels == 1 ? 0.2 : 0.1, 0.002);
    EXPECT_NEAR(all.left, 0.2, 0.002);  // nothing else sounds
    EXPECT_TRUE(Sounds(voice));
    recorder_.Record(0.11);
    EXPECT_FALSE(Sounds(voice));
    AudioReleaseVoice(voice);
  }
}

// The tone goes on without a click where it's repeated.
TEST_F(Audio, SoundsRepeatWithoutASeam) {
  for (const uint32_t rate : {48'000, 44'100}) {
    const std::string second = EncodePcm(16, rate, 1);
    const VoiceHandle voice =
        Play({SampleType::kPcm16, rate, 1, second.substr(0, second.size() / 4)}, 2,
             {0x5555, 0x5555, 5, 5});  // means nothing here; the game leaves it as it was
    Recording recording = recorder_.Record(0.749);
    EXPECT_NEAR(tests::MeasureTone(recording, kTone).left, 0.5, 0.002);
    EXPECT_LT(tests::GreatestStep(recording), kToneStep * 1.1);
    EXPECT_TRUE(Sounds(voice));
    recording = recorder_.Record(0.5);
    EXPECT_FALSE(Sounds(voice));
    EXPECT_LT(tests::MeasureAll(recording).left, 0.05);
  }
}

TEST_F(Audio, PartOfACompressedSoundRepeats) {
  constexpr int kFrame = 512, kFrames = 20;  // in each of three parts
  constexpr double kBase = 48'000.0 / kFrame, kTones[] = {kBase * 10, kBase * 20, kBase * 30};
  tests::Samples samples;
  for (const double tone : kTones) {
    const auto part = tests::MakeTone(tone, kFrame * kFrames / 48'000.0);
    samples.insert(samples.end(), part.begin(), part.end());
  }
  std::vector<size_t> frames;
  const std::string data = tests::EncodeXma({samples}, &frames);
  const auto loudness = [&](double tone) {
    return tests::MeasureTone(recorder_.Record(0.2), tone).left;
  };
  for (const uint32_t loops : {2u, kEndlessLoop}) {
    const VoiceHandle voice = Play({SampleType::kXma, 48'000, 1, data}, loops,
                                   {frames[kFrames], frames[2 * kFrames - 1], 3, 0});
    EXPECT_GT(loudness(kTones[0]), 0.45);
    recorder_.Record(0.02);
    for (int i = 0; i < 3; ++i) EXPECT_GT(loudness(kTones[1]), 0.45);
    recorder_.Record(0.03);
    EXPECT_EQ(loudness(kTones[2]) > 0.45, loops == 2);
    recorder_.Record(0.05);
    EXPECT_EQ(Sounds(voice), loops != 2);
    AudioReleaseVoice(voice);
    recorder_.Record(0.01);
  }
}

// A wave that fits into each frame shows whether the parts meet.
TEST_F(Audio, ACompressedSoundRepeatsWithoutASeam) {
  std::vector<size_t> frames;
  const std::string data = tests::EncodeXma({tests::MakeTone(48'000.0 / 512, 0.5, 0.5)}, &frames);
  const VoicePacketRecord::Loop kLoops[] = {{frames[10], frames[19], 3, 0},
                                            {frames[10], frames[20], 0, 1}};
  for (const auto& loop : kLoops) {
    const VoiceHandle voice = Play({SampleType::kXma, 48'000, 1, data}, kEndlessLoop, loop);
    recorder_.Record(0.05);
    EXPECT_LT(tests::GreatestStep(recorder_.Record(1)), 0.01);
    AudioReleaseVoice(voice);
    recorder_.Record(0.01);
  }
}

TEST_F(Audio, StoppedVoiceGoesOnWhereItStood) {
  const VoiceHandle voice = Play(Tone(0.5));
  Recording recording = recorder_.Record(0.2);
  const auto record = [&](double seconds) {
    const Recording more = recorder_.Record(seconds);
    recording.insert(recording.end(), more.begin(), more.end());
    return tests::MeasureAll(more).left;
  };
  AudioStopVoice(voice, 0);
  EXPECT_FALSE(Sounds(voice));
  record(0.01);
  EXPECT_EQ(record(1), 0);
  for (int pause = 0; pause < 5; ++pause) {
    AudioStartVoice(voice, 0);
    record(0.01);
    AudioStopVoice(voice, 0);
    record(0.01);
  }
  AudioStartVoice(voice, 0);
  record(0.24);
  EXPECT_TRUE(Sounds(voice));
  record(0.02);
  EXPECT_FALSE(Sounds(voice));
  AudioStartVoice(voice, 0);  // as when a group of sounds goes on, some of which have ended
  EXPECT_FALSE(Sounds(voice));
  EXPECT_EQ(record(0.1), 0);
  EXPECT_LT(tests::GreatestStep(recording), kToneStep * 1.05);
}

TEST_F(Audio, LoudnessMovesWithoutClicks) {
  const VoiceHandle voice = Play(Tone(1));
  Recording recording;
  for (const float volume : {1.f, 0.2f, 0.9f, 0.f, 1.f}) {
    AudioSetVoiceVolume(voice, volume);
    const Recording more = recorder_.Record(0.0167);
    recording.insert(recording.end(), more.begin(), more.end());
  }
  AudioReleaseVoice(voice);
  const Recording more = recorder_.Record(0.1);
  recording.insert(recording.end(), more.begin(), more.end());
  EXPECT_LT(tests::GreatestStep(recording), kToneStep * 1.1);
  EXPECT_EQ(recording.back().left, 0);

  // A voice with nonsense doesn't disturb the others.
  AudioSetVoiceVolume(Play(Tone(1)), NAN);
  AudioSetVoiceVolume(Play(Tone(1)), -INFINITY);
  Play(Tone(1));
  recording = recorder_.Record(0.5);
  EXPECT_NEAR(tests::MeasureAll(recording).left, 0.5, 0.002);
}

// Music does this in slow motion.
TEST_F(Audio, SlowSoundsAreDeepAndLong) {
  const VoiceHandle voice = Play(Tone(0.5));
  Recording recording = recorder_.Record(0.1);
  AudioSetVoiceControl(voice, 0.5);
  const Recording slow = recorder_.Record(0.4);
  EXPECT_NEAR(tests::MeasureTone(slow, kTone / 2).left, 0.5, 0.005);
  AudioSetVoiceControl(voice, 1);
  const Recording rest = recorder_.Record(0.19);
  EXPECT_NEAR(tests::MeasureTone(rest, kTone).left, 0.5, 0.005);
  EXPECT_TRUE(Sounds(voice));
  recorder_.Record(0.02);
  EXPECT_FALSE(Sounds(voice));
  for (const Recording& more : {slow, rest})
    recording.insert(recording.end(), more.begin(), more.end());
  EXPECT_LT(tests::GreatestStep(recording), kToneStep * 1.1);
}

TEST_F(Audio, HundredsOfVoicesSoundTogether) {
  constexpr int kVoices = 400;
  const Sound tone = Tone(0.3, 0.001);
  std::vector<VoiceHandle> voices;
  for (int i = 0; i < kVoices; ++i) voices.push_back(Play(tone));
  const auto loudness = [&] { return tests::MeasureTone(recorder_.Record(0.1), kTone).left; };
  EXPECT_NEAR(loudness(), 0.001 * kVoices, 0.005);
  for (int i = 0; i < kVoices / 2; ++i) AudioReleaseVoice(voices[i]);
  recorder_.Record(0.01);
  EXPECT_NEAR(loudness(), 0.001 * kVoices / 2, 0.005);
  // Values that are too large are cut off.
  for (int i = 0; i < 3; ++i) Play(Tone(0.3, 0.9));
  float loudest = 0;
  for (const auto& frame : recorder_.Record(0.1)) loudest = std::max(loudest, frame.left);
  EXPECT_EQ(loudest, 1);
}

TEST_F(Audio, BrokenSoundsPlayNothing) {
  const std::string zeros(tests::kXmaPacket * 3, '\0');
  std::string noise = zeros;
  for (size_t i = 0; i < noise.size(); ++i) noise[i] = static_cast<char>(i * i * 31 >> 3);
  const Sound kSounds[] = {
      {SampleType::kXma, 48'000, 1, noise}, {SampleType::kXma, 48'000, 9, noise},
      {SampleType::kXma, 48'000, 1, zeros}, {SampleType::kXma, 48'000, 1, "abc"},
      {SampleType::kPcm16, 48'000, 1, ""},  {SampleType::kPcm16, 48'000, 2, "ab"},
      {SampleType::kPcm16, 0, 1, noise},    {SampleType::kPcm8, 48'000, 0, noise},
      {SampleType{3}, 48'000, 1, noise},
  };
  for (const Sound& sound : kSounds) {
    const VoiceHandle voice = CreateVoice(sound);
    Submit(voice, sound.data, 3, {1000, 100'000, 0, 0});
    AudioStartVoice(voice, 0);
    EXPECT_LT(tests::MeasureAll(recorder_.Record(0.2)).left, 0.01);
    EXPECT_FALSE(Sounds(voice));
    AudioReleaseVoice(voice);
  }
}

TEST_F(Audio, ReleasedVoicesAreGone) {
  EXPECT_GE(AudioCreateEngine(nullptr, 0), 0);
  const VoiceHandle first = Play(Tone(1)), second = Play(Tone(1));
  EXPECT_LT(Submit(first, Tone(1).data), 0);  // it has a sound
  AudioReleaseVoice(first);
  AudioReleaseVoice(first);
  EXPECT_LT(AudioStartVoice(first, 0), 0);
  EXPECT_TRUE(Sounds(second));
  AudioReleaseEngine();
  EXPECT_FALSE(Sounds(second));
  recorder_.Record(0.01);
  EXPECT_EQ(tests::MeasureAll(recorder_.Record(0.1)).left, 0);
}

TEST_F(Audio, ThreadsPlayWhileTheMixerRuns) {
  const Sound short_tone = Tone(0.02, 0.01);
  std::atomic<int> running{3};
  std::vector<std::jthread> threads;
  for (int i = 0; i < 3; ++i) {
    threads.emplace_back([&] {
      for (int round = 0; round < 100; ++round) {
        const VoiceHandle voice = Play(short_tone, round % 3);
        AudioSetVoiceVolume(voice, 0.5);
        if (round % 2) AudioStopVoice(voice, 0);
        if (round % 4 == 3) AudioStartVoice(voice, 0);
        while (round % 8 == 0 && Sounds(voice)) std::this_thread::yield();
        AudioReleaseVoice(voice);
      }
      --running;
    });
  }
  while (running) recorder_.Record(0.01);
  recorder_.Record(0.01);
  EXPECT_EQ(tests::MeasureAll(recorder_.Record(0.1)).left, 0);
}

// SDL writes to a file what a device would play.
TEST(AudioDevice, PlaysWhatTheMixerPutsOut) {
  const tests::TemporaryFolder folder;
  tests::SetVariable("SDL_AUDIODRIVER", "disk");
  tests::SetVariable("SDL_DISKAUDIOFILE", (folder.path / "sound").string().c_str());
  {
    kiv::audio::AudioSystem system;
    system.OpenDevice();
    const VoiceHandle voice =
        Play({SampleType::kXma, 48'000, 1, tests::EncodeXma({tests::MakeTone(kTone, 0.5)})});
    while (Sounds(voice)) std::this_thread::yield();
  }
  tests::RemoveVariable("SDL_AUDIODRIVER");
  const std::string bytes = folder.Read("sound");
  Recording recording(bytes.size() / sizeof(kiv::audio::Frame));
  std::memcpy(recording.data(), bytes.data(), recording.size() * sizeof(kiv::audio::Frame));
  std::erase_if(recording, [](const auto& frame) { return frame.left == 0; });
  EXPECT_NEAR(static_cast<double>(recording.size()), 23'000, 1'000);
  EXPECT_NEAR(tests::MeasureAll(recording).left, 0.5, 0.01);
}

// Without a device time goes on: the game waits for the end of its first sound.
TEST(AudioDevice, CanBeMissing) {
  tests::SetVariable("SDL_AUDIODRIVER", "none of them");
  kiv::audio::AudioSystem system;
  system.OpenDevice();
  tests::RemoveVariable("SDL_AUDIODRIVER");
  const VoiceHandle voice = Play(Tone(0.1));
  while (Sounds(voice)) std::this_thread::yield();
}

TEST(AudioDevice, IsNeededForTheEngine) { EXPECT_LT(AudioCreateEngine(nullptr, 0), 0); }

}  // namespace
}  // namespace console
