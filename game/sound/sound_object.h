#pragma once

#include "console/audio.h"
#include "game/core/ref_counted_object.h"

namespace tavrin {

struct WaveResource;

// A wave that plays. It falls silent when the last reference goes. Main thread only.
struct SoundObject : Extends<SoundObject, RefCountedObject> {
  explicit SoundObject(RefPtr<WaveResource> wave);
  ~SoundObject();

  Be<console::VoiceHandle> voice;  // +48: 0 when the wave can't be played
  Be<bool> playing;                // +52: whether the game wants it to
  RefPtr<WaveResource> wave;       // +56

  // Makes the voice again, ready to start from the beginning.
  void SetUpVoice(uint32_t loop_count);

  // The next start goes on where it stopped.
  void Start();
  void Stop();
  // False once it has ended.
  bool IsPlaying() const;

  // Multiplied by the current volume of all effects.
  void SetVolume(float volume);
  // How fast it plays: 1 as it was recorded.
  void SetSpeed(float speed);
};
GUEST_SIZE(SoundObject, 60);

}  // namespace tavrin
