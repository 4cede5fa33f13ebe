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
  std::scoped_lock guard(group->lock);
  std::swap(group->entries, loaded.entries);
}

void StopAtOnce(SoundGroup* group) {
  for (SoundGroupEntry& entry : group->entries) {
    if (entry.sound) entry.sound->Stop();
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

bool HasAllWaves(SoundGroup* group) {
  std::scoped_lock guard(group->lock);
  return group->IsReady() && std::ranges::all_of(group->entries, [](const SoundGroupEntry& entry) {
           return !entry.wave || entry.wave->IsReady();
         });
}

constexpr guest::Address kVolume = 0x8201DF60;  // the name of a field

}  // namespace

bool SoundGroupEntry::ReadFields(KeyValueFile* file) {
  static const KeyField<SoundGroupEntry> fields[] = {
      {'"', Field<&SoundGroupEntry::path>},
      {FindTextAbove(kVolume), Field<&SoundGroupEntry::start>},
      {kVolume, Field<&SoundGroupEntry::volume>},
      {FindTextBelow(kVolume), Field<&SoundGroupEntry::loop_count>},
  };
  return ReadFieldsByForm(file, this, fields);
}

void SoundGroup::Start() {
  while (!HasAllWaves(this) && IsRunning()) console::SleepMilliseconds(1);
  std::scoped_lock guard(lock);
  start_time = TimerGetTime(clock);
  // A wave that starts with the group would be left out if the last update had the same time.
  update_time = kNotStarted;
  stop_time = kNever;
  volume = 1;
  paused = false;
  for (SoundGroupEntry& entry : entries) entry.sound.Reset();
  ActiveSoundGroupsAdd(this);
}

void SoundGroup::Continue() {
  if (!HasStarted()) return Start();
  std::scoped_lock guard(lock);
  stop_time = kNever;
}

void SoundGroup::Stop(float fade_time) {
  std::scoped_lock guard(lock);
  if (fade_time == 0) return StopAtOnce(this);
  stop_time = TimerNowSeconds();
  this->fade_time = fade_time;
}

void SoundGroup::SetPaused(bool paused) {
  if (this->paused == paused) return;
  this->paused = paused;
  std::scoped_lock guard(lock);
  for (const SoundGroupEntry& entry : entries)
    if (entry.sound) paused ? entry.sound->Stop() : entry.sound->Start();
}

bool SoundGroup::HasStarted() const { return start_time != kNotStarted; }

void SoundStopAllGroups() {
  auto* const groups = GetActiveSoundGroups();
  for (uint32_t i = 0; i < groups->size(); ++i)
    if (SoundGroup* const group = (*groups)[i].get()) group->Stop(0);
  groups->clear();
}

void SoundGroup::Update() {
  if (!HasStarted()) return;
  const double now = TimerGetTime(clock);
  if (paused) {  // its clock may go on meanwhile
    const double passed = TimerGetDelta(clock);
    start_time = start_time + passed;
    update_time = update_time + passed;
    return;
  }
  if (TimerIsPaused(clock)) return;

  std::scoped_lock guard(lock);
  const float fade = GetFade(*this);
  if (!(fade > 0)) return StopAtOnce(this);
  const float time = static_cast<float>(now - start_time);
  const float last_time = static_cast<float>(update_time - start_time);
  for (SoundGroupEntry& entry : entries) {
    const float volume =
        SoundGetMusicAllowed() ? this->volume * entry.volume * SoundGetMusicVolume() * fade : 0;
    const float start = entry.start;
    if (start == time || (start > last_time && start < time)) {
      if (!entry.wave) continue;
      entry.sound = SoundPlay(entry.wave, entry.loop_count, volume);
    }
    if (!entry.sound) continue;
    entry.sound->SetVolume(volume);
    entry.sound->SetSpeed(speed);
    if (start + start_time + kShortestWave < now && !entry.sound->IsPlaying()) entry.sound.Reset();
  }
  update_time = now;
}

GUEST_ALIAS(0x82103AD8, GetOrCreateServiceType15, GetOrLoadResource<SoundGroup>);
GUEST_ALIAS(0x82195480, SoundGroupConstruct, guest::Construct<SoundGroup>);
GUEST_ALIAS(0x82194290, SoundGroupStart, SoundGroup::Start);
GUEST_ALIAS(0x821943E8, SoundGroupStop, SoundGroup::Stop);
GUEST_ALIAS(0x82193AF8, SoundGroupSetPaused, SoundGroup::SetPaused);
GUEST_ALIAS(0x82193A88, SoundGroupHasStarted, SoundGroup::HasStarted);
GUEST_FUNCTION(0x82193898, SoundStopAllGroups);
GUEST_ALIAS(0x82193AB8, SoundGroupSetVoiceControl, SetField<&SoundGroup::speed>);
GUEST_ALIAS(0x82193AB0, SoundGroupSetVolume, SetField<&SoundGroup::volume>);
GUEST_TABLE(SoundGroup, 0x8201E2F0, {kGetKind, Fn<GetKindOf<SoundGroup>>},
            {kBeginLoad, Fn<SoundGroupLoad>});

}  // namespace tavrin
