#include <cmath>
#include <mutex>

#include "game/core/cubic_curve.h"
#include "game/engine/active_user.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/input/pad_state.h"
#include "game/scene/game_object.h"
#include "game/scene/motion_path.h"
#include "game/scene/text_element.h"
#include "game/ui/menu.h"

// How the player moves in a menu, and how the menu moves.
namespace tavrin {
namespace {

constexpr title::Float kChangeRate{0x8200AB80};  // a second
constexpr title::Double kRepeatDelay{0x820049D0};

void SetDepth(SceneNode* node, float depth) {
  const Float3 position = node->local.position();
  node->SetPosition({position.x, position.y, depth});
}

void UpdateItemTransition(MenuItem* item) {
  if (!item->label) return;
  const auto elapsed = static_cast<float>(TimerNowSeconds() - item->start_time);
  const float progress = std::min(1.0f, elapsed * kChangeRate);
  const auto blend = [&](float from, float to) { return MulAdd(progress, to - from, from); };
  const float size = blend(item->start_size, item->target_size);
  const float depth = blend(item->start_depth, item->target_depth);
  const Float4 from = item->start_colour, to = item->target_colour;
  const Colour colour{blend(from.x, to.x), blend(from.y, to.y), blend(from.z, to.z),
                      blend(from.w, to.w)};
  item->label->size = size;
  item->label->colour = colour;
  SetDepth(item->label.get(), depth);
  if (item->value_text) {
    item->value_text->colour = colour;
    item->value_text->size = size;
    if (item->tuning_value)
      TextElementSetTextByKey(item->value_text.get(), item->tuning_value->text.c_str());
  }
  if (item->icon) SetDepth(item->icon.get(), depth);
}

// Spawns an effect where the entry's label is.
void SpawnItemObject(MenuItem* item, const RefPtr<Definition>& definition) {
  if (!definition || !item->label) return;
  const RefPtr<GameObject> object = new GameObject(definition.get());
  if (!object) return;
  object->SetPosition(item->label->world.position());
  GameObjectStart(object.get());
}
void SpawnItemEnterObject(MenuItem* item) { SpawnItemObject(item, item->enter_definition); }
void SpawnItemLeaveObject(MenuItem* item) { SpawnItemObject(item, item->leave_definition); }

// The next entry that can be selected, up or down. The list goes round.
uint32_t FindSelectable(const Menu* menu, uint32_t from, uint32_t step) {
  const uint32_t count = menu->items.size();
  uint32_t index = from;
  do {
    index = (index + step) % count;
  } while (index != from && !menu->items[index].IsSelectable());
  return index;
}

void Select(Menu* menu, uint32_t index, bool with_effect) {
  if (menu->selected < menu->items.size()) {
    MenuItem& old = menu->items[menu->selected];
    HighlightItem(menu, &old, false);
    SpawnItemLeaveObject(&old);
  }
  menu->selected = index;
  MenuItem& item = menu->items[index];
  HighlightItem(menu, &item, item.IsSelectable());
  if (with_effect && item.IsSelectable()) SpawnItemEnterObject(&item);
  ShowCaption(menu);
}

void MenuSelectNext(Menu* menu, bool with_effect) {
  if (!menu->items.empty()) Select(menu, FindSelectable(menu, menu->selected, 1), with_effect);
}
void MenuSelectPrevious(Menu* menu) {
  const uint32_t count = menu->items.size();
  if (count) Select(menu, FindSelectable(menu, menu->selected, count - 1), true);
}

bool ChangeValue(MenuItem* item, double by) {
  if (!item || !item->tuning_value) return false;
  item->tuning_value->Set(item->tuning_value->value + by);
  return true;
}

// Returns whether the other pads get their turn, too.
bool MoveByPad(Menu* menu, const PadState* pad) {
  if (pad->Pressed(kPadDown)) return MenuSelectNext(menu, true), false;
  if (pad->Pressed(kPadUp)) return MenuSelectPrevious(menu), false;
  const Float2 stick = GetStickDirection(pad->left_stick);
  const double now = TimerNowSeconds();
  const bool vertical = Pushed(stick.y);
  if (!vertical && !Pushed(stick.x)) return true;
  if (!(now - menu->stick_time > kRepeatDelay)) return true;
  if (!vertical)
    ChangeValue(MenuCurrentItem(menu), stick.x > 0 ? 1 : -1);
  else if (stick.y > 0)
    MenuSelectPrevious(menu);
  else
    MenuSelectNext(menu, true);
  menu->stick_time = now;
  return true;
}

void FollowPath(Menu* menu, MotionPath* path, float time) {
  if (menu->node && path) {
    PathKey key;
    key.scale = {};
    EvaluatePathTransform(path, &key, time);
    Matrix place = kIdentity;
    const Vector3 position = Float3(menu->path_offset) + Float3(key.position);
    const Vector3 back = Float3(key.pivot) * -1.0f;
    MatrixTranslateV(&place, &position);
    MatrixTranslateV(&place, &key.pivot);
    MatrixPreMultiply(&place, &key.rotation);
    MatrixTranslateV(&place, &back);
    MatrixScaleV(&place, &key.scale);
    menu->node->SetLocal(place);
  }
  for (MenuItem& item : menu->items) UpdateItemTransition(&item);
}

}  // namespace

void StartItemTransition(MenuItem* item, float size, float depth, Colour colour) {
  if (!item->label) return;
  item->start_size = item->label->size;
  item->target_size = size;
  item->start_time = TimerNowSeconds();
  if (item->icon) item->start_depth = item->icon->local.position().z;
  item->target_depth = depth;
  item->start_colour = item->label->colour;
  item->target_colour = colour;
}

void HighlightItem(Menu* menu, MenuItem* item, bool highlighted) {
  if (highlighted)
    StartItemTransition(item, item->label_size * item->selected_size, 0.5f, menu->selected_colour);
  else
    StartItemTransition(item, item->label_size, 0, menu->colour);
}

void ShowCaption(Menu* menu) {
  const MenuItem* const item = MenuCurrentItem(menu);
  TextElement* const caption = menu->caption.get();
  if (!item || !caption) return;
  caption->size = menu->caption_size;
  caption->wrap_width = menu->caption_wrap_width;
  caption->SetPosition(menu->caption_position);
  TextElementSetTextByKey(caption, item->caption.c_str());
}

uint32_t FindSelectableItem(const Menu* menu, uint32_t index) {
  if (index >= menu->items.size() || menu->items[index].IsSelectable()) return index;
  return FindSelectable(menu, index, 1);
}

MenuItem* MenuCurrentItem(Menu* menu) {
  return menu->selected < menu->items.size() ? &menu->items[menu->selected] : nullptr;
}

void MenuUpdate(Menu* menu, bool all_pads) {
  if (!menu->IsReady()) return;
  std::scoped_lock lock(menu->lock);
  for (MenuItem& item : menu->items) UpdateItemTransition(&item);
  for (uint32_t pad = 0; pad < kUserCount; ++pad) {
    if (!all_pads && pad != GetActiveUserIndex() && pad != GetInputFocusPad()) continue;
    if (!MoveByPad(menu, GetPadState(pad))) break;
  }
  if (!menu->title) return;
  menu->title->size = menu->title_size;
  menu->title->SetPosition(menu->title_position);
}

void MenuSelectItem(Menu* menu, uint32_t index) {
  if (!menu->IsReady()) return;
  std::scoped_lock lock(menu->lock);
  if (index != menu->selected && index < menu->items.size())
    Select(menu, FindSelectableItem(menu, index), false);
}

void MenuSetEntered(Menu* menu, bool entered) {
  std::scoped_lock lock(menu->lock);
  MenuItem* const item = MenuCurrentItem(menu);
  if (!item) return;
  HighlightItem(menu, item, entered);
  if (entered) return;
  item->start_time -= 1;  // at once, as nobody updates it now
  UpdateItemTransition(item);
}

bool MenuChangeValue(Menu* menu, int by) {
  std::scoped_lock lock(menu->lock);
  return ChangeValue(MenuCurrentItem(menu), by);
}

void SpawnItemActivateObject(MenuItem* item) { SpawnItemObject(item, item->activate_definition); }

void MenuFollowEnterPath(Menu* menu, float time) {
  std::scoped_lock lock(menu->lock);
  FollowPath(menu, menu->enter_path.get(), time);
}
void MenuFollowLeavePath(Menu* menu, float time) {
  std::scoped_lock lock(menu->lock);
  FollowPath(menu, menu->leave_path.get(), time);
}

GUEST_FUNCTION(0x821D67C0, StartItemTransition);
GUEST_FUNCTION(0x821D6890, UpdateItemTransition);
GUEST_ALIAS(0x821D6A78, MenuFollowPathA, MenuFollowEnterPath);
GUEST_ALIAS(0x821D6C28, MenuFollowPathB, MenuFollowLeavePath);
GUEST_FUNCTION(0x821D6760, MenuCurrentItem);
GUEST_FUNCTION(0x821D8E20, MenuUpdate);
GUEST_FUNCTION(0x821D85C8, MenuSelectNext);
GUEST_FUNCTION(0x821D8910, MenuSelectPrevious);
GUEST_FUNCTION(0x821D8068, MenuSelectItem);
GUEST_FUNCTION(0x821D7D70, SpawnItemEnterObject);
GUEST_FUNCTION(0x821D7E70, SpawnItemLeaveObject);
GUEST_FUNCTION(0x821D7F70, SpawnItemActivateObject);

}  // namespace tavrin
