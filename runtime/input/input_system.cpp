#include "runtime/input/input_system.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <atomic>
#include <span>
#include <utility>

#include "runtime/input/virtual_key.h"
#include "runtime/log.h"
#include "runtime/settings.h"
#include "runtime/ui/keys.h"

namespace kiv::input {
namespace {

using Press = void(PadState&);

template <PadButton button>
void Push(PadState& state) {
  state.buttons |= button;
}

// A key of the keyboard that presses something on the first controller.
class PadKey {
 public:
  PadKey(const char* name, const char* default_key, Press* press)
      : press(press),
        default_key_(default_key),
        key_(std::string("keybind_") + name, "Keyboard", "Key of the controller's " + Spell(name),
             default_key, {.accepts = ui::IsKeyOrNone, .changed = [this] { Find(); }}) {}

  // Also to be called when the keyboard has its letters elsewhere.
  void Find() const { code_ = ui::FindKey(key_.Get()); }
  int code() const { return code_; }
  bool IsAtFirst() const { return key_.Get() == default_key_; }
  Press* const press;

 private:
  static std::string Spell(std::string name) {
    std::ranges::replace(name, '_', ' ');
    return name;
  }

  const char* const default_key_;
  mutable std::atomic<int> code_{0};
  const cvar::Flag<std::string> key_;
};

// The game's pages have signs for the first ones.
constexpr int kSigns = 10;
const PadKey pad_keys[] = {
    {"a", "Z", Push<kPadA>},
    {"b", "X", Push<kPadB>},
    {"x", "A", Push<kPadX>},
    {"y", "S", Push<kPadY>},
    {"start", "Return", Push<kPadStart>},
    {"back", "Backspace", Push<kPadBack>},
    {"left_shoulder", "Q", Push<kPadLeftShoulder>},
    {"right_shoulder", "W", Push<kPadRightShoulder>},
    {"left_trigger", "E", [](PadState& state) { state.left_trigger = UINT8_MAX; }},
    {"right_trigger", "R", [](PadState& state) { state.right_trigger = UINT8_MAX; }},
    {"guide", "", Push<kPadGuide>},
    {"dpad_up", "Up", Push<kPadUp>},
    {"dpad_down", "Down", Push<kPadDown>},
    {"dpad_left", "Left", Push<kPadLeft>},
    {"dpad_right", "Right", Push<kPadRight>},
    {"lstick_up", "", [](PadState& state) { state.left_y = INT16_MAX; }},
    {"lstick_down", "", [](PadState& state) { state.left_y = INT16_MIN; }},
    {"lstick_left", "", [](PadState& state) { state.left_x = INT16_MIN; }},
    {"lstick_right", "", [](PadState& state) { state.left_x = INT16_MAX; }},
    {"lstick_press", "", Push<kPadLeftStick>},
    {"rstick_press", "", Push<kPadRightStick>},
    // Nothing else moves the cards of a puzzle.
    {"rstick_left", "C", [](PadState& state) { state.right_x = INT16_MIN; }},
    {"rstick_right", "V", [](PadState& state) { state.right_x = INT16_MAX; }},
};

// Such a key means nothing else.
bool IsPadKey(int code) {
  return std::ranges::any_of(pad_keys, [=](const PadKey& key) { return key.code() == code; });
}

constexpr std::pair<SDL_GameControllerButton, PadButton> kButtons[] = {
    {SDL_CONTROLLER_BUTTON_A, kPadA},
    {SDL_CONTROLLER_BUTTON_B, kPadB},
    {SDL_CONTROLLER_BUTTON_X, kPadX},
    {SDL_CONTROLLER_BUTTON_Y, kPadY},
    {SDL_CONTROLLER_BUTTON_BACK, kPadBack},
    {SDL_CONTROLLER_BUTTON_GUIDE, kPadGuide},
    {SDL_CONTROLLER_BUTTON_START, kPadStart},
    {SDL_CONTROLLER_BUTTON_LEFTSTICK, kPadLeftStick},
    {SDL_CONTROLLER_BUTTON_RIGHTSTICK, kPadRightStick},
    {SDL_CONTROLLER_BUTTON_LEFTSHOULDER, kPadLeftShoulder},
    {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, kPadRightShoulder},
    {SDL_CONTROLLER_BUTTON_DPAD_UP, kPadUp},
    {SDL_CONTROLLER_BUTTON_DPAD_DOWN, kPadDown},
    {SDL_CONTROLLER_BUTTON_DPAD_LEFT, kPadLeft},
    {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, kPadRight},
};

PadState ReadDevice(SDL_GameController* device) {
  PadState state;
  for (const auto& [button, bit] : kButtons) {
    if (SDL_GameControllerGetButton(device, button)) state.buttons |= bit;
  }
  const auto axis = [&](SDL_GameControllerAxis which) {
    return SDL_GameControllerGetAxis(device, which);
  };
  state.left_trigger = static_cast<uint8_t>(axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT) >> 7);
  state.right_trigger = static_cast<uint8_t>(axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT) >> 7);
  state.left_x = axis(SDL_CONTROLLER_AXIS_LEFTX);
  state.right_x = axis(SDL_CONTROLLER_AXIS_RIGHTX);
  // SDL's y grows downwards; the complement turns it round without leaving the range.
  state.left_y = static_cast<int16_t>(~axis(SDL_CONTROLLER_AXIS_LEFTY));
  state.right_y = static_cast<int16_t>(~axis(SDL_CONTROLLER_AXIS_RIGHTY));
  return state;
}

