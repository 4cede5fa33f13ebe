#include "game/ui/value_display.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "console/format.h"
#include "game/core/cubic_curve.h"
#include "game/core/number_text.h"
#include "game/engine/display_size.h"
#include "game/engine/timer_table.h"
#include "game/ui/bar_meter.h"

namespace tavrin {
namespace {

constexpr title::Text kNumberFormat{0x820054D0};
constexpr double kTurn = 2 * std::numbers::pi;
constexpr float kDegree = std::numbers::pi_v<float> / 180;

void ShowText(TextElement* element, const char* text, bool is_key) {
  if (is_key)
    element->SetTextByKey(text);
  else
    element->SetText(text);
}

void ShowNumber(TextElement* element, int32_t number, bool raw) {
  Text<32> text;
  if (!raw)
    FormatNumberForRegion(number, text.data());
  else if (number)
    console::Format(text, kNumberFormat, number);
  element->SetText(text.c_str());
}

}  // namespace

void ScrollNode(SceneNode* node, const ScrollStep& scroll) {
  Float3 place = node->local.position();
  place.x = MulAdd(-scroll.seconds, std::fabs(scroll.speed), place.x);
  if (place.x < scroll.limit) place.x = scroll.end - scroll.limit + place.x;
  node->SetPosition(place);
}

void PixelsToUnits(Vector2* v) { *v = Float2(*v) * kPixel; }
void PixelsToUnits(Vector3* v) { *v = Float3(*v) * kPixel; }
void DegreesToRadians(Vector4* axis_angle) { axis_angle->w *= kDegree; }

void LinkTuningValue(const PathBuffer& name, RefPtr<TuningValue>* value) {
  if (!name.empty()) *value = GetOrCreateTuningValue(name.c_str());
}

void BuildMeter(LayoutMeter* record, SceneNode* parent) {
  const RefPtr<BarMeter> meter = new BarMeter;
  record->meter = meter;
  meter->style = &record->properties;
  LinkTuningValue(record->value_tuning, &record->value);
  meter->SetLayer(record->draw_order);
  meter->SetValue(1, false);
  parent->children.push_back(meter);
}

void ClearMeters(Vector<LayoutMeter>* meters) {
  for (const LayoutMeter& record : *meters)
    if (record.meter && record.meter->style == &record.properties) record.meter->style = nullptr;
  meters->clear();
}

void UpdateMeters(const Vector<LayoutMeter>& meters) {
  for (const LayoutMeter& record : meters)
    if (record.meter && record.value)
      record.meter->SetValue(static_cast<float>(record.value->value), false);
}

bool ShowTuningValue(const TuningValue* value, TextElement* element, bool raw_number,
                     bool text_is_key) {
  const int32_t number = ToInt(value->value);
  switch (value->kind) {
    case TuningValue::kText:
      ShowText(element, value->text.c_str(), text_is_key);
      return false;
    case TuningValue::kWideText:
      element->SetWideText(value->wide.text.c_str());
      return false;
    case TuningValue::kChoice:
      if (const uint32_t count = value->options.size())
        ShowText(element, value->options[static_cast<uint32_t>(number) % count].text.c_str(),
                 text_is_key);
      return false;
    default:
      ShowNumber(element, number, raw_number);
      return true;
  }
}

float FlashOpacity(const TuningValue* value, float flash_time) {
  const auto age = static_cast<float>(TimerNowSeconds() - value->change_time);
  return EvalSmoothCurve(1 - std::clamp(age / flash_time, 0.0f, 1.0f));
}

float PulseFactor(float amplitude, float rate) {
  // The clock may have run for weeks: as a float, it would move by jerks.
  const double angle = rate * TimerNowSeconds() * kTurn;
  return MulAdd(static_cast<float>(std::sin(angle)), amplitude, 1);
}

}  // namespace tavrin
