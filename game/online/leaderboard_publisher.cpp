#include "game/online/leaderboard_publisher.h"

#include <mutex>

#include "console/dialogs.h"
#include "console/format.h"
#include "console/user.h"
#include "game/data/game_config.h"
#include "game/data/string_table.h"
#include "game/engine/active_user.h"
#include "game/engine/name_registry.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_command.h"
#include "game/online/stats_reader.h"
#include "game/profile/picture_cache.h"
#include "game/profile/save_data.h"
#include "game/render/gpu_surface.h"
#include "game/scene/visual.h"
#include "game/ui/display_panel.h"

namespace tavrin {
namespace {

constexpr title::Text kRatingKey{0x82015790};
constexpr title::WideText kNamedRating{0x820157A8}, kRating{0x8200B858};
constexpr title::Text kBestValues[] = {{0x82015430}, {0x8201541C}, {0x82015408}, {0x820153F4}};
constexpr title::Text kFriendValues[] = {{0x820153E4}, {0x820153D0}, {0x820153B8}, {0x820153A0}};
constexpr title::Text kBestPanel{0x82015A48}, kFriendPanel{0x82015A18};
constexpr title::Float kFrontMin{0x8200DDA0}, kFrontMax{0x82015A44};  // where the row in front is

// Formats for the names of a row's values; the row's number goes in.
struct RowNames {
  title::Text name, score, picture;
};
constexpr RowNames kBestRows{{0x82015370}, {0x82015380}, {0x82015390}};
constexpr RowNames kFriendRows{{0x820158A8}, {0x820158C0}, {0x820158D8}};

RefPtr<TuningValue> GetRowValue(const char* format, int32_t row) {
  Text<64> name;
  console::Format(name, format, row);
  return GetOrCreateTuningValue(name.c_str());
}

void BlankRow(const RowNames& names, int32_t row) {
  GetRowValue(names.name, row)->SetText("");
  GetRowValue(names.score, row)->SetText("");
  GetRowValue(names.picture, row)->SetObject(nullptr);
}

// Until the texts in the player's language are there, the value stays as it is.
void ShowRating(TuningValue* value, int64_t rating) {
  const RefPtr<StringTable> texts = GetLanguageTexts();
  if (!texts) return;
  WideText<40> text;
  if (const WideUnit* const word = texts->Find(kRatingKey))
    console::Format(text, kNamedRating, word, rating);
  else
    console::Format(text, kRating, rating);
  value->kind = TuningValue::kWideText;
  value->change_time = TimerNowSeconds();
  value->wide.text = text.c_str();
}

// What the two lists have in common.
struct List {
  StatsReader* reader;
  Be<uint64_t>* players;
  RefPtr<GpuSurface>* pictures;
  const RowNames& names;
};

void ShowRow(const List& list, int32_t row, const console::StatsRow& stats) {
  GetRowValue(list.names.name, row)->SetText(stats.name);
  ShowRating(GetRowValue(list.names.score, row).get(), stats.rating);
  const int32_t i = row - 1;
  const RefPtr<GpuSurface> before = list.pictures[i];  // keeps it alive while the value shows it
  // The player may have changed the picture since.
  if (list.players[i] != stats.player || FindCachedPicture(stats.player) != before) {
    list.players[i] = stats.player;
    list.pictures[i] = LoadGamerPicture(stats.player);
  }
  GetRowValue(list.names.picture, row)->SetObject(list.pictures[i].get());
}

void Refresh(const List& list) {
  list.reader->ReadRows(1, LeaderboardPublisher::kRows);
  const auto count = static_cast<int32_t>(list.reader->CountRows());
  for (int32_t row = 1; row <= LeaderboardPublisher::kRows; ++row) {
    const LeaderboardRow* const found = row <= count ? list.reader->GetRow(row) : nullptr;
    if (found && found->stats->rating > 0)
      ShowRow(list, row, *found->stats);
    else
      BlankRow(list.names, row);
  }
}

void RefreshBest(LeaderboardPublisher* publisher) {
  publisher->best_requested = false;
  Refresh({publisher->best.get(), publisher->best_players, publisher->best_pictures, kBestRows});
}
void RefreshFriends(LeaderboardPublisher* publisher) {
  publisher->friends_requested = false;
  Refresh({publisher->friends.get(), publisher->friend_players, publisher->friend_pictures,
           kFriendRows});
}

void SetValues(const LeaderboardPublisher::Values& values, bool panel, bool rows, bool notice) {
  values.panel->Set(panel);
  values.rows->Set(rows);
  values.notice->Set(notice);
}

void UpdateValues(const LeaderboardPublisher::Values& values, const StatsReader* reader,
                  Atomic<bool>* requested) {
  if (values.wanted->value == 0) return SetValues(values, false, false, false);
  const bool online =
      console::GetUserSignInState(GetActiveUserIndex()) == console::SignInState::kOnline;
  if (online && values.panel->value == 0) *requested = true;  // there may be new results
  const bool has_rows = online && reader->CountRows() != 0;
  SetValues(values, true, has_rows, !has_rows);
}

// The row that is in front on the panel.
int32_t FindFrontRow(DisplayPanel* panel) {
  std::scoped_lock guard(panel->panel_lock);
  for (uint32_t row = 1; row <= LeaderboardPublisher::kRows && row < panel->pictures.size();
       ++row) {
    const auto& pictures = panel->pictures[row].visuals;
    if (pictures.empty() || !pictures[0]) continue;
    const float x = pictures[0]->local.position().x;
    if (x > kFrontMin && x < kFrontMax) return static_cast<int32_t>(row);
  }
  return 1;
}

void ShowFocusedRowGamerCard(LeaderboardPublisher* publisher) {
  const bool best = publisher->best_values.rows->value != 0;
  if (!best && publisher->friend_values.rows->value == 0) return;
  const auto panel = FindResource<DisplayPanel>(best ? kBestPanel : kFriendPanel);
  if (!panel) return;
  StatsReader* const reader = (best ? publisher->best : publisher->friends).get();
  const auto row = static_cast<uint32_t>(FindFrontRow(panel.get()));
  if (row > reader->CountRows()) return;
  if (const uint64_t player = reader->GetRow(row)->stats->player)
    console::ShowGamerCardDialog(GetActiveUserIndex(), player);
}

void LeaderboardPublisherUpdate(LeaderboardPublisher* publisher, uint32_t) {
  if (!publisher->best || !publisher->friends) return;
  if (publisher->card_requested.Exchange(false)) ShowFocusedRowGamerCard(publisher);
  if (!TestSaveOption(SaveData::kRankings)) {
    SetValues(publisher->best_values, false, false, false);
    return SetValues(publisher->friend_values, false, false, false);
  }
  UpdateValues(publisher->best_values, publisher->best.get(), &publisher->best_requested);
  UpdateValues(publisher->friend_values, publisher->friends.get(), &publisher->friends_requested);
  if (publisher->friends_requested) RefreshFriends(publisher);
  if (publisher->best_requested) RefreshBest(publisher);
}

void LeaderboardPublisherCreateReaders(LeaderboardPublisher* publisher) {
  for (RefPtr<StatsReader>* const reader : {&publisher->best, &publisher->friends}) {
    *reader = new StatsReader;
    if (*reader) (*reader)->board.board = kAnyChainBoard;
  }
  if (publisher->friends) publisher->friends->friends_only = 1;
}

void RequestFriends(LeaderboardPublisher* publisher) { publisher->friends_requested = true; }

// The publisher works on its own thread, so commands only set its requests.
void HandleCommand(PublisherCommand command) {
  const auto object = FindRegisteredObject(kPublisher);
  auto* const publisher = static_cast<LeaderboardPublisher*>(object.get());
  if (!publisher) return;
  switch (command) {
    case PublisherCommand::kRefreshRanks:
      return publisher->RequestBestPlayers();
    case PublisherCommand::kRefreshPlayers:
      return RequestFriends(publisher);
    case PublisherCommand::kShowGamerCard:
      publisher->card_requested = true;
  }
}

void Bind(LeaderboardPublisher::Values* values, const title::Text* names) {
  values->wanted = GetOrCreateTuningValue(names[0]);
  values->panel = GetOrCreateTuningValue(names[1]);
  values->rows = GetOrCreateTuningValue(names[2]);
  values->notice = GetOrCreateTuningValue(names[3]);
}

}  // namespace

LeaderboardPublisher::LeaderboardPublisher() {
  Bind(&best_values, kBestValues);
  Bind(&friend_values, kFriendValues);
  for (int32_t row = 1; row <= kRows; ++row) BlankRow(kBestRows, row);
  SetPublisherCommandHandler(HandleCommand);
}

void LeaderboardPublisher::RequestBestPlayers() { best_requested = true; }

GUEST_ALIAS(0x82164690, CreateLeaderboardPublisher, Create<LeaderboardPublisher>);
GUEST_ALIAS(0x82162DA8, LeaderboardPublisherInit, guest::Construct<LeaderboardPublisher>);
GUEST_ALIAS(0x82163620, LeaderboardPublisherDestroy, guest::Destruct<LeaderboardPublisher>);
GUEST_ALIAS(0x82164728, LeaderboardPublisherDeletingDtor, guest::Delete<LeaderboardPublisher>);
GUEST_ALIAS(0x82163610, LeaderboardPublisherDeletingDtorThunk, DeleteByName);
GUEST_ALIAS(0x82162D68, SetFlagAt152, LeaderboardPublisher::RequestBestPlayers);
GUEST_ALIAS(0x82162D58, SetFlagAt220, RequestFriends);
GUEST_FUNCTION(0x821639B8, LeaderboardPublisherCreateReaders);
GUEST_ALIAS(0x82163AE0, RefreshRankListRows, RefreshBest);
GUEST_ALIAS(0x821640B8, RefreshPlayerListRows, RefreshFriends);
GUEST_FUNCTION(0x82164778, LeaderboardPublisherUpdate);
GUEST_FUNCTION(0x821649A0, ShowFocusedRowGamerCard);
GUEST_TABLE(LeaderboardPublisher, 0x82015448, {kStart, Fn<LeaderboardPublisherCreateReaders>},
            {kUpdate, Fn<LeaderboardPublisherUpdate>});

}  // namespace tavrin
