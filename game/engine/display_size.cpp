#include "game/engine/display_size.h"

#include "game/core/conversion.h"
#include "game/core/title.h"
#include "guest/function.h"

namespace tavrin {
namespace {

constexpr title::Global<guest::Be<int32_t>> kHeight{0x826A2420}, kWidth{0x826A2424};
constexpr title::Global<guest::Be<float>> kAspect{0x826A2428};

}  // namespace

int32_t GetScreenWidth() { return *kWidth; }
int32_t GetScreenHeight() { return *kHeight; }
float GetScreenAspect() { return *kAspect; }

int32_t ScreenFractionToPixels(float fraction) {
  return ToInt(fraction * static_cast<float>(GetScreenHeight()));
}
float ScreenSnapToPixelRows(float fraction) {
  return static_cast<float>(ScreenFractionToPixels(fraction)) /
         static_cast<float>(GetScreenHeight());
}

void SetScreenSize(int32_t width, int32_t height) {
  *kWidth = width;
  *kHeight = height;
  *kAspect = static_cast<float>(width) / static_cast<float>(height);
}

GUEST_FUNCTION(0x821F59A0, GetScreenWidth);
GUEST_FUNCTION(0x821F59B0, GetScreenHeight);
GUEST_FUNCTION(0x821F5990, GetScreenAspect);
GUEST_FUNCTION(0x821F5A10, ScreenFractionToPixels);
GUEST_FUNCTION(0x821F59C0, ScreenSnapToPixelRows);

}  // namespace tavrin
