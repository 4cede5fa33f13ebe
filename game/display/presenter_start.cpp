#include "console/time.h"
#include "game/display/display_scene.h"
#include "game/display/frame_presenter.h"
#include "game/display/graphics_startup.h"
#include "game/engine/app_state.h"
#include "game/engine/display_size.h"
#include "game/engine/preload.h"
#include "game/engine/timer_table.h"
#include "game/render/camera.h"
#include "game/render/context_names.h"
#include "game/render/draw_order.h"
#include "game/render/frame.h"
#include "game/render/render_resource.h"
#include "game/render/render_target_set.h"
#include "game/scene/particle_render_node.h"
#include "game/scene/screen_picture.h"

namespace tavrin {
namespace {

constexpr title::Text kSplashContext{0x82028334};
constexpr title::Float kFadeStep{0x820270B8};
constexpr int kFadeSteps = 100;

constexpr title::Text kEffectFolder{0x82028320};
constexpr title::Text kClearContext{0x82028300};

constexpr title::Text kPixelCamera{0x82028314};
constexpr title::Float kFieldOfView{0x82028310}, kNear{0x82009060}, kFar{0x820102B0};
constexpr title::Float kEyeX{0x82005594}, kEyeY{0x8202830C}, kEyeZ{0x8201948C};

// The game's frames don't run yet, so this runs them.
void FadeInFirstSplash(FramePresenter* presenter) {
  presenter->splash_context = AddDisplayPass(
      {.name = kSplashContext, .priority = draw_order::kSplash, .clears_colour = true});
  presenter->splash = new ScreenPicture;
  ScreenPicture* const splash = presenter->splash.get();
  splash->SetTextureByName(kFirstSplash);
  GfxEndFrame();
  presenter->splash_context->AddDrawable(splash);
  LockRenderContextList();
  for (int i = 0; i < kFadeSteps && IsRunning(); ++i) {
    UpdateTimers();
    splash->SetOpacity(kFadeStep * static_cast<float>(i));
    GfxBeginFrame();
    GfxEndFrame();
    console::SleepMilliseconds(5);
  }
  UnlockRenderContextList();
  presenter->splash_start = TimerNowSeconds();
}

void MakeCameras() {
  const auto width = static_cast<float>(GetScreenWidth());
  const auto height = static_cast<float>(GetScreenHeight());
  const auto pixels = GetOrCreateResource<Camera>(kPixelCamera);
  const Vector2 middle{width * 0.5f, height * 0.5f};
  pixels->SetOrthographic(middle, height, kFlatNear, kFlatFar);

  const auto scene = GetOrCreateResource<Camera>(kSceneCamera);
  const Vector2 centre{GetScreenAspect() * 0.5f, 0.5f};
  scene->SetOrthographic(centre, 1, kFlatNear, kFlatFar);
  scene->SetPerspective(kFieldOfView, kNear, kFar, GetScreenAspect());
  constexpr Vector3 kOrigin, kUp{0, 1, 0};
  scene->LookAt({kEyeX, kEyeY, kEyeZ}, kOrigin, kUp);
}

}  // namespace

RefPtr<RenderContext> AddDisplayPass(const DisplayPass& pass) {
  RefPtr<RenderContext> context = GetOrCreateResource<RenderContext>(pass.name);
  if (!context) ThrowOutOfMemory();
  context->SetCamera(FindResource<Camera>(pass.camera));
  context->SetTarget(FindResource<RenderTargetSet>(pass.target));
  context->priority = pass.priority;
  context->clears_colour = pass.clears_colour;
  context->clears_depth = pass.clears_depth;
  context->resolves = pass.resolves;
  context->enabled = pass.enabled;
  RegisterRenderContext(context.get());
  return context;
}

void FramePresenterStart(FramePresenter* presenter) {
  InitGraphics();
  FadeInFirstSplash(presenter);
  PreloadFolder<RenderResource>(kEffectFolder, false);
  MakeCameras();
  AddDisplayPass({.name = kClearContext,
                  .priority = draw_order::kClear,
                  .target = kSceneTarget,
                  .clears_colour = true,
                  .clears_depth = true,
                  .resolves = false});
  BuildSceneContexts();
  AddDisplayPass({.name = kFlatContext, .priority = draw_order::kFlat, .resolves = false});
  BuildFilterChain(presenter);
  BuildScreenEffectPass(presenter);
  BuildOverlayContexts(presenter);
  ParticleQuadBatchSetup();
}

GUEST_FUNCTION(0x821D53D0, FramePresenterStart);

}  // namespace tavrin
