#include "game/display/frame_presenter.h"
#include "game/display/graphics_startup.h"
#include "game/display/screen_effects.h"
#include "guest/log.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

// The device is there; the display's scene isn't.
[[gnu::weak]] void FramePresenterStart(FramePresenter*) {
  InitGraphics();
  UNBUILT();
}
[[gnu::weak]] void FadeOutSplash(FramePresenter*) { UNBUILT(); }
[[gnu::weak]] void FadeInSplashImage(FramePresenter*, RefPtr<GpuSurface>) { UNBUILT(); }
[[gnu::weak]] void HideSplash(FramePresenter*) { UNBUILT(); }
[[gnu::weak]] void CreatePresenterOverlay(FramePresenter*) { UNBUILT(); }
[[gnu::weak]] void SetupPresenterScene(FramePresenter*) { UNBUILT(); }
[[gnu::weak]] void ShowPresenterOverlay() { UNBUILT(); }
[[gnu::weak]] void HidePresenterOverlay() { UNBUILT(); }
[[gnu::weak]] void SetPresenterOverlayFlag(bool) { UNBUILT(); }

[[gnu::weak]] void SetEffectTarget(uint32_t, const Vector2*) { UNBUILT(); }
[[gnu::weak]] float SetEffectStrength(uint32_t, float) { return UNBUILT(); }
[[gnu::weak]] void ShowEffectVisuals(bool) { UNBUILT(); }
[[gnu::weak]] void UpdateScreenEffects(FramePresenter*) { UNBUILT(); }

}  // namespace tavrin
