#pragma once

#include <initializer_list>

#include "game/core/text.h"
#include "game/core/title.h"
#include "game/engine/named_object_base.h"

namespace tavrin {

// The labels of a switch.
inline constexpr title::Text kOffLabel{0x82004818}, kOnLabel{0x82004824};

// Label of one choice.
struct TuningOption {
  Text<40> text;
};
GUEST_SIZE(TuningOption, 40);

// A number that the game and its interface share by name: scores, settings, choices in menus.
struct TuningValue : Extends<TuningValue, NamedObject> {
  enum Kind : int32_t { kNumber = 0, kText = 1, kWideText = 2, kObject = 3, kChoice = 4 };

  TuningValue();

  Be<Kind> kind;  // +56
  // Panels are updated on a thread of their own, and look for a new time first.
  Atomic<double> change_time;  // +64: on the clock of the running program
  Be<double> unused_72;
  Atomic<double> value;                            // +80
  Be<double> minimum = title::Double{0x8202FAF0};  // no limits at first
  Be<double> maximum = title::Double{0x82007C38};
  // How it is shown. A wide text stands within the place of the other.
  struct Wide {
    char unused[40];
    WideText<40> text;
  };
  union {
    Text<120> text = {};  // +104
    Wide wide;
  };
  RefPtr<RefCountedObject> object;  // +224: a picture to show
  Vector<TuningOption> options;     // +228: a choice is the index of one

  // Keeps the new value within its limits.
  void Set(double to);
  void SetText(const char* text);
  void SetObject(RefCountedObject* object);
  // Writes the text again after any other change.
  void FormatText();

  // Makes it a choice of these labels: its value is the index of one.
  void SetOptions(std::initializer_list<const char*> labels);
};
GUEST_SIZE(TuningValue, 248);

// Sets a value that may be missing.
inline void SetValue(const RefPtr<TuningValue>& value, double to) {
  if (value) value->Set(to);
}

// All tuning values live until the end. Letter case doesn't matter.
RefPtr<TuningValue> FindTuningValue(const char* name);
RefPtr<TuningValue> GetOrCreateTuningValue(const char* name);
// Does nothing when there is one of this name.
void RegisterTuningValue(RefPtr<TuningValue> value);

}  // namespace tavrin
