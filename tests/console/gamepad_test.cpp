#include "console/gamepad.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <thread>

#include "console/dialogs.h"
#include "console/notify.h"
#include "console/user.h"
#include "runtime/flags.h"
#include "runtime/input/input_system.h"
#include "runtime/settings.h"
#include "tests/virtual_pad.h"

namespace console {
namespace {

using kiv::input::Motors;
using tests::VirtualPad;

constexpr int kAccept = 0x1000, kRefuse = 0x2000;

class Gamepad : public testing::Test {
 protected:
  Gamepad() {
    kiv::settings::mnk_mode.Set(false);
    TakeEvents();
  }
  ~Gamepad() override { kiv::settings::mnk_mode.Set(false); }

  void TakeEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) input_.OnEvent(event);
  }

  // Reads the pad as the game does in each frame.
  ControllerState Read(uint32_t user) {
    TakeEvents();
    ControllerState state{};
    connected_ = GetControllerState(user, &state) == kSuccess;
    return state;
  }
  bool IsConnected(uint32_t user) { return Read(user), connected_; }

  void Key(SDL_Scancode code, uint32_t type, uint16_t modifiers = 0, bool repeat = false) {
    SDL_Event event{};
    event.type = type;
    event.key.keysym = {code, SDL_GetKeyFromScancode(code), modifiers, 0};
    event.key.repeat = repeat;
    input_.OnEvent(event);
  }

  kiv::input::InputSystem input_;
  bool connected_ = false;
};

TEST_F(Gamepad, ReportsWhatIsPressed) {
  VirtualPad pad;
  const uint32_t packet = Read(0).packet;
  EXPECT_TRUE(connected_);
  EXPECT_EQ(Read(0).packet, packet);
  constexpr std::pair<SDL_GameControllerButton, int> kButtons[] = {
      {SDL_CONTROLLER_BUTTON_DPAD_UP, 0x0001},
      {SDL_CONTROLLER_BUTTON_DPAD_DOWN, 0x0002},
      {SDL_CONTROLLER_BUTTON_DPAD_LEFT, 0x0004},
      {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, 0x0008},
      {SDL_CONTROLLER_BUTTON_START, 0x0010},
      {SDL_CONTROLLER_BUTTON_BACK, 0x0020},
      {SDL_CONTROLLER_BUTTON_LEFTSHOULDER, 0x0100},
      {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, 0x0200},
      {SDL_CONTROLLER_BUTTON_GUIDE, 0},
      {SDL_CONTROLLER_BUTTON_A, 0x1000},
      {SDL_CONTROLLER_BUTTON_B, 0x2000},
      {SDL_CONTROLLER_BUTTON_X, 0x4000},
      {SDL_CONTROLLER_BUTTON_Y, 0x8000},
  };
  for (const auto& [button, bit] : kButtons) {
    pad.Press(button);
    EXPECT_EQ(Read(0).gamepad.buttons, bit);
    pad.Press(button, false);
  }
  EXPECT_NE(Read(0).packet, packet);

  pad.Move(SDL_CONTROLLER_AXIS_LEFTX, -32768);
  pad.Move(SDL_CONTROLLER_AXIS_LEFTY, -32768);  // SDL's y grows downwards
  pad.Move(SDL_CONTROLLER_AXIS_RIGHTX, 32767);
  pad.Move(SDL_CONTROLLER_AXIS_RIGHTY, 32767);
  pad.Move(SDL_CONTROLLER_AXIS_TRIGGERLEFT, 32767);
  const GamepadRecord gamepad = Read(0).gamepad;
  EXPECT_EQ(gamepad.left_x, -32768);
  EXPECT_EQ(gamepad.left_y, 32767);
  EXPECT_EQ(gamepad.right_x, 32767);
  EXPECT_EQ(gamepad.right_y, -32768);
  EXPECT_EQ(gamepad.left_trigger, 255);

  // While a menu of the program is open, the pad is there and rests.
  input_.SetActiveCallback([] { return false; });
  const GamepadRecord resting = Read(0).gamepad;
  EXPECT_TRUE(connected_);
  EXPECT_EQ(resting.left_x, 0);
}

