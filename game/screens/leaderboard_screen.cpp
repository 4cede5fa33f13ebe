#include "game/screens/leaderboard_screen.h"

#include <algorithm>

#include "console/dialogs.h"
#include "game/core/matrix.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/online/leaderboard_view.h"
#include "game/render/context_names.h"
#include "game/render/render_context.h"
#include "game/screens/page_parts.h"
#include "game/screens/play/game_screen.h"
#include "game/screens/slide.h"
#include "game/ui/carousel.h"

namespace tavrin {
namespace {

using Screen = LeaderboardScreen;

constexpr float kShortestTurn = 0.1f;
constexpr title::Float kWindow{0x82006FD8};
constexpr title::Double kRowTime{0x82006EB0};  // from row to row with a stick
constexpr int32_t kFrontLayer = 1000;

const LeaderboardLook& GetLook() { return GetGameConfig()->leader_carousel; }

// Null when there are no leaderboards.
LeaderboardView* GetCurrentView(const Screen* screen) {
  const auto current = static_cast<uint32_t>(+screen->carousel->current);
  return current < screen->views.size() ? screen->views[current].get() : nullptr;
}

RefPtr<SceneNode> LeaderboardPanelNodeRef(LeaderboardView* view) { return view->root; }

void Turn(Screen* screen, bool (Carousel::*turn)()) {
  (screen->carousel.get()->*turn)();
  if (LeaderboardView* const view = GetCurrentView(screen)) {
    if (view->filter == LeaderboardView::Filter::kAroundPlayer) view->SetFilter(view->filter);
    view->StartRead();
  }
  screen->move_time = TimerNowSeconds();
}

void Scroll(Screen* screen, int32_t rows) {
  if (LeaderboardView* const view = GetCurrentView(screen))
    view->MoveCursor(std::max(view->cursor + rows, 0));
  screen->move_time = TimerNowSeconds();
}

void ShowCard(Screen* screen) {
  LeaderboardView* const view = GetCurrentView(screen);
  const uint64_t player = view ? view->GetSelectedPlayer() : 0;
  if (player) console::ShowGamerCardDialog(GetActiveUserIndex(), player);
}

void HandleButtons(Screen* screen, const PadState* pad) {
  const auto tell_view = [&](void (LeaderboardView::*command)()) {
    if (LeaderboardView* const view = GetCurrentView(screen)) (view->*command)();
  };
  if (pad->Pressed(kPadA)) tell_view(&LeaderboardView::CycleFilter);
  if (pad->Pressed(kPadX)) ShowCard(screen);
  if (pad->Pressed(kPadY)) tell_view(&LeaderboardView::JumpToPlayer);
  if (pad->Pressed(kPadLeft)) Turn(screen, &Carousel::Previous);
  if (pad->Pressed(kPadRight)) Turn(screen, &Carousel::Next);
  if (pad->Pressed(kPadUp)) Scroll(screen, -1);
  if (pad->Pressed(kPadDown)) Scroll(screen, 1);
}

// Up and down come first. While it is too early for another row, left and right can still turn the
// page.
void HandleStick(Screen* screen, Float2 stick) {
  const auto [x, y] = GetStickDirection(stick);
  const double waited = TimerNowSeconds() - screen->move_time;
  if (Pushed(y) && waited > kRowTime) return Scroll(screen, y > 0 ? -1 : 1);
  if (std::abs(x) > 0.5f && waited > GetLook().duration)
    Turn(screen, x > 0 ? &Carousel::Next : &Carousel::Previous);
}

void LeaderboardScreenHandleInput(Screen* screen) {
  ForEachPad([&](const PadState* pad) {
    HandleButtons(screen, pad);
    HandleStick(screen, pad->left_stick);
  });
}

void LeaderboardScreenUpdate(Screen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (!screen->carousel) return;
  if (screen->IsActive()) LeaderboardScreenHandleInput(screen);
  for (const auto& view : screen->views)
    if (view->root) view->root->SetLayer(view.get() == GetCurrentView(screen) ? kFrontLayer : 0);
}

void LeaderboardScreenOnShow(Screen* screen) {
  OnScreenEntered(screen);
  if (!screen->carousel) return;
  if (LeaderboardView* const view = GetCurrentView(screen)) view->StartRead();
}

void LeaderboardScreenTransitionIn(Screen* screen, float time) {
  SlideIn(screen->carousel.get(), GetLook().position, time, GetLook().slide_duration);
}
void LeaderboardScreenTransitionOut(Screen* screen, float time) {
  SlideOut(screen->carousel.get(), GetLook().position, time, GetLook().slide_duration);
}

RefPtr<LeaderboardView> MakeView(uint32_t number) {
  const GameConfig* const config = GetGameConfig();
  const RefPtr<LeaderboardView> view = new LeaderboardView;
  if (!view) return nullptr;
  console::StatsSpec board{};
  board.board = config->leader_views[number];
  view->SetBoard(board, 1);
  if (number < config->leader_titles.size()) view->SetTitle(config->leader_titles[number].c_str());
  return view;
}

}  // namespace

LeaderboardScreen::LeaderboardScreen() {
  carousel = new Carousel;
  if (!carousel) return;
  const LeaderboardLook& look = GetLook();
  Matrix size = kIdentity;
  size.Scale(look.size);
  carousel->SetLocal(size);
  carousel->step = look.item_step;
  carousel->pop_out = look.focus_offset;
  carousel->slide_time = std::max<float>(look.duration, kShortestTurn);
  carousel->far_scale = look.far_scale;
  carousel->window = kWindow;
  LeaderboardScreenTransitionIn(this, 0);
  for (uint32_t i = 0; i < GetGameConfig()->leader_views.size(); ++i) {
    const RefPtr<LeaderboardView> view = MakeView(i);
    if (!view) continue;
    views.push_back(view);
    carousel->items.push_back(view->root);
  }
  carousel->SetCurrent(*kLeaderboardOfGame);
  ShowInContext(kFlatContext, carousel.get());
}

GUEST_ALIAS(0x8210CE90, CreateLeaderboardScreen, Create<LeaderboardScreen>);
GUEST_ALIAS(0x8210C8B8, LeaderboardScreenCtor, guest::Construct<LeaderboardScreen>);
GUEST_ALIAS(0x8210C788, LeaderboardScreenDtor, guest::Destruct<LeaderboardScreen>);
GUEST_ALIAS(0x8210C860, LeaderboardScreenDelete, guest::Delete<LeaderboardScreen>);
GUEST_ALIAS(0x8210C858, LeaderboardScreenDeleteThunk, DeleteByName);
GUEST_ALIAS(0x8210BC78, LeaderboardScreenOnHide, ScreenBaseOnLeave);
GUEST_FUNCTION(0x8210C598, LeaderboardPanelNodeRef);
GUEST_FUNCTION(0x8210BC80, LeaderboardScreenOnShow);
GUEST_FUNCTION(0x8210C5E0, LeaderboardScreenUpdate);
GUEST_FUNCTION(0x8210BCE8, LeaderboardScreenHandleInput);
GUEST_FUNCTION(0x8210C410, LeaderboardScreenTransitionIn);
GUEST_FUNCTION(0x8210C4D8, LeaderboardScreenTransitionOut);
GUEST_TABLE(LeaderboardScreen, 0x82006F20, {kUpdate, Fn<LeaderboardScreenUpdate>},
            {kOnEnter, Fn<LeaderboardScreenOnShow>},
            {kTransitionIn, Fn<LeaderboardScreenTransitionIn>},
            {kTransitionOut, Fn<LeaderboardScreenTransitionOut>});

}  // namespace tavrin
