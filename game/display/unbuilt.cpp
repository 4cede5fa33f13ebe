#include "game/display/frame_presenter.h"
#include "guest/log.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void CreatePresenterOverlay(FramePresenter*) { UNBUILT(); }
[[gnu::weak]] void ShowPresenterOverlay() { UNBUILT(); }
[[gnu::weak]] void HidePresenterOverlay() { UNBUILT(); }
[[gnu::weak]] void SetPresenterOverlayFlag(bool) { UNBUILT(); }
[[gnu::weak]] void SetupPresenterScene(FramePresenter*) { UNBUILT(); }
[[gnu::weak]] void UpdateStatisticsTexts(FramePresenter*) {}

}  // namespace tavrin
