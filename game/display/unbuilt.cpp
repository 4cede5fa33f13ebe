#include "game/display/frame_presenter.h"
#include "guest/log.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void FramePresenterStart(FramePresenter*) { UNBUILT(); }
[[gnu::weak]] void FadeOutSplash(FramePresenter*) { UNBUILT(); }
[[gnu::weak]] void FadeInSplashImage(FramePresenter*, RefPtr<GpuSurface>) { UNBUILT(); }
[[gnu::weak]] void HideSplash(FramePresenter*) { UNBUILT(); }
[[gnu::weak]] void CreatePresenterOverlay(FramePresenter*) { UNBUILT(); }
[[gnu::weak]] void SetupPresenterScene(FramePresenter*) { UNBUILT(); }
[[gnu::weak]] void UpdateScreenEffects(FramePresenter*) { UNBUILT(); }

}  // namespace tavrin
