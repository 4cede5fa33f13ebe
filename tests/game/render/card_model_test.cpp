#include <gtest/gtest.h>

#include "game/core/globals.h"
#include "game/engine/timer_table.h"
#include "game/render/camera.h"
#include "game/render/device.h"
#include "game/render/frame.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_object.h"
#include "game/render/render_target_set.h"
#include "runtime/file_system.h"
#include "tests/gpu/offscreen.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

constexpr uint32_t kWidth = 320, kHeight = 180;

// Shows all of a model.
struct Model : Extends<Model, Drawable> {
  RefPtr<RenderObject> object;
};
bool DrawModel(Model* model) {
  GfxPushMatrix(MatrixStack::kModelView);
  GfxMultMatrix(MatrixStack::kModelView, &model->local);
  for (MeshPart* part : model->object->parts)
    for (uint32_t i = 0; i < part->sections.size(); ++i) {
      const MeshSection& section = *part->sections[i];
      const auto material = RenderObjectGetMaterial(model->object.get(), section.material);
      GfxSubmitToCurrent(model, part, i, section.effect.get(), material.get(), 0, false);
    }
  GfxPopMatrix(MatrixStack::kModelView);
  return true;
}
GUEST_TABLE(Model, 0, {2, Fn<DrawModel>});

struct CardModels : testing::Test {
  CardModels() {
    kiv::filesystem::GetFileSystem().RegisterDevice("game:", tests::TitleFolder());
    InitTimers();
    console::PresentationParameters parameters{};
    Ptr<console::Device> device;
    console::CreateDevice(0, 1, nullptr, 1, &parameters, &device);
    SetWrapperDevice(device);
    front = new GpuSurface(kWidth, kHeight, 1, 0, 0x28280106, 0);
    SetGraphicsDevice(device, front->GetTexture());

    const RefPtr<RenderTargetSet> target = new RenderTargetSet(kWidth, kHeight, 0x18280186);
    target->depth_format = 0x2D200196u;
    target->CompleteLoad();
    const RefPtr<Camera> camera = new Camera;
    CameraSetPerspective(camera.get(), 0.6f, 0.1f, 100, float{kWidth} / kHeight);
    const Vector3 eye(0, 0.5f, 3.2f), middle(0, 0, 0), up(0, 1, 0);
    CameraLookAt(camera.get(), &eye, &middle, &up);
    context->target = target;
    context->camera = camera;
    context->clears_colour = context->clears_depth = true;
    context->clear_colour = 0xFF1D3B2Fu;
    RegisterRenderContext(context.get());
  }
  ~CardModels() override {
    models.clear();
    context = nullptr;
    ReleaseGlobals();  // with the device
    kiv::filesystem::GetFileSystem().Unregister("game:");
  }

  void Show(const char* path, float x, float angle) {
    const RefPtr<Model> model = new Model;
    model->object = GetOrLoadResource<RenderObject>(path, true);
    MatrixTranslate(&model->local, x, 0, 0);
    MatrixRotateAxis(&model->local, angle, 0, 1, 0);
    RenderContextAddDrawable(context.get(), model.get());
    models.push_back(model);
  }

  const tests::Offscreen offscreen{kWidth, kHeight};
  RefPtr<GpuSurface> front;
  RefPtr<RenderContext> context = new RenderContext;
  std::vector<RefPtr<Model>> models;
};

TEST_F(CardModels, AreSeenFromAllSides) {
  Show("data\\models\\cards\\ace_spades.mdl", -1.1f, 0);
  Show("data\\models\\cards\\queen_hearts.mdl", 0, 1);
  Show("data\\models\\king.mdl", 1.1f, 3.0f);
  for (int frame = 0; frame < 2; ++frame) {
    GfxBeginFrame();
    GfxEndFrame();
  }
  tests::ExpectPicture(offscreen.Capture(), "card_models", 6);
}

}  // namespace
}  // namespace tavrin
