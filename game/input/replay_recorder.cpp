#include "game/input/replay_recorder.h"

#include <algorithm>
#include <cstring>

#include "game/engine/active_user.h"
#include "game/engine/disk_file.h"
#include "game/input/motors.h"

namespace tavrin {
namespace {

constexpr uint32_t kTicksAfterTheEnd = 10'000;

void NoStep(ReplayRecorder*) {}
void NoStateChange(ReplayRecorder*, ReplayState) {}

// The pad as it is now would point at freed memory.
void DropRecords(ReplayRecorder* recorder) {
  recorder->gamepad = nullptr;
  recorder->ticks.clear();
  recorder->inputs.clear();
}

void SetState(ReplayRecorder* recorder, ReplayState state) {
  if (recorder->state == state) return;
  recorder->state = state;
  recorder->OnStateChanged(state);
}

void ShowPad(const ReplayRecorder* recorder) {
  constexpr GamepadRecord kNothing{};
  UpdatePlaybackPadState(recorder->gamepad ? recorder->gamepad.get() : &kNothing);
}

// Drops most buttons that were down before, so that each press lasts for one frame. Directions
// stay, as the cursor goes on while they are held.
uint16_t FreshButtons(const GamepadRecord& gamepad, const PadState& pad) {
  constexpr uint32_t kKept = kPadUp | kPadDown | kPadLeft | kPadRight | kPadY;
  const uint32_t held = pad.buttons & pad.previous_buttons & ~kKept;
  return static_cast<uint16_t>((gamepad.buttons ^ held) & ~kPadStart);
}

// The viewer's pad: one action a frame.
void ReplayHandleControls(ReplayRecorder* recorder) {
  const PadState* const pad = GetUserPadState(GetActiveUserIndex());
  if (pad->Pressed(kPadA)) {
    recorder->paused = !recorder->paused;
    if (recorder->paused) PadStopAllVibration();
  } else if (pad->Pressed(kPadB)) {
    recorder->Stop();
  } else if (pad->Pressed(kPadLeftShoulder)) {
    recorder->StepBack();
  } else if (pad->Pressed(kPadRightShoulder)) {
    recorder->StepForward();
  }
}

// Ticks of the frame that is due, for each of the clocks.
uint32_t ReplayGetFrameTicks(ReplayRecorder* recorder) {
  if (recorder->paused) return 0;
  if (recorder->frame < recorder->ticks.size()) return recorder->ticks[recorder->frame];
  recorder->Stop();
  return kTicksAfterTheEnd;
}

[[maybe_unused]] const auto kTimerAsks = TimeSource::next_ticks = [](TimeSource* source) {
  return uint64_t{ReplayGetFrameTicks(static_cast<ReplayRecorder*>(source))};
};

// The game goes on from where it was paused, however its clock was stepped meanwhile.
void ReplayOnTimerPause(ReplayRecorder* recorder) {
  if (!TimerIsPaused()) TimerSaveSnapshot(&recorder->last_frame);
}
void ReplayOnTimerResume(ReplayRecorder* recorder) {
  if (TimerIsPaused()) TimerRestoreSnapshot(recorder->last_frame);
}

void ReplayStartRecording(ReplayRecorder* recorder) {
  recorder->stop_requested = false;
  DropRecords(recorder);
  recorder->themes.clear();
  SetState(recorder, ReplayState::kRecording);
  TimerSaveSnapshot(&recorder->start);
}

void ReplayFinishRecording(ReplayRecorder* recorder) {
  if (recorder->state == ReplayState::kRecording) recorder->stop_requested = true;
}

void ReplayStartPlayback(ReplayRecorder* recorder) {
  SetState(recorder, ReplayState::kPlaying);
  recorder->next_input = recorder->frame = 0u;
  recorder->gamepad = nullptr;
  TimerRestoreSnapshot(recorder->start);
  SetTimeSource(recorder);
}

void ReplayUpdate(ReplayRecorder* recorder) {
  if (TimerIsPaused()) return;
  if (recorder->state == ReplayState::kPlaying)
    recorder->PlaybackFrame();
  else if (recorder->state == ReplayState::kRecording)
    recorder->RecordFrame();
  TimerSaveSnapshot(&recorder->last_frame);
}

}  // namespace

ReplayRecorder::~ReplayRecorder() {
  if (GetTimeSource() == this) SetTimeSource(nullptr);
}

void ReplayClear(ReplayRecorder* recorder) {
  recorder->ticks.clear();
  recorder->inputs.clear();
  recorder->frame = recorder->next_input = 0u;
}

void ReplayStop(ReplayRecorder* recorder) {
  SetTimeSource(nullptr);
  recorder->gamepad = nullptr;
  SetState(recorder, ReplayState::kIdle);
}

void ReplayRecordFrame(ReplayRecorder* recorder) {
  const uint32_t user = GetActiveUserIndex();
  InputRecord input{recorder->ticks.size(), *GetRawGamepad(user)};
  input.gamepad.buttons = FreshButtons(input.gamepad, *GetPadState(user));
  recorder->ticks.push_back(static_cast<uint32_t>(*TimerDeltaTicksPtr()));
  const auto& inputs = recorder->inputs;
  // The last record isn't played, so the end has one of its own.
  if (inputs.empty() || recorder->stop_requested ||
      std::memcmp(&inputs.back().gamepad, &input.gamepad, sizeof input.gamepad) != 0)
    recorder->inputs.push_back(input);
  if (recorder->stop_requested) SetState(recorder, ReplayState::kIdle);
}

void ReplayPlaybackFrame(ReplayRecorder* recorder) {
  const bool was_paused = recorder->paused;
  ReplayHandleControls(recorder);
  // In a frame without time nothing is played, and what was pressed before is only held. A viewer
  // who jumps during a pause sees the first frame there.
  if (was_paused && TimerGetRawDelta() == 0) return ShowPad(recorder);
  const auto& inputs = recorder->inputs;
  // The last record belongs to the end of the recording and isn't played.
  if (recorder->next_input + 1 < inputs.size() &&
      inputs[recorder->next_input].frame == recorder->frame)
    recorder->gamepad = &recorder->inputs[recorder->next_input++].gamepad;
  ShowPad(recorder);
  ++recorder->frame;
}

int32_t ReplayRecorder::LastFrame() const { return static_cast<int32_t>(ticks.size()) - 1; }

void ReplayRecorder::Seek(uint32_t frame) {
  this->frame = frame;
  // What changes with this frame is still to come, or a press would get lost.
  const InputRecord* const next =
      std::partition_point(inputs.begin(), inputs.end(),
                           [frame](const InputRecord& input) { return input.frame < frame; });
  next_input = static_cast<uint32_t>(next - inputs.begin());
  gamepad = nullptr;
  if (next != inputs.begin()) gamepad = &inputs[next_input - 1].gamepad;
  ShowPad(this);
}

bool ReplaySerialize(ReplayRecorder* recorder, Archive* archive) {
  SerializeBytes(archive, &recorder->start, sizeof recorder->start);
  return SerializeList(archive, &recorder->ticks) && SerializeList(archive, &recorder->inputs);
}

bool ReplayRecorder::LoadFromStream(Stream* stream) {
  DropRecords(this);
  SerializeThrough(stream);
  return true;
}

bool ReplayRecorder::LoadFromFile(const char* path) {
  DropRecords(this);
  DiskFile file;
  return file.Open(path, StreamMode::kRead) && LoadFromStream(&file);
}

void ReplayRecorder::SaveToFile(const char* path) {
  DiskFile file;
  if (file.Open(path, StreamMode::kWrite)) SerializeThrough(&file);
}

bool ReplayRecorder::SerializeThrough(Stream* stream) {
  Archive archive(stream);
  return Serialize(&archive);
}

uint32_t ReplayRecorder::GetSerializedSize() {
  Archive archive;
  Serialize(&archive);
  return archive.size;
}

GUEST_ALIAS(0x8221DD98, ReplayRecorderInit, guest::Construct<ReplayRecorder>);
GUEST_ALIAS(0x8221D260, ReplayRecorderDestroy, guest::Destruct<ReplayRecorder>);
GUEST_ALIAS(0x8221DC60, ReplayRecorderDelete, guest::Delete<ReplayRecorder>);
GUEST_FUNCTION(0x8221D3D8, ReplayClear);
GUEST_FUNCTION(0x8221D678, ReplayStartRecording);
GUEST_FUNCTION(0x8221C9C0, ReplayFinishRecording);
GUEST_FUNCTION(0x8221CCB8, ReplayStartPlayback);
GUEST_FUNCTION(0x8221CD30, ReplayStop);
GUEST_FUNCTION(0x8221E538, ReplaySerialize);
GUEST_FUNCTION(0x8221C9D8, ReplayUpdate);
GUEST_FUNCTION(0x8221E258, ReplayRecordFrame);
GUEST_FUNCTION(0x8221CD90, ReplayPlaybackFrame);
GUEST_FUNCTION(0x8221CA58, ReplayHandleControls);
GUEST_FUNCTION(0x8221CBA8, ReplayOnTimerResume);
GUEST_FUNCTION(0x8221CEA8, ReplayGetFrameTicks);
GUEST_ALIAS(0x8221CF60, ReplayLastFrameIndex, ReplayRecorder::LastFrame);
GUEST_ALIAS(0x8221CF88, ReplaySeek, ReplayRecorder::Seek);
GUEST_ALIAS(0x8221D490, ReplayLoadFromFile, ReplayRecorder::LoadFromFile);
GUEST_ALIAS(0x8221D5B8, ReplayLoadFromStream, ReplayRecorder::LoadFromStream);
GUEST_ALIAS(0x8221CBC0, SaveObjectToFile, ReplayRecorder::SaveToFile);
GUEST_ALIAS(0x8221CC70, SerializeThroughStream, ReplayRecorder::SerializeThrough);
GUEST_ALIAS(0x8221D070, GetSerializedSize, ReplayRecorder::GetSerializedSize);
GUEST_ALIAS(0x8221DF88, SerializeU32List, SerializeList<Be<uint32_t>>);
GUEST_ALIAS(0x8221E0E8, SerializeInputRecords, SerializeList<InputRecord>);
GUEST_TABLE(ReplayRecorder, 0x82030658, {kClear, Fn<ReplayClear>},
            {kStartRecording, Fn<ReplayStartRecording>},
            {kFinishRecording, Fn<ReplayFinishRecording>},
            {kStartPlayback, Fn<ReplayStartPlayback>}, {kStop, Fn<ReplayStop>},
            {kSerialize, Fn<ReplaySerialize>}, {kUpdate, Fn<ReplayUpdate>},
            {kRecordFrame, Fn<ReplayRecordFrame>}, {kPlaybackFrame, Fn<ReplayPlaybackFrame>},
            {kOnStateChanged, Fn<NoStateChange>}, {kStepBack, Fn<NoStep>},
            {kStepForward, Fn<NoStep>}, {kOnTimerPause, Fn<ReplayOnTimerPause>},
            {kOnTimerResume, Fn<ReplayOnTimerResume>});

}  // namespace tavrin
