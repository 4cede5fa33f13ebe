#include "game/display/frame_presenter.h"
#include "game/engine/timer_table.h"
#include "game/render/frame.h"
#include "game/render/render_context.h"
#include "game/ui/display_panel_list.h"
#include "game/ui/hint_element.h"

namespace tavrin {
namespace {

constexpr int32_t kBehindTexts = -1000;
constexpr double kFirstHint = 0.5;  // seconds; a match is loaded within 0.4

// The title switches the model on by itself.
void ShowOverlay() {
  const auto presenter = FindPresenter();
  if (!presenter) return;
  presenter->CreateOverlay();
  if (presenter->overlay_context) presenter->overlay_context->enabled = true;
  // Most games are loaded before anybody could read a hint.
  if (presenter->overlay) presenter->overlay->next_time = TimerNowSeconds() + kFirstHint;
  GfxBeginFrame();  // what follows may keep the main thread busy
}

}  // namespace

void FramePresenter::CreateOverlay() {
  if (overlay) return;  // the first screen needed it already
  LoadHintTable();
  overlay = new HintElement;
  if (!overlay) return;
  overlay->SetLayer(kBehindTexts);
  overlay_context->AddDrawable(overlay.get());
}

void ShowPresenterOverlay() {
  ShowPresenterOverlayModel(true);
  ShowOverlay();
}

void HidePresenterOverlay() {
  const auto presenter = FindPresenter();
  if (!presenter) return;
  if (presenter->overlay_context) presenter->overlay_context->enabled = false;
  if (presenter->overlay) presenter->overlay->Reset();
  UpdateDisplayPanels();  // else the hint would stand over the game until their thread sees to it
}

void ShowPresenterOverlayModel(bool shows_model) {
  const auto presenter = FindPresenter();
  if (presenter && presenter->overlay) presenter->overlay->shows_model = shows_model;
}

GUEST_ALIAS(0x821D1C88, CreatePresenterOverlay, FramePresenter::CreateOverlay);
GUEST_ALIAS(0x821D1D88, ShowPresenterOverlay, ShowOverlay);
GUEST_FUNCTION(0x821D1E68, HidePresenterOverlay);
GUEST_ALIAS(0x821D1F30, SetPresenterOverlayFlag, ShowPresenterOverlayModel);

}  // namespace tavrin
