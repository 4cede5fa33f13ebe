#include "game/board/board_base.h"
#include "game/board/board_snapshot.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void InitSlotRecord(BoardSnapshot*) { UNBUILT(); }
[[gnu::weak]] bool SaveBoardRecordFile(const BoardSnapshot*, const char*) { return UNBUILT(); }
[[gnu::weak]] bool LoadBoardRecordFile(BoardSnapshot*, const char*) { return UNBUILT(); }
[[gnu::weak]] bool BoardRecordEqual(const BoardSnapshot*, const BoardSnapshot*) {
  return UNBUILT();
}
[[gnu::weak]] bool BoardRecordCellsEqual(const BoardSnapshot*, const BoardSnapshot*) {
  return UNBUILT();
}
[[gnu::weak]] bool BoardRecordHasGap(const BoardSnapshot*) { return UNBUILT(); }
[[gnu::weak]] bool BoardRecordHasHand(const BoardSnapshot*) { return UNBUILT(); }

}  // namespace tavrin
