#include <algorithm>
#include <mutex>

#include "game/core/conversion.h"
#include "game/core/globals.h"
#include "game/data/settings_object.h"
#include "game/engine/tuning_value.h"
#include "game/input/motors.h"
#include "game/profile/save_data.h"
#include "game/scene/sound_emitter.h"
#include "game/sound/sound_system.h"

// The player's options. Menus change them through tuning values.
namespace tavrin {
namespace {

constexpr int kLevels = 2, kSwitches = SaveData::kSwitches;
constexpr title::Text kNames[kLevels + kSwitches] = {{0x8200FDF4}, {0x8200FDE8}, {0x8200FDD8},
                                                     {0x8200FDCC}, {0x8200FDC0}, {0x8200FDB4}};
constexpr title::Global<RefPtr<TuningValue>> kValues{0x826F3C70};
constexpr double kHighestLevel = 10;
constexpr title::Double kFirstLevel{0x82004838};
constexpr title::Double kLevelToValue{0x820100D8};
constexpr title::Float kLevelToVolume{0x820100D0}, kLevelToShare{0x8200FDB0},
    kShareToLevel{0x820100E0};

void CreateOptionTuningValues() {
  for (int i = 0; i < kLevels + kSwitches; ++i) {
    kValues[i] = GetOrCreateTuningValue(kNames[i]);
    TuningValue* const value = kValues[i].get();
    if (!value) continue;
    if (i < kLevels) {
      value->kind = TuningValue::kNumber;
      value->minimum = 0;
      value->maximum = kHighestLevel;
      value->Set(kFirstLevel);
    } else {
      value->SetOptions({kOffLabel, kOnLabel});
      value->Set(1);
    }
  }
}

void SetLevel(Be<uint16_t> SaveData::*level, float share) {
  ChangeProgress([=](SaveData* save) {
    save->*level = ToWrapped<uint16_t>((share > 0 ? std::min(share, 1.0f) : 0.0f) * kShareToLevel);
  });
  ApplySaveOptions();
}

}  // namespace

bool TestSaveOption(uint32_t option) {
  std::scoped_lock guard(SaveLock());
  return option < 32 && GetSaveData()->options >> option & 1;
}

// Threads that record awards change other bits of the same word.
void SetSaveOption(uint32_t option, bool on) {
  if (option >= 32) return;
  std::scoped_lock guard(SaveLock());
  if (on)
    GetSaveData()->options |= 1u << option;
  else
    GetSaveData()->options &= ~(1u << option);
}

void ToggleSaveOption(uint32_t option) {
  ChangeProgress([=](SaveData*) { SetSaveOption(option, !TestSaveOption(option)); });
  ApplySaveOptions();
}

float GetMusicLevel() { return GetSaveData()->music_level * kLevelToShare; }
float GetSoundLevel() { return GetSaveData()->sound_level * kLevelToShare; }
void SetMusicLevel(float level) { SetLevel(&SaveData::music_level, level); }
void SetSoundLevel(float level) { SetLevel(&SaveData::sound_level, level); }

void RestoreDefaultOptions() {
  ChangeProgress([](SaveData* save) {
    for (uint32_t option = 0; option < kSwitches; ++option) SetSaveOption(option, true);
    save->music_level = save->sound_level = SaveData::kFullLevel;
  });
  ApplySaveOptions();
}

void ApplySaveOptions() {
  const SaveData& save = *GetSaveData();
  if (!*kValues) CreateOptionTuningValues();
  SetValue(kValues[0], save.music_level * kLevelToValue);
  SetValue(kValues[1], save.sound_level * kLevelToValue);
  for (uint32_t i = 0; i < kSwitches; ++i) SetValue(kValues[kLevels + i], TestSaveOption(i));
  SoundSetMusicVolume(save.music_level * kLevelToVolume * GetSettings()->music_volume);
  SoundEmitterSetClassVolume(save.sound_level * kLevelToVolume);
  SetVibrationEnabled(TestSaveOption(SaveData::kVibration));
  *kSoundEmitterSwitch = TestSaveOption(SaveData::kSwitchedSounds);
}

RELEASE_AT_END(ResetGlobal(kValues, kLevels + kSwitches));
GUEST_FUNCTION(0x82146580, TestSaveOption);
GUEST_FUNCTION(0x82146548, SetSaveOption);
GUEST_FUNCTION(0x82148F88, ToggleSaveOption);
GUEST_ALIAS(0x821464E8, GetSaveLevelA, GetMusicLevel);
GUEST_ALIAS(0x82146518, GetSaveLevelB, GetSoundLevel);
GUEST_ALIAS(0x82148EB8, SetSaveLevelA, SetMusicLevel);
GUEST_ALIAS(0x82148F20, SetSaveLevelB, SetSoundLevel);
GUEST_FUNCTION(0x82148FA8, RestoreDefaultOptions);
GUEST_FUNCTION(0x82148D08, ApplySaveOptions);

}  // namespace tavrin
