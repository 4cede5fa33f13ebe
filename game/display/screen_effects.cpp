#include "game/display/screen_effects.h"

#include <algorithm>

#include "console/format.h"
#include "game/display/display_scene.h"
#include "game/display/frame_presenter.h"
#include "game/engine/timer_table.h"
#include "game/render/context_names.h"
#include "game/render/draw_order.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_resource.h"
#include "game/scene/screen_picture.h"

namespace tavrin {
namespace {

constexpr uint32_t kSlots = 2;  // one for each player, whose clock has the same number

constexpr title::Text kMaterialFormat{0x82027800}, kEffect{0x82027818};

constexpr title::Global<Vector2> kTargets{0x826A22C4}, kPositions{0x826A22D4};
constexpr title::Global<Be<float>> kStrengths{0x82702FC8};

constexpr title::Float kLowest{0x82001B24}, kHighest{0x82001958};
constexpr title::Double kSpeed{0x820049D0};  // in a second
constexpr title::Double kShortestWay{0x8200C010};
constexpr title::Float kStrengthScale{0x820270BC};

bool IsInRange(float coordinate) { return kLowest < coordinate && coordinate < kHighest; }

// A step towards the target, and there at last.
void MoveEffect(uint32_t slot) {
  const Float2 way = Float2(kTargets[slot]) - Float2(kPositions[slot]);
  const float distance = std::sqrt(MulAdd(way.y, way.y, way.x * way.x));
  if (distance < kShortestWay) return;
  const auto reach = static_cast<float>(TimerGetRawDelta(static_cast<Clock>(slot)) * kSpeed);
  kPositions[slot] = Float2(kPositions[slot]) + way * (1 / distance) * std::min(distance, reach);
}

}  // namespace

void SetEffectTarget(uint32_t slot, const Vector2& target) {
  if (slot < kSlots && IsInRange(target.x) && IsInRange(target.y)) kTargets[slot] = target;
}

float SetEffectStrength(uint32_t slot, float strength) {
  strength = strength < 1 ? std::max(strength, 0.0f) : 1;
  if (slot < kSlots) kStrengths[slot] = strength;
  return strength;
}

void ShowEffectVisuals(bool halves) {
  const auto presenter = FindPresenter();
  if (!presenter || !presenter->effects[0]) return;
  presenter->effects[0]->quad = halves ? ScreenPicture::Quad::kLeft : ScreenPicture::Quad::kWhole;
  if (presenter->effects[1]) presenter->effects[1]->visible = halves;
}

void UpdateScreenEffects(FramePresenter* presenter) {
  for (uint32_t slot = 0; slot < kSlots; ++slot) {
    MoveEffect(slot);
    const Vector4 values(kStrengths[slot] * kStrengthScale, kPositions[slot].x, kPositions[slot].y,
                         0);
    if (Material* const material = presenter->effect_materials[slot].get())
      material->SetVector(0, values);
  }
  if (presenter->effect_context)
    presenter->effect_context->enabled = kStrengths[0] != 0.0f || kStrengths[1] != 0.0f;
}

void BuildScreenEffectPass(FramePresenter* presenter) {
  const auto picture = FindResource<GpuSurface>(kMainTarget);
  const auto effect = GetOrLoadResource<RenderResource>(kEffect);
  presenter->effect_context = AddDisplayPass({.name = kScreenEffectsContext,
                                              .camera = kSceneCamera,
                                              .priority = draw_order::kFilters,
                                              .enabled = false});
  for (uint32_t slot = 0; slot < kSlots; ++slot) {
    Text<64> name;
    console::Format(name, kMaterialFormat, slot);
    const auto visual = MakeFilterPicture(
        {.material = name.c_str(), .effect = effect, .textures = {picture.get()}});
    presenter->effects[slot] = visual;
    presenter->effect_materials[slot] = visual->material;
    if (slot) {
      visual->quad = ScreenPicture::Quad::kRight;
      visual->visible = false;
    }
    presenter->effect_context->AddDrawable(visual.get());
  }
}

GUEST_FUNCTION(0x821D0410, SetEffectTarget);
GUEST_FUNCTION(0x821D0470, SetEffectStrength);
GUEST_FUNCTION(0x821D1BA8, ShowEffectVisuals);
GUEST_FUNCTION(0x821D29F0, BuildScreenEffectPass);

}  // namespace tavrin
