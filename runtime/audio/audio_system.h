#pragma once

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

#include "runtime/audio/mixer.h"

namespace kiv::audio {

// The program's sound. There is one at a time.
class AudioSystem {
 public:
  AudioSystem();
  ~AudioSystem();
  static AudioSystem* current() { return current_; }

  // Plays what the mixer puts out. Without a device, the time goes on, but nothing is heard. Before
  // this call, the owner of the system may take the mixer's sound.
  void OpenDevice();

  // While a device is open, a thread of its own decodes the sound as it's played; otherwise this
  // decodes it before it returns.
  std::shared_ptr<const Sound> MakeSound(const SoundFormat& format, std::span<const uint8_t> data,
                                         const XmaLoop& loop = {});
  Mixer& mixer() { return mixer_; }

 private:
  bool TryDevice();
  void DecodeSounds(std::stop_token stop);

  static inline std::atomic<AudioSystem*> current_{nullptr};

  Mixer mixer_;
  uint32_t device_ = 0;

  std::mutex mutex_;
  std::condition_variable_any more_sounds_;
  std::deque<std::weak_ptr<Sound>> sounds_;  // still to be decoded
  std::jthread decoder_;
};

}  // namespace kiv::audio
