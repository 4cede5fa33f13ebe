#include "game/screens/unlock_shop_screen.h"

#include <algorithm>

#include "console/dialogs.h"
#include "console/format.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/name_registry.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/profile/catalogue.h"
#include "game/profile/purchases.h"
#include "game/profile/save_data.h"
#include "game/render/context_names.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/scene/screen_context.h"
#include "game/screens/game_record_browser_screen.h"
#include "game/screens/page_parts.h"
#include "game/screens/slide.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

using Page = UnlockShopScreen::Page;

constexpr title::Text kShopLayout{0x82001740};
constexpr title::Text kPageMarks[] = {{0x8200172C}, {0x8200171C}, {0x82001710}};
constexpr title::Text kBuyCommand{0x820014E0};
constexpr title::Text kPurchaseScreen{0x82001474}, kPreviewScreen{0x82001458};
constexpr title::Text kPuzzleName{0x8200168C};

// How each page shows its articles: the layout, and which of its parts to use.
struct Shelf {
  title::Text layout;
  int32_t name, picture, owned_mark;  // a text and two pictures
};
constexpr Shelf kShelves[] = {
    {{0x820014F0}, 0, 1, 2}, {{0x820015A0}, 4, 2, 3}, {{0x82001660}, 0, -1, 3}};
constexpr int32_t kPrice = 2, kOwned = 3;  // texts

struct Article {
  uint32_t number;  // under which the player's progress has it
  PathBuffer name, picture;
  uint32_t price;
  bool owned;
};

uint32_t CountArticles(Page page) {
  switch (page) {
    case UnlockShopScreen::kThemes:
      return GetThemeCount();
    case UnlockShopScreen::kPictures:
      return GetGameConfig()->picture_offers.size();
    case UnlockShopScreen::kSolutions:
      return GetPuzzleCount();
  }
  return 0;
}

Article GetArticle(Page page, uint32_t index) {
  if (page == UnlockShopScreen::kThemes) {
    const ThemeRecord& theme = *GetThemeAt(index);
    return {theme.unlock_index, theme.name_key, theme.picture, theme.price,
            OwnsTheme(theme.unlock_index)};
  }
  if (page == UnlockShopScreen::kPictures) {
    const PictureOfferEntry& offer = GetGameConfig()->picture_offers[index];
    return {index, offer.name_key, offer.texture, offer.price, OwnsPicture(index)};
  }
  const PuzzleRecord& puzzle = *GetPuzzleAt(index);
  PathBuffer name;
  console::Format(name, kPuzzleName, puzzle.stage_number + 1);
  return {puzzle.stage_number, name, {}, puzzle.stage_price, OwnsSolution(puzzle.stage_number)};
}

void Grant(Page page, uint32_t number) {
  constexpr void (*kGrant[])(uint32_t) = {BuyTheme, BuyPicture, BuySolution};
  kGrant[page](number);
}

RefPtr<Carousel> GetCarousel(const RefPtr<Layout>& layout) {
  return layout ? layout->GetCarousel(0) : nullptr;
}

// The page in front, or kPages if there is none.
Page GetPage(const UnlockShopScreen* screen) {
  const auto pages = GetCarousel(screen->layout);
  const int32_t current = pages ? +pages->current : -1;
  return static_cast<Page>(current < 0 ? UnlockShopScreen::kPages : current);
}

// Shows prices, and what the player already owns.
void FillPage(UnlockShopScreen* screen, Page page) {
  const auto carousel = GetCarousel(screen->pages[page]);
  if (!carousel) return;
  const uint32_t count = std::min(carousel->items.size(), CountArticles(page));
  for (uint32_t i = 0; i < count; ++i) {
    auto* const item = static_cast<Layout*>(carousel->items[i].get());
    if (!item) continue;
    const Article article = GetArticle(page, i);
    item->SetTextVisible(kOwned, article.owned);
    item->SetPictureVisible(kShelves[page].owned_mark, article.owned);
    item->SetNumber(kPrice, static_cast<int32_t>(article.price));
  }
}

