#include "tests/title/puzzle_search.h"

#include <algorithm>
#include <string>
#include <unordered_map>

namespace tests {
namespace {

using tavrin::BoardSnapshot;

constexpr int kColumns = BoardSnapshot::kColumns;

// The cards above the ground, from the lowest row up. A card is its rank, from 1 on, * 8 + its
// suit, from 1 on, or 0 where suits don't matter.
using Position = std::string;
constexpr char kGap = 0;

Position ReadPosition(const BoardSnapshot& puzzle) {
  int suits[4] = {};
  for (int row = 1; row < BoardSnapshot::kRows; ++row)
    for (const uint8_t card : puzzle.cells[row])
      if (card != BoardSnapshot::kNoCard) ++suits[card % 4];
  const bool flush = std::ranges::max(suits) >= 5;  // without, there are far fewer positions
  Position position;
  for (int row = 1; row < BoardSnapshot::kRows; ++row)
    for (const uint8_t card : puzzle.cells[row])
      position += card == BoardSnapshot::kNoCard
                      ? kGap
                      : static_cast<char>((card / 4 + 1) * 8 + (flush ? card % 4 + 1 : 0));
  position.resize((position.find_last_not_of(kGap) / kColumns + 1) * kColumns);
  return position;
}

// Whether three or five cards are a hand. A longer one consists of such.
bool IsHand(const char* cards, int step, int size) {
  const auto rank = [=](int i) { return cards[i * step] / 8; };
  const auto suit = [=](int i) { return cards[i * step] % 8; };
  bool same = true, rising = true, falling = true, flush = suit(0) != 0;
  for (int i = 0; i < size; ++i) {
    if (cards[i * step] == kGap) return false;
    if (i == 0) continue;
    same &= rank(i) == rank(i - 1);
    rising &= rank(i) == rank(i - 1) + 1;
    falling &= rank(i) == rank(i - 1) - 1;
    flush &= suit(i) == suit(0);
  }
  if (size == 3) return same;
  const bool full_house =
      rank(0) == rank(1) && rank(3) == rank(4) && (rank(2) == rank(1) || rank(2) == rank(3));
  return rising || falling || flush || full_house;
}

void Drop(Position* position) {
  const int size = static_cast<int>(position->size());
  for (int column = 0; column < kColumns; ++column)
    for (int from = column, to = column; from < size; from += kColumns)
      if ((*position)[from] != kGap) {
        std::swap((*position)[from], (*position)[to]);
        to += kColumns;
      }
}

// Lets everything fall, and hands vanish, until the cards lie still. Returns how long the chain
// was.
int Settle(Position* position) {
  const int size = static_cast<int>(position->size());
  for (int chain = 0;; ++chain) {
    Drop(position);
    Position rest = *position;
    for (int first = 0; first < size; ++first)
      for (const int step : {1, kColumns})
        for (const int count : {3, 5}) {
          const int last = first + step * (count - 1);
          if (last >= size || (step == 1 && last / kColumns != first / kColumns)) continue;
          if (IsHand(position->data() + first, step, count))
            for (int i = first; i <= last; i += step) rest[i] = kGap;
        }
    if (rest == *position) return chain;
    *position = rest;
  }
}

}  // namespace

std::vector<PuzzleSwap> SolvePuzzle(const BoardSnapshot& puzzle) {
  struct Step {
    Position before;
    PuzzleSwap swap;
  };
  const Position start = ReadPosition(puzzle), solved(start.size(), kGap);
  std::unordered_map<Position, Step> steps{{start, {}}};  // by what they lead to
  int longest_chain = 0;
  for (std::vector<Position> reached{start}; longest_chain == 0 && !reached.empty();) {
    std::vector<Position> next;
    for (const Position& before : reached) {
      for (size_t i = 0; i + 1 < before.size(); ++i) {
        const int row = static_cast<int>(i) / kColumns, column = static_cast<int>(i) % kColumns;
        if (column + 1 == kColumns || before[i] == before[i + 1]) continue;
        Position after = before;
        std::swap(after[i], after[i + 1]);
        const int chain = Settle(&after);
        const Step step{before, {row + 1, column}};
        if (after == solved && chain > longest_chain) {
          longest_chain = chain;
          steps[after] = step;
        } else if (steps.emplace(after, step).second) {
          next.push_back(after);
        }
      }
    }
    reached = std::move(next);
  }
  std::vector<PuzzleSwap> swaps;
  if (longest_chain == 0) return swaps;
  for (Position position = solved; position != start; position = steps[position].before)
    swaps.insert(swaps.begin(), steps[position].swap);
  return swaps;
}

}  // namespace tests
