#include "game/screens/page_carousel_screen.h"

#include "game/data/game_config.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/render/context_names.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/scene/text_element.h"
#include "game/screens/page_parts.h"
#include "game/screens/slide.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

constexpr int32_t kText = 3;  // of a page: the text that scrolls

const PageCarouselLook& GetLook() { return GetGameConfig()->page_carousel; }

void ScrollPage(PageCarouselScreen* screen, float lines) {
  if (const RefPtr<SceneNode> page = screen->carousel->GetCurrentItem()) {
    const auto text = static_cast<Layout*>(page.get())->GetText(kText);
    if (text) {
      text->scroll_duration = GetLook().duration;
      text->ScrollTo(text->scroll_line + lines);
    }
  }
  screen->input_time = TimerNowSeconds();
}

void TurnPage(PageCarouselScreen* screen, bool (Carousel::*turn)()) {
  Carousel* const carousel = screen->carousel.get();
  if ((carousel->*turn)()) PlayEffect(screen->page_effect, carousel->local.position());
  screen->input_time = TimerNowSeconds();
}
void PageCarouselScreenNext(PageCarouselScreen* screen) { TurnPage(screen, &Carousel::Next); }
void PageCarouselScreenPrevious(PageCarouselScreen* screen) {
  TurnPage(screen, &Carousel::Previous);
}

// Does one thing at a time, and repeats it while the direction is held.
void HandlePad(PageCarouselScreen* screen, const PadState* pad) {
  const HeldSteps step(pad, screen->input_time, GetLook().duration);
  if (step.up()) ScrollPage(screen, -1);
  if (step.down()) ScrollPage(screen, 1);
  if (step.right()) PageCarouselScreenNext(screen);
  if (step.left()) PageCarouselScreenPrevious(screen);
}

void PageCarouselScreenInput(PageCarouselScreen* screen) {
  if (!screen->carousel) return;
  screen->InstallContext();
  ForEachPad([&](const PadState* pad) { HandlePad(screen, pad); });
  ClearScreenContext();
}

void PageCarouselScreenUpdate(PageCarouselScreen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (screen->IsActive()) PageCarouselScreenInput(screen);
}

void PageCarouselScreenTransitionIn(PageCarouselScreen* screen, float time) {
  SlideIn(screen->carousel.get(), GetLook().position, time, GetLook().slide_duration);
}
void PageCarouselScreenTransitionOut(PageCarouselScreen* screen, float time) {
  SlideOut(screen->carousel.get(), GetLook().position, time, GetLook().slide_duration);
}

}  // namespace

PageCarouselScreen::PageCarouselScreen() {
  const PageCarouselLook& look = GetLook();
  page_effect = FindDefinition(look.effect_name.c_str());
  carousel = MakeCarousel(look, 1);
  if (!carousel) return;
  for (const PathBuffer& file : look.page_layouts)
    carousel->items.push_back(LoadLayout(file.c_str()));
  ShowInContext(kFlatContext, carousel.get());
}

GUEST_ALIAS(0x82109680, PageCarouselScreenCreate, Create<PageCarouselScreen>);
GUEST_ALIAS(0x82109170, PageCarouselScreenCtor, guest::Construct<PageCarouselScreen>);
GUEST_ALIAS(0x82108B38, PageCarouselScreenDtor, guest::Destruct<PageCarouselScreen>);
GUEST_ALIAS(0x82108D80, PageCarouselScreenDelete, guest::Delete<PageCarouselScreen>);
GUEST_ALIAS(0x82108C38, PageCarouselScreenDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x82109120, PageCarouselScreenUpdate);
GUEST_FUNCTION(0x82108DD8, PageCarouselScreenInput);
GUEST_FUNCTION(0x82108C40, PageCarouselScreenNext);
GUEST_FUNCTION(0x82108CE0, PageCarouselScreenPrevious);
GUEST_FUNCTION(0x821089A8, PageCarouselScreenTransitionIn);
GUEST_FUNCTION(0x82108A70, PageCarouselScreenTransitionOut);
GUEST_TABLE(PageCarouselScreen, 0x82006AB8, {kUpdate, Fn<PageCarouselScreenUpdate>},
            {kTransitionIn, Fn<PageCarouselScreenTransitionIn>},
            {kTransitionOut, Fn<PageCarouselScreenTransitionOut>});

}  // namespace tavrin
