#pragma once

#include "game/engine/named_object_base.h"
#include "game/frontend/screen_definition.h"
#include "game/scene/camera_follow.h"

namespace tavrin {

struct Definition;
struct ItemList;
struct Menu;
struct ResourceNode;
struct ScreenContext;
struct SoundGroup;
struct TuningValue;

// The base of all screens. A screen is made from a file. One is shown at a time, and may have
// others open on top of it, its children. It fades in while it is active, and out afterwards.
struct ScreenBase : Extends<ScreenBase, NamedObjectBase> {
  static constexpr Slot<4, void()> kOnEnter{};  // before it becomes active
  static constexpr Slot<5, void()> kOnLeave{};  // once it has faded out
  static constexpr Slot<8, void(uint32_t key, uint32_t flags)> kOnKey{};
  // Once a frame while it fades, with the seconds since that began, up to 1.
  static constexpr Slot<11, void(float progress)> kTransitionIn{};
  static constexpr Slot<12, void(float progress)> kTransitionOut{};
  static constexpr Slot<13, void()> kOnCovered{};    // a first child opens
  static constexpr Slot<14, void()> kOnUncovered{};  // the last one is closed
  static constexpr Slot<15, void(uint32_t id, uint32_t parameter)> kOnNotification{};
  static constexpr Slot<16, void()> kOnShown{};  // after kOnEnter
  static constexpr Slot<17, void()> kOnSignInChanged{};
  static constexpr Slot<18, void()> kOnConnectionChanged{};
  static constexpr Slot<19, void()> kPause{};
  static constexpr Slot<20, void(const char* command)> kOnCommand{};
  static constexpr Slot<21, bool()> kIsBusy{};       // may not be dropped yet
  static constexpr Slot<22, bool()> kKeepsScene{};   // has a board in the scene that games share
  static constexpr Slot<23, bool()> kKeepsLegend{};  // of the lobby, when it takes its place

  ScreenBase();
  ~ScreenBase();

  Be<bool> return_target = true;  // +136: back may lead here
  Be<bool> unused_137;
  Be<double> activation_time;      // +144: of the last change, on the game clock
  Be<float> fade;                  // +152: 0 once it has faded out
  Be<bool> active;                 // +156
  RefPtr<SoundGroup> sound_group;  // +160
  RefPtr<ItemList> item_list;      // +164: the scene
  ButtonBinding buttons[16];       // +168: by bits of the pad's button word
  Be<uint32_t> unused_4328[64];
  RefPtr<ScreenContext> context;  // +4584: of the objects that it makes
  RefPtr<Camera> camera;          // +4588
  Be<uint32_t> unused_4592;
  Vector3 camera_position{0, 0, title::Float{0x82001958}};  // +4596
  Vector3 camera_target, camera_up{0, 1, 0};
  Be<bool> free_camera;               // +4632: the sticks fly the camera, for developers
  CameraFollow camera_follow;         // +4636
  Be<float> leash_length;             // +4680: from the focus to the lead
  Vector3 lead, focus;                // +4684: points that the sticks move
  RefPtr<ResourceNode> focus_marker;  // +4708
  Be<double> stick_time;              // +4712: when a stick last changed the menu
  Be<int32_t> selected_menu;          // +4720
  Be<int32_t> previous_menu = 1;      // +4724: kFixedMenus leaves them where they are
  Vector<RefPtr<Menu>> menus;         // +4728: side by side; null where a file is missing
  Be<double> selection_time;          // +4744
  // Both by address. These are 1 while the screen is shown, and 0 otherwise.
  Vector<RefPtr<TuningValue>> tuning_values;      // +4752
  Vector<RefPtr<TuningValue>> all_tuning_values;  // +4768: with those of its children
  Be<uint32_t> parameter;                         // +4784: from the caller that opened it
  Vector3 menu_target_position{title::Float{0x8201FF34}, title::Float{0x8200DDA0}, 0};  // +4788
  Vector3 menu_base_position{title::Float{0x8200CE90}, 0.1f, 0};
  Vector3 menu_item_step{title::Float{0x8201FF30}, 0, 0};  // +4812
  Be<float> selected_item_scale = 1;
  Be<float> other_item_scale = title::Float{0x82002050};
  Vector3 menu_offset{0, -1, 0};        // +4832: of all menus, while they come and go
  Be<float> transition_length = 1;      // +4844: of the menus, in seconds
  Be<uint32_t> presence_value;          // +4848: what others read about the player
  Be<bool> any_player;                  // +4852: may be shown while nobody is signed in
  Be<bool> needs_online;                // +4853
  Be<bool> needs_multiplayer;           // +4854
  RefPtr<TuningValue> needs_player;     // +4856: 1 while a screen that needs a player is active
  Ptr<ScreenBase> parent;               // +4860: of a child
  Be<int32_t> current_child = -1;       // +4864: -1 for none; those above it can be opened again
  Vector<RefPtr<ScreenBase>> children;  // +4868
  RefPtr<ScreenBase> return_screen;     // +4884: where to go back to
  RefPtr<Definition> back_effect;       // +4888
  Be<uint32_t> padding_4892;