RefPtr<Layout> MakeItem(const Shelf& shelf, const Article& article) {
  const RefPtr<Layout> item = LoadLayout(shelf.layout);
  if (!item) return nullptr;
  item->SetTextByKey(shelf.name, article.name.c_str());
  if (shelf.picture >= 0)
    item->SetPicture(shelf.picture, GetOrLoadResource<GpuSurface>(article.picture.c_str()));
  return item;
}

void BuildPage(UnlockShopScreen* screen, Page page) {
  const auto carousel = GetCarousel(screen->pages[page]);
  const uint32_t count = CountArticles(page);
  if (!carousel || !count) return;
  carousel->items.resize(count);
  for (uint32_t i = 0; i < count; ++i)
    carousel->items[i] = MakeItem(kShelves[page], GetArticle(page, i));
  const auto last = static_cast<int32_t>(count) - 1;
  carousel->SetCurrent(std::clamp<int32_t>(carousel->current, 0, last));
  FillPage(screen, page);
}

// The title has a function for each page.
template <Page kPage>
void BuildOnePage(UnlockShopScreen* screen) {
  BuildPage(screen, kPage);
}
template <Page kPage>
void FillOnePage(UnlockShopScreen* screen) {
  FillPage(screen, kPage);
}

void UnlockShopRefreshPage(UnlockShopScreen* screen) {
  if (const Page page = GetPage(screen); page < UnlockShopScreen::kPages) FillPage(screen, page);
}

// Updates the values that the heading follows.
void MarkPage(UnlockShopScreen* screen) {
  const int page = GetPage(screen);
  for (int i = 0; i < UnlockShopScreen::kPages; ++i)
    SetValue(screen->page_marks[i], page == UnlockShopScreen::kPages - 1 - i);
}

// Finds what the player has chosen. Returns false if there is nothing.
bool GetChosen(const UnlockShopScreen* screen, Page* page, Article* article) {
  *page = GetPage(screen);
  const int32_t index = screen->items ? +screen->items->current : -1;
  if (*page >= UnlockShopScreen::kPages || index < 0 ||
      static_cast<uint32_t>(index) >= CountArticles(*page))
    return false;
  *article = GetArticle(*page, index);
  return true;
}

void UnlockShopBuyCurrent(UnlockShopScreen* screen) {
  Page page;
  Article article;
  if (GetChosen(screen, &page, &article)) Grant(page, article.number);
  UnlockShopRefreshPage(screen);
}

void TakeFrontPage(UnlockShopScreen* screen) {
  const auto pages = GetCarousel(screen->layout);
  const auto page = pages ? pages->GetCurrentItem() : nullptr;
  screen->items = page ? static_cast<Layout*>(page.get())->GetCarousel(0) : nullptr;
}

void TurnPage(UnlockShopScreen* screen, void (Layout::*turn)(int32_t)) {
  if (screen->layout) (screen->layout.get()->*turn)(0);
  TakeFrontPage(screen);
  MarkPage(screen);
  screen->step_time = TimerNowSeconds();
}
void UnlockShopNextPage(UnlockShopScreen* screen) { TurnPage(screen, &Layout::TurnToNext); }
void UnlockShopPreviousPage(UnlockShopScreen* screen) { TurnPage(screen, &Layout::TurnToPrevious); }

void Step(UnlockShopScreen* screen, bool (Carousel::*step)()) {
  Carousel* const items = screen->items.get();
  if (items && (items->*step)()) PlayEffect(screen->step_effect, items->local.position());
  screen->step_time = TimerNowSeconds();
}
void UnlockShopNextItem(UnlockShopScreen* screen) { Step(screen, &Carousel::Next); }
void UnlockShopPreviousItem(UnlockShopScreen* screen) { Step(screen, &Carousel::Previous); }

// For an article that the player already owns, this only tells so. For others, a screen opens that
// asks and then buys.
void AskToBuy(UnlockShopScreen* screen) {
  Page page;
  Article article;
  if (!GetChosen(screen, &page, &article)) return;
  if (article.owned)
    Grant(page, article.number);
  else
    screen->OpenChild(kPurchaseScreen);
}

