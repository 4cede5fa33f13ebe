#include "console/audio.h"

#include <algorithm>
#include <iterator>

#include "console/error.h"
#include "runtime/audio/audio_system.h"

namespace console {
namespace {

using kiv::audio::AudioSystem;
using kiv::audio::Mixer;
using kiv::audio::SoundFormat;
using kiv::audio::XmaLoop;

int32_t Answer(bool done) { return done ? 0 : kFailed; }

// Does something with the program's sound, if it has any.
template <class Use>
int32_t With(Use use) {
  AudioSystem* const audio = AudioSystem::current();
  return Answer(audio && use(*audio));
}

// Returns a format without streams when the type is unknown.
SoundFormat ReadFormat(const VoiceInitRecord& record) {
  const uint8_t count = record.count;
  switch (record.type) {
    case SampleType::kPcm16:
      return {SoundFormat::kPcm16, {{record.streams[0].rate, count}}};
    case SampleType::kPcm8:
      return {SoundFormat::kPcm8, {{record.streams[0].rate, count}}};
    case SampleType::kXma:
      SoundFormat format{SoundFormat::kXma, {}};
      for (size_t i = 0; i < std::min<size_t>(count, std::size(record.streams)); ++i)
        format.streams.push_back({record.streams[i].rate, record.streams[i].channels});
      return format;
  }
  return {};
}

}  // namespace

int32_t AudioCreateEngine(const AudioEngineParams* /*parameters*/, uint32_t /*flags*/) {
  return With([](AudioSystem&) { return true; });
}

void AudioReleaseEngine() {
  With([](AudioSystem& audio) { return audio.mixer().RemoveAllVoices(), true; });
}

int32_t AudioCreateVoice(const VoiceInitRecord* record, guest::Be<VoiceHandle>* voice) {
  *voice = 0;
  return With([&](AudioSystem& audio) {
    *voice = audio.mixer().AddVoice(ReadFormat(*record));
    return *voice != 0;
  });
}

void AudioReleaseVoice(VoiceHandle voice) {
  With([&](AudioSystem& audio) { return audio.mixer().RemoveVoice(voice); });
}

int32_t AudioSubmitPacket(VoiceHandle voice, const VoicePacketRecord* packet) {
  const auto& loop = packet->loops[0];  // all streams repeat together
  return With([&](AudioSystem& audio) {
    const auto sound =
        audio.MakeSound(audio.mixer().GetFormat(voice), {packet->data.get(), packet->size},
                        {loop.start, loop.end, loop.start_quarter, loop.end_quarter + 1});
    return sound->size() && audio.mixer().SetSound(voice, sound, packet->loop_count);
  });
}

int32_t AudioStartVoice(VoiceHandle voice, uint32_t /*flags*/) {
  return With([&](AudioSystem& audio) { return audio.mixer().Start(voice); });
}

int32_t AudioStopVoice(VoiceHandle voice, uint32_t /*flags*/) {
  return With([&](AudioSystem& audio) { return audio.mixer().Stop(voice); });
}

int32_t AudioGetVoiceState(VoiceHandle voice, guest::Be<uint8_t>* state) {
  return With([&](AudioSystem& audio) { return *state = audio.mixer().Plays(voice), true; });
}

int32_t AudioSetVoiceVolume(VoiceHandle voice, float volume) {
  return With([&](AudioSystem& audio) { return audio.mixer().SetVolume(voice, volume); });
}

int32_t AudioSetVoiceControl(VoiceHandle voice, float speed) {
  return With([&](AudioSystem& audio) { return audio.mixer().SetSpeed(voice, speed); });
}

}  // namespace console
