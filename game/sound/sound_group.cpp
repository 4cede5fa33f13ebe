#include "game/sound/sound_group.h"

#include <algorithm>
#include <mutex>

#include "console/time.h"
#include "game/core/cubic_curve.h"
#include "game/core/field.h"
#include "game/data/key_search.h"
#include "game/engine/app_state.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/sound/sound_object.h"
#include "game/sound/sound_system.h"
#include "game/sound/wave_resource.h"

namespace tavrin {
namespace {

// Whether a wave has ended is only asked this long after its start.
constexpr double kShortestWave = 0.25;

// A file with nothing but a list of waves; the last one counts.
struct SoundGroupFile {
  Vector<SoundGroupEntry> entries;

  bool ReadFields(KeyValueFile* file);
};
constexpr KeyField<SoundGroupFile> kFileFields[] = {{'{', Field<&SoundGroupFile::entries>}};

bool SoundGroupFile::ReadFields(KeyValueFile* file) {
  return ReadFieldsByForm(file, this, kFileFields);
}

// Also after the file was changed, while the group plays.
void SoundGroupLoad(SoundGroup* group) {
  if (!group->named) return;
  SoundGroupFile loaded;
  KeyValueFile file(group->name());
  ReadAllFields(&file, &loaded);
  for (SoundGroupEntry& entry : loaded.entries)
    entry.wave = GetOrLoadResource<WaveResource>(entry.path.c_str());
  std::scoped_lock lock(group->lock);
  std::swap(group->entries, loaded.entries);
}

void StopAtOnce(SoundGroup* group) {
  for (SoundGroupEntry& entry : group->entries) {
    if (entry.sound) SoundStop(entry.sound.get());
    entry.sound.Reset();
  }
  group->start_time = SoundGroup::kNotStarted;
  group->stop_time = SoundGroup::kNever;
}

// From 1 down to 0 while the group fades out.
float GetFade(const SoundGroup& group) {
  const double time = TimerNowSeconds() - group.stop_time;
  if (time <= 0) return 1;
  if (group.fade_time == 0.f) return 0;
  return 1 - EvalSmoothCurve(std::min(static_cast<float>(time) / group.fade_time, 1.f));
}

void ActiveSoundGroupsAdd(SoundGroup* group) {
  auto* const groups = GetActiveSoundGroups();
  for (const auto& other : *groups)
    if (other.get() == group) return;
  groups->push_back(group);
}

}  // namespace

bool SoundGroupEntry::ReadFields(KeyValueFile* file) {
  constexpr guest::Address kVolume = 0x8201DF60;
  static const KeyField<SoundGroupEntry> fields[] = {
      {'"', Field<&SoundGroupEntry::path>},
      {FindTextAbove(kVolume), Field<&SoundGroupEntry::start>},
      {kVolume, Field<&SoundGroupEntry::volume>},
      {FindTextBelow(kVolume), Field<&SoundGroupEntry::loop_count>},
  };
  return ReadFieldsByForm(file, this, fields);
}

bool SoundGroupIsReady(SoundGroup* group) {
  std::scoped_lock lock(group->lock);
  return ResourceIsReady(group) &&
         std::all_of(group->entries.begin(), group->entries.end(), [](const auto& entry) {
           return !entry.wave || ResourceIsReady(entry.wave.get());
         });
}

void SoundGroupStart(SoundGroup* group) {
  while (!SoundGroupIsReady(group) && IsRunning()) console::SleepMilliseconds(1);
  std::scoped_lock lock(group->lock);
  group->start_time = TimerGetTime(group->clock);
  // A wave that starts with the group would be left out if the last update had the same time.
  group->update_time = SoundGroup::kNotStarted;
  group->stop_time = SoundGroup::kNever;
  group->volume = 1;
  group->paused = false;
  for (SoundGroupEntry& entry : group->entries) entry.sound.Reset();
  ActiveSoundGroupsAdd(group);
}

void SoundGroupContinue(SoundGroup* group) {
  if (!SoundGroupHasStarted(group)) return SoundGroupStart(group);
  std::scoped_lock lock(group->lock);
  group->stop_time = SoundGroup::kNever;
}

void SoundGroupStop(SoundGroup* group, float fade_time) {
  std::scoped_lock lock(group->lock);
  if (fade_time == 0) return StopAtOnce(group);
  group->stop_time = TimerNowSeconds();
  group->fade_time = fade_time;
}

void SoundGroupSetPaused(SoundGroup* group, bool paused) {
  if (group->paused == paused) return;
  group->paused = paused;
  std::scoped_lock lock(group->lock);
  for (const SoundGroupEntry& entry : group->entries)
    if (entry.sound) paused ? SoundStop(entry.sound.get()) : SoundStart(entry.sound.get());
}

bool SoundGroupHasStarted(const SoundGroup* group) {
  return group->start_time != SoundGroup::kNotStarted;
}

void SoundStopAllGroups() {
  auto* const groups = GetActiveSoundGroups();
  for (uint32_t i = 0; i < groups->size(); ++i)
    if (SoundGroup* const group = (*groups)[i].get()) SoundGroupStop(group, 0);
  groups->clear();
}

void SoundGroupUpdate(SoundGroup* group) {
  if (!SoundGroupHasStarted(group)) return;
  const double now = TimerGetTime(group->clock);
  if (group->paused) {  // its clock may go on meanwhile
    const double passed = TimerGetDelta(group->clock);
    group->start_time = group->start_time + passed;
    group->update_time = group->update_time + passed;
    return;
  }
  if (TimerIsPaused(group->clock)) return;

  std::scoped_lock lock(group->lock);
  const float fade = GetFade(*group);
  if (!(fade > 0)) return StopAtOnce(group);
  const float time = static_cast<float>(now - group->start_time);
  const float last_time = static_cast<float>(group->update_time - group->start_time);
  for (SoundGroupEntry& entry : group->entries) {
    const float start = entry.start;
    if (start == time || (start > last_time && start < time)) {
      if (!entry.wave) continue;
      entry.sound = SoundPlay(entry.wave, entry.loop_count);
    }
    if (!entry.sound) continue;
    const float volume = group->volume * entry.volume * SoundGetMusicVolume() * fade;
    SoundSetVoiceVolume(entry.sound.get(), SoundGetMusicAllowed() ? volume : 0);
    SoundSetVoiceControl(entry.sound.get(), group->speed);
    if (start + group->start_time + kShortestWave < now && !SoundIsPlaying(entry.sound.get()))
      entry.sound.Reset();
  }
  group->update_time = now;
}

GUEST_ALIAS(0x82103AD8, GetOrCreateServiceType15, GetOrLoadResource<SoundGroup>);
GUEST_ALIAS(0x82195480, SoundGroupConstruct, guest::Construct<SoundGroup>);
GUEST_FUNCTION(0x82194290, SoundGroupStart);
GUEST_FUNCTION(0x821943E8, SoundGroupStop);
GUEST_FUNCTION(0x82193AF8, SoundGroupSetPaused);
GUEST_FUNCTION(0x82193A88, SoundGroupHasStarted);
GUEST_FUNCTION(0x82193898, SoundStopAllGroups);
GUEST_ALIAS(0x82193AB8, SoundGroupSetVoiceControl, SetField<&SoundGroup::speed>);
GUEST_ALIAS(0x82193AB0, SoundGroupSetVolume, SetField<&SoundGroup::volume>);
GUEST_TABLE(SoundGroup, 0x8201E2F0, {kGetKind, Fn<GetKindOf<SoundGroup>>},
            {kBeginLoad, Fn<SoundGroupLoad>});

}  // namespace tavrin
