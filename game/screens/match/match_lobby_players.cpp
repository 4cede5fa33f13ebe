#include <algorithm>
#include <mutex>

#include "console/dialogs.h"
#include "console/text.h"
#include "game/board/match_messages.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/match/match_rules.h"
#include "game/match/match_session.h"
#include "game/profile/picture_cache.h"
#include "game/render/gpu_surface.h"
#include "game/screens/match/match_lobby_parts.h"
#include "game/screens/page_parts.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"

// The players in the lobby with their statistics, and this player's input.
namespace tavrin {
namespace {

using Screen = MatchLobbyScreen;
using console::SessionEngine;
using console::SessionMember;

constexpr title::Text kLeaveQuestion{0x82003270}, kStatsScreen{0x82003254};
constexpr title::Text kStandardMatches{0x82003214}, kRankedMatches{0x82003234};
constexpr title::Text kNotKnown{0x820032E8};
constexpr title::Text kRowLayout{0x820038FC}, kReady{0x820038B0}, kWaiting{0x820038C0},
    kPublicPlace{0x820038D0}, kPrivatePlace{0x820038E4};
constexpr title::Text kJunkTexts[] = {{0x82003958}, {0x82003960}};

// Parts of the layouts.
enum LobbyText { kJunk = 1, kSpeed = 3 };
enum RowText { kName, kState };
enum RowPicture { kPicture, kBand, kFirstMark, kSecondMark };
constexpr int32_t kColumnHeader = 5;

SessionMember* GetSelectedPlayer(const Screen* screen) {
  return screen->players
             ? screen->match->GetMember(static_cast<uint32_t>(+screen->players->current))
             : nullptr;
}

void TakeBackReady(const Screen* screen) {
  if (SessionMember* const player = screen->match->GetLocalMember()) player->SetReady(false);
}

void ShowResults(Screen* screen) {
  if (!screen->has_results) return;
  screen->return_target = true;
  TakeBackReady(screen);
  ShowScreenByName(kStatsScreen);
}

void ShowCard(const Screen* screen) {
  if (screen->has_places) TakeBackReady(screen);
  if (SessionMember* const player = GetSelectedPlayer(screen))
    console::ShowGamerCardDialog(GetActiveUserIndex(), player->GetId());
}

void HandleButtons(Screen* screen, const PadState* pad) {
  if (pad->Pressed(kPadA) && screen->has_places)
    if (SessionMember* const player = screen->match->GetLocalMember())
      player->SetReady(!player->IsReady());
  if (pad->Pressed(kPadB) || pad->Pressed(kPadBack)) {
    screen->OpenChild(kLeaveQuestion);
    if (screen->has_places) TakeBackReady(screen);
  }
  if (pad->Pressed(kPadX))
    ShowResults(screen);
  else if (pad->Pressed(kPadY))
    ShowCard(screen);
}

// Scrolls no further than to the last statistic in the last column.
void ScrollColumns(Screen* screen, int32_t by) {
  const auto last = static_cast<int32_t>(GetMatchStatRows().count - screen->column_layouts.size());
  screen->first_statistic = static_cast<uint32_t>(
      std::clamp(static_cast<int32_t>(+screen->first_statistic) + by, 0, std::max(last, 0)));
  screen->move_time = TimerNowSeconds();
}

void HandleDirections(Screen* screen, const PadState* pad) {
  if (Carousel* const players = screen->players.get()) {
    const HeldSteps step(pad, screen->move_time, players->slide_time);
    const auto next = static_cast<uint32_t>(players->current + 1);
    if (step.up()) {
      players->Previous();
      screen->move_time = TimerNowSeconds();
    }
    if (step.down()) {
      if (next < screen->match->GetMemberCount()) players->Next();
      screen->move_time = TimerNowSeconds();
    }
  }
  if (const Carousel* const columns = screen->columns.get()) {
    const HeldSteps step(pad, screen->move_time, columns->slide_time);
    if (step.right()) ScrollColumns(screen, 1);
    if (step.left()) ScrollColumns(screen, -1);
  }
}

void FillColumn(Screen* screen, Layout* column, uint32_t statistic, uint32_t players) {
  for (uint32_t i = 0; i < Screen::kRows; ++i) {
    const auto row = static_cast<int32_t>(i);
    Text<32> text;
    if (i < players) {
      text = kNotKnown;
      if (const auto& record = screen->statistics[i])
        record->statistics.Format(statistic, text.data());
    }
    column->SetPictureVisible(row, i < players);
    column->SetTextByKey(row, text.c_str());
  }
  column->SetTextByKey(kColumnHeader, StatLabelKey(statistic));
}

void MatchLobbyRefreshStatTable(Screen* screen) {
  MatchSession* const match = screen->match.get();
  if (!match) return;
  const uint32_t count = std::min(match->GetMemberCount(), Screen::kRows);
  for (uint32_t i = 0; i < count; ++i)
    if (SessionMember* const player = match->GetMember(i))
      screen->statistics[i] = match->FindStatistics(player->GetId());
  const StatRows statistics = GetMatchStatRows();
  for (uint32_t i = 0; i < screen->column_layouts.size(); ++i) {
    const uint32_t place = screen->first_statistic + i;
    if (place < statistics.count)
      FillColumn(screen, screen->column_layouts[i].get(), statistics.rows[place], count);
  }
}

// Places in the session. Free public places are shown before free private ones.
struct Places {
  uint32_t count = 0, open_public = 0;
};

Places GetPlaces(const Screen* screen, SessionEngine* engine) {
  const auto query = [&](uint32_t what, uint32_t* value) {
    Be<uint32_t> answer, size = 4u;
    const bool known = engine->Query(what, &answer, &size) == 0;
    if (known) *value = answer;
    return known;
  };
  Places places;
  uint32_t open = 0, closed = 0, filled = 0;
  if (query(SessionEngine::kPublicPlaces, &open) && query(SessionEngine::kPrivatePlaces, &closed)) {
    places.count = open + closed;
    query(SessionEngine::kFilledPublicPlaces, &filled);
  }
  places.open_public = open - std::min(open, filled);
  if (!screen->has_places) places.count = engine->GetMemberCount();
  places.count = std::min(places.count, Screen::kRows);
  return places;
}

void ShowTerms(const Screen* screen, SessionEngine* engine) {
  Layout* const layout = screen->layout.get();
  if (const auto* const junk = engine->GetProperty(kJunkProperty))
    layout->SetTextByKey(kJunk, kJunkTexts[junk->value.int32 != 0]);
  const auto* const speed = engine->GetProperty(kSpeedProperty);
  const uint32_t number = speed ? static_cast<uint32_t>(+speed->value.int32) : 3;
  if (number < std::size(kSpeedTexts)) layout->SetTextByKey(kSpeed, kSpeedTexts[number]);
}

void MakeRows(Screen* screen, uint32_t count) {
  auto& items = screen->players->items;
  items.clear();
  for (uint32_t i = 0; i < count; ++i) {
    const RefPtr<Layout> row = LoadLayout(kRowLayout);
    screen->rows[i] = row;
    items.push_back(row);
    if (!row) continue;
    row->SetPictureVisible(kFirstMark, false);
    row->SetPictureVisible(kSecondMark, false);
  }
}

void ShowPlayer(const Screen* screen, Layout* row, SessionMember* player, bool selected) {
  row->SetPicture(kPicture, FindCachedPicture(player->GetId()));
  row->SetPictureTint(kBand, selected ? GetGameConfig()->lobby_textures.highlight_color : kWhite);
  row->SetPicture(kBand, screen->taken_texture);
  row->SetWideText(kName, player->GetName());
  const bool ready = player->IsReady();
  row->SetTextByKey(kState, !screen->has_places ? "" : ready ? kReady : kWaiting);
  row->SetTextPulse(kState, screen->has_places && !ready);
  row->SetPictureVisible(kFirstMark, player->HasFirstMark());
  row->SetPictureVisible(kSecondMark, player->HasSecondMark());
}

void ShowFreePlace(const Screen* screen, Layout* row, bool is_public) {
  row->SetPicture(kPicture, nullptr);
  row->SetTextByKey(kState, "");
  row->SetPictureVisible(kFirstMark, false);
  row->SetPictureVisible(kSecondMark, false);
  row->SetTextByKey(kName, is_public ? kPublicPlace : kPrivatePlace);
  row->SetPicture(kBand, is_public ? screen->public_texture : screen->private_texture);
  row->SetPictureTint(kBand, kWhite);
}

}  // namespace

void MatchLobbyHandleInput(MatchLobbyScreen* screen) {
  if (!screen->match) return;
  const PadState* const pad = GetActivePadState();
  std::scoped_lock guard(screen->match->lock);
  HandleButtons(screen, pad);
  HandleDirections(screen, pad);
}

bool MatchLobbyCanStart(MatchLobbyScreen* screen) {
  MatchSession* const match = screen->match.get();
  return match && match->GetMemberCount() > 1 && match->engine->IsEveryoneReady() &&
         match->GetState() == console::SessionState::kLobby;
}

void MatchLobbyOnCommand(MatchLobbyScreen* screen, const char* command) {
  if (console::CompareNoCase(command, kLeaveMatchCommand) == 0) MatchLobbyLeaveSession(screen);
}

void MatchLobbyLeaveSession(MatchLobbyScreen* screen) {
  MatchSession* const match = screen->match.get();
  if (!match) return ShowScreenByName(kMainScreen);
  std::scoped_lock guard(match->lock);
  title::Text next = kOnlineScreen;
  if (match->engine) {
    if (const auto* const type = match->engine->GetContext(kGameTypeContext))
      next = type->value == kRankedMatch ? kRankedMatches : kStandardMatches;
    match->engine->Leave();
  }
  ShowScreenByName(next);
  match->ForgetStatistics();
  match->ClearMessages();
}

void MatchLobbyBuildRows(MatchLobbyScreen* screen) {
  MatchSession* const match = screen->match.get();
  if (!match) return;
  std::scoped_lock guard(match->lock);
  Places places;
  if (match->engine) {
    places = GetPlaces(screen, match->engine);
    MatchLobbyRefreshStatTable(screen);
    ShowTerms(screen, match->engine);
  }
  Carousel* const players = screen->players.get();
  if (!players) return;
  if (places.count != players->items.size()) MakeRows(screen, places.count);
  const uint32_t count = match->GetMemberCount();
  if (static_cast<uint32_t>(+players->current) >= count) players->SetCurrent(0);
  for (uint32_t i = 0; i < places.count; ++i) {
    Layout* const row = screen->rows[i].get();
    if (!row) continue;
    if (SessionMember* const player = i < count ? match->GetMember(i) : nullptr) {
      ShowPlayer(screen, row, player, static_cast<int32_t>(i) == players->current);
    } else {
      ShowFreePlace(screen, row, places.open_public > 0);
      places.open_public -= places.open_public > 0;
    }
  }
}

GUEST_FUNCTION(0x820F3958, MatchLobbyHandleInput);
GUEST_FUNCTION(0x820F4250, MatchLobbyRefreshStatTable);
GUEST_FUNCTION(0x820F3F88, MatchLobbyCanStart);
GUEST_FUNCTION(0x820F4018, MatchLobbyOnCommand);
GUEST_FUNCTION(0x820F3868, MatchLobbyLeaveSession);
GUEST_FUNCTION(0x820F59D0, MatchLobbyBuildRows);

}  // namespace tavrin
