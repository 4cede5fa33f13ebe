#include "game/sound/sound_system.h"

#include "console/audio.h"
#include "console/debugger.h"
#include "game/core/globals.h"
#include "game/sound/sound_group.h"
#include "game/sound/sound_object.h"
#include "game/sound/wave_resource.h"

namespace tavrin {
namespace {

constexpr title::Global<Be<bool>> kIsUp{0x826FE788};
constexpr title::Global<Be<float>> kEffectsVolume{0x826A20E0}, kMusicVolume{0x826A20EC};
constexpr title::Global<Atomic<bool>> kMusicAllowed{0x826A20E4};
constexpr title::Global<Vector<RefPtr<SoundGroup>>> kActiveGroups{0x826FE78C};

}  // namespace

bool SoundStartup() {
  const console::AudioEngineParams parameters{{4, 3, 48}, {}, {}};
  *kIsUp = console::AudioCreateEngine(&parameters, 0) >= 0;
  if (!*kIsUp) console::BreakIntoDebugger();
  return *kIsUp;
}

void SoundShutdown() {
  console::AudioReleaseEngine();
  *kIsUp = false;
}

bool SoundIsUp() { return *kIsUp; }

void SoundUpdate() {
  if (!SoundIsUp()) return;
  for (uint32_t i = 0; i < kActiveGroups->size(); ++i)
    if (SoundGroup* const group = (*kActiveGroups)[i].get()) group->Update();
}

void SoundSetEffectsVolume(float volume) { *kEffectsVolume = volume; }
float SoundGetEffectsVolume() { return *kEffectsVolume; }
void SoundSetMusicVolume(float volume) { *kMusicVolume = volume; }
float SoundGetMusicVolume() { return *kMusicVolume; }
void SoundSetMusicAllowed(bool allowed) { *kMusicAllowed = allowed; }
bool SoundGetMusicAllowed() { return *kMusicAllowed; }

RefPtr<SoundObject> SoundPlay(RefPtr<WaveResource> wave, uint32_t loop_count, float volume) {
  if (!wave || !wave->IsReady() || !wave->size) return nullptr;
  const RefPtr<SoundObject> sound = new SoundObject(std::move(wave));
  if (!sound) return nullptr;
  sound->SetUpVoice(loop_count);
  sound->SetVolume(volume);
  sound->Start();
  return sound;
}

Vector<RefPtr<SoundGroup>>* GetActiveSoundGroups() { return kActiveGroups; }

RELEASE_AT_END(ResetGlobal(kActiveGroups));
GUEST_FUNCTION(0x82193AC0, SoundSetMusicVolume);

}  // namespace tavrin
