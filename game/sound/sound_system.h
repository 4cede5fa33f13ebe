#pragma once

#include "game/core/ref_counted_object.h"
#include "game/core/vector.h"

namespace tavrin {

struct SoundGroup;
struct SoundObject;
struct WaveResource;

// Once each, by the main function.
bool SoundStartup();
void SoundShutdown();
// Once a frame.
void SoundUpdate();
bool SoundIsUp();

// Factors of what is played from now on; music also changes while it plays.
void SoundSetEffectsVolume(float volume);
float SoundGetEffectsVolume();
void SoundSetMusicVolume(float volume);
float SoundGetMusicVolume();

// Whether the game's music is heard: not while the player's own plays.
void SoundSetMusicAllowed(bool allowed);
bool SoundGetMusicAllowed();

// Plays the wave once, and then `loop_count` times more. Null while it isn't loaded. The sound is
// heard as long as somebody holds it, and from its beginning at this volume (see SetVolume).
RefPtr<SoundObject> SoundPlay(RefPtr<WaveResource> wave, uint32_t loop_count, float volume = 1);

// The groups that were started.
Vector<RefPtr<SoundGroup>>* GetActiveSoundGroups();

}  // namespace tavrin
