#include "console/time.h"
#include "game/core/cubic_curve.h"
#include "game/core/vector3.h"
#include "game/display/frame_presenter.h"
#include "game/engine/app_state.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_context.h"
#include "game/scene/screen_picture.h"

// The main thread changes how clearly the splash is seen, while the presenter goes on drawing it.
namespace tavrin {
namespace {

constexpr title::Float kStep{0x820270B8};
constexpr int kSteps = 100;

void Fade(FramePresenter* presenter, float from, float step) {
  for (int i = 0; i < kSteps && IsRunning(); ++i) {
    const float level = MulAdd(static_cast<float>(i), step, from);
    presenter->splash_opacity = EvalSmoothCurve(level);
    console::SleepMilliseconds(10);
  }
}

}  // namespace

void FramePresenter::FadeOutSplash() { Fade(this, 1, -kStep); }

void FramePresenter::FadeInSplashImage(RefPtr<GpuSurface> picture) {
  splash->SetTexture(picture);
  Fade(this, 0, kStep);
}

void FramePresenter::HideSplash() {
  FadeOutSplash();
  splash_context->enabled = false;
}

GUEST_ALIAS(0x821D04B8, FadeOutSplash, FramePresenter::FadeOutSplash);
GUEST_ALIAS(0x821D1AC0, FadeInSplashImage, FramePresenter::FadeInSplashImage);
GUEST_ALIAS(0x821D05E8, HideSplash, FramePresenter::HideSplash);

}  // namespace tavrin
