#pragma once

#include "game/core/ref_counted_object.h"

namespace tavrin {

struct SoundObject;
struct WaveResource;

// Once each, by the main function.
bool SoundStartup();
void SoundShutdown();
// Once a frame.
void SoundUpdate();

// Whether the game's music is heard: not while the player's own plays.
void SetMusicAllowed(bool allowed);

RefPtr<WaveResource> GetOrLoadWave(const char* path, bool load_now);
// Null while the wave isn't loaded.
RefPtr<SoundObject> SoundPlay(RefPtr<WaveResource> wave, uint32_t flags);
bool SoundIsPlaying(SoundObject* sound);

}  // namespace tavrin