// In a slow frame a button may go down and up again.
TEST_F(Gamepad, ShortPressesCount) {
  VirtualPad pad;
  Read(0);
  pad.Press(SDL_CONTROLLER_BUTTON_A);
  TakeEvents();
  pad.Press(SDL_CONTROLLER_BUTTON_A, false);
  EXPECT_EQ(Read(0).gamepad.buttons, kAccept);
  EXPECT_EQ(Read(0).gamepad.buttons, 0);

  kiv::settings::mnk_mode.Set(true);
  Key(SDL_SCANCODE_X, SDL_KEYDOWN);
  Key(SDL_SCANCODE_X, SDL_KEYUP);
  EXPECT_EQ(Read(0).gamepad.buttons, kRefuse);
  EXPECT_EQ(Read(0).gamepad.buttons, 0);
}

// Or it goes up and down again: the game only sees a second press when there was a release.
TEST_F(Gamepad, PressesInARowCountEach) {
  VirtualPad pad;
  kiv::settings::mnk_mode.Set(true);
  const auto press = [&](bool down) {
    pad.Press(SDL_CONTROLLER_BUTTON_A, down);
    TakeEvents();
    Key(SDL_SCANCODE_X, down ? SDL_KEYDOWN : SDL_KEYUP);
  };
  Read(0);
  press(true);
  EXPECT_EQ(Read(0).gamepad.buttons, kAccept | kRefuse);
  press(false);
  press(true);
  EXPECT_EQ(Read(0).gamepad.buttons, 0);
  press(false);
  EXPECT_EQ(Read(0).gamepad.buttons, kAccept | kRefuse);
  EXPECT_EQ(Read(0).gamepad.buttons, 0);
}

TEST_F(Gamepad, ControllersComeAndGo) {
  for (uint32_t user = 0; user < 4; ++user) EXPECT_FALSE(IsConnected(user));
  const Handle listener = CreateNotificationListener(1);
  const auto notified = [&] {
    guest::Be<uint32_t> id, parameter;
    return XNotifyGetNext(listener, uint32_t(Notification::kInputDevices), &id, &parameter);
  };

  auto first = std::make_unique<VirtualPad>();
  VirtualPad second;
  EXPECT_TRUE(IsConnected(0) && IsConnected(1));
  EXPECT_FALSE(IsConnected(2));
  EXPECT_TRUE(notified() && notified());
  EXPECT_FALSE(notified());

  second.Press(SDL_CONTROLLER_BUTTON_A);
  EXPECT_EQ(Read(0).gamepad.buttons, 0);
  EXPECT_EQ(Read(1).gamepad.buttons, 0x1000);
  first.reset();
  EXPECT_FALSE(IsConnected(0));
  EXPECT_TRUE(notified());
  EXPECT_EQ(Read(1).gamepad.buttons, 0x1000);
  first = std::make_unique<VirtualPad>();
  EXPECT_TRUE(IsConnected(0));
  EXPECT_TRUE(notified());

  // The keyboard counts as a controller.
  first.reset();
  kiv::settings::mnk_mode.Set(true);
  EXPECT_TRUE(IsConnected(0));
  EXPECT_FALSE(notified());
  kiv::settings::mnk_mode.Set(false);
  EXPECT_FALSE(IsConnected(0));
  EXPECT_TRUE(notified());
  CloseSystemHandle(listener);
}

