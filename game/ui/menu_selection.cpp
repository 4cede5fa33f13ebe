#include <cmath>
#include <mutex>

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
    if (item->tuning_value) item->value_text->SetTextByKey(item->tuning_value->text.c_str());
  }
  if (item->icon) SetDepth(item->icon.get(), depth);
}

// Spawns an effect where the entry's label is.
void SpawnItemObject(MenuItem* item, const RefPtr<Definition>& definition) {
  if (definition && item->label)
    SpawnObject<GameObject>(definition.get(), item->label->world.position());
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
    menu->HighlightItem(&old, false);
    SpawnItemLeaveObject(&old);
  }
  menu->selected = index;
  MenuItem& item = menu->items[index];
  menu->HighlightItem(&item, item.IsSelectable());
  if (with_effect && item.IsSelectable()) SpawnItemEnterObject(&item);
  menu->ShowCaption();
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
  if (!(now - menu->stick_time > Menu::kRepeatDelay)) return true;
  if (!vertical)
    ChangeValue(menu->CurrentItem(), stick.x > 0 ? 1 : -1);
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
    path->Eval(&key, time);
    key.position = Float3(menu->path_offset) + Float3(key.position);
    menu->node->SetLocal(key.ToMatrix());
  }
  for (MenuItem& item : menu->items) UpdateItemTransition(&item);
}

// Starts the change of an entry to another size, depth and colour.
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

}  // namespace

void Menu::HighlightItem(MenuItem* item, bool highlighted) {
  if (highlighted)
    StartItemTransition(item, item->label_size * item->selected_size, 0.5f, selected_colour);
  else
    StartItemTransition(item, item->label_size, 0, colour);
}

void Menu::ShowCaption() {
  const MenuItem* const item = CurrentItem();
  TextElement* const caption = this->caption.get();
  if (!item || !caption) return;
  caption->size = caption_size;
  caption->wrap_width = caption_wrap_width;
  caption->SetPosition(caption_position);
  caption->SetTextByKey(item->caption.c_str());
}

uint32_t Menu::FindSelectableItem(uint32_t index) const {
  if (index >= items.size() || items[index].IsSelectable()) return index;
  return FindSelectable(this, index, 1);
}

MenuItem* Menu::CurrentItem() const { return selected < items.size() ? &items[selected] : nullptr; }

void Menu::Update(bool all_pads) {
  if (!IsReady()) return;
  std::scoped_lock guard(lock);
  for (MenuItem& item : items) UpdateItemTransition(&item);
  for (uint32_t pad = 0; pad < kUserCount; ++pad) {
    if (!all_pads && pad != GetActiveUserIndex() && pad != GetInputFocusPad()) continue;
    if (!MoveByPad(this, GetPadState(pad))) break;
  }
  if (!title) return;
  title->size = title_size;
  title->SetPosition(title_position);
}

void Menu::SelectItem(uint32_t index) {
  if (!IsReady()) return;
  std::scoped_lock guard(lock);
  if (index != selected && index < items.size()) Select(this, FindSelectableItem(index), false);
}

void Menu::SetEntered(bool entered) {
  std::scoped_lock guard(lock);
  MenuItem* const item = CurrentItem();
  if (!item) return;
  HighlightItem(item, entered);
  if (entered) return;
  item->start_time -= 1;  // at once, as nobody updates it now
  UpdateItemTransition(item);
}

bool Menu::ChangeValue(int by) {
  std::scoped_lock guard(lock);
  return tavrin::ChangeValue(CurrentItem(), by);
}

void MenuItem::SpawnActivateObject() { SpawnItemObject(this, activate_definition); }

void Menu::FollowEnterPath(float time) {
  std::scoped_lock guard(lock);
  FollowPath(this, enter_path.get(), time);
}
void Menu::FollowLeavePath(float time) {
  std::scoped_lock guard(lock);
  FollowPath(this, leave_path.get(), time);
}

GUEST_FUNCTION(0x821D67C0, StartItemTransition);
GUEST_FUNCTION(0x821D6890, UpdateItemTransition);
GUEST_ALIAS(0x821D6A78, MenuFollowPathA, Menu::FollowEnterPath);
GUEST_ALIAS(0x821D6C28, MenuFollowPathB, Menu::FollowLeavePath);
GUEST_ALIAS(0x821D6760, MenuCurrentItem, Menu::CurrentItem);
GUEST_ALIAS(0x821D8E20, MenuUpdate, Menu::Update);
GUEST_FUNCTION(0x821D85C8, MenuSelectNext);
GUEST_FUNCTION(0x821D8910, MenuSelectPrevious);
GUEST_ALIAS(0x821D8068, MenuSelectItem, Menu::SelectItem);
GUEST_FUNCTION(0x821D7D70, SpawnItemEnterObject);
GUEST_FUNCTION(0x821D7E70, SpawnItemLeaveObject);
GUEST_ALIAS(0x821D7F70, SpawnItemActivateObject, MenuItem::SpawnActivateObject);

}  // namespace tavrin
