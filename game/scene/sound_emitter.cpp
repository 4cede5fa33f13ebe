#include "game/scene/sound_emitter.h"

#include <algorithm>

#include "console/random.h"
#include "game/core/field.h"
#include "game/data/settings_object.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/sound/sound_object.h"
#include "game/sound/sound_system.h"
#include "game/sound/wave_resource.h"

namespace tavrin {
namespace {

constexpr title::Global<Be<float>> kClassVolume{0x826A2350};

constexpr KeyField<SoundEmitterWaveEntry> kWaveFields[] = {
    {0x82022364, Field<&SoundEmitterWaveEntry::wave_file>},
    {0x8201DF60, Field<&SoundEmitterWaveEntry::volume>},
};
constexpr KeyField<SoundEmitterDefinition> kFields[] = {
    {0x82023110, Field<&SoundEmitterDefinition::wave_entries>},
    {0x82023100, Field<&SoundEmitterDefinition::unused_392>},
    {0x82022344, Field<&SoundEmitterDefinition::delay>},
    {0x820230F0, Field<&SoundEmitterDefinition::switched>},
};

void SoundEmitterDefinitionRefresh(SoundEmitterDefinition* definition) {
  ResolveChildEntries(definition);
  // Each wave has the place of its entry.
  auto& entries = definition->wave_entries;
  entries.erase(std::remove_if(entries.begin(), entries.end(),
                               [](const auto& entry) { return entry.wave_file.empty(); }),
                entries.end());
  definition->waves.clear();
  for (const SoundEmitterWaveEntry& entry : entries)
    definition->waves.push_back(GetOrLoadResource<WaveResource>(entry.wave_file.c_str()));
}

bool SoundEmitterDefinitionIsReady(SoundEmitterDefinition* definition) {
  for (const auto& wave : definition->waves)
    if (wave && !wave->IsReady()) return false;
  return DefinitionChildrenReady(definition);
}

RefPtr<GameObject> SoundEmitterDefinitionSpawn(SoundEmitterDefinition* definition,
                                               Vector3 position) {
  const double since = TimerNowSeconds() - definition->previous_spawn_time;
  if (!(static_cast<float>(since) > definition->delay)) return nullptr;
  const auto emitter = SpawnObject<SoundEmitter>(definition, position);
  definition->previous_spawn_time = TimerNowSeconds();
  return emitter;
}

void StopAll(SoundEmitter* emitter) {
  if (emitter->sound) emitter->sound->Stop();
  emitter->sound = nullptr;
  for (const auto& sound : emitter->previous_sounds)
    if (sound) sound->Stop();
  emitter->previous_sounds.clear();
}

void PlayOne(SoundEmitter* emitter) {
  const SoundEmitterDefinition& definition = *emitter->sound_definition;
  const uint32_t count = definition.waves.size();
  if (count == 0) return;
  const uint32_t index = static_cast<uint32_t>(console::Rand()) % count;
  const RefPtr<WaveResource> wave = definition.waves[index];
  if (!wave) return;
  // A sound that is replaced plays to its end.
  if (emitter->sound) emitter->previous_sounds.push_back(emitter->sound);
  emitter->last_play_time = TimerGetTime(emitter->clock);
  const float volume = definition.wave_entries[index].volume * GetSettings()->emitter_volume *
                       emitter->volume * *kClassVolume;
  emitter->sound = SoundPlay(wave, 0, volume);
}

bool IsDue(const SoundEmitter& emitter) {
  if (TimerIsFrozenThisFrame(emitter.clock)) return false;
  if (emitter.update_count == 1u) return true;
  return emitter.repeat_interval != 0 &&
         TimerGetTime(emitter.clock) > emitter.last_play_time + emitter.repeat_interval;
}

void SoundEmitterUpdate(SoundEmitter* emitter) {
  if (TimerIsPaused(emitter->clock)) return emitter->Deactivate();
  if (!emitter->sound_enabled || (emitter->sound_definition->switched && !*kSoundEmitterSwitch))
    return StopAll(emitter);
  if (IsDue(*emitter)) PlayOne(emitter);
  auto& previous = emitter->previous_sounds;
  for (uint32_t i = 0; i < previous.size();) {
    if (previous[i]->IsPlaying())
      ++i;
    else
      previous.erase(previous.begin() + i);
  }
}

void SoundEmitterDeactivate(SoundEmitter* emitter) {
  StopAll(emitter);
  GameObjectDeactivateRecursive(emitter);
}

}  // namespace

bool SoundEmitterWaveEntry::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kWaveFields);
}
bool SoundEmitterDefinition::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<Definition>(file, this, kFields);
}
SoundEmitterDefinition::~SoundEmitterDefinition() = default;

SoundEmitter::SoundEmitter(SoundEmitterDefinition* from) : Extends(from), sound_definition(from) {}
SoundEmitter::~SoundEmitter() = default;

bool SoundEmitter::IsPlaying() const { return sound && sound->IsPlaying(); }

void SoundEmitterSetClassVolume(float volume) {
  *kClassVolume = volume < 2 ? std::max(0.0f, volume) : 2;
}

GUEST_ALIAS(0x821E6BC0, SoundEmitterConstruct,
            ConstructObject<SoundEmitter, SoundEmitterDefinition>);
GUEST_ALIAS(0x821E6AC8, SoundEmitterSetVolume, SetField<&SoundEmitter::volume>);
GUEST_ALIAS(0x821E6AD0, SoundEmitterIsPlaying, SoundEmitter::IsPlaying);
GUEST_FUNCTION(0x821E6A90, SoundEmitterSetClassVolume);
GUEST_ALIAS(0x821E70C8, SoundEmitterDefinitionConstruct, guest::Construct<SoundEmitterDefinition>);
GUEST_ALIAS(0x821E79A8, SoundEmitterDefinitionReload, LoadDefinitionFields<SoundEmitterDefinition>);
GUEST_FUNCTION(0x821E7828, SoundEmitterDefinitionRefresh);
GUEST_ALIAS(0x821B0650, ReadNamedValueBlock, ReadValue<SoundEmitterWaveEntry>);
GUEST_ALIAS(0x821B16A8, ReadNamedValueList, ReadValue<Vector<SoundEmitterWaveEntry>>);
GUEST_ALIAS(0x821B47E0, ReadSoundEmitterKeys, SoundEmitterDefinition::ReadFields);
GUEST_ALIAS(0x821B4FD0, ReadSoundEmitterFile, ReadAllFields<SoundEmitterDefinition>);
GUEST_ALIAS(0x821B5F98, CreateSoundEmitterDefinition, CreateDefinition<SoundEmitterDefinition>);
GUEST_TABLE(SoundEmitterDefinition, 0, {kPostLoad, Fn<SoundEmitterDefinitionRefresh>},
            {kIsReady, Fn<SoundEmitterDefinitionIsReady>},
            {kSpawn, Fn<SoundEmitterDefinitionSpawn>},
            {kLoadFromFile, Fn<LoadDefinitionFields<SoundEmitterDefinition>>});
GUEST_TABLE(SoundEmitter, 0x8202AB58, {kOnFrame, Fn<SoundEmitterUpdate>},
            {kDeactivate, Fn<SoundEmitterDeactivate>});

}  // namespace tavrin
