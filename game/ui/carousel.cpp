#include "game/ui/carousel.h"

#include <algorithm>
#include <cmath>

#include "game/core/cubic_curve.h"
#include "game/core/field.h"
#include "game/engine/timer_table.h"
#include "game/input/pad_state.h"
#include "game/render/gfx.h"

namespace tavrin {
namespace {

constexpr title::Double kPadDelay{0x82005580};  // seconds

void Translate(Float3 offset) {
  GfxTranslate(MatrixStack::kModelView, offset.x, offset.y, offset.z);
}

// How many steps the row still has to slide.
float SlideRest(Carousel* carousel) {
  const double moved = carousel->moved;
  if (moved == 0) return 0;
  const auto share =
      static_cast<float>((TimerNowSeconds() - std::abs(moved)) / carousel->slide_time);
  if (share < 1) return std::copysign(EvalSmoothCurve(1 - share), static_cast<float>(moved));
  carousel->moved = 0;
  return 0;
}

// Returns whether the item stays in the row.
bool DrawItem(Carousel* carousel, SceneNode* item, float distance, float weight) {
  item->SetOpacity(carousel->opacity * weight);
  GfxPushMatrix(MatrixStack::kModelView);
  const float front = distance < 1 ? EvalSmoothCurve(1 - distance) : 0;
  Translate(Float3(carousel->pop_out) * front);
  const float far_scale = carousel->far_scale;
  GfxScaleUniform(MatrixStack::kModelView, far_scale + (1 - far_scale) * front);
  const bool stays = item->Draw();
  GfxPopMatrix(MatrixStack::kModelView);
  return stays;
}

void CarouselDraw(Carousel* carousel) {
  auto& items = carousel->items;
  const Float3 step = carousel->step;
  const float front = static_cast<float>(carousel->current) - SlideRest(carousel);
  GfxPushMatrix(MatrixStack::kModelView);
  if (carousel->layout == Carousel::Layout::kCurrent)
    Translate(step * -front);
  else if (carousel->layout == Carousel::Layout::kCentred)
    Translate(step * (-0.5f * static_cast<float>(static_cast<int32_t>(items.size()) - 1)));
  for (uint32_t i = 0; i < items.size(); Translate(step)) {
    const float distance = std::abs(front - static_cast<float>(i)), window = carousel->window;
    const float weight =
        window == Carousel::kEverywhere ? 1 : 1 - std::clamp(distance - window, 0.0f, 1.0f);
    if (weight > 0 && !DrawItem(carousel, items[i].get(), distance, weight))
      items.erase(items.begin() + i);
    else
      ++i;
  }
  GfxPopMatrix(MatrixStack::kModelView);
}

}  // namespace

void Carousel::SetCurrent(int32_t index) {
  current = index < static_cast<int32_t>(items.size()) ? index : -1;
}

bool Carousel::Next() {
  const auto count = static_cast<int32_t>(items.size());
  if (count == 0 || current >= count - 1) return false;
  moved = TimerNowSeconds();
  ++current;
  return true;
}

bool Carousel::Previous() {
  if (current <= 0) return false;
  moved = -TimerNowSeconds();
  --current;
  return true;
}

RefPtr<SceneNode> Carousel::GetCurrentItem() const {
  const auto index = static_cast<uint32_t>(+current);
  return index < items.size() ? items[index] : nullptr;
}

Vector3 Carousel::ItemPosition(int32_t index) const {
  const Float3 origin = local.position(), step = this->step;
  const auto last = static_cast<float>(static_cast<int32_t>(items.size()) - 1);
  switch (layout) {
    case Layout::kCurrent:
      return origin + step * static_cast<float>(current - index);
    case Layout::kFirst:
      return origin + step * static_cast<float>(index);
    case Layout::kCentred:
      return origin + step * (static_cast<float>(index) - 0.5f * last);
  }
  return origin;
}

Vector3 Carousel::CurrentItemPosition() const { return ItemPosition(current); }

bool Carousel::HandlePad() {
  const PadState* const pad = GetActivePadState();
  const double now = TimerNowSeconds();
  if (now - pad_moved <= kPadDelay) return false;
  const float x = GetStickDirection(pad->left_stick).x;
  const bool by_stick = std::abs(x) > 0.5f;
  const bool back = by_stick ? x < 0 : pad->Pressed(kPadLeft);
  const bool forward = by_stick ? x > 0 : pad->Pressed(kPadRight);
  if (back) Previous();
  if (forward) Next();
  if (back || forward) pad_moved = now;
  return back || forward;
}

GUEST_ALIAS(0x821FC310, CarouselCtor, guest::Construct<Carousel>);
GUEST_ALIAS(0x821FC400, CarouselDestruct, guest::Destruct<Carousel>);
GUEST_ALIAS(0x821FC800, CarouselDelete, guest::Delete<Carousel>);
GUEST_ALIAS(0x821FBE08, CarouselSetCurrent, Carousel::SetCurrent);
GUEST_ALIAS(0x821FBE40, CarouselNext, Carousel::Next);
GUEST_ALIAS(0x821FBDB0, CarouselPrevious, Carousel::Previous);
GUEST_ALIAS(0x821FC210, CarouselGetCurrentItem, Carousel::GetCurrentItem);
GUEST_ALIAS(0x821FBEC8, CarouselItemPosition, Carousel::ItemPosition);
GUEST_ALIAS(0x821FC038, CarouselCurrentItemPosition, Carousel::CurrentItemPosition);
GUEST_ALIAS(0x821FBE00, CarouselSetItemValue, SetField<&Carousel::opacity>);
GUEST_FUNCTION(0x821FC470, CarouselDraw);
GUEST_ALIAS(0x821FC040, CarouselHandlePad, Carousel::HandlePad);
GUEST_TABLE(Carousel, 0x8202D3B0, {kDrawContent, Fn<CarouselDraw>},
            {kSetOpacity, Fn<SetField<&Carousel::opacity>>});

}  // namespace tavrin
