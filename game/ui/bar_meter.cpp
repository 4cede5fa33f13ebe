#include "game/ui/bar_meter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "game/engine/display_size.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/scene/sprite.h"

namespace tavrin {
namespace {

constexpr float kFullCircle = 2 * std::numbers::pi_v<float>;
constexpr float kLargestLength = 2;  // in screen heights; larger numbers are pixels

// Shows the old value until the pulse is over. Returns how far the colour has changed.
float Pulse(BarMeter* meter, const ImageSpec& style) {
  const double now = TimerNowSeconds();
  if (meter->pulse_start == 0) {
    meter->pulse_start = now;
    meter->value = 1;
    return 0;
  }
  const auto share = static_cast<float>((now - meter->pulse_start) / style.pulse_duration);
  if (share <= 1) return 1 - std::cos(kFullCircle * static_cast<float>(style.pulse_count) * share);
  meter->pulse_start = 0;
  meter->value = 0;
  return 0;
}

// Brings the value closer to the target. Returns how far the colour has changed.
float Follow(BarMeter* meter, const ImageSpec& style) {
  const float target = meter->target, value = meter->value;
  const auto seconds = static_cast<float>(TimerGetRawDelta());
  if (style.grows_slowly && target > value)
    meter->value = std::min(value + style.grow_rate * seconds, target);
  else if (style.pulses && (meter->pulse_start != 0 || target < value))
    return Pulse(meter, style);
  else if (style.shrinks_slowly && target < value)
    meter->value = std::max(value - style.shrink_rate * seconds, target);
  else
    meter->value = target;
  return 0;
}

// A bar grows from its position on.
Matrix Place(const ImageSpec& style, float length) {
  const float along = 0.5f * length, across = 0.5f * style.height;
  Matrix matrix = kIdentity;
  if (style.vertical) matrix.Rotate({0, 0, 1}, std::numbers::pi_v<float> / 2);
  matrix.position() = Vector3(style.position.x + (style.vertical ? across : along),
                              style.position.y + (style.vertical ? along : across), 0);
  return matrix;
}

void BarMeterUpdate(BarMeter* meter) {
  Sprite* const sprite = meter->sprite.get();
  if (!meter->style || !sprite) return;
  const ImageSpec& style = *meter->style;
  const float change = Follow(meter, style);
  const float length = meter->value * style.width;
  sprite->SetTexture(style.texture);
  sprite->SetLocal(Place(style, length));
  sprite->size = {length, style.height};
  sprite->SetShownPart(Vector2(meter->value, 1));
  const Float4 start = style.color, end = style.end_color;
  Float4 tint = start + (end - start) * change;
  tint.w = sprite->material->vectors[0].w;
  sprite->SetTint(tint);
}

void BarMeterSetLayer(BarMeter* meter, int32_t layer) {
  SceneNodeSetLayer(meter, layer);
  if (meter->sprite) meter->sprite->SetLayer(layer);
}
void BarMeterSetOpacity(BarMeter* meter, float opacity) {
  if (meter->sprite) meter->sprite->SetOpacity(opacity);
}

}  // namespace

BarMeter::BarMeter() : sprite(new Sprite) {
  if (!sprite) return;
  sprite->SetSecondTexture(kWhiteTexture);
  sprite->SetThirdTexture(kWhiteTexture);
  children.push_back(sprite);
}
BarMeter::~BarMeter() = default;

void BarMeter::SetValue(float value, bool at_once) {
  target = value;
  if (!at_once) return;
  this->value = value;
  pulse_start = 0;
}

void PrepareImage(ImageSpec* style) {
  style->texture = GetOrLoadResource<GpuSurface>(style->texture_name.c_str());
  if (std::abs(style->position.x) > kLargestLength) style->position.x *= kPixelX;
  if (std::abs(style->position.y) > kLargestLength) style->position.y *= kPixel;
  for (Be<float>* const length :
       {&style->width, &style->height, &style->grow_rate, &style->shrink_rate})
    if (*length > kLargestLength) *length *= kPixel;
}

GUEST_ALIAS(0x821E9130, ComponentCtorD, guest::Construct<BarMeter>);
GUEST_ALIAS(0x821E8BD8, BarMeterSetValue, BarMeter::SetValue);
GUEST_ALIAS(0x821E8FF8, BindNamedResourceTexture, PrepareImage);
GUEST_TABLE(BarMeter, 0x8202AFD8, {kDrawContent, Fn<BarMeterUpdate>},
            {kSetLayer, Fn<BarMeterSetLayer>}, {kSetOpacity, Fn<BarMeterSetOpacity>});

}  // namespace tavrin
