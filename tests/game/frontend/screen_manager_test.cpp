#include "game/frontend/screen_manager.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "game/core/title.h"
#include "game/engine/timer_table.h"

namespace tavrin {
namespace {

constexpr title::Global<Vector<RefPtr<ScreenBase>>> kShownScreens{0x82702DFC};
constexpr title::Global<WeakPtr<ScreenBase>> kShownScreen{0x82702E0C};

std::string left;

struct Page : Extends<Page, ScreenBase> {
  Be<bool> busy;
  RefPtr<Page> next;  // shown when this one leaves
};
void Add(const RefPtr<Page>& page) {
  auto& screens = *kShownScreens;
  const auto place = std::ranges::find_if(
      screens, [&](const RefPtr<ScreenBase>& other) { return other.get() > page.get(); });
  screens.insert(place, RefPtr<ScreenBase>(page.get()));
}
void LeavePage(Page* page) {
  left += page->name();
  if (page->next) Add(page->next);
}
bool IsPageBusy(Page* page) { return page->busy; }
GUEST_TABLE(Page, 0, {kOnLeave, Fn<LeavePage>}, {kIsBusy, Fn<IsPageBusy>});

TEST(ScreenManager, DropsScreensThatHaveFadedOut) {
  InitTimers();
  std::vector<RefPtr<Page>> pages;
  for (int i = 0; i < 6; ++i) pages.push_back(new Page);
  std::ranges::sort(pages, {}, [](const auto& page) { return page.get(); });
  for (int i = 0; i < 6; ++i) pages[i]->SetName(std::string(1, static_cast<char>('a' + i)).c_str());
  for (int i = 1; i < 6; ++i) Add(pages[i]);
  pages[1]->busy = true;
  pages[2]->next = pages[0];  // moves the others up
  pages[0]->busy = true;
  *kShownScreen = pages[3].get();
  pages[4]->activation_time = TimerNowSeconds() + 1000;

  const auto update = [] {
    left.clear();
    ScreenManagerUpdate();
    std::string screens;
    for (const auto& screen : *kShownScreens) screens += screen->name();
    return left + " " + screens;
  };
  EXPECT_EQ(update(), "cf abde");
  pages[1]->busy = false;
  pages[4]->activation_time = 0;
  EXPECT_EQ(update(), "be ad");
}

TEST(ScreenManager, ChangesFromAChoiceToTheNextUpdate) {
  InitTimers();
  const RefPtr<Page> page = new Page, question = new Page;
  *kShownScreen = page.get();
  EXPECT_TRUE(IsScreenChanging());
  ScreenManagerUpdate();
  EXPECT_FALSE(IsScreenChanging());
  page->children.push_back(question);
  page->current_child = 0;
  EXPECT_TRUE(IsScreenChanging());
  ScreenManagerUpdate();
  EXPECT_FALSE(IsScreenChanging());
}

}  // namespace
}  // namespace tavrin
