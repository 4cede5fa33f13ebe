#include "game/input/motors.h"

#include "console/gamepad.h"
#include "game/core/conversion.h"
#include "game/engine/active_user.h"

namespace tavrin {
namespace {

constexpr title::Global<Be<uint32_t>> kNextPad{0x82702F94};
constexpr title::Global<Be<guest::Address>> kOwners{0x82702F98};  // by pad; may have died
constexpr title::Global<Be<bool>> kEnabled{0x826A2249};
constexpr title::Float kFullSpeed{0x820100E0};

}  // namespace

void SetVibratingPad(uint32_t pad) { *kNextPad = pad < kUserCount ? pad : 0; }
void SetVibrationEnabled(bool enabled) { *kEnabled = enabled; }
bool IsVibrationEnabled() { return *kEnabled; }

void PadStopAllVibration() {
  for (uint32_t pad = 0; pad < kUserCount; ++pad) {
    kOwners[pad] = 0;
    SetMotors(pad, 0, 0);
  }
}

uint32_t TakeMotors(const PadVibrationObject* effect) {
  const uint32_t pad = *kNextPad;
  kOwners[pad] = guest::ToGuest(effect);
  return pad;
}
bool OwnsMotors(const PadVibrationObject* effect, uint32_t pad) {
  return kOwners[pad] == guest::ToGuest(effect);
}

void SetMotors(uint32_t pad, float left, float right) {
  const console::MotorSpeeds speeds{ToWrapped<uint16_t>(left * kFullSpeed),
                                    ToWrapped<uint16_t>(right * kFullSpeed)};
  console::SetControllerVibration(pad, &speeds);
}

GUEST_ALIAS(0x821C7028, InputSetPadMode, SetVibratingPad);
GUEST_FUNCTION(0x821C6F58, SetVibrationEnabled);
GUEST_FUNCTION(0x821C7038, PadStopAllVibration);

}  // namespace tavrin
