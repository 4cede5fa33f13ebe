#include "game/sound/sound_group.h"
#include "game/sound/sound_object.h"
#include "game/sound/sound_system.h"
#include "game/sound/wave_resource.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] bool SoundStartup() { return UNBUILT(); }
[[gnu::weak]] void SoundShutdown() { UNBUILT(); }
[[gnu::weak]] void SoundUpdate() { UNBUILT(); }
[[gnu::weak]] void SetMusicAllowed(bool) { UNBUILT(); }
[[gnu::weak]] void SoundSetEffectsVolume(float) { UNBUILT(); }
[[gnu::weak]] void SoundSetMusicVolume(float) { UNBUILT(); }
[[gnu::weak]] RefPtr<SoundObject> SoundPlay(RefPtr<WaveResource>, uint32_t) { return UNBUILT(); }

[[gnu::weak]] SoundObject::~SoundObject() {}
[[gnu::weak]] bool SoundIsPlaying(SoundObject*) { return UNBUILT(); }
[[gnu::weak]] void SoundStart(SoundObject*) { UNBUILT(); }
[[gnu::weak]] void SoundStop(SoundObject*) { UNBUILT(); }
[[gnu::weak]] void SoundSetVoiceVolume(SoundObject*, float) { UNBUILT(); }
[[gnu::weak]] void SoundSetVoiceControl(SoundObject*, float) { UNBUILT(); }

[[gnu::weak]] WaveResource::~WaveResource() {}
[[gnu::weak]] SoundGroupEntry::~SoundGroupEntry() {}
[[gnu::weak]] SoundGroup::~SoundGroup() {}
[[gnu::weak]] bool SoundGroupIsReady(const SoundGroup*) { return UNBUILT(); }
[[gnu::weak]] void SoundGroupStart(SoundGroup*) { UNBUILT(); }
[[gnu::weak]] void SoundGroupStop(SoundGroup*, float) { UNBUILT(); }
[[gnu::weak]] void SoundGroupSetPaused(SoundGroup*, bool) { UNBUILT(); }
[[gnu::weak]] bool SoundGroupHasStarted(const SoundGroup*) { return UNBUILT(); }
[[gnu::weak]] void SoundStopAllGroups() { UNBUILT(); }

}  // namespace tavrin