  static constexpr int32_t kFixedMenus = 0x7FFFFFFF;

  void OnEnter() { Virtual(kOnEnter); }
  void OnLeave() { Virtual(kOnLeave); }
  void OnKey(uint32_t key, uint32_t flags) { Virtual(kOnKey, key, flags); }
  void TransitionIn(float progress) { Virtual(kTransitionIn, progress); }
  void TransitionOut(float progress) { Virtual(kTransitionOut, progress); }
  void OnCovered() { Virtual(kOnCovered); }
  void OnUncovered() { Virtual(kOnUncovered); }
  void OnNotification(uint32_t id, uint32_t parameter) { Virtual(kOnNotification, id, parameter); }
  void OnShown() { Virtual(kOnShown); }
  void OnSignInChanged() { Virtual(kOnSignInChanged); }
  void OnConnectionChanged() { Virtual(kOnConnectionChanged); }
  void Pause() { Virtual(kPause); }
  void OnCommand(const char* command) { Virtual(kOnCommand, command); }
  bool IsBusy() { return Virtual(kIsBusy); }
  bool KeepsScene() { return Virtual(kKeepsScene); }
  bool KeepsLegend() { return Virtual(kKeepsLegend); }

  // The child that covers it, or null.
  ScreenBase* CurrentChild() const {
    return current_child < 0 || uint32_t(current_child) >= children.size()
               ? nullptr
               : children[current_child].get();
  }

  // Whether the player's input goes to it.
  bool IsActive() const;
  // Whether all that it shows is loaded.
  bool IsReady() const;
  // The child that covers the screen, or the screen.
  ScreenBase* GetCurrentChildOrSelf();
  // Once a frame, also for its children.
  void FadeStep();

  // Objects that are made from now on belong to the screen, until ClearScreenContext.
  void InstallContext();

  // Lets the sticks fly the screen's camera.
  void UpdateStickCamera();

  // These show a screen over this one, once everything on it is loaded.
  void OpenChild(const char* name, uint32_t parameter = 0);
  void ReplaceChild(const char* name);

  // Back to the child before or to the screen itself, forward again, and back from all of them.
  void PopChild();
  void ForwardChild();
  void CloseChildren();
};
GUEST_SIZE(ScreenBase, 4896);

// The animation of a scene that comes in.
inline constexpr title::Text kAppear{0x820064B0};
// A tuning value: 1 while a screen that needs a player is active.
inline constexpr title::Text kNeedsPlayer{0x82005C40};

// Screens call these first in their own functions for the slots: start, update, entering, leaving,
// keys and the two transitions.
void SetUpScreenCamera(ScreenBase* screen);
void ScreenBaseUpdate(ScreenBase* screen, uint32_t frame);
void OnScreenEntered(ScreenBase* screen);
void ScreenBaseOnLeave(ScreenBase* screen);
void ScreenOnKey(ScreenBase* screen, uint32_t key, uint32_t flags);
void ApplyMenuTransitionIn(ScreenBase* screen, float progress);
void ApplyMenuTransitionOut(ScreenBase* screen, float progress);
void UpdateScreenPresence(ScreenBase* screen);

// Ends what InstallContext of a screen began.
void ClearScreenContext();

}  // namespace tavrin
