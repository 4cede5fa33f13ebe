#include "game/match/match_session.h"

#include <algorithm>

#include "console/format.h"
#include "game/board/match_messages.h"
#include "game/board/play_board.h"
#include "game/core/cubic_curve.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/active_user.h"
#include "game/engine/name_registry.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/match/match_cues.h"
#include "game/match/match_player_panel.h"
#include "game/match/match_steps.h"
#include "game/render/context_names.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/ui/display_panel.h"
#include "game/ui/scroll_list.h"

namespace tavrin {
namespace {

using console::SessionState;

constexpr title::Text kValuePanel{0x8200E760};
constexpr title::Text kNewHostValue{0x8200E754}, kLeftValue{0x8200E748}, kNumber{0x820054D0};
constexpr title::Double kNoticeTime{0x82004838};  // seconds
constexpr float kSlideRate = 2;                   // per second

void ShowRoundValue(MatchSession* match) {
  if (!match->value_panel) return;
  Text<24> text;
  console::Format(text, kNumber, match->round_value);
  match->value_panel->SetTextByKey(1, text.c_str());
}

void MakePanels(MatchSession* match) {
  const SettingsObject* const settings = GetSettings();
  match->panels = new ScrollList;
  ScrollList* const panels = match->panels.get();
  if (!panels) return;
  panels->animated = true;
  panels->row_height = settings->standings_spacing;
  panels->column_step = settings->standings_turn_offset;
  panels->shown_count = MatchSession::kMostPlayers;
  ShowInContext(kFlatContext, panels);
}

void SetUpMatch(MatchSession* match) {
  MakePanels(match);
  for (size_t i = 0; i < std::size(match->cues); ++i)
    match->cues[i] = FindDefinition(kMatchCues[i]);
  match->raise_cue = FindDefinition(kRaiseCue);
  match->value_panel = GetOrLoadResource<DisplayPanel>(kValuePanel);
  ShowRoundValue(match);
  match->new_host_value = GetOrCreateTuningValue(kNewHostValue);
  match->left_value = GetOrCreateTuningValue(kLeftValue);
}

// Other programs may send messages that don't belong to a match.
bool IsMatchMessage(uint32_t class_number) {
  switch (class_number) {
    case RoundStartMessage::kClassNumber:
    case kPlayerOutMessage:
    case HandScoredMessage::kClassNumber:
    case PlayerUpdate::kClassNumber:
    case PlayerTurnMessage::kClassNumber:
    case PlayerStatsRecord::kClassNumber:
    case SessionStateMessage::kClassNumber:
      return true;
  }
  return false;
}

void ShowPlayers(MatchSession* match) {
  for (MatchPlayerRecord* player : match->players) {
    player->RefreshPanel();
    if (player->panel) player->panel->is_current = match->exchanges_junk && HasTurn(match, player);
  }
  if (!match->panels) return;
  const auto amount = [](const RefPtr<SceneNode>& panel) -> uint32_t {
    return static_cast<const MatchPlayerPanel*>(panel.get())->amount;
  };
  auto& panels = match->panels->items;
  std::stable_sort(panels.begin(), panels.end(),
                   [&](const auto& a, const auto& b) { return amount(a) > amount(b); });
}

void UpdateRound(MatchSession* match) {
  if (match->IsHost() && match->play_state == PlayState::kReady) {
    if (match->GetMemberCount() == 1)
      match->RequestEnd();
    else if (AreAllPlayersReady(match))
      StartRound(match);
  }
  TakeMatchMessages(match);
  if (match->active_count > 1 || match->play_state != PlayState::kResults)
    match->open_until = static_cast<float>(TimerNowSeconds());
  // Not before the round: points and ranks are only being handed out then.
  if (match->GetState() == SessionState::kMatch && match->play_state == PlayState::kPlaying)
    PlayStandingCue(match);
  ShowPlayers(match);
  ShowRoundValue(match);
}

// The panels slide in beside the board when a match starts, and out of the picture when it ends.
void SlidePanels(MatchSession* match) {
  if (!match->panels) return;
  const float time = static_cast<float>(TimerNowSeconds() - match->slide_start) * kSlideRate;
  const float way = EvalSmoothCurve(std::min(time, 1.0f));
  const float away = match->GetState() == SessionState::kMatch ? 1 - way : way;
  const Float2 place = GetSettings()->standings_position;
  match->panels->SetPosition({place.x + away, place.y, 0});
}

void ShowNotice(const MatchSession* match, const RefPtr<TuningValue>& value, double since) {
  const bool plays =
      match->GetState() == SessionState::kMatch &&
      (match->play_state == PlayState::kDealing || match->play_state == PlayState::kPlaying ||
       match->play_state == PlayState::kClosing);
  SetValue(value, plays && since + kNoticeTime > TimerNowSeconds());
}

void MatchSessionUpdate(MatchSession* match, uint32_t frame) {
  if (match->board) {
    match->round_started = match->statistics_came = false;
    match->junk_rows = 0;
  }
  SessionManagerUpdate(match, frame);
  if (match->board) UpdateRound(match);
  SlidePanels(match);
  ShowNotice(match, match->new_host_value, match->new_host_time);
  ShowNotice(match, match->left_value, match->left_time);
}

}  // namespace

MatchSession::MatchSession() : round_values(GetGameConfig()->round_values_b) {
  SessionEvents::SetTable(guest::virtual_table<MatchEvents>.address());
  is_local_players_turn = [] {
    const auto match = FindMatchSession();
    return match && match->IsLocalPlayersTurn();
  };
}
MatchSession::~MatchSession() {
  for (const auto& player : players) delete player.get();
}

RefPtr<MatchSession> FindMatchSession() {
  return static_cast<MatchSession*>(FindRegisteredObject(kMatchSession).get());
}

void TakeMatchMessages(MatchSession* match) {
  if (!match->board) return;
  Vector<RefPtr<NumberedMessage>> all;
  TakeFromListener(&all);
  MatchMessages messages;
  for (const auto& message : all)
    if (IsMatchMessage(message->class_number))
      messages.push_back(static_cast<MatchMessage*>(message.get()));
  if (match->IsLedBy(GetActiveUserXuid()))
    MatchSessionHostStep(match, &messages);
  else
    MatchSessionApplyMessages(match, &messages);
}

void MatchSession::SetStandingsVisible(bool visible) {
  standings_shown = visible;
  if (panels) panels->visible = visible;
}

void KeepStatistics(MatchSession* match, uint64_t player, RefPtr<PlayerStatsRecord> record) {
  match->statistics.insert(player, nullptr).first->value = std::move(record);
}
RefPtr<PlayerStatsRecord> MatchSession::FindStatistics(uint64_t player) const {
  const auto entry = statistics.find(player);
  return entry == statistics.end() ? nullptr : entry->value;
}
bool MatchSession::HasAllStatistics() const { return statistics.size() >= players.size(); }
void MatchSession::ForgetStatistics() { statistics.clear(); }

GUEST_ALIAS(0x82143C38, CreateMatchSession, Create<MatchSession>);
GUEST_ALIAS(0x82143158, MatchSessionConstruct, guest::Construct<MatchSession>);
GUEST_ALIAS(0x82141250, MatchSessionDestruct, guest::Destruct<MatchSession>);
GUEST_ALIAS(0x82143710, MatchSessionDeletingDtor, guest::Delete<MatchSession>);
GUEST_ALIAS(0x821419B0, MatchSessionDeleteThunk48, DeleteByName);
GUEST_ALIAS(0x82140DB0, MatchSessionClearIdMap, MatchSession::ForgetStatistics);
GUEST_ALIAS(0x8213C668, SessionSetupResources, SetUpMatch);
GUEST_FUNCTION(0x82143768, MatchSessionUpdate);
GUEST_ALIAS(0x82139F28, SessionSetStandingsVisible, MatchSession::SetStandingsVisible);
GUEST_ALIAS(0x8213FC08, IdMapAssign, KeepStatistics);
GUEST_ALIAS(0x8213BD50, IdMapFindRef, MatchSession::FindStatistics);
GUEST_ALIAS(0x82139C80, SessionIdMapCoversPlayers, MatchSession::HasAllStatistics);
GUEST_TABLE(MatchSession, 0x8200F014, {kStart, Fn<SetUpMatch>}, {kUpdate, Fn<MatchSessionUpdate>});

}  // namespace tavrin