// Most people have one keyboard and one controller.
TEST_F(Gamepad, KeyboardAndControllerAreTwoPlayers) {
  kiv::settings::mnk_mode.Set(true);
  kiv::cvar::SetFlagByName("keybind_a", "Z");
  VirtualPad pad;
  EXPECT_TRUE(IsConnected(0));
  Key(SDL_SCANCODE_C, SDL_KEYDOWN);
  EXPECT_EQ(Read(0).gamepad.right_x, INT16_MIN) << "puzzles can't be played without";
  Key(SDL_SCANCODE_C, SDL_KEYUP);
  Key(SDL_SCANCODE_Z, SDL_KEYDOWN);
  pad.Press(SDL_CONTROLLER_BUTTON_B);
  EXPECT_EQ(Read(0).gamepad.buttons, kAccept | kRefuse);  // in menus they do the same
  EXPECT_FALSE(IsConnected(1));

  // The controller was used last, so it stays the first player's.
  int page = 0, game = 0;
  SetPlayers(&page, Players::kTwoMeet);
  EXPECT_EQ(Read(0).gamepad.buttons, kRefuse);
  EXPECT_EQ(Read(1).gamepad.buttons, kAccept);
  EXPECT_FALSE(IsPressedByKeyboard(0));
  EXPECT_TRUE(IsPressedByKeyboard(1));
  const MotorSpeeds speeds{1, 2};
  SetControllerVibration(1, &speeds);
  EXPECT_EQ(pad.motors, Motors{});
  SetControllerVibration(0, &speeds);
  EXPECT_EQ(pad.motors, (Motors{1, 2}));

  // A second controller leaves the keyboard to the first.
  {
    VirtualPad second;
    Read(1);
    second.Press(SDL_CONTROLLER_BUTTON_X);
    EXPECT_EQ(Read(0).gamepad.buttons, kAccept | kRefuse);
    EXPECT_EQ(Read(1).gamepad.buttons, 0x4000);
  }

  // Once the game is there, the page that leaves can't change the players any more.
  SetPlayers(&game, Players::kTwoPlay);
  SetPlayers(&page, Players::kOne);
  EXPECT_TRUE(IsConnected(1));
  SetPlayers(&game, Players::kOne);
  EXPECT_FALSE(IsConnected(1));
  kiv::cvar::SetFlagByName("keybind_a", "");
}

// The game's pages name keys or buttons after that.
TEST_F(Gamepad, TellsWhetherThePlayerUsesTheFirstKeys) {
  kiv::settings::mnk_mode.Set(true);
  kiv::cvar::SetFlagByName("keybind_a", "Z");
  kiv::cvar::SetFlagByName("keybind_dpad_up", "K");
  EXPECT_TRUE(UsesFirstKeys()) << "pages have no sign for that one";
  kiv::cvar::SetFlagByName("keybind_dpad_up", "Up");
  VirtualPad pad;
  TakeEvents();
  EXPECT_FALSE(UsesFirstKeys());
  Key(SDL_SCANCODE_Z, SDL_KEYDOWN);
  EXPECT_TRUE(UsesFirstKeys());
  int page = 0;
  SetPlayers(&page, Players::kTwoMeet);
  EXPECT_FALSE(UsesFirstKeys()) << "the other player has the controller";
  SetPlayers(&page, Players::kOne);
  EXPECT_TRUE(UsesFirstKeys());
  pad.Press(SDL_CONTROLLER_BUTTON_A);
  TakeEvents();
  EXPECT_FALSE(UsesFirstKeys());

  Key(SDL_SCANCODE_Z, SDL_KEYUP);
  kiv::cvar::SetFlagByName("keybind_a", "");
  EXPECT_FALSE(UsesFirstKeys()) << "it has another key for that";
}

TEST_F(Gamepad, GuestsComeAndGoWithTheirControllers) {
  VirtualPad first;
  auto second = std::make_unique<VirtualPad>();
  Read(1);
  EXPECT_EQ(GetUserSignInState(1), SignInState::kSignedOut);
  ShowSignInDialog(4, kLocalSignIn);
  EXPECT_EQ(GetUserSignInState(1), SignInState::kLocal);
  EXPECT_EQ(GetUserSignInState(2), SignInState::kSignedOut);
  guest::Be<uint64_t> own, id;
  EXPECT_EQ(QueryUserXuid(0, &own), kSuccess);
  EXPECT_EQ(QueryUserXuid(1, &id), kSuccess);
  EXPECT_NE(own, id);
  char name[kGamerNameSize];
  EXPECT_EQ(GetUserGamerName(1, name, sizeof name), kSuccess);
  EXPECT_STREQ(name, "Player 2");
  EXPECT_EQ(CheckUser(1), kNotLoggedOn);  // nothing is kept for a guest

  // A player who plugs the controller in again during a game plays on.
  int game = 0;
  SetPlayers(&game, Players::kTwoPlay);
  second.reset();
  EXPECT_FALSE(IsConnected(1));
  EXPECT_EQ(GetUserSignInState(1), SignInState::kLocal);
  SetPlayers(&game, Players::kOne);
  Read(1);
  EXPECT_EQ(GetUserSignInState(1), SignInState::kSignedOut);
}

