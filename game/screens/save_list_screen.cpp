#include "game/screens/save_list_screen.h"

#include <algorithm>

#include "game/data/game_config.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/profile/catalogue.h"
#include "game/profile/purchases.h"
#include "game/profile/save_data.h"
#include "game/render/context_names.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/screens/page_parts.h"
#include "game/screens/play/game_screen.h"
#include "game/screens/slide.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

constexpr title::Text kListLayout{0x8200BCD8}, kRowLayout{0x8200BCB0};
constexpr title::Text kPlayScreenName{0x8200BF18};
// Parts of the layout of a row.
enum RowText { kName, kNumber };
constexpr int32_t kPicture = 1, kMarks[] = {1, 2, 3};  // pictures, all shown on the chosen row
constexpr uint32_t kRowsPerTheme = 3;
constexpr uint32_t kListPresence = 9;  // what others read about the player
constexpr float kChosenRed = 2;
constexpr title::Float kChosenGreen{0x82001950};

// Null without a carousel.
Vector<RefPtr<SceneNode>>* GetRows(const SaveListScreen* screen) {
  return screen->rows ? &screen->rows->items : nullptr;
}

void FillRow(Layout* row, uint32_t place, bool chosen) {
  row->SetNumber(kNumber, static_cast<int32_t>(place) + 1);
  for (const int32_t mark : kMarks) row->SetPictureVisible(mark, chosen);
  const ThemeRecord* const theme = GetTheme(GetThemeList()[place]);
  if (!theme) return;
  row->SetTextByKey(kName, theme->name_key.c_str());
  if (chosen) row->SetPicture(kPicture, GetOrLoadResource<GpuSurface>(theme->picture.c_str()));
}

void SaveListScreenFillRows(SaveListScreen* screen) {
  const auto* const rows = GetRows(screen);
  if (!rows) return;
  const auto count = static_cast<int32_t>(std::min(rows->size(), SaveData::kListSize));
  if (screen->rows->current >= count) screen->rows->SetCurrent(std::max(count - 1, 0));
  for (int32_t i = 0; i < count; ++i)
    if (auto* const row = static_cast<Layout*>((*rows)[i].get()))
      FillRow(row, i, screen->rows->current == i);
}

// One row for each theme of the list.
void MakeRows(SaveListScreen* screen) {
  auto* const rows = GetRows(screen);
  if (!rows) return;
  rows->resize(std::min<uint32_t>(rows->size(), CountThemeList()));
  while (rows->size() < CountThemeList()) rows->push_back(CopyLayout(screen->row_template));
  screen->rows->SetCurrent(std::max<int32_t>(screen->rows->current, 0));
  SaveListScreenFillRows(screen);
}

void Move(SaveListScreen* screen, bool (Carousel::*move)()) {
  Carousel* const rows = screen->rows.get();
  if ((rows->*move)()) {
    PlayEffect(screen->step_effect, rows->local.position());
    SaveListScreenFillRows(screen);
  }
  screen->step_time = TimerNowSeconds();
}
void SaveListScreenMoveNext(SaveListScreen* screen) { Move(screen, &Carousel::Next); }
void SaveListScreenMovePrevious(SaveListScreen* screen) { Move(screen, &Carousel::Previous); }

void Change(SaveListScreen* screen, void (*select)(int32_t)) {
  if (screen->rows->current == -1) return;
  select(screen->rows->current);
  PlayEffect(screen->change_effect, screen->rows->CurrentItemPosition());
  SaveListScreenFillRows(screen);
  screen->step_time = TimerNowSeconds();
}
void SaveListScreenCycleNext(SaveListScreen* screen) { Change(screen, ReplaceByNextTheme); }
void SaveListScreenCyclePrevious(SaveListScreen* screen) { Change(screen, ReplaceByPreviousTheme); }

// The new row starts with the theme that everybody owns.
void SaveListScreenAddRow(SaveListScreen* screen) {
  const uint8_t count = CountThemeList();
  if (count >= SaveData::kListSize) return;
  screen->rows->items.push_back(CopyLayout(screen->row_template));
  SetThemeListEntry(count, 0);
  screen->rows->SetCurrent(count);
  SaveListScreenFillRows(screen);
}

void AddRow(SaveListScreen* screen) {
  const uint32_t count = screen->rows->items.size();
  if (count >= kRowsPerTheme * GetGameConfig()->themes.size() || count >= SaveData::kListSize)
    return;
  SaveListScreenAddRow(screen);
  PlayEffect(screen->add_effect, screen->rows->ItemPosition(static_cast<int32_t>(count)));
}

void RemoveRow(SaveListScreen* screen) {
  PlayEffect(screen->remove_effect, screen->rows->CurrentItemPosition());
  auto& rows = screen->rows->items;
  if (rows.size() <= 1) return;
  rows.pop_back();
  SetThemeListEntry(rows.size(), SaveData::kListEnd);
  SaveListScreenFillRows(screen);
}

void PlayList() {
  const RefPtr<GameScreen> game = new GameScreen;
  if (!game) return;
  game->presence_value = kListPresence;
  game->SetName(kPlayScreenName);
  game->uses_theme_list = true;
  ShowScreen(game);
}

