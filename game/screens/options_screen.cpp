#include "game/screens/options_screen.h"

#include "console/text.h"
#include "game/data/game_config.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/render/context_names.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/screens/page_parts.h"
#include "game/screens/slide.h"
#include "game/ui/bar_meter.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

constexpr title::Text kMusicLayout{0x82014A8C}, kSoundsLayout{0x82014A68};
constexpr title::Text kSwitchLayouts[SaveData::kSwitches] = {
    {0x82014A44}, {0x82014A20}, {0x820149F8}, {0x820149D0}};
constexpr title::Text kResetScreen{0x82014968}, kResetCommand{0x82014780};
constexpr title::Float kLevelSpeed{0x820054D4};  // per second
constexpr float kWindow = 2;

const OptionsLook& GetLook() { return GetGameConfig()->options_carousel; }

void ShowLevel(Layout* layout, float level) {
  if (layout && !layout->meters.empty() && layout->meters[0].meter)
    layout->meters[0].meter->SetValue(level, false);
}

void OptionsScreenRefreshPages(OptionsScreen* screen) {
  ShowLevel(screen->music.get(), GetMusicLevel());
  ShowLevel(screen->sounds.get(), GetSoundLevel());
  for (uint32_t i = 0; i < SaveData::kSwitches; ++i)
    if (screen->switches[i])
      screen->switches[i]->SetTextByKey(0, TestSaveOption(i) ? kOnLabel : kOffLabel);
}

void Turn(OptionsScreen* screen, bool (Carousel::*turn)()) {
  Carousel* const carousel = screen->carousel.get();
  if ((carousel->*turn)()) PlayEffect(screen->turn_effect, carousel->CurrentItemPosition());
  screen->input_time = TimerNowSeconds();
}
void OptionsScreenNextPage(OptionsScreen* screen) { Turn(screen, &Carousel::Next); }
void OptionsScreenPreviousPage(OptionsScreen* screen) { Turn(screen, &Carousel::Previous); }

// A volume changes for as long as the direction is held. A switch flips in either direction.
void Change(OptionsScreen* screen, float direction) {
  const RefPtr<SceneNode> current = screen->carousel->GetCurrentItem();
  const float change = direction * kLevelSpeed * static_cast<float>(TimerGetUnpausedDelta());
  if (!current) return;
  if (current.get() == screen->music.get()) SetMusicLevel(GetMusicLevel() + change);
  if (current.get() == screen->sounds.get()) SetSoundLevel(GetSoundLevel() + change);
  for (uint32_t i = 0; i < SaveData::kSwitches; ++i) {
    if (current.get() != screen->switches[i].get()) continue;
    ToggleSaveOption(i);
    screen->input_time = TimerNowSeconds();
    PlayEffect(screen->switch_effect, screen->carousel->CurrentItemPosition());
  }
  OptionsScreenRefreshPages(screen);
}
void OptionsScreenIncrease(OptionsScreen* screen) { Change(screen, 1); }
void OptionsScreenDecrease(OptionsScreen* screen) { Change(screen, -1); }

void OptionsScreenHandleInput(OptionsScreen* screen) {
  screen->InstallContext();
  ForEachPad([&](const PadState* pad) {
    if (pad->Pressed(kPadY)) screen->OpenChild(kResetScreen);
    const HeldSteps step(pad, screen->input_time, GetLook().duration);
    if (step.up()) OptionsScreenPreviousPage(screen);
    if (step.down()) OptionsScreenNextPage(screen);
    if (step.right()) OptionsScreenIncrease(screen);
    if (step.left()) OptionsScreenDecrease(screen);
  });
  ClearScreenContext();
}

void OptionsScreenUpdate(OptionsScreen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (!screen->IsActive() || !screen->carousel) return;
  const auto& pages = screen->carousel->items;
  for (uint32_t i = 0; i < pages.size(); ++i)
    MarkEntry(static_cast<Layout*>(pages[i].get()),
              static_cast<int32_t>(i) == screen->carousel->current, GetLook().highlight_color);
  OptionsScreenHandleInput(screen);
}

// The player's answer to the question whether to restore the default options.
void OptionsScreenHandleChoice(OptionsScreen* screen, const char* choice) {
  if (console::CompareNoCase(choice, kResetCommand) != 0) return;
  RestoreDefaultOptions();
  OptionsScreenRefreshPages(screen);
  screen->PopChild();
}

void OptionsScreenSlideIn(OptionsScreen* screen, float time) {
  SlideIn(screen->carousel.get(), GetLook().position, time, GetLook().slide_duration);
}
void OptionsScreenSlideOut(OptionsScreen* screen, float time) {
  SlideOut(screen->carousel.get(), GetLook().position, time, GetLook().slide_duration);
}

}  // namespace

OptionsScreen::OptionsScreen() {
  carousel = MakeCarousel(GetLook(), kWindow);
  const auto add = [&](const char* file) {
    const RefPtr<Layout> page = LoadLayout(file);
    if (carousel) carousel->items.push_back(page);
    return page;
  };
  music = add(kMusicLayout);
  sounds = add(kSoundsLayout);
  for (uint32_t i = 0; i < SaveData::kSwitches; ++i) switches[i] = add(kSwitchLayouts[i]);
  OptionsScreenRefreshPages(this);
  ShowInContext(kFrontEndContext, carousel.get());
  turn_effect = FindDefinition(GetLook().effect_name.c_str());
  switch_effect = FindDefinition(GetLook().change_effect.c_str());
}

GUEST_ALIAS(0x8215FDE0, CreateOptionsScreen, Create<OptionsScreen>);
GUEST_ALIAS(0x8215F4A0, OptionsScreenCtor, guest::Construct<OptionsScreen>);
GUEST_ALIAS(0x8215E580, OptionsScreenDtor, guest::Destruct<OptionsScreen>);
GUEST_ALIAS(0x8215F178, OptionsScreenDelete, guest::Delete<OptionsScreen>);
GUEST_ALIAS(0x8215E840, OptionsScreenDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x8215E308, OptionsScreenRefreshPages);
GUEST_FUNCTION(0x8215F1D0, OptionsScreenUpdate);
GUEST_FUNCTION(0x8215E180, OptionsScreenSlideIn);
GUEST_FUNCTION(0x8215E248, OptionsScreenSlideOut);
GUEST_FUNCTION(0x8215E520, OptionsScreenHandleChoice);
GUEST_FUNCTION(0x8215EF78, OptionsScreenHandleInput);
GUEST_FUNCTION(0x8215E848, OptionsScreenNextPage);
GUEST_FUNCTION(0x8215E8E0, OptionsScreenPreviousPage);
GUEST_FUNCTION(0x8215E980, OptionsScreenDecrease);
GUEST_FUNCTION(0x8215EC78, OptionsScreenIncrease);
GUEST_TABLE(OptionsScreen, 0x82014798, {kUpdate, Fn<OptionsScreenUpdate>},
            {kTransitionIn, Fn<OptionsScreenSlideIn>}, {kTransitionOut, Fn<OptionsScreenSlideOut>},
            {kOnCommand, Fn<OptionsScreenHandleChoice>});

}  // namespace tavrin
