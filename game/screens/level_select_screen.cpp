#include "game/screens/level_select_screen.h"

#include <algorithm>

#include "console/format.h"
#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/engine/app_state.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/render/context_names.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/screens/page_parts.h"
#include "game/screens/play/game_screen.h"
#include "game/screens/slide.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

using Screen = LevelSelectScreen;

constexpr title::Text kGroupLayout{0x820142B8};
constexpr title::Text kTitleKey{0x820142DC};
constexpr title::Text kBackScreen{0x82014208}, kGameName{0x82014228};
constexpr uint32_t kPresence = 2;

// Parts of the layouts.
constexpr int32_t kPuzzles = 0, kLock = 0;
enum PuzzleText { kTitle, kResult };
enum PuzzlePicture { kSolvedMark, kBand };

const LevelSelectLook& GetLook() { return GetGameConfig()->level_select_carousel; }

RefPtr<Layout> GetGroup(const Screen* screen, uint32_t group) {
  if (!screen->groups || group >= screen->groups->items.size()) return nullptr;
  return static_cast<Layout*>(screen->groups->items[group].get());
}
RefPtr<Layout> LevelSelectScreenCurrentGroup(Screen* screen) {
  return screen->groups ? GetGroup(screen, screen->groups->current) : nullptr;
}
RefPtr<Carousel> GetPuzzles(const RefPtr<Layout>& group) {
  return group ? group->GetCarousel(kPuzzles) : nullptr;
}
RefPtr<Carousel> LevelSelectScreenCurrentLevelCarousel(Screen* screen) {
  return GetPuzzles(LevelSelectScreenCurrentGroup(screen));
}
RefPtr<Layout> LevelSelectScreenEntryLayout(Screen* screen, uint32_t entry) {
  const auto puzzles = GetPuzzles(GetGroup(screen, entry / kPuzzlesInGroup));
  const uint32_t place = entry % kPuzzlesInGroup;
  if (!puzzles || place >= puzzles->items.size()) return nullptr;
  return static_cast<Layout*>(puzzles->items[place].get());
}

bool IsCurrentGroupOpen(const Screen* screen) { return IsPuzzleGroupOpen(screen->groups->current); }

void ShowEntry(Layout* entry, uint32_t stage, bool selected) {
  const bool solved = IsPuzzleSolved(stage);
  entry->SetPictureVisible(kSolvedMark, solved);
  if (solved)
    entry->SetNumber(kResult, static_cast<int32_t>(GetPuzzleScore(stage)));
  else
    entry->SetTextByKey(kResult, "");
  Colour colour = GetLook().idle_color;
  if (selected) {
    colour = kWhite;
    colour.a = entry->GetTextColour(kResult).a;
  }
  entry->SetPictureTint(kBand, colour);
}

void LevelSelectScreenRefresh(Screen* screen) {
  if (!screen->groups) return;
  const auto current = static_cast<uint32_t>(+screen->groups->current);
  for (uint32_t group = 0; group < screen->groups->items.size(); ++group) {
    const RefPtr<Layout> page = GetGroup(screen, group);
    if (!page) continue;
    const bool open = IsPuzzleGroupOpen(group);
    page->SetPictureVisible(kLock, !open);
    const auto puzzles = GetPuzzles(page);
    for (uint32_t place = 0; place < kPuzzlesInGroup; ++place) {
      const uint32_t number = group * kPuzzlesInGroup + place;
      const auto entry = LevelSelectScreenEntryLayout(screen, number);
      if (!entry || number >= GetPuzzleCount()) continue;
      const bool selected =
          open && group == current && static_cast<int32_t>(place) == puzzles->current;
      ShowEntry(entry.get(), GetPuzzleAt(number)->stage_number, selected);
    }
  }
}

