#include <mutex>

#include "game/core/cubic_curve.h"
#include "game/core/matrix.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/screen_steps.h"
#include "game/scene/text_element.h"
#include "game/ui/item_list.h"
#include "game/ui/menu.h"

// Where the menus of a screen stand. A single one follows its own motion paths.
namespace tavrin {
namespace {

constexpr title::Float kSlideRate{0x8200AB80};  // a second
// Layers of menus side by side: the selected one lies above the texts of the others, and the menus
// of a child above all of those.
constexpr int32_t kPreviousLayer = 500, kSelectedLayer = TextElement::kLayer + 1;
constexpr int32_t kCoveringLayer = 2000;

void PlaceMenu(Menu* menu, Float3 position, float scale, int32_t layer) {
  Matrix place = kIdentity;
  place.Scale(scale);
  place.position() = position;
  menu->SetLayer(layer);
  {
    std::scoped_lock guard(menu->lock);
    if (menu->node) menu->node->SetLocal(place);
  }
  menu->SetVisible(true);
}

void SelectMenu(ScreenBase* screen, int32_t index) {
  screen->previous_menu = screen->selected_menu;
  screen->selection_time = TimerNowSeconds();
  screen->selected_menu = index;
}

Menu* GetSingleMenu(ScreenBase* screen) {
  if (screen->menus.size() != 1 || screen->selected_menu != 0) return nullptr;
  return screen->menus[0].get();
}

// Whether a page that goes leaves the menu to the one that the player sees now.
bool IsHandedOver(const ScreenBase* screen, const Menu* menu) {
  const auto has_it = [&](const RefPtr<ScreenBase>& next) {
    return next && next.get() != screen &&
           std::ranges::any_of(next->menus, [&](const auto& each) { return each.get() == menu; });
  };
  return !screen->active && (has_it(GetShownScreen()) || has_it(GetActiveScreen()));
}

// How far the menus have come, from 0 to 1.
float EaseTransition(const ScreenBase* screen, float progress) {
  const float part = progress / screen->transition_length;
  return EvalSmoothCurve(part < 1 ? part : 1);
}

}  // namespace

int32_t GetMenuLayer(const ScreenBase* screen) { return screen->parent ? kCoveringLayer : 0; }

void HideMenus(ScreenBase* screen) {
  for (const auto& menu : screen->menus)
    if (menu && !IsHandedOver(screen, menu.get())) {
      menu->way_in = 0;
      menu->SetVisible(false);
    }
}

void PlaceMenus(ScreenBase* screen) {
  const uint32_t count = screen->menus.size();
  if (count < 2 || screen->previous_menu == ScreenBase::kFixedMenus) return;
  const auto elapsed = static_cast<float>(TimerNowSeconds() - screen->selection_time);
  const float time = std::clamp(elapsed * kSlideRate, 0.0f, 1.0f);
  const float in = EvalSmoothCurve(time), out = 1 - in;
  const auto selected = static_cast<float>(+screen->selected_menu);
  const auto previous = static_cast<float>(+screen->previous_menu);
  const Float3 base = screen->menu_base_position, step = screen->menu_item_step;
  const Float3 target = screen->menu_target_position, offset = screen->menu_offset;
  const Float3 from = step * -previous, to = step * -selected;
  const Float3 shift = from + (to - from) * in;
  const int32_t layer = GetMenuLayer(screen);
  const float other = screen->other_item_scale, growth = screen->selected_item_scale - other;
  for (uint32_t i = 0; i < count; ++i) {
    Menu* const menu = screen->menus[i].get();
    if (!menu || !menu->IsReady() || IsHandedOver(screen, menu)) continue;
    const Float3 place = base + step * static_cast<float>(i) + shift;
    if (static_cast<int32_t>(i) == screen->selected_menu)
      PlaceMenu(menu, place + (target - place) * in + offset, MulAdd(growth, in, other),
                layer + kSelectedLayer);
    else if (static_cast<int32_t>(i) == screen->previous_menu)
      PlaceMenu(menu, place + (target - place) * out + offset, MulAdd(growth, out, other),
                layer + kPreviousLayer);
    else
      PlaceMenu(menu, place + offset, other, layer);
  }
}

void SelectNextMenu(ScreenBase* screen) {
  if (static_cast<uint32_t>(screen->selected_menu + 1) < screen->menus.size())
    SelectMenu(screen, screen->selected_menu + 1);
}
void SelectPreviousMenu(ScreenBase* screen) {
  if (!screen->menus.empty() && screen->selected_menu > 0)
    SelectMenu(screen, screen->selected_menu - 1);
}

void ApplyMenuTransitionIn(ScreenBase* screen, float progress) {
  if (Menu* const menu = GetSingleMenu(screen)) {
    // The page before may have brought it in already, or a part of the way.
    const auto step = static_cast<float>(TimerGetUnpausedDelta());
    menu->way_in = std::max(progress, std::min(1.0f, menu->way_in + step));
    menu->FollowEnterPath(menu->way_in);
    menu->SetVisible(true);
  }
  screen->menu_offset = {0, EaseTransition(screen, progress) - 1, 0};
  if (screen->item_list) screen->item_list->SetShown(true);
}

void ApplyMenuTransitionOut(ScreenBase* screen, float progress) {
  if (Menu* const menu = GetSingleMenu(screen); menu && !IsHandedOver(screen, menu)) {
    menu->way_in = 0;
    menu->FollowLeavePath(progress);
    menu->SetVisible(true);
  }
  screen->menu_offset = {0, -EaseTransition(screen, progress), 0};
  if (progress != 1) return;
  HideMenus(screen);
  if (!screen->item_list) return;
  const RefPtr<ScreenBase> active = GetActiveScreen();
  if (!active || active->item_list != screen->item_list) screen->item_list->SetShown(false);
}

GUEST_ALIAS(0x821A0468, LayoutMenuItems, PlaceMenus);
GUEST_ALIAS(0x8219F250, SelectNextMenuItem, SelectNextMenu);
GUEST_ALIAS(0x8219F2E8, SelectPreviousMenuItem, SelectPreviousMenu);
GUEST_FUNCTION(0x8219F458, ApplyMenuTransitionIn);
GUEST_ALIAS(0x821A0220, ApplyMenuTransition, ApplyMenuTransitionOut);

}  // namespace tavrin
