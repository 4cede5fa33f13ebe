#include <algorithm>

#include "console/format.h"
#include "game/board/play_board.h"
#include "game/core/conversion.h"
#include "game/engine/timer_table.h"
#include "game/scene/definition.h"
#include "game/scene/resource_node.h"
#include "game/screens/play/versus_screen_parts.h"
#include "game/sound/sound_group.h"
#include "game/ui/display_panel.h"
#include "game/ui/item_list.h"

// What happens between the two boards while a match is played.
namespace tavrin {
namespace {

constexpr title::Float kLevelGrowth{0x8200582C};  // after the end of the list
constexpr title::Text kNumber{0x820054D0};
constexpr title::Text kWinner{0x82005818}, kLoser{0x82005824};
constexpr uint32_t kResultText = 1;  // of the panels

void RaiseLevel(VersusScreen* screen) {
  ++screen->level_step;
  screen->level = screen->level_step < screen->levels.size()
                      ? +screen->levels[screen->level_step]
                      : ToWrapped<uint32_t>(kLevelGrowth * static_cast<float>(+screen->level));
  screen->level_time = TimerGetTime();
  ApplyLevel(screen);
  PlayEffect(screen->level_effect);
}

void TakePoints(PlayBoard* board, int32_t points) {
  board->SetScore(std::max(static_cast<int32_t>(+board->score) - points, 0));
}

void EndRound(VersusScreen* screen, bool first_lost, bool second_lost) {
  if (!first_lost) ++screen->first_player_wins;
  if (!second_lost) ++screen->second_player_wins;
  const bool lost[] = {first_lost, second_lost};
  for (int i = 0; i < VersusScreen::kPlayers; ++i)
    if (DisplayPanel* const panel = screen->result_panels[i].get())
      panel->SetTextByKey(kResultText, lost[i] ? kLoser : kWinner);
  VersusSetState(screen, PlayState::kClosing);
  SoundStopAllGroups();
}

// A player without points loses at once, and so does one whose stack is too high.
void CheckForEnd(VersusScreen* screen, PlayBoard* first, PlayBoard* second) {
  if (first->score == 0u) {
    first->statistics[kStatResult] = kResultLost;
    EndRound(screen, true, false);
  } else if (second->score == 0u) {
    second->statistics[kStatResult] = kResultLost;
    EndRound(screen, false, true);
  } else {
    const bool first_lost = first->end_frame == TimerGetFrameCount();
    const bool second_lost = second->end_frame == TimerGetFrameCount(Clock::kSecondPlayer);
    if (first_lost || second_lost) EndRound(screen, first_lost, second_lost);
  }
}

}  // namespace

void ApplyLevel(VersusScreen* screen) {
  if (DisplayPanel* const panel = screen->level_panel.get()) {
    Text<16> text;
    console::Format(text, kNumber, screen->level);
    panel->SetTextByKey(1, text.c_str());
  }
  for (PlayBoard* const board : screen->boards)
    board->multiplier = static_cast<int32_t>(+screen->level);
}

void ShowScores(VersusScreen* screen) {
  SetValue(screen->score_value_a, screen->boards[0]->score);
  SetValue(screen->score_value_b, screen->boards[1]->score);
}

void VersusPlayingStep(VersusScreen* screen, uint32_t frame) {
  if (TimerGetTime() - screen->level_time > screen->level_length) RaiseLevel(screen);
  for (int i = 0; i < VersusScreen::kPlayers; ++i)
    if (screen->markers[i]) screen->markers[i]->visible = screen->boards[i]->IsInDanger();
  if (screen->scenery) screen->scenery->Update();

  PlayBoard* const first = screen->boards[0];
  PlayBoard* const second = screen->boards[1];
  first->Update(frame);
  second->Update(frame);
  if (screen->junk_value->value == 0) {
    first->AddJunkRows(second->junk_rows);
    second->AddJunkRows(first->junk_rows);
  }
  const int32_t first_gained = first->gained, second_gained = second->gained;
  TakePoints(first, second_gained);
  TakePoints(second, first_gained);
  ShowScores(screen);

  CheckForEnd(screen, first, second);
  const int32_t wins[] = {screen->first_player_wins, screen->second_player_wins};
  for (int i = 0; i < VersusScreen::kPlayers; ++i) {
    StatTable& statistics = screen->boards[i]->statistics;
    statistics[kStatRoundsWon] = wins[i];
    statistics[kStatRoundsLost] = screen->matches - wins[i];  // perhaps both have lost
  }
}

GUEST_ALIAS(0x82102FA8, VersusMatchUpdate, VersusPlayingStep);

}  // namespace tavrin