TEST_F(Gamepad, MotorsTurnUntilTheyAreStopped) {
  VirtualPad pad;
  Read(0);
  const MotorSpeeds speeds{0x1234, 0xABCD}, rest{};
  EXPECT_EQ(SetControllerVibration(0, &speeds), kSuccess);
  EXPECT_EQ(pad.motors, (Motors{0x1234, 0xABCD}));
  for (uint32_t user = 1; user < 5; ++user) SetControllerVibration(user, &speeds);

  // SDL stops them after a second of silence.
  for (int frame = 0; frame < 13; ++frame) {
    Read(0);
    EXPECT_EQ(pad.motors, (Motors{0x1234, 0xABCD}));
    SDL_Delay(100);
  }

  bool active = false;  // a menu of the program is open
  input_.SetActiveCallback([&] { return active; });
  Read(0);
  EXPECT_EQ(pad.motors, Motors{});
  active = true;
  Read(0);
  EXPECT_EQ(pad.motors, (Motors{0x1234, 0xABCD}));
  SetControllerVibration(0, &rest);
  EXPECT_EQ(pad.motors, Motors{});
}

TEST_F(Gamepad, KeystrokesAreTakenOneByOne) {
  KeystrokeRecord taken;
  EXPECT_EQ(XamInputGetKeystrokeEx(0, 2, &taken), kEmpty);
  const struct {
    SDL_Scancode code;
    uint32_t type;
    uint16_t modifiers;
    bool repeat;
    int key, flags;
  } kKeys[] = {
      {SDL_SCANCODE_ESCAPE, SDL_KEYDOWN, 0, false, 27, kKeyDown},
      {SDL_SCANCODE_SPACE, SDL_KEYUP, 0, false, 32, kKeyUp},
      {SDL_SCANCODE_Q, SDL_KEYDOWN, KMOD_LSHIFT, true, 'Q',
       kKeyDown | kKeyRepeated | kKeyWithShift},
      {SDL_SCANCODE_0, SDL_KEYDOWN, KMOD_RCTRL, false, '0', kKeyDown | kKeyWithControl},
      {SDL_SCANCODE_7, SDL_KEYDOWN, KMOD_LALT, false, '7', kKeyDown | kKeyWithAlt},
      {SDL_SCANCODE_LEFT, SDL_KEYDOWN, 0, false, 37, kKeyDown},
      {SDL_SCANCODE_UP, SDL_KEYDOWN, 0, false, 38, kKeyDown},
  };
  for (const auto& key : kKeys) Key(key.code, key.type, key.modifiers, key.repeat);
  for (const auto& key : kKeys) {
    EXPECT_EQ(XamInputGetKeystrokeEx(0, 2, &taken), kSuccess);
    EXPECT_EQ(taken.virtual_key, key.key);
    EXPECT_EQ(taken.flags, key.flags) << key.key;
  }
  EXPECT_EQ(XamInputGetKeystrokeEx(0, 2, &taken), kEmpty);

  // Keystrokes that nobody takes are forgotten after a while, and those for a menu at once.
  for (int i = 0; i < 1000; ++i) Key(SDL_SCANCODE_A, SDL_KEYDOWN);
  int count = 0;
  while (XamInputGetKeystrokeEx(0, 2, &taken) == kSuccess) ++count;
  EXPECT_LT(count, 100);
  Key(SDL_SCANCODE_A, SDL_KEYDOWN);
  input_.SetActiveCallback([] { return false; });
  EXPECT_EQ(XamInputGetKeystrokeEx(0, 2, &taken), kEmpty);
  input_.SetActiveCallback([] { return true; });
  EXPECT_EQ(XamInputGetKeystrokeEx(0, 2, &taken), kEmpty);
}

// The game reads on its own thread while the window's thread hears of the devices.
TEST_F(Gamepad, ThreadsReadWhileControllersComeAndGo) {
  std::atomic<bool> done{false};
  std::jthread game([&] {
    while (!done) {
      for (uint32_t user = 0; user < 4; ++user) {
        ControllerState state;
        GetControllerState(user, &state);
        const MotorSpeeds speeds{static_cast<uint16_t>(state.packet), 0};
        SetControllerVibration(user, &speeds);
      }
    }
  });
  for (int round = 0; round < 20; ++round) {
    VirtualPad first, second;
    for (const bool down : {true, false}) {
      first.Press(SDL_CONTROLLER_BUTTON_A, down);
      second.Press(SDL_CONTROLLER_BUTTON_B, down);
      TakeEvents();
    }
  }
  done = true;
}

}  // namespace
}  // namespace console