// Puzzles after the last whole group aren't shown.
void LevelSelectScreenBuild(Screen* screen) {
  screen->groups = MakeCarousel(GetLook(), 1);
  if (!screen->groups) return;
  const uint32_t count = GetPuzzleCount() / kPuzzlesInGroup;
  for (uint32_t group = 0; group < count; ++group) {
    screen->groups->items.push_back(LoadLayout(kGroupLayout));
    for (uint32_t place = 0; place < kPuzzlesInGroup; ++place) {
      const uint32_t number = group * kPuzzlesInGroup + place;
      Text<64> key;
      console::Format(key, kTitleKey, GetPuzzleAt(number)->stage_number + 1u);
      if (const auto entry = LevelSelectScreenEntryLayout(screen, number))
        entry->SetTextByKey(kTitle, key.c_str());
    }
  }
  LevelSelectScreenRefresh(screen);
  ShowInContext(kFlatContext, screen->groups.get());
}

void Turn(Screen* screen, bool (Carousel::*turn)()) {
  Carousel* const groups = screen->groups.get();
  if ((groups->*turn)()) {
    LevelSelectScreenRefresh(screen);
    PlayEffect(screen->turn_effect, groups->local.position());
  }
  screen->move_time = TimerNowSeconds();
}
void LevelSelectScreenNextGroup(Screen* screen) { Turn(screen, &Carousel::Next); }
void LevelSelectScreenPreviousGroup(Screen* screen) { Turn(screen, &Carousel::Previous); }

void Move(Screen* screen, void (Layout::*move)(int32_t)) {
  const RefPtr<Layout> group = LevelSelectScreenCurrentGroup(screen);
  if (group && IsCurrentGroupOpen(screen)) {
    (group.get()->*move)(kPuzzles);
    LevelSelectScreenRefresh(screen);
  }
  screen->move_time = TimerNowSeconds();
}
void LevelSelectScreenNextLevel(Screen* screen) { Move(screen, &Layout::TurnToNext); }
void LevelSelectScreenPreviousLevel(Screen* screen) { Move(screen, &Layout::TurnToPrevious); }

void StartPuzzle(uint32_t entry) {
  if (entry >= GetPuzzleCount()) return;
  const RefPtr<GameScreen> game = new GameScreen;
  if (!game) return;
  game->presence_value = kPresence;
  game->SetMode(PlayMode::kPuzzles);
  game->SetName(kGameName);
  ShowScreen(game.get(), GetPuzzleAt(entry)->stage_number);
}

void HandleButtons(Screen* screen, const Carousel* puzzles) {
  const PadState* const pad = GetActivePadState();
  if (pad->Accepts() && puzzles && IsCurrentGroupOpen(screen))
    StartPuzzle(screen->groups->current * kPuzzlesInGroup + puzzles->current);
  if (pad->Refuses()) ShowScreenByName(kBackScreen);
}

void LevelSelectScreenHandleInput(Screen* screen) {
  if (!screen->groups) return;
  screen->InstallContext();
  const auto puzzles = LevelSelectScreenCurrentLevelCarousel(screen);
  HandleButtons(screen, puzzles.get());
  const float turn_time = GetLook().duration;
  const HeldSteps turn(GetActivePadState(), screen->move_time, turn_time);
  const HeldSteps step(GetActivePadState(), screen->move_time,
                       puzzles ? +puzzles->slide_time : turn_time);
  if (step.up()) LevelSelectScreenPreviousLevel(screen);
  if (step.down()) LevelSelectScreenNextLevel(screen);
  if (turn.right()) LevelSelectScreenNextGroup(screen);
  if (turn.left()) LevelSelectScreenPreviousGroup(screen);
  ClearScreenContext();
}

void LevelSelectScreenUpdate(Screen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (screen->IsActive()) LevelSelectScreenHandleInput(screen);
}

// Whoever leaves a puzzle finds it chosen.
void LevelSelectScreenShowElements(Screen* screen) {
  OnScreenEntered(screen);
  const ScreenBase* const active = GetActiveGameScreen();
  if (!active || active->table != guest::virtual_table<GameScreen>.address()) return;
  const auto* const game = static_cast<const GameScreen*>(active);
  if (game->mode == PlayMode::kPuzzles) screen->SelectEntry(GetPuzzlePlace(game->board->puzzle));
}

