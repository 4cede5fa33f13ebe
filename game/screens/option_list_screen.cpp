#include "game/screens/option_list_screen.h"

#include "game/data/game_config.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/render/context_names.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/screens/page_parts.h"
#include "game/screens/slide.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

constexpr title::Text kLayout{0x82013C90}, kRowLayout{0x82013EB0};
constexpr uint32_t kScrollsFrom = 5;  // fewer rows are centred and don't scroll

enum RowText { kValue, kName };

const OptionsLook& GetLook() { return GetGameConfig()->options_carousel; }

void OptionListScreenRefreshRows(OptionListScreen* screen) {
  Carousel* const carousel = screen->carousel.get();
  if (!carousel) return;
  const uint32_t count = std::min(carousel->items.size(), screen->options.size());
  for (uint32_t i = 0; i < count; ++i) {
    auto* const row = static_cast<Layout*>(carousel->items[i].get());
    const TuningValue* const option = screen->options[i].get();
    if (!row || !option) continue;
    row->SetTextByKey(kValue, option->text.c_str());
    row->SetTextByKey(kName, option->name());
  }
  const bool scrolls = carousel->items.size() >= kScrollsFrom;
  carousel->layout = scrolls ? Carousel::Layout::kCurrent : Carousel::Layout::kCentred;
  carousel->window = scrolls ? 2 : float{Carousel::kEverywhere};
}

void Spawn(OptionListScreen* screen, const RefPtr<Definition>& effect) {
  PlayEffect(effect,
             Float3(screen->carousel->CurrentItemPosition()) + screen->layout->local.position());
}

void Select(OptionListScreen* screen, bool (Carousel::*move)()) {
  screen->input_time = TimerNowSeconds();
  if ((screen->carousel.get()->*move)()) Spawn(screen, screen->move_effect);
}
void OptionListScreenSelectNext(OptionListScreen* screen) { Select(screen, &Carousel::Next); }
void OptionListScreenSelectPrevious(OptionListScreen* screen) {
  Select(screen, &Carousel::Previous);
}

void ChangeValue(OptionListScreen* screen, double by) {
  screen->input_time = TimerNowSeconds();
  const auto current = static_cast<uint32_t>(+screen->carousel->current);
  if (current >= screen->options.size() || !screen->options[current]) return;
  Spawn(screen, screen->change_effect);
  TuningValue* const option = screen->options[current].get();
  option->Set(option->value + by);
  OptionListScreenRefreshRows(screen);
}
void OptionListScreenIncreaseValue(OptionListScreen* screen) { ChangeValue(screen, 1); }
void OptionListScreenDecreaseValue(OptionListScreen* screen) { ChangeValue(screen, -1); }

void OptionListScreenHandleInput(OptionListScreen* screen) {
  screen->InstallContext();
  const HeldSteps step(GetActivePadState(), screen->input_time, GetLook().duration);
  if (step.up()) OptionListScreenSelectPrevious(screen);
  if (step.down()) OptionListScreenSelectNext(screen);
  if (step.right()) OptionListScreenIncreaseValue(screen);
  if (step.left()) OptionListScreenDecreaseValue(screen);
  ClearScreenContext();
}

void OptionListScreenUpdate(OptionListScreen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (!screen->IsActive() || !screen->carousel) return;
  const auto& rows = screen->carousel->items;
  for (uint32_t i = 0; i < rows.size(); ++i)
    MarkEntry(static_cast<Layout*>(rows[i].get()),
              static_cast<int32_t>(i) == screen->carousel->current, GetLook().highlight_color);
  OptionListScreenHandleInput(screen);
}

// The same with the title's parameters: the caller keeps its list.
void OptionListScreenSetOptions(OptionListScreen* screen,
                                const Vector<RefPtr<TuningValue>>* options) {
  screen->SetOptions(*options);
}

void OptionListScreenAppearStep(OptionListScreen* screen, float time) {
  SlideIn(screen->layout.get(), GetLook().position, time, GetLook().slide_duration);
}
void OptionListScreenDisappearStep(OptionListScreen* screen, float time) {
  SlideOut(screen->layout.get(), GetLook().position, time, GetLook().slide_duration);
}

}  // namespace

OptionListScreen::OptionListScreen() {
  move_effect = FindDefinition(GetLook().effect_name.c_str());
  change_effect = FindDefinition(GetLook().change_effect.c_str());
  layout = LoadLayout(kLayout);
  if (!layout) return;
  OptionListScreenAppearStep(this, 0);  // the place where it slides in from
  ShowInContext(kFrontEndContext, layout.get());
}

void OptionListScreen::SetOptions(Vector<RefPtr<TuningValue>> options) {
  if (!layout) return;
  layout->visible = false;
  this->options = std::move(options);
  this->carousel = layout->GetCarousel(0);
  if (Carousel* const carousel = this->carousel.get()) {
    carousel->items.clear();
    for (uint32_t i = 0; i < this->options.size(); ++i)
      carousel->items.push_back(LoadLayout(kRowLayout));
  }
  OptionListScreenRefreshRows(this);
  layout->visible = true;
}

GUEST_ALIAS(0x8215B590, CreateOptionListScreen, Create<OptionListScreen>);
GUEST_ALIAS(0x8215B110, ScreenCtorP, guest::Construct<OptionListScreen>);
GUEST_ALIAS(0x8215B410, OptionListScreenDtor, guest::Destruct<OptionListScreen>);
GUEST_ALIAS(0x8215B628, OptionListScreenDelete, guest::Delete<OptionListScreen>);
GUEST_ALIAS(0x8215B400, OptionListScreenDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x8215A540, OptionListScreenRefreshRows);
GUEST_FUNCTION(0x8215B680, OptionListScreenSetOptions);
GUEST_FUNCTION(0x8215A708, OptionListScreenSelectNext);
GUEST_FUNCTION(0x8215A820, OptionListScreenSelectPrevious);
GUEST_FUNCTION(0x8215A938, OptionListScreenDecreaseValue);
GUEST_FUNCTION(0x8215AAB0, OptionListScreenIncreaseValue);
GUEST_FUNCTION(0x8215AC20, OptionListScreenHandleInput);
GUEST_FUNCTION(0x8215ADF8, OptionListScreenUpdate);
GUEST_FUNCTION(0x8215A3A0, OptionListScreenAppearStep);
GUEST_FUNCTION(0x8215A470, OptionListScreenDisappearStep);
GUEST_TABLE(OptionListScreen, 0x82013CC0, {kUpdate, Fn<OptionListScreenUpdate>},
            {kTransitionIn, Fn<OptionListScreenAppearStep>},
            {kTransitionOut, Fn<OptionListScreenDisappearStep>});

}  // namespace tavrin
