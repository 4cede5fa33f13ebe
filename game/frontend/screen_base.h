#pragma once

#include "game/engine/named_object_base.h"

namespace tavrin {

// Base of the screens. Only what the screen manager and the frame loop look at has a name yet.
struct ScreenBase : Extends<ScreenBase, NamedObjectBase> {
  static constexpr Slot<5, void()> kOnLeave{};
  static constexpr Slot<15, void(uint32_t, uint32_t)> kOnNotification{};
  static constexpr Slot<17, void()> kOnSignInChanged{};
  static constexpr Slot<18, void()> kOnConnectionChanged{};
  static constexpr Slot<21, bool()> kIsBusy{};

  Be<bool> return_target;      // +136
  Be<double> activation_time;  // +144: of the last change, on the game clock
  Be<float> fade;              // +152: 0 once it has faded out
  Be<bool> active;             // +156
  Be<uint32_t> unused_160[1173];
  Be<bool> any_player;    // +4852: may be shown while nobody is signed in
  Be<bool> needs_online;  // +4853
  Ptr<void> unused_4856[2];
  Be<int32_t> current_child = -1;       // +4864: -1 for none
  Vector<RefPtr<ScreenBase>> children;  // +4868
  RefPtr<ScreenBase> return_screen;     // +4884: where to go back to
  Ptr<void> unused_4888[2];

  void OnLeave() { Virtual(kOnLeave); }
  void OnNotification(uint32_t id, uint32_t parameter) { Virtual(kOnNotification, id, parameter); }
  void OnSignInChanged() { Virtual(kOnSignInChanged); }
  void OnConnectionChanged() { Virtual(kOnConnectionChanged); }
  bool IsBusy() { return Virtual(kIsBusy); }
};
GUEST_SIZE(ScreenBase, 4896);
GUEST_OFFSET(ScreenBase, activation_time, 144);
GUEST_OFFSET(ScreenBase, any_player, 4852);
GUEST_OFFSET(ScreenBase, current_child, 4864);
GUEST_OFFSET(ScreenBase, return_screen, 4884);

// The child that covers the screen, or the screen.
ScreenBase* GetCurrentChildOrSelf(ScreenBase* screen);
void ScreenFadeStep(ScreenBase* screen);

}  // namespace tavrin
