#pragma once

#include <string>
#include <vector>

#include "game/board/play_board.h"
#include "game/input/pad_state.h"
#include "tests/clock.h"

namespace tests {

// Puts rows of cards on a board, from the top one down to row 1, each card as its rank and suit,
// such as "Q1 Q2 -- T4 K3". XX is the special card. The rows above stay empty, and the cards of row
// 0 can't make hands.
void LayCards(tavrin::PlayBoard* board, const std::vector<std::string>& rows);

// Whether no piece moves, vanishes or turns.
bool IsSettled(const tavrin::PlayBoard* board);

// A board that is played frame by frame. Nothing is drawn, and time passes only with the frames.
class BoardInPlay {
 public:
  struct Game {
    tavrin::BoardMode mode = tavrin::BoardMode::kNormal;
    int32_t seed = 1;
    int32_t level = 1;
  };
  BoardInPlay();
  explicit BoardInPlay(const Game& game);
  ~BoardInPlay();

  // Starts another game on the same board.
  void Start(const Game& game);

  // Runs a frame with these buttons and triggers held.
  void Frame(uint16_t buttons = 0, float raise = 0, float slow = 0);
  // The same with the stick that swaps cards, pushed left (-1) or right (1).
  void FrameWithStick(int direction);
  void Run(double seconds);
  // Runs until the board has settled, but at most for a minute. Returns how long that took.
  double Settle();

  void Lay(const std::vector<std::string>& rows) { LayCards(board, rows); }
  std::string Rows() const;
  void SetCursor(int row, int column) { board->SetCursor(row, column); }

  // The game's own board.
  tavrin::PlayBoard* board = nullptr;

 private:
  void Frame(const tavrin::GamepadRecord& pad);

  StoppedClock clock_;
};

}  // namespace tests
