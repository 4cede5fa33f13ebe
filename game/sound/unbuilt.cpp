#include "game/sound/sound_system.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] bool SoundStartup() { return UNBUILT(); }
[[gnu::weak]] void SoundShutdown() { UNBUILT(); }
[[gnu::weak]] void SoundUpdate() { UNBUILT(); }
[[gnu::weak]] void SetMusicAllowed(bool) { UNBUILT(); }
[[gnu::weak]] RefPtr<WaveResource> GetOrLoadWave(const char*, bool) { return UNBUILT(); }
[[gnu::weak]] RefPtr<SoundObject> SoundPlay(RefPtr<WaveResource>, uint32_t) { return UNBUILT(); }
[[gnu::weak]] bool SoundIsPlaying(SoundObject*) { return UNBUILT(); }

}  // namespace tavrin
