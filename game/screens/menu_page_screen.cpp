#include "game/screens/menu_page_screen.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <vector>

#include "game/core/cubic_curve.h"
#include "game/core/matrix.h"
#include "game/display/frame_presenter.h"
#include "game/engine/name_registry.h"
#include "game/engine/timer_table.h"
#include "game/scene/text_element.h"
#include "game/screens/sample_title.h"
#include "game/ui/menu.h"

namespace tavrin {
namespace {

constexpr float kChangeRate = 4;  // per second
constexpr float kFaint = 0.65f;

// How far a menu has grown: 1 for the one that the player is in, 0 for the others, and between
// while that changes.
float GetShare(const MenuPageScreen* screen, int32_t menu) {
  const auto elapsed = static_cast<float>(TimerNowSeconds() - screen->selection_time);
  const float entered = EvalSmoothCurve(std::clamp(elapsed * kChangeRate, 0.0f, 1.0f));
  if (menu == screen->selected_menu) return entered;
  return menu == screen->previous_menu ? 1 - entered : 0;
}

void Place(SceneNode* node, Float3 position, float size) {
  Matrix place = kIdentity;
  place.Scale(size);
  place.position() = position;
  node->SetLocal(place);
}

// Only the menu that the player is in has an entry that stands out.
void MarkMenu(const MenuPageScreen* screen) {
  for (uint32_t i = 0; i < screen->menus.size(); ++i)
    if (Menu* const menu = screen->menus[i].get())
      menu->SetEntered(static_cast<int32_t>(i) == screen->selected_menu);
}

// Entering a screen chooses the first entries.
void MenuPageScreenOnEnter(MenuPageScreen* screen) {
  const RefPtr<SampleTitle> title =
      static_cast<SampleTitle*>(GetOrCreateRegisteredObject("SampleTitle", 0).get());
  if (title && !title->first_page) title->first_page = screen;

  const bool comes_back = screen->activation_time != 0;
  std::vector<uint32_t> chosen;
  for (const auto& menu : screen->menus) chosen.push_back(menu && comes_back ? +menu->selected : 0);
  OnScreenEntered(screen);
  HidePresenterOverlay();  // the game that was left would cover this page until it has faded out
  for (uint32_t i = 0; i < chosen.size(); ++i)
    if (Menu* const menu = screen->menus[i].get()) menu->SelectItem(chosen[i]);
  MarkMenu(screen);
}

void MenuPageScreenUpdate(MenuPageScreen* screen, uint32_t frame) {
  const int32_t before = screen->selected_menu;
  ScreenBaseUpdate(screen, frame);
  if (screen->selected_menu != before) MarkMenu(screen);
  if (screen->menus.size() < 2) return;
  Float3 place = screen->menu_target_position;
  for (uint32_t i = 0; i < screen->menus.size(); ++i) {
    if (i > 0)
      place = Float3(screen->menu_base_position) +
              Float3(screen->menu_item_step) * static_cast<float>(i);
    Menu* const menu = screen->menus[i].get();
    if (!menu || !menu->IsReady()) continue;
    const float share = GetShare(screen, static_cast<int32_t>(i));
    std::scoped_lock guard(menu->lock);
    if (menu->node) Place(menu->node.get(), place + Float3(screen->menu_offset), 1);
    for (const MenuItem& item : menu->items) {
      if (!item.label) continue;
      Place(item.label.get(), item.label->local.position(),
            std::lerp(screen->other_item_scale, 1.0f, share));
      item.label->SetOpacity(std::lerp(kFaint, 1.0f, share));
    }
  }
}

}  // namespace

GUEST_TABLE(MenuPageScreen, 0, {kUpdate, Fn<MenuPageScreenUpdate>},
            {kOnEnter, Fn<MenuPageScreenOnEnter>});

}  // namespace tavrin
