#include "game/board/board_replay.h"

#include <cstring>

#include "game/board/goal.h"
#include "game/board/play_board.h"
#include "game/engine/memory_stream.h"
#include "game/profile/save_data.h"

namespace tavrin {
namespace {

constexpr double kKeyframeInterval = 10;  // seconds

bool CursorFollows() { return TestSaveOption(SaveData::kCursorFollows); }

void FreeState(ReplayKeyframe* keyframe) {
  TrackedDelete(keyframe->state);
  keyframe->state = nullptr;
}
void AllocateState(ReplayKeyframe* keyframe) {
  FreeState(keyframe);
  if (keyframe->size != 0u) keyframe->state = static_cast<uint8_t*>(TrackedNew(keyframe->size));
  if (!keyframe->state) keyframe->size = 0u;
}

// The board's state, and what that leaves out. Older recordings lack the second part: no goal runs
// then, and the rest stays as it is.
void SerializeGame(PlayBoard* board, Archive* archive) {
  board->SerializeState(archive);
  if (archive->IsReading()) board->busy_until = board->slow_time = board->goal_deadline = 0;
  Serialize(archive, &board->end_time);
  Serialize(archive, &board->busy_until);
  Serialize(archive, &board->slow_time);
  Serialize(archive, &board->goal_start_time);
  Serialize(archive, &board->goal_deadline);
  Serialize(archive, &board->goal_points);
  Serialize(archive, &board->goal_number);
  for (auto& counter : board->statistics.counters) Serialize(archive, &counter);
  if (archive->IsReading()) RestoreGoal(board);
}

void BoardReplayClearKeyframes(BoardReplay* replay) {
  for (ReplayKeyframe& keyframe : replay->keyframes) FreeState(&keyframe);
  replay->keyframes.clear();
}

void RestoreBoard(BoardReplay* replay, const ReplayKeyframe& keyframe) {
  if (!replay->board || keyframe.size == 0u) return;
  MemoryStream stream(keyframe.state, keyframe.size);
  Archive archive(&stream);
  SerializeGame(replay->board, &archive);
}

void BoardReplayAddKeyframe(BoardReplay* replay) {
  if (!replay->board) return;
  MemoryStream stream;
  Archive archive(&stream);
  SerializeGame(replay->board, &archive);
  ReplayKeyframe keyframe;
  keyframe.frame = static_cast<uint32_t>(replay->LastFrame());
  TimerSaveSnapshot(&keyframe.clock);
  keyframe.size = +stream.size;
  AllocateState(&keyframe);
  if (keyframe.state) std::memcpy(keyframe.state, stream.data, keyframe.size);
  replay->keyframes.push_back(keyframe);
}

// Adds a keyframe at the start, one every now and then, and one at the end.
void BoardReplayRecordStep(BoardReplay* replay) {
  if (TimerIsPaused()) return;
  const bool ends = replay->stop_requested;
  ReplayRecordFrame(replay);
  if (!ends && replay->keyframe_time != 0 &&
      TimerGetRawTime() - replay->keyframe_time < kKeyframeInterval)
    return;
  BoardReplayAddKeyframe(replay);
  replay->keyframe_time = TimerGetRawTime();
}

void BoardReplayPlaybackStep(BoardReplay* replay) {
  if (TimerIsPaused()) return;
  ReplayPlaybackFrame(replay);
  const auto& keyframes = replay->keyframes;
  const auto was_played = [&](uint32_t keyframe) {
    return keyframe < keyframes.size() && keyframes[keyframe].frame + 1 == replay->frame;
  };
  if (was_played(replay->next_keyframe)) ++replay->next_keyframe;
  const uint32_t last = keyframes.size() - 1;
  if (replay->frame != replay->ticks.size() || !was_played(last)) return;
  // The clock ended this game before the board had settled, so its last state is put in place.
  RestoreBoard(replay, keyframes[last]);
  replay->Stop();
}

void JumpTo(BoardReplay* replay, uint32_t index) {
  const ReplayKeyframe& keyframe = replay->keyframes[index];
  TimerRestoreSnapshot(keyframe.clock);
  replay->Seek(keyframe.frame);
  RestoreBoard(replay, keyframe);
  replay->next_keyframe = index + 1;
}
// The last keyframe has only just been passed, so this goes to the one before it.
void BoardReplayStepBack(BoardReplay* replay) {
  const uint32_t next = replay->next_keyframe;
  if (!replay->keyframes.empty()) JumpTo(replay, next < 2 ? 0 : next - 2);
}
void BoardReplayStepForward(BoardReplay* replay) {
  if (replay->next_keyframe < replay->keyframes.size()) JumpTo(replay, replay->next_keyframe);
}

void BoardReplayOnModeChange(BoardReplay* replay, ReplayState state) {
  if (state == ReplayState::kRecording) {
    BoardReplayClearKeyframes(replay);
    replay->keyframe_time = 0;
    replay->cursor_follows = CursorFollows();
  } else if (state == ReplayState::kPlaying) {
    replay->own_cursor_follows = CursorFollows();
    SetSaveOption(SaveData::kCursorFollows, replay->cursor_follows == 1u);
    if (!replay->keyframes.empty()) RestoreBoard(replay, replay->keyframes[0]);
    replay->next_keyframe = 1u;
  }
}

void BoardReplayStop(BoardReplay* replay) {
  if (replay->state == ReplayState::kPlaying)
    SetSaveOption(SaveData::kCursorFollows, replay->own_cursor_follows == 1u);
  ReplayStop(replay);
}

void BoardReplayReset(BoardReplay* replay) {
  ReplayClear(replay);
  replay->next_keyframe = 0u;
  BoardReplayClearKeyframes(replay);
}

bool SerializeKeyframe(ReplayKeyframe* keyframe, Archive* archive) {
  Serialize(archive, &keyframe->frame);
  SerializeBytes(archive, &keyframe->clock, sizeof keyframe->clock);
  keyframe->size = SerializeCount(archive, keyframe->size, 1);
  if (archive->IsReading()) AllocateState(keyframe);
  return SerializeBytes(archive, keyframe->state, keyframe->size);
}

bool SerializeKeyframes(Archive* archive, Vector<ReplayKeyframe>* keyframes) {
  constexpr uint32_t kSmallest = 56;  // in a file
  const uint32_t count =
      SerializeCount(archive, archive->IsReading() ? 0 : keyframes->size(), kSmallest);
  if (archive->IsReading()) {
    if (count == 0) return true;
    for (uint32_t i = count; i < keyframes->size(); ++i) FreeState(&(*keyframes)[i]);
    keyframes->resize(count);
  }
  for (ReplayKeyframe& keyframe : *keyframes) SerializeKeyframe(&keyframe, archive);
  return true;
}

// Old recordings have neither the mark at their start nor the option.
bool BoardReplaySerialize(BoardReplay* replay, Archive* archive) {
  constexpr uint32_t kNewForm = 0xFFFFFFFF;
  Be<uint32_t> form = kNewForm;
  Serialize(archive, &form);
  if (form == kNewForm)
    Serialize(archive, &replay->cursor_follows);
  else
    archive->stream->Seek(-4, SeekOrigin::kCurrent);
  ReplaySerialize(replay, archive);
  SerializeKeyframes(archive, &replay->keyframes);
  if (archive->stream && !archive->IsReading()) replay->mark = BoardReplay::kComplete;
  Serialize(archive, &replay->mark);
  return SerializeList(archive, &replay->themes);
}

}  // namespace

BoardReplay::~BoardReplay() { BoardReplayClearKeyframes(this); }

void BoardReplay::RestoreInitial(PlayBoard* board) {
  this->board = board;
  if (!keyframes.empty()) RestoreBoard(this, keyframes[0]);
}

bool BoardReplay::IsIncomplete() const { return mark != kComplete; }

GUEST_ALIAS(0x82138C00, BoardReplayConstruct, guest::Construct<BoardReplay>);
GUEST_ALIAS(0x82139100, BoardReplayDeletingDtor, guest::Delete<BoardReplay>);
GUEST_ALIAS(0x82138028, BoardReplayRestoreInitial, BoardReplay::RestoreInitial);
GUEST_FUNCTION(0x82139368, BoardReplayRecordStep);
GUEST_FUNCTION(0x82139258, BoardReplayAddKeyframe);
GUEST_FUNCTION(0x82137C00, BoardReplayPlaybackStep);
GUEST_FUNCTION(0x82137CC0, BoardReplayStepBack);
GUEST_FUNCTION(0x82137E88, BoardReplayStepForward);
GUEST_FUNCTION(0x82138CB8, BoardReplayOnModeChange);
GUEST_FUNCTION(0x82137AB8, BoardReplayStop);
GUEST_FUNCTION(0x82138928, BoardReplayReset);
GUEST_FUNCTION(0x82139170, BoardReplaySerialize);
GUEST_ALIAS(0x82137A90, BoardReplayIsIncomplete, BoardReplay::IsIncomplete);
GUEST_FUNCTION(0x82138998, BoardReplayClearKeyframes);
GUEST_FUNCTION(0x82138130, SerializeKeyframe);
GUEST_FUNCTION(0x82138EB0, SerializeKeyframes);
GUEST_ALIAS(0x82137A38, KeyframeAllocData, AllocateState);
GUEST_TABLE(BoardReplay, 0x8200E200, {kGetClassRecord, Fn<GetClassRecord<0x826A0434>>},
            {kClear, Fn<BoardReplayReset>}, {kStop, Fn<BoardReplayStop>},
            {kSerialize, Fn<BoardReplaySerialize>}, {kRecordFrame, Fn<BoardReplayRecordStep>},
            {kPlaybackFrame, Fn<BoardReplayPlaybackStep>},
            {kOnStateChanged, Fn<BoardReplayOnModeChange>}, {kStepBack, Fn<BoardReplayStepBack>},
            {kStepForward, Fn<BoardReplayStepForward>});

}  // namespace tavrin
