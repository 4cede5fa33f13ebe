#include "tests/game/render/render_scene.h"

#include "game/core/globals.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/device.h"
#include "game/render/frame.h"
#include "game/render/gfx.h"
#include "game/render/quad.h"
#include "runtime/file_system.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

bool DrawPicture(Picture* picture) {
  const bool opaque = picture->material->vectors[0].w == 1.0f;
  GfxPushMatrix(MatrixStack::kModelView);
  GfxMultMatrix(MatrixStack::kModelView, picture->local);
  GfxSetBlendMode(opaque ? BlendMode::kOpaque : BlendMode::kAlpha);
  GfxSetHalfPixel(true);
  GfxSubmitToCurrent(picture, picture->square->GetPart(0), 0, picture->effect.get(),
                     picture->material.get(), 0, false);
  GfxPopMatrix(MatrixStack::kModelView);
  return picture->active;
}

}  // namespace

GUEST_TABLE(Picture, 0, {kDraw, Fn<DrawPicture>});

RenderScene::RenderScene(uint32_t width, uint32_t height, bool captures)
    : width(width),
      height(height),
      offscreen_(static_cast<int>(width), static_cast<int>(height), captures) {
  kiv::filesystem::GetFileSystem().RegisterDevice("game:", tests::TitleFolder());
  InitTimers();
  const console::PresentationParameters parameters{};
  Ptr<console::Device> device;
  console::CreateDevice(0, 1, nullptr, 1, &parameters, &device);
  SetWrapperDevice(device);
  front_ = new GpuSurface(width, height, 1, 0, 0x28280106, 0);
  SetGraphicsDevice(device, front_->GetTexture());
  effect_ = GetOrLoadResource<RenderResource>("data\\effects\\sprite.fx", true);
  square_ = GetSharedQuad("square", {{0, 0}, {1, 1}});
}

RenderScene::~RenderScene() {
  pictures_.clear();
  square_ = nullptr;
  effect_ = nullptr;
  front_ = nullptr;
  ReleaseGlobals();  // with the device
  kiv::filesystem::GetFileSystem().Unregister("game:");
}

void RenderScene::Frame() {
  UpdateTimers();
  GfxBeginFrame();
  GfxEndFrame();
}

tests::Picture RenderScene::Capture(int frames) {
  for (; frames > 0; --frames) Frame();
  return offscreen_.Capture();
}

RefPtr<GpuSurface> RenderScene::MakeTexture(uint32_t width, uint32_t height) {
  return new GpuSurface(width, height, 1, 0, 0x28280186, 0);
}

RefPtr<RenderTargetSet> RenderScene::MakeTarget(uint32_t width, uint32_t height) {
  RefPtr<RenderTargetSet> target = new RenderTargetSet(width, height, 0x18280186);
  target->depth_format = 0x2D200196u;
  target->CompleteLoad();
  return target;
}

RefPtr<Camera> RenderScene::MakeFlatCamera(float width, float height) {
  RefPtr<Camera> camera = new Camera;
  camera->SetPerspective(1, 1, 2, width / height);  // for the aspect
  const Vector2 centre(width / 2, height / 2);
  camera->SetOrthographic(centre, height, -10, 10);
  return camera;
}

RefPtr<RenderContext> RenderScene::MakeContext(uint32_t priority, RenderTargetSet* target,
                                               Camera* camera) {
  RefPtr<RenderContext> context = new RenderContext;
  context->priority = priority;
  context->SetTarget(target);
  context->SetCamera(camera);
  RegisterRenderContext(context.get());
  return context;
}

Picture* RenderScene::Show(RenderContext* context, Float3 place, Float2 size, Float4 colour,
                           Texture* texture) {
  const RefPtr<Picture>& picture = pictures_.emplace_back(new Picture);
  picture->square = square_;
  picture->effect = effect_;
  picture->material->vectors[0] = colour;
  if (texture) picture->material->textures[0] = texture;
  picture->local.Translate({place.x, place.y, place.z});
  picture->local.Scale({size.x, size.y, 1});
  context->AddDrawable(picture.get());
  return picture.get();
}

}  // namespace tavrin
