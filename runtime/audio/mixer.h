#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <unordered_map>

#include "runtime/audio/sound.h"

namespace kiv::audio {

struct Frame {
  float left, right;  // -1 to 1
};

// Mixes any number of voices, each of which plays one sound. The thread that mixes never waits for
// others, allocates nothing and frees nothing.
class Mixer {
 public:
  using VoiceId = uint32_t;  // never 0
  static constexpr uint32_t kEndless = 255;

  Mixer() = default;
  ~Mixer();

  // For any thread but the mixing one. False when there is no such voice.
  VoiceId AddVoice(SoundFormat format);  // 0 when it can't be played
  SoundFormat GetFormat(VoiceId id);
  // Sets what the voice plays once it's started, and how often it repeats that. Call it only once.
  bool SetSound(VoiceId id, std::shared_ptr<const Sound> sound, uint32_t repeats);
  bool Start(VoiceId id);
  bool Stop(VoiceId id);  // it goes on from there when it's started again
  bool Plays(VoiceId id);
  bool SetVolume(VoiceId id, float volume);
  // How fast the sound goes by, from 0 to 4: at 1 as it was recorded, below slower and deeper.
  bool SetSpeed(VoiceId id, float speed);
  bool RemoveVoice(VoiceId id);
  void RemoveAllVoices();

  // The next piece of sound, 48,000 frames a second.
  void Mix(std::span<Frame> out);

 private:
  class Voice;

  template <class Use>
  bool With(VoiceId id, Use use);
  static void Push(std::atomic<Voice*>& list, Voice* voice);
  static void Free(Voice* list);
  static void Remove(Voice* voice);

  std::mutex mutex_;  // for the next two; not taken to mix
  std::unordered_map<VoiceId, Voice*> voices_;
  VoiceId last_id_ = 0;

  std::atomic<Voice*> added_{nullptr}, removed_{nullptr};  // lists, to and from the mixing thread
  Voice* playing_ = nullptr;                               // list of the mixing thread
};

}  // namespace kiv::audio
