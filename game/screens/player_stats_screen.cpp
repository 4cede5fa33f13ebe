#include "game/screens/player_stats_screen.h"

#include <algorithm>
#include <cmath>

#include "console/dialogs.h"
#include "game/board/match_messages.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/developer_keys.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/match/match_session.h"
#include "game/profile/picture_cache.h"
#include "game/render/context_names.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_context.h"
#include "game/screens/page_parts.h"
#include "game/screens/slide.h"
#include "game/ui/layout.h"
#include "game/ui/text_grid.h"

namespace tavrin {
namespace {

using Screen = PlayerStatsScreen;
using console::SessionMember;

constexpr title::Text kPanelLayout{0x82004A20};
constexpr title::Double kStepTime{0x820049D0};  // seconds from one player to the next
constexpr float kChosenRed = 2;
constexpr title::Float kChosenGreen{0x82001950};

// Parts of the layout of a player.
enum PanelText { kName, kLabel };
enum PanelPicture { kPicture, kBand, kFirstMark, kSecondMark };

void ShowMarks(Layout* panel, SessionMember* member) {
  panel->SetPictureVisible(kFirstMark, member && member->HasFirstMark());
  panel->SetPictureVisible(kSecondMark, member && member->HasSecondMark());
}

void PlayerStatsScreenRefreshPanels(Screen* screen) {
  const auto match = FindMatchSession();
  for (uint32_t i = 0; i < Screen::kPanels; ++i) {
    Layout* const panel = screen->panels[i].get();
    if (!panel) continue;
    panel->visible = i < screen->players.size();
    if (!panel->visible) continue;
    const PlayerStatsRecord* const player = screen->players[i].get();
    panel->SetPicture(kPicture, player ? FindCachedPicture(player->subject) : nullptr);
    const Colour chosen{kChosenRed, kChosenGreen, 1, 1};
    panel->SetPictureTint(kBand, static_cast<int32_t>(i) == screen->selected ? chosen : kWhite);
    ShowMarks(panel, match && match->engine && player ? match->engine->FindMember(player->subject)
                                                      : nullptr);
    panel->SetTextByKey(kLabel, "");
  }
}

void PlayerStatsScreenRefreshTable(Screen* screen) {
  TextGrid* const table = screen->table.get();
  if (!table) return;
  table->ClearCells();
  table->shown_columns = screen->players.size();
  const bool any =
      std::ranges::any_of(screen->players, [](const auto& player) { return !!player; });
  const uint32_t first = table->ScrollTo(&screen->first_row, any ? StatTable::kCount : 0);
  for (uint32_t row = 0; row < table->rows; ++row) {
    const TextGridRowFormat format = GetStatFormat(first + row);
    table->SetRowFormat(row, format);
    table->SetRowLabelByKey(row, StatLabelKey(first + row));
    for (uint32_t i = 0; i < screen->players.size(); ++i) {
      const auto& player = screen->players[i];
      table->SetCell(row, i, player ? +player->statistics[first + row] : 0);
    }
  }
}

void LeaveTo(MatchSession* match, const char* next) {
  if (match && match->engine) match->engine->Leave();
  if (match) match->ClearMessages();
  ShowScreenByName(next);
}

void HandleButtons(Screen* screen, MatchSession* match, const PadState* pad) {
  if (pad->Accepts()) LeaveTo(match, kOnlineScreen);
  if (pad->Pressed(kPadB)) LeaveTo(match, kMainScreen);  // BACK, also on the keyboard, goes back
  const auto selected = static_cast<uint32_t>(+screen->selected);
  const PlayerStatsRecord* const player =
      selected < screen->players.size() ? screen->players[selected].get() : nullptr;
  if (!player) return;
  if (pad->Pressed(kPadX)) console::ShowPlayerReviewDialog(GetActiveUserIndex(), player->subject);
  if (pad->Pressed(kPadY)) console::ShowGamerCardDialog(GetActiveUserIndex(), player->subject);
}

void PlayerStatsScreenHandleInput(Screen* screen) {
  const PadState* const pad = GetActivePadState();
  HandleButtons(screen, FindMatchSession().get(), pad);
  if (!screen->table) return;
  if (ScrollByPad(&screen->first_row, pad, GetGameConfig()->stats_scroll_rate))
    PlayerStatsScreenRefreshTable(screen);
  const float push = pad->GetPush().x;
  const auto count = static_cast<int32_t>(screen->players.size());
  if (count > 0 && Pushed(push) && screen->move_time + kStepTime < TimerNowSeconds()) {
    screen->selected = (screen->selected + (push > 0 ? 1 : count - 1)) % count;
    PlayerStatsScreenRefreshTable(screen);
    screen->move_time = TimerNowSeconds();
  }
}

void PlaceParts(Screen* screen) {
  const LobbyLook& look = GetGameConfig()->lobby_textures;
  const Float3 middle{screen->position.x + look.panel_x, screen->position.y + look.panel_y,
                      screen->position.z};
  if (screen->table)
    screen->table->SetPosition(
        {middle.x + look.table_offset.x, middle.y + look.table_offset.y, middle.z});
  const uint32_t count = screen->players.size();
  if (count == 0) return;
  const float first = middle.x - static_cast<float>(count - 1) * look.panel_distance * 0.5f;
  for (uint32_t i = 0; i < count; ++i)
    if (screen->panels[i])
      screen->panels[i]->SetPosition(
          {first + look.panel_distance * static_cast<float>(i), middle.y, middle.z});
}

void PlayerStatsScreenUpdate(Screen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (screen->IsActive()) {
    PlayerStatsScreenHandleInput(screen);
    PlayerStatsScreenRefreshPanels(screen);
  }
  PlaceParts(screen);
}

void PlayerStatsScreenSetUp(Screen* screen) {
  SetUpScreenCamera(screen);
  screen->players.clear();
  if (const auto match = FindMatchSession()) {
    const uint32_t count = std::min(match->GetMemberCount(), Screen::kPanels);
    for (uint32_t i = 0; i < count; ++i) {
      SessionMember* const member = match->GetMember(i);
      screen->players.push_back(member ? match->FindStatistics(member->GetId()) : nullptr);
      if (member && screen->panels[i]) screen->panels[i]->SetWideText(kName, member->GetName());
    }
  }
  PlayerStatsScreenRefreshPanels(screen);
  PlayerStatsScreenRefreshTable(screen);
}

void PlayerStatsScreenHandleKey(Screen*, uint32_t key, uint32_t flags) {
  if (key == 'W') return;
  if (key != 'P') return DebugKeyHandler(key, flags);
  if (!(flags & kRepeated)) TimerIsPaused() ? TimerResume() : TimerPause();
}

void PlayerStatsScreenTransitionIn(Screen* screen, float time) {
  screen->position = PlaceFromSide(time);
}
void PlayerStatsScreenTransitionOut(Screen* screen, float time) {
  screen->position = PlaceToSide(time);
}

}  // namespace

PlayerStatsScreen::PlayerStatsScreen()
    : table(MakeTextGrid(GetGameConfig()->player_stats_table, kPanels)) {
  for (auto& panel : panels) {
    panel = &panel == panels ? LoadLayout(kPanelLayout) : CopyLayout(panels[0]);
    if (!panel) continue;
    panel->visible = false;
    ShowMarks(panel.get(), nullptr);
    ShowInContext(kFrontEndContext, panel.get());
  }
  ShowInContext(kFrontEndContext, table.get());
}

GUEST_ALIAS(0x820FB738, PlayerStatsScreenFactory, Create<PlayerStatsScreen>);
GUEST_ALIAS(0x820FB030, PlayerStatsScreenCtor, guest::Construct<PlayerStatsScreen>);
GUEST_ALIAS(0x820FB5B8, PlayerStatsScreenDtor, guest::Destruct<PlayerStatsScreen>);
GUEST_ALIAS(0x820FB7D0, PlayerStatsScreenDeletingDtor, guest::Delete<PlayerStatsScreen>);
GUEST_ALIAS(0x820FB5A8, PlayerStatsScreenDeletingDtorThunk, DeleteByName);
GUEST_FUNCTION(0x820FB828, PlayerStatsScreenSetUp);
GUEST_FUNCTION(0x820FAE30, PlayerStatsScreenUpdate);
GUEST_FUNCTION(0x820FAAD8, PlayerStatsScreenHandleInput);
GUEST_FUNCTION(0x820FA308, PlayerStatsScreenRefreshPanels);
GUEST_FUNCTION(0x820FA590, PlayerStatsScreenRefreshTable);
GUEST_FUNCTION(0x820FA888, PlayerStatsScreenHandleKey);
GUEST_TABLE(PlayerStatsScreen, 0x82004A50, {kStart, Fn<PlayerStatsScreenSetUp>},
            {kUpdate, Fn<PlayerStatsScreenUpdate>}, {kOnKey, Fn<PlayerStatsScreenHandleKey>},
            {kTransitionIn, Fn<PlayerStatsScreenTransitionIn>},
            {kTransitionOut, Fn<PlayerStatsScreenTransitionOut>});

}  // namespace tavrin
