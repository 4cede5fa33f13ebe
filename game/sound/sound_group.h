#pragma once

#include "game/engine/clock.h"
#include "game/engine/resource.h"

namespace tavrin {

struct KeyValueFile;
struct SoundObject;
struct WaveResource;

// One wave of a group.
struct SoundGroupEntry {
  PathBuffer path;
  RefPtr<WaveResource> wave;  // +260
  RefPtr<SoundObject> sound;  // +264: while it plays
  Be<float> start;            // +268: in seconds after the group's
  Be<float> volume = 1;
  Be<int32_t> loop_count = 1;  // 255 for ever

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(SoundGroupEntry, 280);

// Waves that start one after the other on a clock of the game: music. Found by the name of its
// file: GetOrLoadResource<SoundGroup>(path, load_now). Main thread only.
struct SoundGroup : Extends<SoundGroup, Resource> {
  static constexpr int32_t kKind = 15;
  static constexpr double kNotStarted = -1, kNever = 1e30;

  Be<bool> paused;                       // +88
  Be<Clock> clock = Clock::kInterface;   // +92
  Be<double> start_time = kNotStarted;   // +96: on the clock
  Be<double> update_time = kNotStarted;  // +104: of the last update, on the clock
  Be<double> stop_time = kNever;    // +112: when it began to fade out, on the clock of the program
  Be<float> fade_time;              // +120
  Be<float> speed = 1;              // +124: of its waves
  Be<float> volume = 1;             // +128
  Vector<SoundGroupEntry> entries;  // +132

  // Waits until the group is ready, and plays it from the beginning.
  void Start();
  // The same for one that doesn't play. Others play on, even when they have begun to fade out.
  void Continue();
  // At once when there is no time to fade.
  void Stop(float fade_time);
  void SetPaused(bool paused);
  // Also while it is paused or fades out.
  bool HasStarted() const;

  // Once a frame for each that was started.
  void Update();
};
GUEST_SIZE(SoundGroup, 152);

void SoundStopAllGroups();

}  // namespace tavrin
