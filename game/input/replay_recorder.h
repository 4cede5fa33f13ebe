#pragma once

#include "game/core/vector.h"
#include "game/engine/archive.h"
#include "game/engine/timer_table.h"
#include "game/input/pad_state.h"

namespace tavrin {

// The pad from a recorded frame on.
struct InputRecord {
  Be<uint32_t> frame;
  GamepadRecord gamepad;
};
GUEST_SIZE(InputRecord, 16);

enum class ReplayState : uint32_t { kIdle, kRecording, kPlaying };

// Keeps the steps of the game clock and the pad of the active user, frame by frame. Played back, it
// is the clock's source of time, so the game sees the same steps and the same buttons once more.
// Main thread only.
struct ReplayRecorder : Extends<ReplayRecorder, TimeSource> {
  static constexpr Slot<2, void()> kClear{};
  static constexpr Slot<3, void()> kStartRecording{};
  static constexpr Slot<4, void()> kFinishRecording{};
  static constexpr Slot<5, void()> kStartPlayback{};
  static constexpr Slot<6, void()> kStop{};
  static constexpr Slot<7, bool(Archive*)> kSerialize{};
  static constexpr Slot<8, void()> kUpdate{};
  static constexpr Slot<9, void()> kRecordFrame{};
  static constexpr Slot<10, void()> kPlaybackFrame{};
  static constexpr Slot<11, void(ReplayState)> kOnStateChanged{};
  static constexpr Slot<12, void()> kStepBack{};
  static constexpr Slot<13, void()> kStepForward{};

  ~ReplayRecorder();

  TimerSnapshot start;         // +48: the clock when the recording began
  TimerSnapshot last_frame;    // +96: and after the last frame, from where a pause goes on
  Vector<Be<uint32_t>> ticks;  // +144: steps of the clock
  Vector<InputRecord> inputs;  // +160: only where something changed
  Be<ReplayState> state;       // +176
  Be<uint32_t> next_input;     // +180: for playing, like the next three
  Be<uint32_t> frame;          // +184: the one that is due
  Ptr<GamepadRecord> gamepad;  // +188: the pad as it is now, or null
  Be<bool> stop_requested;     // +192: after the next frame
  Be<bool> paused;             // +193
  // The themes that the game went through, as the viewer may own others. Empty in older recordings.
  Vector<Be<uint8_t>> themes;  // +196
  Be<uint32_t> padding_212;

  void Clear() { Virtual(kClear); }
  void StartRecording() { Virtual(kStartRecording); }
  void FinishRecording() { Virtual(kFinishRecording); }
  void StartPlayback() { Virtual(kStartPlayback); }
  void Stop() { Virtual(kStop); }
  bool Serialize(Archive* archive) { return Virtual(kSerialize, archive); }
  // Once a frame, after the pads were read.
  void Update() { Virtual(kUpdate); }
  void RecordFrame() { Virtual(kRecordFrame); }
  void PlaybackFrame() { Virtual(kPlaybackFrame); }

  // For derived classes.
  void OnStateChanged(ReplayState now) { Virtual(kOnStateChanged, now); }
  void StepBack() { Virtual(kStepBack); }
  void StepForward() { Virtual(kStepForward); }

  int32_t LastFrame() const;
  // Goes on playing there. The caller puts back the state of the game.
  void Seek(uint32_t frame);

  // False when there is no such file. What is missing in it is left out.
  bool LoadFromFile(const char* path);
  bool LoadFromStream(Stream* stream);

  void SaveToFile(const char* path);
  // Writes or reads, whichever way the stream works.
  bool SerializeThrough(Stream* stream);
  uint32_t GetSerializedSize();
};
GUEST_SIZE(ReplayRecorder, 216);

// For derived classes, which call these from their own functions for the slots of the same names.
void ReplayClear(ReplayRecorder* recorder);
void ReplayStop(ReplayRecorder* recorder);
bool ReplaySerialize(ReplayRecorder* recorder, Archive* archive);
void ReplayRecordFrame(ReplayRecorder* recorder);
void ReplayPlaybackFrame(ReplayRecorder* recorder);

}  // namespace tavrin
