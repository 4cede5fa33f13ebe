#include "game/sound/sound_object.h"

#include <mutex>

#include "game/sound/sound_system.h"
#include "game/sound/wave_resource.h"

namespace tavrin {
namespace {

using console::SampleType;
using console::VoiceInitRecord;
using console::VoicePacketRecord;

void CreateVoice(SoundObject* sound, const VoiceInitRecord& record,
                 const VoicePacketRecord& packet) {
  if (console::AudioCreateVoice(&record, &sound->voice) < 0) sound->voice = 0u;
  if (sound->voice) console::AudioSubmitPacket(sound->voice, &packet);
}

VoicePacketRecord MakePacket(const WaveResource& wave, uint32_t loop_count) {
  VoicePacketRecord packet{};
  packet.data = wave.data.get();
  packet.size = wave.size;
  packet.loop_count = loop_count;
  return packet;
}

void SoundSetupPcmVoice(SoundObject* sound, uint32_t loop_count) {
  const WaveResource& wave = *sound->wave;
  const uint16_t bits = wave.format.bits;
  if (bits != 8 && bits != 16) return;
  VoiceInitRecord record{};
  record.type = bits == 16 ? SampleType::kPcm16 : SampleType::kPcm8;
  record.count = static_cast<uint8_t>(wave.format.channels);
  record.streams[0].rate = wave.format.rate;
  record.unused_59 = 1;
  CreateVoice(sound, record, MakePacket(wave, loop_count));
}

void SoundSetupXmaVoice(SoundObject* sound, uint32_t loop_count) {
  const WaveResource& wave = *sound->wave;
  const XmaFormat& format = *wave.xma_format;
  VoiceInitRecord record{};
  record.type = SampleType::kXma;
  record.count = static_cast<uint8_t>(format.stream_count);
  record.unused_59 = 1;
  VoicePacketRecord packet = MakePacket(wave, loop_count);
  for (uint32_t i = 0; i < format.stream_count; ++i) {
    const XmaFormat::Stream& stream = format.streams[i];
    record.streams[i] = {stream.rate, stream.channels};
    packet.loops[i] = {stream.loop_start, stream.loop_end,
                       static_cast<uint8_t>(stream.loop_quarters >> 4),
                       static_cast<uint8_t>(stream.loop_quarters & 15)};
  }
  CreateVoice(sound, record, packet);
}

bool HasVoice(const SoundObject* sound) { return SoundIsUp() && sound->voice; }

void ReleaseVoice(SoundObject* sound) {
  sound->Stop();
  if (HasVoice(sound)) console::AudioReleaseVoice(sound->voice);
  sound->voice = 0u;
}

}  // namespace

SoundObject::SoundObject(RefPtr<WaveResource> wave) : wave(std::move(wave)) {}
SoundObject::~SoundObject() { ReleaseVoice(this); }

void SoundObject::SetUpVoice(uint32_t loop_count) {
  ReleaseVoice(this);
  if (!wave) return;
  std::scoped_lock guard(wave->lock);  // the file may be read again just now
  switch (WaveResource::Storage(wave->storage)) {
    case WaveResource::Storage::kPlain:
      SoundSetupPcmVoice(this, loop_count);
      break;
    case WaveResource::Storage::kCompressed:
      SoundSetupXmaVoice(this, loop_count);
      break;
    case WaveResource::Storage::kNone:
      return;
  }
  SetVolume(1);
}

void SoundObject::Start() {
  if (HasVoice(this) && console::AudioStartVoice(voice, 0) >= 0) playing = true;
}

void SoundObject::Stop() {
  if (HasVoice(this) && console::AudioStopVoice(voice, 0) >= 0) playing = false;
}

bool SoundObject::IsPlaying() const {
  Be<uint8_t> state;
  return voice && console::AudioGetVoiceState(voice, &state) == 0 && (state == 1 || state == 2);
}

void SoundObject::SetVolume(float volume) {
  if (HasVoice(this)) console::AudioSetVoiceVolume(voice, volume * SoundGetEffectsVolume());
}

void SoundObject::SetSpeed(float speed) {
  if (HasVoice(this)) console::AudioSetVoiceControl(voice, speed);
}

GUEST_ALIAS(0x82196250, SoundIsPlaying, SoundObject::IsPlaying);

}  // namespace tavrin
