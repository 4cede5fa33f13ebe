#include <benchmark/benchmark.h>

#include <vector>

#include "runtime/audio/mixer.h"

// The cost of 64 voices in a frame of the game: 800 frames of sound.
namespace {

using kiv::audio::Frame;
using kiv::audio::Mixer;
using kiv::audio::Sound;
using kiv::audio::SoundFormat;

void MixVoices(benchmark::State& state) {
  constexpr int kVoices = 64;
  const SoundFormat format{SoundFormat::kPcm16, {{44'100, static_cast<uint32_t>(state.range(0))}}};
  const std::vector<uint8_t> data(1 << 20, 1);
  const auto sound = std::make_shared<Sound>(format, data);
  while (sound->Decode()) {
  }
  Mixer mixer;
  for (int i = 0; i < kVoices; ++i) {
    const auto voice = mixer.AddVoice(format);
    mixer.SetSound(voice, sound, Mixer::kEndless);
    mixer.Start(voice);
  }
  std::vector<Frame> out(800);
  for (auto _ : state) mixer.Mix(out);
}
BENCHMARK(MixVoices)->ArgName("channels")->Arg(1)->Arg(2)->Unit(benchmark::kMicrosecond);

}  // namespace