void ShowSolutions() {
  ShowScreenByName(kRecordingsScreen);
  const RefPtr<ScreenBase> shown = GetShownScreen();
  if (shown &&
      FindRegisteredObject(kRecordingsScreen).get() == shown.get())  // nothing has kept it away
    static_cast<GameRecordBrowserScreen*>(shown.get())
        ->ShowList(GameRecordBrowserScreen::Source::kSolutions);
}

void ShowMore(UnlockShopScreen* screen) {
  const uint32_t user = GetActiveUserIndex();
  switch (GetPage(screen)) {
    case Page::kThemes:
      return ShowScreenByName(kPreviewScreen);
    case Page::kPictures:
      return console::ShowGamerCardDialog(user, GetUserXuidByIndex(user));
    case Page::kSolutions:
      return ShowSolutions();
  }
}

void UnlockShopScreenHandleInput(UnlockShopScreen* screen) {
  screen->InstallContext();
  const PadState* const pad = GetActivePadState();
  if (pad->Accepts()) AskToBuy(screen);
  if (pad->Pressed(kPadY)) ShowMore(screen);
  const HeldSteps step(pad, screen->step_time, GetGameConfig()->shop_carousel.duration);
  if (step.up()) UnlockShopPreviousPage(screen);
  if (step.down()) UnlockShopNextPage(screen);
  if (step.right()) UnlockShopNextItem(screen);
  if (step.left()) UnlockShopPreviousItem(screen);
  ClearScreenContext();
}

void UnlockShopScreenUpdate(UnlockShopScreen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (screen->IsActive()) UnlockShopScreenHandleInput(screen);
}

void UnlockShopScreenOnShow(UnlockShopScreen* screen) {
  OnScreenEntered(screen);
  ShowContext(kFrontEndContext, true);
  // Another player may have taken over.
  for (const Page page : {Page::kThemes, Page::kPictures, Page::kSolutions}) FillPage(screen, page);
  MarkPage(screen);
}

void UnlockShopScreenHandleCommand(UnlockShopScreen* screen, const char* command) {
  if (console::CompareNoCase(command, kBuyCommand) != 0) return;
  const RefPtr<ScreenContext> before = GetCurrentScreenContext();
  screen->InstallContext();  // what tells how it went stays when the question is gone
  UnlockShopBuyCurrent(screen);
  SetCurrentScreenContext(before);
  screen->PopChild();
}

void UnlockShopScreenOnNotify(UnlockShopScreen* screen, uint32_t id, uint32_t) {
  if (!MayChangeContent(id)) return;
  BuildPage(screen, Page::kThemes);
  BuildPage(screen, Page::kSolutions);
}

void ClearMarks(UnlockShopScreen* screen) {
  for (const auto& mark : screen->page_marks) SetValue(mark, false);
}

void UnlockShopSetUp(UnlockShopScreen* screen) { SetUpScreenCamera(screen); }
void UnlockShopOnLeave(UnlockShopScreen* screen) {
  ScreenBaseOnLeave(screen);
  ClearMarks(screen);
}
void UnlockShopSlideIn(UnlockShopScreen* screen, float time) {
  const ShopLook& look = GetGameConfig()->shop_carousel;
  SlideIn(screen->layout.get(), look.position, time, look.slide_duration);
}
void UnlockShopSlideOut(UnlockShopScreen* screen, float time) {
  const ShopLook& look = GetGameConfig()->shop_carousel;
  ClearMarks(screen);
  if (screen->context) screen->context->SetVisible(false);
  SlideOut(screen->layout.get(), look.position, time, look.slide_duration);
}

}  // namespace

UnlockShopScreen::UnlockShopScreen() {
  layout = LoadLayout(kShopLayout);
  if (!layout) return;
  if (const auto carousel = GetCarousel(layout))
    for (uint32_t i = 0; i < kPages && i < carousel->items.size(); ++i)
      pages[i] = static_cast<Layout*>(carousel->items[i].get());
  TakeFrontPage(this);
  for (const Page page : {kThemes, kPictures, kSolutions}) BuildPage(this, page);
  UnlockShopSlideIn(this, 0);  // the place where it slides in from
  ShowInContext(kFlatContext, layout.get());
  step_effect = FindDefinition(GetGameConfig()->shop_carousel.effect_name.c_str());
  for (int i = 0; i < kPages; ++i) page_marks[i] = GetOrCreateTuningValue(kPageMarks[i]);
  MarkPage(this);
}
UnlockShopScreen::~UnlockShopScreen() = default;

