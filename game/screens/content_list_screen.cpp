#include "game/screens/content_list_screen.h"

#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/scene/text_element.h"
#include "game/screens/page_parts.h"
#include "game/ui/display_panel.h"

namespace tavrin {
namespace {

constexpr title::Float kScrollTime{0x82002050};
constexpr title::Double kRepeatInterval{0x82002048};

// Null while the panel is still loading, or doesn't have this text.
RefPtr<TextElement> GetText(const ContentListScreen* screen) {
  return screen->panel && screen->item < screen->panel->texts.size()
             ? screen->panel->texts[screen->item].element
             : nullptr;
}

void Scroll(ContentListScreen* screen, float lines) {
  if (const auto text = GetText(screen)) {
    text->scroll_duration = kScrollTime;
    text->ScrollTo(text->scroll_line + lines);
  }
  screen->step_time = TimerNowSeconds();
}

void HandlePad(ContentListScreen* screen, const PadState* pad) {
  const HeldSteps step(pad, screen->step_time, kRepeatInterval);
  if (step.up()) Scroll(screen, -1);
  if (step.down()) Scroll(screen, 1);
}

void ContentListScreenUpdate(ContentListScreen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (!screen->IsActive() || !GetText(screen)) return;
  ForEachPad([&](const PadState* pad) { HandlePad(screen, pad); });
}

void ContentListResetItemEffect(ContentListScreen* screen) {
  if (const auto text = GetText(screen)) text->ScrollTo(0);
}

}  // namespace

ContentListScreen::ContentListScreen() = default;
ContentListScreen::~ContentListScreen() = default;

void ContentListScreen::SelectItem(uint32_t item) {
  this->item = item;
  ContentListResetItemEffect(this);
}

GUEST_ALIAS(0x820EBE88, ContentListScreenFactory, Create<ContentListScreen>);
GUEST_ALIAS(0x820EB8E0, ContentListScreenCtor, guest::Construct<ContentListScreen>);
GUEST_ALIAS(0x820EB950, ContentListScreenDtor, guest::Destruct<ContentListScreen>);
GUEST_ALIAS(0x820EBF20, ContentListScreenDeletingDtor, guest::Delete<ContentListScreen>);
GUEST_ALIAS(0x820EB940, ContentListScreenDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x820EB9F0, ContentListScreenUpdate);
GUEST_FUNCTION(0x820EBCD8, ContentListResetItemEffect);
GUEST_ALIAS(0x820EBDB0, ContentListSelectItem, ContentListScreen::SelectItem);
GUEST_TABLE(ContentListScreen, 0x82001FA0, {kUpdate, Fn<ContentListScreenUpdate>});

}  // namespace tavrin
