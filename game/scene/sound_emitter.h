#pragma once

#include "game/scene/game_object.h"

namespace tavrin {

struct SoundObject;
struct WaveResource;

struct SoundEmitterWaveEntry {
  PathBuffer wave_file;
  Be<float> volume = 1;  // +260

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(SoundEmitterWaveEntry, 264);

// A sound effect: one of its waves, chosen at random.
struct SoundEmitterDefinition : Extends<SoundEmitterDefinition, Definition> {
  ~SoundEmitterDefinition();

  Vector<SoundEmitterWaveEntry> wave_entries;  // +360
  Vector<RefPtr<WaveResource>> waves;          // +376: of each entry; null without such a file
  Be<float> unused_392;
  Be<float> delay = 0.05f;  // +396: seconds; none is spawned sooner after another
  Be<bool> switched;        // +400: the player can turn it off
  Be<uint32_t> unused_404;
  Be<double> previous_spawn_time;  // +408: of the running program

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(SoundEmitterDefinition, 416);

// Plays at its first update, and then again and again if it has an interval. A pause ends it.
struct SoundEmitter : Extends<SoundEmitter, GameObject> {
  explicit SoundEmitter(SoundEmitterDefinition* definition);
  ~SoundEmitter();

  RefPtr<SoundEmitterDefinition> sound_definition;  // +184
  RefPtr<SoundObject> sound;                        // +188: the last one
  Be<double> last_play_time;                        // +192: of its clock
  Be<float> repeat_interval;                        // +200: seconds; 0 plays once
  Be<float> volume = 1;                             // +204
  Vector<RefPtr<SoundObject>> previous_sounds;      // +208: which still play

  // Whether its last sound plays.
  bool IsPlaying() const;
};
GUEST_SIZE(SoundEmitter, 224);

// The volume of all emitters, from 0 to 2.
void SoundEmitterSetClassVolume(float volume);
// Whether the sounds that the player can turn off are on.
inline constexpr title::Global<Be<bool>> kSoundEmitterSwitch{0x826A2354};

}  // namespace tavrin
