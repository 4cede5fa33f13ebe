#include "game/board/board_snapshot.h"

#include <algorithm>

namespace tavrin {

BoardSnapshot::BoardSnapshot() { std::fill_n(cells[0], kRows * kColumns, kNoCard); }

}  // namespace tavrin