GUEST_ALIAS(0x820E5140, UnlockShopScreenFactory, Create<UnlockShopScreen>);
GUEST_ALIAS(0x820E49F8, UnlockShopScreenCtor, guest::Construct<UnlockShopScreen>);
GUEST_ALIAS(0x820E25C8, UnlockShopScreenDtor, guest::Destruct<UnlockShopScreen>);
GUEST_ALIAS(0x820E3618, UnlockShopScreenDeletingDtor, guest::Delete<UnlockShopScreen>);
GUEST_ALIAS(0x820E2868, UnlockShopScreenDeletingDtorThunk, DeleteByName);
GUEST_ALIAS(0x820E2848, UnlockShopScreenGetStaticRecord, GetClassRecord<0x826A02A0>);
GUEST_ALIAS(0x820E2858, UnlockShopScreenCallSlot16, ScreenBase::OnShown);
GUEST_ALIAS(0x820E4020, UnlockShopBuildPageA, BuildOnePage<Page::kThemes>);
GUEST_ALIAS(0x820E4318, UnlockShopBuildPageB, BuildOnePage<Page::kPictures>);
GUEST_ALIAS(0x820E4708, UnlockShopBuildPageC, BuildOnePage<Page::kSolutions>);
GUEST_ALIAS(0x820E2878, UnlockShopFillPageA, FillOnePage<Page::kThemes>);
GUEST_ALIAS(0x820E2A20, UnlockShopFillPageB, FillOnePage<Page::kPictures>);
GUEST_ALIAS(0x820E2BF0, UnlockShopFillPageC, FillOnePage<Page::kSolutions>);
GUEST_FUNCTION(0x820E2D88, UnlockShopNextItem);
GUEST_FUNCTION(0x820E2E30, UnlockShopPreviousItem);
GUEST_FUNCTION(0x820E2EE0, UnlockShopNextPage);
GUEST_FUNCTION(0x820E30E0, UnlockShopPreviousPage);
GUEST_FUNCTION(0x820E3668, UnlockShopRefreshPage);
GUEST_FUNCTION(0x820E3788, UnlockShopScreenOnShow);
GUEST_FUNCTION(0x820E38D0, UnlockShopBuyCurrent);
GUEST_FUNCTION(0x820E3A40, UnlockShopScreenHandleInput);
GUEST_FUNCTION(0x820E3F80, UnlockShopScreenHandleCommand);
GUEST_FUNCTION(0x820E3FD0, UnlockShopScreenUpdate);
GUEST_FUNCTION(0x820E4990, UnlockShopScreenOnNotify);
GUEST_ALIAS(0x820E23A0, PanelScreenSetUp, UnlockShopSetUp);
GUEST_ALIAS(0x820E23A8, PanelScreenShutDown, UnlockShopOnLeave);
GUEST_ALIAS(0x820E2408, PanelSlideIn, UnlockShopSlideIn);
GUEST_ALIAS(0x820E24D0, PanelSlideOut, UnlockShopSlideOut);
GUEST_TABLE(UnlockShopScreen, 0x82000FD8, {kStart, Fn<UnlockShopSetUp>},
            {kUpdate, Fn<UnlockShopScreenUpdate>}, {kOnEnter, Fn<UnlockShopScreenOnShow>},
            {kOnLeave, Fn<UnlockShopOnLeave>}, {kTransitionIn, Fn<UnlockShopSlideIn>},
            {kTransitionOut, Fn<UnlockShopSlideOut>},
            {kOnNotification, Fn<UnlockShopScreenOnNotify>},
            {kOnCommand, Fn<UnlockShopScreenHandleCommand>});

}  // namespace tavrin
