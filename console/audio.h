#pragma once

#include "guest/scalar.h"

// The console's audio library. Statuses below 0 are failures. For any thread.
namespace console {

struct AudioEngineParams {
  guest::Be<uint8_t> unused_0[4];
  guest::Be<guest::Address> unused_4;
  guest::Be<uint32_t> unused_8;
};
GUEST_SIZE(AudioEngineParams, 12);

// False when the program has no sound output; a machine without a device has one too.
int32_t AudioCreateEngine(const AudioEngineParams* parameters, uint32_t flags);
// Ends all voices.
void AudioReleaseEngine();

// 0 is none.
using VoiceHandle = uint32_t;

enum class SampleType : uint8_t { kPcm16 = 1, kPcm8 = 2, kXma = 4 };

// What a voice plays: plain samples, or up to six streams of XMA.
struct VoiceInitRecord {
  struct Stream {
    guest::Be<uint32_t> rate;
    guest::Be<uint8_t> channels;  // of XMA
  };

  guest::Be<SampleType> type;
  guest::Be<uint8_t> unused_1[3];
  guest::Be<uint8_t> count;  // +4: of channels, or of XMA streams
  Stream streams[6];         // +8
  guest::Be<uint8_t> unused_56[3];
  guest::Be<uint8_t> unused_59;  // +59: the game writes 1
  guest::Be<uint32_t> unused_60[8];
};
GUEST_SIZE(VoiceInitRecord, 92);

// Stores the voice, or 0.
int32_t AudioCreateVoice(const VoiceInitRecord* record, guest::Be<VoiceHandle>* voice);
// The voice fades out.
void AudioReleaseVoice(VoiceHandle voice);

inline constexpr uint32_t kEndlessLoop = 255;

struct VoicePacketRecord {
  // Where a stream of XMA repeats: the bits at which the first and the last frame of that part
  // begin, and how many quarters of these come before it and belong to it, less one.
  struct Loop {
    guest::Be<uint32_t> start, end;
    guest::Be<uint8_t> end_quarter, start_quarter;
  };

  guest::Ptr<const uint8_t> data;
  guest::Be<uint32_t> size;        // in bytes
  guest::Be<uint32_t> loop_count;  // +8: how often it's repeated after the first time
  Loop loops[6];                   // +12, of XMA alone: all zero to repeat the whole
  guest::Be<uint32_t> unused_84;
};
GUEST_SIZE(VoicePacketRecord, 88);

// Gives the voice a copy of the samples. A voice takes one packet.
int32_t AudioSubmitPacket(VoiceHandle voice, const VoicePacketRecord* packet);
int32_t AudioStartVoice(VoiceHandle voice, uint32_t flags);
// The next start goes on from there.
int32_t AudioStopVoice(VoiceHandle voice, uint32_t flags);
// 0, with the state 1 while the voice sounds and 0 when it has ended or was stopped. The console
// knows a state 2 for a sounding voice too.
int32_t AudioGetVoiceState(VoiceHandle voice, guest::Be<uint8_t>* state);

// 1 leaves the samples as they are.
int32_t AudioSetVoiceVolume(VoiceHandle voice, float volume);
// How fast the voice plays: in slow motion, music slows down with the game.
int32_t AudioSetVoiceControl(VoiceHandle voice, float speed);

}  // namespace console
