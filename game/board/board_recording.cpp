#include "console/format.h"
#include "game/board/board_history.h"
#include "game/board/board_replay.h"
#include "game/board/play_board_slots.h"
#include "game/engine/file_index.h"
#include "game/engine/game_file.h"
#include "game/profile/storage.h"

// Recordings of a board: how they are made, played and stored.
namespace tavrin {
namespace {

constexpr title::Text kLastRecording{0x8200CD00}, kPuzzleRecording{0x8200CD14};

// Positions to step back to aren't part of a recording.
void MakeRecorder(PlayBoard* board) {
  ClearBoardHistory(board);
  board->replay = RefPtr<BoardReplay>(new BoardReplay);
}

void Play(PlayBoard* board) {
  BoardReplay* const replay = board->replay.get();
  BoardReplayRestoreInitial(replay, board);
  replay->StartPlayback();
  BindBoardRecording(replay);
}

bool IsIn(const PlayBoard* board, ReplayState state) {
  return board->replay && board->replay->state == state;
}

}  // namespace

void BoardStartReplayRecording(PlayBoard* board) {
  MakeRecorder(board);
  BoardReplay* const replay = board->replay.get();
  if (!replay) return;
  replay->Clear();
  BoardReplayRestoreInitial(replay, board);
  replay->StartRecording();
  BindBoardRecording(replay);
}

void BoardStopReplayRecording(PlayBoard* board) {
  if (!IsIn(board, ReplayState::kRecording)) return;
  board->replay->FinishRecording();
  board->replay->RecordFrame();  // the end; a question may stop the clock now
  BindBoardRecording(nullptr);
}

void BoardRestartReplay(PlayBoard* board) {
  ClearBoardHistory(board);
  if (board->replay) Play(board);
}

void BoardPlayReplayFile(PlayBoard* board, const char* path) {
  MakeRecorder(board);
  if (board->replay && board->replay->LoadFromFile(path)) Play(board);
}

void BoardToggleReplayPlayback(PlayBoard* board) {
  if (IsIn(board, ReplayState::kPlaying))
    board->replay->Stop();
  else
    BoardPlayReplayFile(board, kLastRecording);
}

void BoardPlayNumberedReplay(PlayBoard* board) {
  char path[260];
  console::Format(path, kPuzzleRecording, +board->puzzle);
  if (FileExists(path)) BoardPlayReplayFile(board, path);
}

void BoardLoadReplayFromStream(PlayBoard* board, Stream* stream) {
  MakeRecorder(board);
  if (board->replay && board->replay->LoadFromStream(stream))
    BoardReplayRestoreInitial(board->replay.get(), board);
}

void BoardLoadReplayFromContent(PlayBoard* board, const ContentRecord* content) {
  Vector<uint8_t> bytes;
  bytes.resize(BoardReplay::kLargest);
  const uint32_t size = ReadContentFile(content, bytes.data(), BoardReplay::kLargest);
  ClearBoardHistory(board);
  if (size == 0) return;
  MemoryStream stream(bytes.data(), size);
  BoardLoadReplayFromStream(board, &stream);
}

void BoardLoadReplayFromGameFile(PlayBoard* board, const char* path) {
  GameFile file;
  if (file.Open(path)) BoardLoadReplayFromStream(board, &file);
}

bool PlayBoardIsReplay(PlayBoard* board) { return IsIn(board, ReplayState::kPlaying); }

void PlayBoardStopReplay(PlayBoard* board) {
  if (IsIn(board, ReplayState::kPlaying)) board->replay->Stop();
}

void PlayBoardSaveRecordingFile(PlayBoard* board, const char* path) {
  if (board->replay) board->replay->SaveToFile(path);
}

void PlayBoardSaveRecording(PlayBoard* board, const char* file, const Be<char16_t>* shown_name) {
  if (!board->replay) return;
  auto* const stream = new MemoryStream;
  if (!stream) return;
  board->replay->SerializeThrough(stream);
  StartContentWrite(file, shown_name, stream);
}

GUEST_FUNCTION(0x821325F8, BoardStartReplayRecording);
GUEST_FUNCTION(0x82132778, BoardStopReplayRecording);
GUEST_FUNCTION(0x82132860, BoardRestartReplay);
GUEST_FUNCTION(0x82132980, BoardPlayReplayFile);
GUEST_FUNCTION(0x82132B00, BoardToggleReplayPlayback);
GUEST_FUNCTION(0x82132B40, BoardPlayNumberedReplay);
GUEST_FUNCTION(0x82132CA0, BoardLoadReplayFromContent);
GUEST_FUNCTION(0x82132E80, BoardLoadReplayFromStream);
GUEST_FUNCTION(0x82132F70, BoardLoadReplayFromGameFile);
GUEST_ALIAS(0x8212C4D8, PlayBoardRecordingInState2, PlayBoardIsReplay);
GUEST_ALIAS(0x8212C3F0, PlayBoardSignalRecording, PlayBoardStopReplay);
GUEST_FUNCTION(0x8212C420, PlayBoardSaveRecordingFile);
GUEST_FUNCTION(0x8212C440, PlayBoardSaveRecording);

}  // namespace tavrin
