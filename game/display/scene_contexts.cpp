#include "game/display/display_scene.h"
#include "game/display/frame_presenter.h"
#include "game/render/context_names.h"
#include "game/render/draw_order.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_resource.h"
#include "game/scene/scene_node.h"

namespace tavrin {
namespace {

constexpr title::Text kFlatLayer{0x820279B0};
constexpr title::Text kWorldFront{0x82027A78}, kWorldTop{0x82027A50};
constexpr title::Text kRefractEffect{0x82027A5C};
constexpr title::Text kHintLayer{0x82028240}, kPresenterLayer{0x820280E8}, kTopmost{0x82028080};
constexpr uint32_t kSceneStage = 2;  // of the effect that looks through things

// Shows nothing itself.
struct PresenterNode : Extends<PresenterNode, SceneNode> {};

void BuildLayerContexts() {
  AddDisplayPass({.name = kObjectsContext,
                  .camera = kSceneCamera,
                  .priority = draw_order::kObjects,
                  .target = kSceneTarget});
  AddDisplayPass({.name = kFlatLayer,
                  .priority = draw_order::kFlatLayer,
                  .clears_depth = true,
                  .resolves = false});
}

// Things in front of the world can show it once more, bent or blurred.
void BuildSceneSurface() {
  const auto surface = MakeScreenTexture(kSceneSurface);
  AddDisplayPass({.name = kWorldFront,
                  .camera = kSceneCamera,
                  .priority = draw_order::kWorldFront,
                  .target = kSceneTarget,
                  .resolves = false});
  if (const auto effect = FindResource<RenderResource>(kRefractEffect))
    effect->SetStageTexture(kSceneStage, surface);
  AddDisplayPass({.name = kWorldTop,
                  .camera = kSceneCamera,
                  .priority = draw_order::kWorldTop,
                  .target = kSceneTarget,
                  .resolves = false});
}

void BuildSceneResolveContext() {
  const auto context =
      AddDisplayPass({.name = kWorldContext, .camera = kSceneCamera, .target = kSceneTarget});
  context->SetResolveTexture(FindResource<GpuSurface>(kSceneSurface));
}

void BuildOverlayContext(FramePresenter* presenter) {
  presenter->overlay_context = AddDisplayPass({.name = kHintLayer,
                                               .priority = draw_order::kHints,
                                               .clears_colour = true,
                                               .clears_depth = true,
                                               .enabled = false});
}

void BuildPresenterNode(FramePresenter* presenter) {
  presenter->node_context = AddDisplayPass({.name = kPresenterLayer,
                                            .priority = draw_order::kPresenter,
                                            .clears_depth = true,
                                            .enabled = false});
  presenter->node = new PresenterNode;
  presenter->node_context->AddDrawable(presenter->node.get());
}

void BuildTopContext(FramePresenter* presenter) {
  presenter->last_context = AddDisplayPass({.name = kTopmost,
                                            .priority = draw_order::kTopmost,
                                            .clears_depth = true,
                                            .resolves = false});
}

}  // namespace

void BuildSceneContexts() {
  BuildLayerContexts();
  BuildSceneSurface();
  BuildSceneResolveContext();
}

void BuildOverlayContexts(FramePresenter* presenter) {
  BuildOverlayContext(presenter);
  BuildPresenterNode(presenter);
  BuildTopContext(presenter);
}

GUEST_FUNCTION(0x821D2FF8, BuildLayerContexts);
GUEST_FUNCTION(0x821D31C8, BuildSceneSurface);
GUEST_FUNCTION(0x821D2E98, BuildSceneResolveContext);
GUEST_FUNCTION(0x821D51F0, BuildOverlayContext);
GUEST_FUNCTION(0x821D4BE0, BuildPresenterNode);
GUEST_FUNCTION(0x821D4AD8, BuildTopContext);
GUEST_TABLE(PresenterNode, 0x82027098);

}  // namespace tavrin
