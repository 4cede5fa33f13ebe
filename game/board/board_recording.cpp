#include "console/format.h"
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
  board->history.Clear();
  UnbindBoardRecording(board);
  board->replay = RefPtr<BoardReplay>(new BoardReplay);
}

void Play(PlayBoard* board) {
  BoardReplay* const replay = board->replay.get();
  replay->RestoreInitial(board);
  replay->StartPlayback();
  BindBoardRecording(replay);
}

bool IsIn(const PlayBoard* board, ReplayState state) {
  return board->replay && board->replay->state == state;
}

void BoardPlayReplayFile(PlayBoard* board, const char* path) {
  MakeRecorder(board);
  if (board->replay && board->replay->LoadFromFile(path)) Play(board);
}

}  // namespace

void PlayBoard::StartRecording() {
  MakeRecorder(this);
  BoardReplay* const replay = this->replay.get();
  if (!replay) return;
  replay->Clear();
  replay->RestoreInitial(this);
  replay->StartRecording();
  BindBoardRecording(replay);
}

void PlayBoard::StopRecording() {
  if (!IsIn(this, ReplayState::kRecording)) return;
  replay->FinishRecording();
  replay->RecordFrame();  // the end; a question may stop the clock now
  BindBoardRecording(nullptr);
}

void PlayBoard::RestartPlayback() {
  history.Clear();
  if (replay) Play(this);
}

void PlayBoard::TogglePlayback() {
  if (IsIn(this, ReplayState::kPlaying))
    replay->Stop();
  else
    BoardPlayReplayFile(this, kLastRecording);
}

void PlayBoard::PlayNumberedRecording() {
  char path[260];
  console::Format(path, kPuzzleRecording, +puzzle);
  if (FileExists(path)) BoardPlayReplayFile(this, path);
}

void PlayBoard::LoadRecordingFromStream(Stream* stream) {
  MakeRecorder(this);
  if (replay && replay->LoadFromStream(stream)) replay->RestoreInitial(this);
}

void PlayBoard::LoadRecordingFromContent(const ContentRecord* content) {
  Vector<uint8_t> bytes;
  bytes.resize(BoardReplay::kLargest);
  const uint32_t size = ReadContentFile(content, bytes.data(), BoardReplay::kLargest);
  history.Clear();
  if (size == 0) return;
  MemoryStream stream(bytes.data(), size);
  LoadRecordingFromStream(&stream);
}

void PlayBoard::LoadRecordingFromGameFile(const char* path) {
  GameFile file;
  if (file.Open(path)) LoadRecordingFromStream(&file);
}

bool PlayBoardIsReplay(PlayBoard* board) { return IsIn(board, ReplayState::kPlaying); }

void PlayBoard::StopPlayback() {
  if (IsIn(this, ReplayState::kPlaying)) replay->Stop();
}

void PlayBoard::SaveRecordingFile(const char* path) {
  if (replay) replay->SaveToFile(path);
}

void PlayBoard::SaveRecording(const char* file, const Be<char16_t>* shown_name) {
  if (!replay) return;
  auto* const stream = new MemoryStream;
  if (!stream) return;
  replay->SerializeThrough(stream);
  StartContentWrite(file, shown_name, stream);
}

GUEST_ALIAS(0x821325F8, BoardStartReplayRecording, PlayBoard::StartRecording);
GUEST_ALIAS(0x82132778, BoardStopReplayRecording, PlayBoard::StopRecording);
GUEST_ALIAS(0x82132860, BoardRestartReplay, PlayBoard::RestartPlayback);
GUEST_FUNCTION(0x82132980, BoardPlayReplayFile);
GUEST_ALIAS(0x82132B00, BoardToggleReplayPlayback, PlayBoard::TogglePlayback);
GUEST_ALIAS(0x82132B40, BoardPlayNumberedReplay, PlayBoard::PlayNumberedRecording);
GUEST_ALIAS(0x82132CA0, BoardLoadReplayFromContent, PlayBoard::LoadRecordingFromContent);
GUEST_ALIAS(0x82132E80, BoardLoadReplayFromStream, PlayBoard::LoadRecordingFromStream);
GUEST_ALIAS(0x82132F70, BoardLoadReplayFromGameFile, PlayBoard::LoadRecordingFromGameFile);
GUEST_ALIAS(0x8212C4D8, PlayBoardRecordingInState2, PlayBoardIsReplay);
GUEST_ALIAS(0x8212C3F0, PlayBoardSignalRecording, PlayBoard::StopPlayback);
GUEST_ALIAS(0x8212C420, PlayBoardSaveRecordingFile, PlayBoard::SaveRecordingFile);
GUEST_ALIAS(0x8212C440, PlayBoardSaveRecording, PlayBoard::SaveRecording);

}  // namespace tavrin
