#include <gtest/gtest.h>

#include "game/engine/resource_cache.h"
#include "game/render/gfx.h"
#include "tests/game/render/render_scene.h"

namespace tavrin {
namespace {

// Shows all of a model.
struct Model : Extends<Model, Drawable> {
  RefPtr<RenderObject> object;
};
bool DrawModel(Model* model) {
  GfxPushMatrix(MatrixStack::kModelView);
  GfxMultMatrix(MatrixStack::kModelView, model->local);
  for (MeshPart* part : model->object->parts)
    for (uint32_t i = 0; i < part->sections.size(); ++i) {
      const MeshSection& section = *part->sections[i];
      const auto material = model->object->GetMaterial(section.material);
      GfxSubmitToCurrent(model, part, i, section.effect.get(), material.get(), 0, false);
    }
  GfxPopMatrix(MatrixStack::kModelView);
  return true;
}
GUEST_TABLE(Model, 0, {kDraw, Fn<DrawModel>});

struct CardModels : testing::Test {
  CardModels() {
    const RefPtr<Camera> camera = new Camera;
    camera->SetPerspective(0.6f, 0.1f, 100, 16.0f / 9);
    const Vector3 eye(0, 0.5f, 3.2f), middle(0, 0, 0), up(0, 1, 0);
    camera->LookAt(eye, middle, up);
    context =
        scene.MakeContext(100, scene.MakeTarget(scene.width, scene.height).get(), camera.get());
    context->clears_colour = context->clears_depth = true;
    context->clear_colour = 0xFF1D3B2Fu;
  }

  void Show(const char* path, float x, float angle) {
    const RefPtr<Model> model = new Model;
    model->object = GetOrLoadResource<RenderObject>(path, true);
    model->local.Translate({x, 0, 0});
    model->local.Rotate({0, 1, 0}, angle);
    context->AddDrawable(model.get());
    models.push_back(model);
  }

  RenderScene scene;
  RefPtr<RenderContext> context;
  std::vector<RefPtr<Model>> models;
};

TEST_F(CardModels, AreSeenFromAllSides) {
  Show("data\\models\\cards\\ace_spades.mdl", -1.1f, 0);
  Show("data\\models\\cards\\queen_hearts.mdl", 0, 1);
  Show("data\\models\\cards\\king_clubs.mdl", 1.1f, 3.0f);
  tests::ExpectPicture(scene.Capture(), "card_models", 6);
}

}  // namespace
}  // namespace tavrin
