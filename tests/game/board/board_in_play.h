#pragma once

#include <string>
#include <vector>

#include "game/board/play_board.h"
#include "game/input/pad_state.h"
#include "tests/clock.h"

namespace tests {

// Puts rows of cards on a board, from the top one down to row 1, each card as its rank and suit,
// such as "Q1 Q2 -- T4 K3". XX is the special card. What lies above is empty, and row 0 is of no
// use.
void LayCards(tavrin::PlayBoard* board, const std::vector<std::string>& rows);

// Whether no piece moves, vanishes or turns.
bool IsSettled(const tavrin::PlayBoard* board);

// A board that is played frame by frame. Nothing is drawn, and nobody waits for the clock.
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

  // Begins another game on the same board.
  void Start(const Game& game);

  // Buttons and triggers last for this frame.
  void Frame(uint16_t buttons = 0, float raise = 0, float slow = 0);
  // The same with the stick that moves cards, to the left (-1) or right.
  void FrameWithStick(int direction);
  void Run(double seconds);
  // Until the board is settled, or for a minute. Answers how long that took.
  double Settle();

  void Lay(const std::vector<std::string>& rows) { LayCards(board, rows); }
  std::string Rows() const;
  void SetCursor(int row, int column) { tavrin::BoardSetCursor(board, row, column); }

  // The board as the game has it.
  tavrin::PlayBoard* board = nullptr;

 private:
  void Frame(const tavrin::GamepadRecord& pad);

  StoppedClock clock_;
};

}  // namespace tests
