#include "game/board/play_board.h"

// What other rooms may call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void UpdateBoardIntro(BoardBase*, float) { UNBUILT(); }
[[gnu::weak]] void PlayBoardStartGoal(PlayBoard*) { UNBUILT(); }
[[gnu::weak]] void ShowCounterAndTotal(PlayBoard*, uint32_t) { UNBUILT(); }
[[gnu::weak]] void ShowNextCounterAndTotal(PlayBoard*) { UNBUILT(); }
[[gnu::weak]] void LoadStageBoardFile(PlayBoard*, const char*) { UNBUILT(); }
[[gnu::weak]] void CopyBoardState(PlayBoard*, const BoardSnapshot*) { UNBUILT(); }
[[gnu::weak]] BoardSnapshot* BuildBoardSnapshot(PlayBoard*) { return UNBUILT(); }
[[gnu::weak]] void BoardHistoryBack(PlayBoard*) { UNBUILT(); }
[[gnu::weak]] void BoardHistoryForward(PlayBoard*) { UNBUILT(); }
[[gnu::weak]] void BoardHistoryRestart(PlayBoard*) { UNBUILT(); }
[[gnu::weak]] void BoardStartReplayRecording(PlayBoard*) { UNBUILT(); }
[[gnu::weak]] void BoardStopReplayRecording(PlayBoard*) { UNBUILT(); }
[[gnu::weak]] void BoardRestartReplay(PlayBoard*) { UNBUILT(); }
[[gnu::weak]] void BoardPlayReplayFile(PlayBoard*, const char*) { UNBUILT(); }
[[gnu::weak]] void BoardToggleReplayPlayback(PlayBoard*) { UNBUILT(); }
[[gnu::weak]] void BoardPlayNumberedReplay(PlayBoard*) { UNBUILT(); }
[[gnu::weak]] void BoardLoadReplayFromContent(PlayBoard*, const ContentRecord*) { UNBUILT(); }
[[gnu::weak]] void BoardLoadReplayFromStream(PlayBoard*, Stream*) { UNBUILT(); }
[[gnu::weak]] void BoardLoadReplayFromGameFile(PlayBoard*, const char*) { UNBUILT(); }
[[gnu::weak]] bool PlayBoardRecordingInState2(PlayBoard*) { return UNBUILT(); }
[[gnu::weak]] void PlayBoardSignalRecording(PlayBoard*) { UNBUILT(); }
[[gnu::weak]] void PlayBoardSaveRecordingFile(PlayBoard*, const char*) { UNBUILT(); }
[[gnu::weak]] void PlayBoardSaveRecording(PlayBoard*, const char*, const Be<char16_t>*) {
  UNBUILT();
}

}  // namespace tavrin