// Which of them the game is to see as down. What was told as down, and has been released and pressed
// again since, is up once in between: the game would miss the second press.
template <class Buttons>
Buttons Tell(const Buttons& down, Buttons& tapped, Buttons& told) {
  const Buttons again = tapped & told;
  told = (down | tapped) & ~again;
  tapped = again;
  return told;
}

}  // namespace

InputSystem::InputSystem() {
  if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER))
    LogWarning("core", "No controllers: {}", SDL_GetError());
  for (const PadKey& key : pad_keys) key.Find();
  current_ = this;
}

InputSystem::~InputSystem() {
  current_ = nullptr;
  for (const Pad& pad : pads_) {
    if (pad.device) SDL_GameControllerClose(pad.device);
  }
  SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

void InputSystem::SetActiveCallback(std::function<bool()> callback) {
  auto active = std::make_shared<const std::function<bool()>>(std::move(callback));
  std::scoped_lock lock(mutex_);
  active_.swap(active);
}

bool InputSystem::IsActive() {
  std::unique_lock lock(mutex_);
  const auto active = active_;
  lock.unlock();
  return !active || (*active)();
}

void InputSystem::OnEvent(const SDL_Event& event) {
  // The key that closes a dialog is still down when the game goes on, but isn't meant for the game.
  const bool active = IsActive();
  std::scoped_lock lock(mutex_);
  switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      if (!event.key.repeat) {
        const bool down = active && event.type == SDL_KEYDOWN;
        keys_[event.key.keysym.scancode] = down;
        if (down) tapped_keys_.set(event.key.keysym.scancode);
      }
      keyboard_used_ = true;
      AddKeystroke(event.key);
      break;
    case SDL_KEYMAPCHANGED:
      for (const PadKey& key : pad_keys) key.Find();
      break;
    case SDL_CONTROLLERDEVICEADDED:
      Connect(event.cdevice.which);
      break;
    case SDL_CONTROLLERDEVICEREMOVED:
      Disconnect(event.cdevice.which);
      break;
    case SDL_CONTROLLERBUTTONDOWN:
      keyboard_used_ = false;
      for (Pad& pad : pads_)
        if (active && pad.IsDevice(event.cbutton.which))
          for (const auto& [button, bit] : kButtons)
            if (button == event.cbutton.button) pad.tapped |= bit;
      [[fallthrough]];
    case SDL_CONTROLLERAXISMOTION:
    case SDL_CONTROLLERBUTTONUP:
      for (Pad& pad : pads_) {
        if (pad.device) pad.state = ReadDevice(pad.device);
      }
      break;
  }
}

bool InputSystem::Pad::IsDevice(int id) const {
  return device && SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(device)) == id;
}

void InputSystem::Connect(int device_index) {
  const auto free = std::ranges::find(pads_, nullptr, &Pad::device);
  if (free == pads_.end()) return;
  free->device = SDL_GameControllerOpen(device_index);
  if (!free->device) return;
  const auto number = static_cast<int>(free - pads_.begin());
  SDL_GameControllerSetPlayerIndex(free->device, number);  // some have a light for it
  LogInfo("core", "Controller {}: {}", number + 1, SDL_GameControllerName(free->device));
  keyboard_used_ = false;  // whoever connects one means to use it
}

void InputSystem::Disconnect(int device) {
  for (Pad& pad : pads_) {
    if (!pad.IsDevice(device)) continue;
    SDL_GameControllerClose(pad.device);
    pad = {};
  }
}

