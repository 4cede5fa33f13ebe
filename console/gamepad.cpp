#include "console/gamepad.h"

#include <array>
#include <mutex>

#include "console/notify.h"
#include "console/user.h"
#include "guest/function.h"
#include "runtime/input/input_system.h"

namespace console {
namespace {

using kiv::input::InputSystem;
using kiv::input::PadState;

// What the game has been told of a controller.
struct Told {
  bool asked = false, connected = false;
  PadState state;
  uint32_t packet = 0;
};

static_assert(kUserCount == InputSystem::kPads);

std::mutex mutex;
constinit std::array<Told, kUserCount> told_users{};
constinit Players players_now = Players::kOne;
constinit const void* players_screen = nullptr;

}  // namespace

Status GetControllerState(uint32_t user, ControllerState* state) {
  InputSystem* const input = InputSystem::current();
  if (user >= kUserCount) return kInvalidParameter;
  PadState now;
  const bool connected = input && input->GetState(static_cast<int>(user), now);
  now.buttons &= ~kiv::input::kPadGuide;  // the system keeps it for itself

  std::scoped_lock lock(mutex);
  Told& told = told_users[user];
  if (told.asked && told.connected != connected) PostNotification(Notification::kInputDevices);
  told.asked = true;
  told.connected = connected;
  if (!connected && players_now != Players::kTwoPlay) SignOutGuest(user);
  if (!connected) return kNotConnected;
  if (told.state != now) ++told.packet;
  told.state = now;
  *state = {told.packet,
            {now.buttons, now.left_trigger, now.right_trigger, now.left_x, now.left_y, now.right_x,
             now.right_y}};
  return kSuccess;
}

bool IsPressedByKeyboard(uint32_t user) {
  std::scoped_lock lock(mutex);
  return user < told_users.size() && told_users[user].state.by_keyboard;
}

bool UsesFirstKeys() {
  InputSystem* const input = InputSystem::current();
  return input && input->UsesFirstKeys();
}

void SetPlayers(const void* screen, Players players) {
  std::scoped_lock lock(mutex);
  if (players == Players::kOne && screen != players_screen) return;
  players_now = players;
  players_screen = screen;
  if (InputSystem* const input = InputSystem::current())
    input->SetKeyboardApart(players != Players::kOne);
}

Status SetControllerVibration(uint32_t user, const MotorSpeeds* speeds) {
  InputSystem* const input = InputSystem::current();
  if (!input || user >= kUserCount) return kNotConnected;
  input->SetMotors(static_cast<int>(user), {speeds->left, speeds->right});
  return kSuccess;
}

Status XamInputGetKeystrokeEx(uint32_t user, uint32_t /*flags*/, KeystrokeRecord* record) {
  InputSystem* const input = InputSystem::current();
  kiv::input::Keystroke keystroke;
  if (user != 0 || !input || !input->TakeKeystroke(keystroke)) return kEmpty;
  *record = {keystroke.virtual_key, 0, keystroke.flags, 0, keystroke.usage};
  return kSuccess;
}

GUEST_FUNCTION(0x8216DA40, SetControllerVibration);
GUEST_FUNCTION(0x8216DB08, XamInputGetKeystrokeEx);

}  // namespace console
