// What a page of the front end costs in a frame, without drawing.
#include <benchmark/benchmark.h>

#include "game/engine/active_user.h"
#include "game/engine/frame_worker.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/scene/text_element.h"
#include "game/ui/menu.h"

namespace tavrin {
namespace {

// Menus side by side; the argument is how many entries they have altogether.
void PageOfMenus(benchmark::State& state) {
  InitTimers();
  RefreshUserXuids();
  const RefPtr<ScreenBase> page = new ScreenBase;
  page->SetName("page");
  for (int i = 0; i < 4; ++i) {
    const RefPtr<Menu> menu = new Menu;
    menu->node = new SceneNode;
    for (int64_t j = 0; j < state.range(0) / 4; ++j) {
      MenuItem item;
      item.label_key = "entry";
      item.label = new TextElement;
      menu->node->children.push_back(item.label);
      menu->items.push_back(item);
    }
    menu->SetReady(true);
    page->menus.push_back(menu);
  }
  ShowScreen(page, 0);
  for (auto _ : state) {
    UpdateTimers();
    RunFrameWorkers();
    ScreenManagerUpdate();
    DestroyPendingObjects();
  }
  StopFrameWorkers();
}
BENCHMARK(PageOfMenus)->Arg(0)->Arg(100);

}  // namespace
}  // namespace tavrin
