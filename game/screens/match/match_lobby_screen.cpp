#include "game/screens/match/match_lobby_screen.h"

#include <algorithm>
#include <mutex>

#include "game/board/board_base.h"
#include "game/core/conversion.h"
#include "game/core/field.h"
#include "game/data/game_config.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/match/match_session.h"
#include "game/render/context_names.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_context.h"
#include "game/screens/match/match_lobby_parts.h"
#include "game/screens/match/match_play_screen.h"
#include "game/screens/page_parts.h"
#include "game/screens/slide.h"
#include "game/ui/carousel.h"
#include "game/ui/display_panel.h"
#include "game/ui/layout.h"

// How the lobby appears and disappears, and how it starts the match.
namespace tavrin {
namespace {

using Screen = MatchLobbyScreen;
using console::SessionEngine;
using console::SessionState;

constexpr title::Text kLayout{0x820036F4};
constexpr title::Text kLobbyLegend{0x820036DC}, kResultsLegend{0x820036C4},
    kPlayersLegend{0x820036A8};
constexpr title::Text kCountdownValue{0x820033F8}, kCountdown{0x820033D0};
constexpr title::Text kGameClass{0x820039B0};
constexpr title::Double kCountdownTime{0x820039E8};  // seconds
constexpr title::Float kColumnsOffset{0x820039F0};   // from the players
constexpr uint32_t kPresence = 4;

void ShowLegend(Screen* screen, const RefPtr<TuningValue>* legend) {
  for (const RefPtr<TuningValue>* each :
       {&screen->results_legend, &screen->lobby_legend, &screen->players_legend})
    SetValue(*each, each == legend);
}

void MatchLobbySetUp(Screen* screen) {
  SetUpScreenCamera(screen);
  screen->start_time = 0;
  const LobbyLook& look = GetGameConfig()->lobby_textures;
  screen->taken_texture = GetOrLoadResource<GpuSurface>(look.taken_texture.c_str());
  screen->public_texture = GetOrLoadResource<GpuSurface>(look.public_texture.c_str());
  screen->private_texture = GetOrLoadResource<GpuSurface>(look.private_texture.c_str());
  screen->countdown_value = GetOrCreateTuningValue(kCountdownValue);
  SetValue(screen->countdown_value, false);
  screen->countdown = GetOrLoadResource<DisplayPanel>(kCountdown);
  if (const auto level = GetOrCreateTuningValue(kStartLevel)) level->Set(1);
}

void MatchLobbyOnEnter(Screen* screen) {
  screen->return_target = false;
  OnScreenEntered(screen);
  ShowLegend(screen, !screen->has_places   ? &screen->players_legend
                     : screen->has_results ? &screen->results_legend
                                           : &screen->lobby_legend);
}

void MatchLobbyOnLeave(Screen* screen) {
  ScreenBaseOnLeave(screen);
  SetValue(screen->countdown_value, false);
  const auto shown = GetShownScreen();
  if (!shown || !shown->KeepsLegend()) ShowLegend(screen, nullptr);
}

void MatchLobbyTransitionIn(Screen* screen, float time) { screen->position = PlaceFromSide(time); }
void MatchLobbyTransitionOut(Screen* screen, float time) {
  // The picture with hints covers the lobby when a game begins, but perhaps not for long.
  const auto next = GetShownScreen();
  screen->position = PlaceToSide(next && next->KeepsScene() ? 1 : time);
  SetValue(screen->countdown_value, false);
  ShowLegend(screen, nullptr);
}

void PlaceLayout(Screen* screen) {
  if (screen->layout) screen->layout->SetPosition(screen->position);
  if (!screen->players || !screen->columns) return;
  Float3 place = screen->players->ItemPosition(0);
  place.x += kColumnsOffset;
  screen->columns->SetPosition(place);
}

void SetMatchOver(SessionEngine* engine, bool over) {
  const auto property = MakeProperty(kMatchOverProperty, over);
  engine->SetProperty(&property);
}

void StartMatch(MatchSession* match) {
  const Be<uint32_t> none = 0u;
  SetMatchOver(match->engine, false);
  match->engine->SetOption(SessionEngine::kCountdown, &none, sizeof none);
  match->engine->ClearReady();
  match->engine->StartMatch();
  SetEventListener(match);
}

void UpdateCountdown(Screen* screen) {
  MatchSession* const match = screen->match.get();
  const bool can_start = MatchLobbyCanStart(screen);
  if (screen->start_time == 0) {
    if (can_start) screen->start_time = TimerNowSeconds() + kCountdownTime;
    return;
  }
  if (!can_start) {
    SetValue(screen->countdown_value, false);
    screen->start_time = 0;
    return;
  }
  const double left = screen->start_time - TimerNowSeconds();
  if (left <= 0 && match->IsHost()) {
    SetValue(screen->countdown_value, false);
    return StartMatch(match);
  }
  if (!screen->countdown) return;
  screen->countdown->SetNumber(0, std::max(ToInt(left) + 1, 0));
  SetValue(screen->countdown_value, true);
}

void ShowGame(Screen* screen) {
  MatchSession* const match = screen->match.get();
  const RefPtr<MatchPlayScreen> game = new MatchPlayScreen;
  if (!game) return;
  game->SetName(kGameClass);
  game->presence_value = kPresence;
  game->SetMode(match->IsHost() ? PlayMode::kHost : PlayMode::kGuest);
  SetEventListener(match);
  ShowScreen(game.get());
  // The game isn't shown to players who may not play online. They have to leave.
  if (GetShownScreen().get() != game.get()) MatchLobbyLeaveSession(screen);
}

void BeginMatch(Screen* screen) {
  MatchSession* const match = screen->match.get();
  if (match->GetMemberCount() != 1) return ShowGame(screen);
  match->engine->EndMatch();
  SetMatchOver(match->engine, true);
  screen->OpenChild(kLastPlayerScreen);
}

void MatchLobbyUpdate(Screen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  PlaceLayout(screen);
  if (screen->IsActive() && screen->match) {
    MatchLobbyHandleInput(screen);
    std::scoped_lock guard(screen->match->lock);
    UpdateCountdown(screen);
    if (screen->match->GetState() == SessionState::kMatch) BeginMatch(screen);
  }
  MatchLobbyBuildRows(screen);
}

void ClearColumn(Layout* column) {
  for (int32_t row = 0; row < static_cast<int32_t>(Screen::kRows); ++row) {
    column->SetTextByKey(row, "");
    column->SetPictureVisible(row, false);
  }
}

}  // namespace

MatchLobbyScreen::MatchLobbyScreen() : match(FindMatchSession()) {
  return_target = false;
  if (match) SetEventListener(match.get());
  layout = LoadLayout(kLayout);
  if (layout) {
    players = layout->GetCarousel(0);
    columns = layout->GetCarousel(1);
    layout->SetPosition(position);
    ShowInContext(kFrontEndContext, layout.get());
  }
  if (players) players->items.clear();
  if (columns)
    for (const auto& item : columns->items)
      column_layouts.push_back(static_cast<Layout*>(item.get()));
  for (const auto& column : column_layouts) ClearColumn(column.get());
  lobby_legend = GetOrCreateTuningValue(kLobbyLegend);
  results_legend = GetOrCreateTuningValue(kResultsLegend);
  players_legend = GetOrCreateTuningValue(kPlayersLegend);
}

GUEST_ALIAS(0x820F64E0, MatchLobbyScreenFactory, Create<MatchLobbyScreen>);
GUEST_ALIAS(0x820F5008, ScreenCtorC, guest::Construct<MatchLobbyScreen>);
GUEST_ALIAS(0x820F4B88, MatchLobbyScreenDtor, guest::Destruct<MatchLobbyScreen>);
GUEST_ALIAS(0x820F4FB0, MatchLobbyScreenDeletingDtor, guest::Delete<MatchLobbyScreen>);
GUEST_ALIAS(0x820F4FA8, MatchLobbyScreenDeletingDtorThunk, DeleteByName);
GUEST_ALIAS(0x820F3798, SetScreenCByte, SetField<&MatchLobbyScreen::has_results>);
GUEST_ALIAS(0x820F3790, SetScreenCSlotView, SetField<&MatchLobbyScreen::has_places>);
GUEST_FUNCTION(0x820F47A8, MatchLobbySetUp);
GUEST_ALIAS(0x820F37A0, MatchLobbyOnShow, MatchLobbyOnEnter);
GUEST_ALIAS(0x820F4170, MatchLobbyOnHide, MatchLobbyOnLeave);
GUEST_FUNCTION(0x820F3E58, MatchLobbyTransitionIn);
GUEST_FUNCTION(0x820F3EC0, MatchLobbyTransitionOut);
GUEST_FUNCTION(0x820F6060, MatchLobbyUpdate);
GUEST_TABLE(MatchLobbyScreen, 0x82003518, {kStart, Fn<MatchLobbySetUp>},
            {kUpdate, Fn<MatchLobbyUpdate>}, {kOnEnter, Fn<MatchLobbyOnEnter>},
            {kOnLeave, Fn<MatchLobbyOnLeave>}, {kTransitionIn, Fn<MatchLobbyTransitionIn>},
            {kTransitionOut, Fn<MatchLobbyTransitionOut>}, {kOnCommand, Fn<MatchLobbyOnCommand>});

}  // namespace tavrin
