#pragma once

#include "game/core/title.h"
#include "game/engine/named_object_base.h"

namespace tavrin {

struct ReplayRecorder;
struct TuningValue;

// Reads pads and keys once a frame, and lets the recording that runs do its part of the frame.
struct InputComponent : Extends<InputComponent, NamedObjectBase> {
  Ptr<ReplayRecorder> recorder;      // +136: not owned; set to null before it goes
  RefPtr<TuningValue> is_recording;  // +140: for developers to see
  RefPtr<TuningValue> unused_144;    // always off
};
GUEST_SIZE(InputComponent, 148);

// The name of the only one.
inline constexpr title::Text kInputComponent{0x82007EC0};

}  // namespace tavrin