void InputSystem::SetKeyboardApart(bool apart) {
  std::scoped_lock lock(mutex_);
  if (apart && !keyboard_apart_) keyboard_first_ = keyboard_used_;
  keyboard_apart_ = apart;
}

bool InputSystem::UsesFirstKeys() {
  const std::span<const PadKey> keys(pad_keys, kSigns);
  if (!settings::mnk_mode || !std::ranges::all_of(keys, &PadKey::IsAtFirst)) return false;
  std::scoped_lock lock(mutex_);
  // Of two players, one has a controller if there is any.
  return keyboard_used_ && (!keyboard_apart_ || std::ranges::none_of(pads_, &Pad::device));
}

InputSystem::Player InputSystem::FindPlayer(int number) {
  const bool keyboard = settings::mnk_mode;
  const auto connected = [](const Pad& pad) { return pad.device != nullptr; };
  if (!keyboard || !keyboard_apart_ || std::ranges::count_if(pads_, connected) != 1)
    return {&pads_[number], keyboard && number == 0};
  const int keyboard_number = keyboard_first_ ? 0 : 1;
  if (number == keyboard_number) return {nullptr, true};
  return {number == 1 - keyboard_number ? &*std::ranges::find_if(pads_, connected) : nullptr,
          false};
}

bool InputSystem::GetState(int number, PadState& state) {
  was_read_ = true;
  const bool active = IsActive();
  std::scoped_lock lock(mutex_);
  const auto [pad, keyboard] = FindPlayer(number);
  if (pad) Drive(*pad, active ? pad->motors : Motors{});
  const bool has_device = pad && pad->device;
  if (!has_device && !keyboard) return false;
  state = {};
  const uint16_t buttons = pad ? Tell(pad->state.buttons, pad->tapped, pad->told) : 0;
  const auto keys = keyboard ? Tell(keys_, tapped_keys_, told_keys_) : std::bitset<512>();
  if (!active) return true;
  if (has_device) state = pad->state;
  state.buttons = buttons;
  for (const PadKey& key : pad_keys) {
    const int code = key.code();
    if (!code || !keys[code]) continue;
    key.press(state);
    state.by_keyboard = true;
  }
  return true;
}

void InputSystem::SetMotors(int number, Motors motors) {
  std::scoped_lock lock(mutex_);
  Pad* const pad = FindPlayer(number).pad;
  if (!pad) return;
  pad->motors = motors;
  Drive(*pad, motors);
}

void InputSystem::Drive(Pad& pad, Motors motors) {
  // SDL stops motors after a time, as it should when the game hangs.
  constexpr uint32_t kRunFor = 1000, kTellEvery = 500;  // milliseconds
  if (!pad.device) return;
  const uint32_t now = SDL_GetTicks();
  if (motors == pad.running && (motors == Motors{} || now - pad.told_at < kTellEvery)) return;
  SDL_GameControllerRumble(pad.device, motors.left, motors.right, kRunFor);
  pad.running = motors;
  pad.told_at = now;
}

void InputSystem::AddKeystroke(const SDL_KeyboardEvent& event) {
  constexpr size_t kMost = 64;  // nobody may take them
  const uint16_t key = FindVirtualKey(event.keysym);
  if (!key || (settings::mnk_mode && IsPadKey(event.keysym.scancode))) return;
  const uint16_t modifiers = event.keysym.mod;
  uint16_t flags = event.type == SDL_KEYDOWN ? kKeyDown : kKeyUp;
  if (event.repeat) flags |= kKeyRepeated;
  if (modifiers & KMOD_CTRL) flags |= kKeyWithControl;
  if (modifiers & KMOD_SHIFT) flags |= kKeyWithShift;
  if (modifiers & KMOD_ALT) flags |= kKeyWithAlt;
  if (keystrokes_.size() == kMost) keystrokes_.pop_front();
  keystrokes_.push_back({key, flags, static_cast<uint8_t>(event.keysym.scancode)});
}

bool InputSystem::TakeKeystroke(Keystroke& keystroke) {
  const bool active = IsActive();
  std::scoped_lock lock(mutex_);
  if (!active) keystrokes_.clear();
  if (keystrokes_.empty()) return false;
  keystroke = keystrokes_.front();
  keystrokes_.pop_front();
  return true;
}

std::unique_ptr<InputSystem> CreateDefaultInputSystem() { return std::make_unique<InputSystem>(); }

}  // namespace kiv::input