void LevelSelectScreenEmptyOverride(Screen*) {}

void LevelSelectScreenSlideIn(Screen* screen, float time) {
  SlideIn(screen->groups.get(), GetLook().position, time, GetLook().slide_duration);
}
void LevelSelectScreenSlideOut(Screen* screen, float time) {
  SlideOut(screen->groups.get(), GetLook().position, time, GetLook().slide_duration);
}

// The puzzles may have changed.
void LevelSelectScreenOnNotify(Screen* screen, uint32_t id, uint32_t) {
  if (!MayChangeContent(id)) return;
  LevelSelectScreenBuild(screen);
  LevelSelectScreenSlideIn(screen, screen->fade);
}

}  // namespace

LevelSelectScreen::LevelSelectScreen() {
  LevelSelectScreenBuild(this);
  turn_effect = FindDefinition(GetLook().effect_name.c_str());
}

void LevelSelectScreen::SelectEntry(uint32_t entry) {
  if (!groups || groups->items.empty()) return;
  entry = std::min(entry, groups->items.size() * kPuzzlesInGroup - 1);
  groups->SetCurrent(static_cast<int32_t>(entry / kPuzzlesInGroup));
  if (const auto puzzles = LevelSelectScreenCurrentLevelCarousel(this))
    puzzles->SetCurrent(static_cast<int32_t>(entry % kPuzzlesInGroup));
  LevelSelectScreenRefresh(this);
}

GUEST_ALIAS(0x8215CFB8, CreateLevelSelectScreen, Create<LevelSelectScreen>);
GUEST_ALIAS(0x8215CE70, LevelSelectScreenCtor, guest::Construct<LevelSelectScreen>);
GUEST_ALIAS(0x8215BA88, LevelSelectScreenDtor, guest::Destruct<LevelSelectScreen>);
GUEST_ALIAS(0x8215BE90, LevelSelectScreenDelete, guest::Delete<LevelSelectScreen>);
GUEST_ALIAS(0x8215BB48, LevelSelectScreenDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x8215D050, LevelSelectScreenShowElements);
GUEST_FUNCTION(0x8215CE64, LevelSelectScreenEmptyOverride);
GUEST_FUNCTION(0x8215C9C0, LevelSelectScreenBuild);
GUEST_FUNCTION(0x8215BEE8, LevelSelectScreenRefresh);
GUEST_FUNCTION(0x8215CE48, LevelSelectScreenOnNotify);
GUEST_FUNCTION(0x8215B8F8, LevelSelectScreenSlideIn);
GUEST_FUNCTION(0x8215B9C0, LevelSelectScreenSlideOut);
GUEST_FUNCTION(0x8215BC58, LevelSelectScreenCurrentGroup);
GUEST_FUNCTION(0x8215BB58, LevelSelectScreenCurrentLevelCarousel);
GUEST_FUNCTION(0x8215BD20, LevelSelectScreenEntryLayout);
GUEST_FUNCTION(0x8215C970, LevelSelectScreenUpdate);
GUEST_FUNCTION(0x8215C5A8, LevelSelectScreenHandleInput);
GUEST_FUNCTION(0x8215C200, LevelSelectScreenNextGroup);
GUEST_FUNCTION(0x8215C2B0, LevelSelectScreenPreviousGroup);
GUEST_FUNCTION(0x8215C368, LevelSelectScreenNextLevel);
GUEST_FUNCTION(0x8215C430, LevelSelectScreenPreviousLevel);
GUEST_ALIAS(0x8215C4F8, LevelSelectScreenSelectEntry, LevelSelectScreen::SelectEntry);
GUEST_TABLE(LevelSelectScreen, 0x82013F50, {kUpdate, Fn<LevelSelectScreenUpdate>},
            {kOnEnter, Fn<LevelSelectScreenShowElements>},
            {kTransitionIn, Fn<LevelSelectScreenSlideIn>},
            {kTransitionOut, Fn<LevelSelectScreenSlideOut>},
            {kOnNotification, Fn<LevelSelectScreenOnNotify>});

}  // namespace tavrin