void SaveListScreenHandleInput(SaveListScreen* screen) {
  if (!screen->rows) return;
  screen->InstallContext();
  const PadState* const pad = GetActivePadState();
  if (pad->Pressed(kPadA) || pad->Pressed(kPadStart)) PlayList();
  if (pad->Pressed(kPadX)) AddRow(screen);
  if (pad->Pressed(kPadY)) RemoveRow(screen);
  const HeldSteps step(pad, screen->step_time, screen->rows->slide_time);
  if (step.up()) SaveListScreenMovePrevious(screen);
  if (step.down()) SaveListScreenMoveNext(screen);
  if (step.right()) SaveListScreenCycleNext(screen);
  if (step.left()) SaveListScreenCyclePrevious(screen);
  ClearScreenContext();
}

// Highlights the chosen row. Its opacity stays, as the row may be fading.
void HighlightRows(const SaveListScreen* screen) {
  const auto* const rows = GetRows(screen);
  const Colour chosen{kChosenRed, kChosenGreen, 1, 1};
  for (uint32_t i = 0; rows && i < rows->size(); ++i)
    TintEntry(static_cast<Layout*>((*rows)[i].get()),
              screen->rows->current == static_cast<int32_t>(i) ? chosen : kWhite);
}

void SaveListScreenUpdate(SaveListScreen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (!screen->IsActive()) return;
  HighlightRows(screen);
  SaveListScreenHandleInput(screen);
}

void SaveListScreenActivate(SaveListScreen* screen) {
  OnScreenEntered(screen);
  ShowContext(kFrontEndContext, true);
  MakeRows(screen);  // somebody else may play now
}
void SaveListScreenDeactivate(SaveListScreen* screen) {
  ScreenBaseOnLeave(screen);
  StartSaveWorker();
}

// The list slides in from above the picture, and back up again.
void SaveListScreenTransitionIn(SaveListScreen* screen, float time) {
  SlideIn(screen->layout.get(), {}, time, GetGameConfig()->save_list_effects.slide_duration,
          SlideSide::kAbove);
}
void SaveListScreenTransitionOut(SaveListScreen* screen, float time) {
  SlideOut(screen->layout.get(), {}, time, GetGameConfig()->save_list_effects.slide_duration,
           SlideSide::kAbove);
}

void SaveListScreenOnNotification(SaveListScreen* screen, uint32_t id, uint32_t) {
  if (MayChangeContent(id)) SaveListScreenFillRows(screen);
}

}  // namespace

SaveListScreen::SaveListScreen() {
  layout = LoadLayout(kListLayout);
  row_template = LoadLayout(kRowLayout);
  if (!layout || !row_template) return;
  rows = layout->GetCarousel(0);
  MakeRows(this);
  SaveListScreenTransitionIn(this, 0);  // the place where it slides in from
  ShowInContext(kFrontEndContext, layout.get());
  const SaveListLook& effects = GetGameConfig()->save_list_effects;
  step_effect = FindDefinition(effects.effect_name.c_str());
  add_effect = FindDefinition(effects.open_effect.c_str());
  remove_effect = FindDefinition(effects.delete_effect.c_str());
  change_effect = FindDefinition(effects.switch_effect.c_str());
}
SaveListScreen::~SaveListScreen() = default;

GUEST_ALIAS(0x8212A6C0, SaveListScreenCreate, Create<SaveListScreen>);
GUEST_ALIAS(0x82129CE8, SaveListScreenCtor, guest::Construct<SaveListScreen>);
GUEST_ALIAS(0x82129420, SaveListScreenDtor, guest::Destruct<SaveListScreen>);
GUEST_ALIAS(0x82129698, SaveListScreenDelete, guest::Delete<SaveListScreen>);
GUEST_ALIAS(0x82129690, SaveListScreenDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x82129778, SaveListScreenFillRows);
GUEST_FUNCTION(0x8212A570, SaveListScreenAddRow);
GUEST_FUNCTION(0x82129A60, SaveListScreenMoveNext);
GUEST_FUNCTION(0x82129B08, SaveListScreenMovePrevious);
GUEST_FUNCTION(0x82129BB0, SaveListScreenCycleNext);
GUEST_FUNCTION(0x82129C48, SaveListScreenCyclePrevious);
GUEST_FUNCTION(0x821296F0, SaveListScreenActivate);
GUEST_FUNCTION(0x82129298, SaveListScreenDeactivate);
GUEST_FUNCTION(0x821292C0, SaveListScreenTransitionIn);
GUEST_FUNCTION(0x82129378, SaveListScreenTransitionOut);
GUEST_FUNCTION(0x82129A40, SaveListScreenOnNotification);
GUEST_FUNCTION(0x8212AC30, SaveListScreenUpdate);
GUEST_FUNCTION(0x8212A760, SaveListScreenHandleInput);
GUEST_TABLE(SaveListScreen, 0x8200BAF8, {kUpdate, Fn<SaveListScreenUpdate>},
            {kOnEnter, Fn<SaveListScreenActivate>}, {kOnLeave, Fn<SaveListScreenDeactivate>},
            {kTransitionIn, Fn<SaveListScreenTransitionIn>},
            {kTransitionOut, Fn<SaveListScreenTransitionOut>},
            {kOnNotification, Fn<SaveListScreenOnNotification>});

}  // namespace tavrin
