#include <iterator>

#include "console/random.h"
#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/display_size.h"
#include "game/engine/timer_table.h"
#include "game/frontend/developer_keys.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/start_settings.h"
#include "game/input/pad_state.h"
#include "game/match/match_player_panel.h"
#include "game/render/context_names.h"
#include "game/render/render_context.h"
#include "game/screens/play/game_screen_parts.h"
#include "game/ui/scroll_list.h"

// For developers: keys that change a running game, and sample hands that appear by themselves.
namespace tavrin {
namespace {

constexpr title::WideText kPanelName{0x82013648};
constexpr title::Global<Be<bool>> kWireframe{0x826F91B4};
constexpr int32_t kIdlePanels = 6, kPanelNumber = 123'456'789;

enum Key : uint32_t { kLeft = 37, kUp, kRight, kDown };
constexpr uint32_t kPoints[] = {1, 5, 25, 100, 500, 1000, 10'000'000};  // for the keys from 1 on

CardValue RandomCard() {
  CardValue card;
  card.rank = CardValue::kTen + console::Rand() % CardValue::kRanks;
  card.suit = 1 + console::Rand() % CardValue::kSuits;
  return card;
}

// Makes one of six kinds of hands from random cards. A rank or suit of 0 stands for any.
void BuildRandomHandPattern(HandGoal* hand) {
  const auto set = [&](std::initializer_list<CardValue> cards) {
    hand->cards.clear();
    for (const CardValue& card : cards) hand->cards.push_back(card);
  };
  const int32_t kind = console::Rand() % 6;
  if (kind == 5) return set({{10, 0}, {11, 0}, {12, 0}, {13, 0}, {14, 0}});
  CardValue card = RandomCard();
  if (kind == 4) {
    card.rank = 0;
    return set({card, card, card, card, card});
  }
  card.suit = 0;
  if (kind == 0) return set({card, card, card});
  if (kind == 2) return set({card, card, card, card});
  if (kind == 3) return set({card, card, card, card, card});
  CardValue pair = RandomCard();
  if (pair.rank == card.rank)
    pair.rank = pair.rank == CardValue::kAce ? CardValue::kTen : pair.rank + 1;
  pair.suit = 0;
  set({card, card, card, pair, pair});
}

void ShowIdlePanels(GameScreen* screen) {
  screen->idle_hands = true;
  screen->idle_panels = new ScrollList;
  ScrollList* const list = screen->idle_panels.get();
  if (!list) return;
  const SettingsObject* const settings = GetSettings();
  const Vector2 position = settings->standings_position;
  list->row_height = settings->standings_spacing;
  list->column_step = settings->standings_turn_offset;
  list->SetPosition({position.x, position.y, 0});
  list->unused_312[1] = GetScreenAspect() - position.x;
  list->unused_312[0] = 0;
  list->shown_count = kIdlePanels;
  list->unused_300 = false;
  ShowInContext(kFlatContext, list);
  for (int32_t i = 0; i < kIdlePanels; ++i) {
    const RefPtr<MatchPlayerPanel> panel = new MatchPlayerPanel;
    if (!panel) continue;
    panel->SetAmount(kPanelNumber);
    panel->SetName(kPanelName);
    list->items.push_back(panel.get());
  }
}

// Pauses the game, and lets the sticks fly the camera.
void ToggleFreeCamera(GameScreen* screen) {
  screen->free_camera = !TimerIsPaused();
  if (screen->free_camera) return TimerPause();
  RestCamera(screen->scene_camera.get(), screen->theme);
  TimerResume();
}

void ToggleRecording(GameScreen* screen) {
  screen->board->TogglePlayback();
  screen->start_time = TimerGetTime();
  screen->theme_end_time = screen->start_time + GetGameConfig()->stage_period;
}

}  // namespace

void ShowIdleHand(GameScreen* screen) {
  if (!screen->idle_panels || screen->idle_panels->items.empty()) return;
  const auto& panels = screen->idle_panels->items;
  const uint32_t chosen = static_cast<uint32_t>(console::Rand()) % panels.size();
  HandGoal hand;
  BuildRandomHandPattern(&hand);
  static_cast<MatchPlayerPanel*>(panels[chosen].get())->AddHand(hand.cards, console::Rand() % 4);
}

void GameScreenOnKeyDown(GameScreen* screen, uint32_t key, uint32_t flags) {
  if (flags & kRepeated) return;
  PlayBoard* const board = screen->board;
  if (!board) return DebugKeyHandler(key, flags);
  if (key >= '1' && key < '1' + std::size(kPoints))
    return board->SetScore(board->score + kPoints[key - '1']);
  switch (key) {
    case kLeft:
      return board->CursorLeft();
    case kUp:
      return board->CursorUp();
    case kRight:
      return board->CursorRight();
    case kDown:
      return board->CursorDown();
    case '0':
      return board->SetLevel(board->level + 1u);
    case 'B':
      return ToggleRecording(screen);
    case 'C':
      return board->StartGoal();
    case 'E':
      board->frozen = !board->frozen;
      return;
    case 'L':
      return ShowScreenByName(kTestScreen);
    case 'M':
      return ShowIdlePanels(screen);
    case 'N':
      return ToggleFreeCamera(screen);
    case 'P':
      return board->PlayNumberedRecording();
    case 'R':
      ReloadGameConfigIfChanged();
      return DebugKeyHandler(key, flags);
    case 'T':
      return GameScreenNextTheme(screen);
    case 'W':
      return ToggleWireframe(kWireframe);
    case 'X':
      board->unused_76 = true;
      return;
    case 'Z':
      return board->SwapAtCursor();
    default:
      return DebugKeyHandler(key, flags);
  }
}

GUEST_FUNCTION(0x82158F48, GameScreenOnKeyDown);
GUEST_FUNCTION(0x821527E0, BuildRandomHandPattern);

}  // namespace tavrin
