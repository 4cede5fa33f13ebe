#include "game/screens/match/match_players_screen.h"

#include "console/dialogs.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/match/match_session.h"
#include "game/profile/picture_cache.h"
#include "game/render/context_names.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_context.h"
#include "game/screens/page_parts.h"
#include "game/screens/slide.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

using Screen = MatchPlayersScreen;

constexpr title::Text kLayout{0x82014520}, kRowLayout{0x82014648};

// Parts of a row.
constexpr int32_t kName = 0, kPicture = 0, kBand = 1;

// Null when nobody is chosen.
const RemotePlayerName* GetChosen(const Screen* screen) {
  if (!screen->match || !screen->players) return nullptr;
  const auto current = static_cast<uint32_t>(+screen->players->current);
  const auto& others = screen->match->others;
  return current < others.size() ? &others[current] : nullptr;
}

void ShowChoice(Screen* screen) {
  const Carousel* const players = screen->players.get();
  for (uint32_t i = 0; i < players->items.size(); ++i)
    static_cast<Layout*>(players->items[i].get())
        ->SetPictureTint(kBand, static_cast<int32_t>(i) == players->current
                                    ? GetGameConfig()->lobby_textures.highlight_color
                                    : kWhite);
}

void MatchPlayersScreenBuildRows(Screen* screen) {
  if (!screen->players || !screen->match) return;
  auto& items = screen->players->items;
  items.clear();
  for (const RemotePlayerName& player : screen->match->others) {
    const RefPtr<Layout> row = LoadLayout(kRowLayout);
    if (!row) return;
    items.push_back(row);
    row->SetPicture(kPicture, FindCachedPicture(player.player));
    row->SetWideText(kName, player.name.c_str());
  }
  if (!screen->players->GetCurrentItem()) screen->players->SetCurrent(0);
  ShowChoice(screen);
}

void MatchPlayersScreenSetUp(Screen* screen) {
  SetUpScreenCamera(screen);
  MatchPlayersScreenBuildRows(screen);
}

void Move(Screen* screen, bool (Carousel::*move)()) {
  (screen->players.get()->*move)();
  screen->move_time = TimerNowSeconds();
}

void MatchPlayersScreenHandleInput(Screen* screen) {
  const PadState* const pad = GetActivePadState();
  const RemotePlayerName* const chosen = GetChosen(screen);
  if (pad->Accepts() && chosen)
    console::ShowPlayerReviewDialog(GetActiveUserIndex(), chosen->player);
  if (pad->Refuses())
    ShowScreen(screen->return_screen);
  else if (pad->Pressed(kPadY) && chosen)
    console::ShowGamerCardDialog(GetActiveUserIndex(), chosen->player);

  if (!screen->players) return;
  const HeldSteps step(pad, screen->move_time, screen->players->slide_time);
  if (step.up()) Move(screen, &Carousel::Previous);
  if (step.down()) Move(screen, &Carousel::Next);
}

void MatchPlayersScreenUpdate(Screen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (screen->layout) screen->layout->SetPosition(screen->position);
  if (!screen->IsActive()) return;
  MatchPlayersScreenHandleInput(screen);
  if (screen->players) ShowChoice(screen);
}

void MatchPlayersScreenTransitionIn(Screen* screen, float time) {
  screen->position = PlaceFromSide(time);
}
void MatchPlayersScreenTransitionOut(Screen* screen, float time) {
  screen->position = PlaceToSide(time);
}

}  // namespace

MatchPlayersScreen::MatchPlayersScreen() : layout(LoadLayout(kLayout)), match(FindMatchSession()) {
  return_target = false;
  if (!layout) return;
  players = layout->GetCarousel(0);
  if (players) players->items.clear();
  layout->SetPosition(position);
  ShowInContext(kFrontEndContext, layout.get());
}

GUEST_ALIAS(0x8215DA00, CreateMatchPlayersScreen, Create<MatchPlayersScreen>);
GUEST_ALIAS(0x8215D660, MatchPlayersScreenCtor, guest::Construct<MatchPlayersScreen>);
GUEST_ALIAS(0x8215D128, MatchPlayersScreenDtor, guest::Destruct<MatchPlayersScreen>);
GUEST_ALIAS(0x8215D518, MatchPlayersScreenDelete, guest::Delete<MatchPlayersScreen>);
GUEST_ALIAS(0x8215D280, MatchPlayersScreenDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x8215DD88, MatchPlayersScreenSetUp);
GUEST_FUNCTION(0x8215DAA0, MatchPlayersScreenBuildRows);
GUEST_FUNCTION(0x8215D568, MatchPlayersScreenUpdate);
GUEST_FUNCTION(0x8215D288, MatchPlayersScreenHandleInput);
GUEST_ALIAS(0x8215D058, MatchPlayersScreenSlideIn, MatchPlayersScreenTransitionIn);
GUEST_ALIAS(0x8215D0C0, MatchPlayersScreenSlideOut, MatchPlayersScreenTransitionOut);
GUEST_TABLE(MatchPlayersScreen, 0x82014440, {kStart, Fn<MatchPlayersScreenSetUp>},
            {kUpdate, Fn<MatchPlayersScreenUpdate>},
            {kTransitionIn, Fn<MatchPlayersScreenTransitionIn>},
            {kTransitionOut, Fn<MatchPlayersScreenTransitionOut>});

}  // namespace tavrin
