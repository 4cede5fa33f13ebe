#include <gtest/gtest.h>

#include "game/data/light_record.h"
#include "game/engine/resource_cache.h"
#include "game/render/font.h"
#include "game/render/gfx.h"
#include "game/scene/resource_node.h"
#include "game/scene/screen_picture.h"
#include "game/scene/sprite.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"
#include "guest/heap.h"
#include "tests/game/render/recorded_draws.h"
#include "tests/game/render/render_scene.h"

// Scenes of the game's own objects, on their way from a context to the screen.
namespace tavrin {
namespace {

constexpr int kWidth = 640, kHeight = 360;

// A line of text that begins at the node's place.
struct Label : Extends<Label, SceneNode> {
  Label(const char* font, const char16_t* text)
      : font(GetOrLoadResource<Font>(font, true)), text(text) {
    depth_write = false;
    depth_test = 0;
  }
  RefPtr<Font> font;
  WideText<64> text;
  Colour colour{1, 1, 1, 1};
};
void DrawLabel(Label* label) {
  GfxScaleUniform(MatrixStack::kModelView, 1.0f / kHeight);
  GfxReplaceColour(label->colour);
  GfxSetHalfPixel(true);
  GfxSetBlendMode(BlendMode::kAlpha);
  for (const WideUnit* place = label->text.c_str(); *place != u'\0'; ++place)
    label->font->DrawGlyph(*place, label->layer);
  GfxSetBlendMode(BlendMode::kOpaque);
  GfxResetColour();
  GfxSetHalfPixel(false);
}
GUEST_TABLE(Label, 0, {kDrawContent, Fn<DrawLabel>});

struct Pictures : testing::Test {
  Pictures() { kLightAmbients[0] = {0.5f, 0.5f, 0.5f, 1}; }

  // Around the origin, with a screen that is 1 high.
  static RefPtr<RenderContext> MakeContext(uint32_t priority, RenderTargetSet* target) {
    const auto camera = RenderScene::MakeFlatCamera(kWidth, kHeight);
    const Vector2 centre(0, 0);
    camera->SetOrthographic(centre, 1, -50, 50);
    return RenderScene::MakeContext(priority, target, camera.get());
  }

  template <class T>
  T* Add(RenderContext* context, T* node, int32_t layer) {
    nodes.push_back(node);
    node->SetLayer(layer);
    context->AddDrawable(node);
    return node;
  }
  // Five cards in a fan, a line of text and a half-transparent quad over a part of both.
  void AddScene(RenderContext* context) {
    auto* const sky = Add(context, new ScreenPicture, -1);
    sky->SetTextureByName("data\\gfx\\sky.dds");
    sky->blend = BlendMode::kOpaque;
    const char* const cards[] = {"ten_spades", "jack_spades", "queen_spades", "king_spades",
                                 "ace_spades"};
    for (int i = 0; i < 5; ++i) {
      auto* const card = Add(context, new ResourceNode, i);
      const std::string path = std::string("data\\models\\cards\\") + cards[i] + ".mdl";
      card->model = GetOrLoadResource<RenderObject>(path.c_str(), true);
      card->depth_test = 0;
      card->local.Translate({0, -0.55f, 0});
      card->local.Rotate({0, 0, 1}, 0.28f * static_cast<float>(2 - i));
      card->local.Translate({0, 0.65f, 0});
      card->local.Scale(0.42f);
    }
    auto* const label = Add(
        context,
        new Label("data\\fonts\\text.fnt", u"Royal flush! \u00C7a, c'est \u00E9l\u00E9gant."), 10);
    label->local.Translate({-0.55f, -0.45f, 0});
    auto* const quad = Add(context, new ScreenPicture, 11);
    quad->SetTextureByName("data\\gfx\\white.dds");
    quad->quad = ScreenPicture::Quad::kRight;
    quad->blend = BlendMode::kAlpha;
    const Vector4 colour(0.9f, 0.6f, 0.1f, 0.5f);
    quad->material->SetVector(0, colour);
  }

  RenderScene scene{kWidth, kHeight};
  std::vector<RefPtr<SceneNode>> nodes;
};

TEST_F(Pictures, ShowCardsTextAndAQuad) {
  const auto context = MakeContext(10, scene.MakeTarget(kWidth, kHeight).get());
  AddScene(context.get());
  tests::ExpectPicture(scene.Capture(), "scene");

#if !defined(GUEST_ADDRESS_SANITIZER)  // keeps freed blocks for a while
  // It takes no more memory with each frame.
  scene.Frame();
  const size_t use = guest::GetHeapUse().now;
  for (int i = 0; i < 50; ++i) scene.Frame();
  EXPECT_EQ(guest::GetHeapUse().now, use);
#endif
}

// Three bands share the frame memory. The texture that gets them is put on the screen.
TEST_F(Pictures, AreTheSameInTiles) {
  constexpr int kTile = 128;
  const auto texture = scene.MakeTexture(kWidth, kHeight);
  texture->SetReady(true);
  const auto target = scene.MakeTarget(kWidth, kTile);
  target->textures[0] = texture;
  const console::Rectangle tiles[] = {
      {0, 0, kWidth, kTile}, {0, kTile, kWidth, 2 * kTile}, {0, 2 * kTile, kWidth, kHeight}};
  target->SetTiling(3, 0, 2, 0, tiles);
  target->CompleteLoad();
  const auto inner = MakeContext(10, target.get());
  AddScene(inner.get());
  const auto screen = MakeContext(20, scene.MakeTarget(kWidth, kHeight).get());
  auto* const shown = Add(screen.get(), new ScreenPicture, 0);
  shown->SetTexture(texture);
  shown->blend = BlendMode::kOpaque;
  tests::ExpectPicture(scene.Capture(), "scene");
}

// In a game these come and go; here all stand still in one frame.
TEST_F(Pictures, ShowTextsAndTintedPictures) {
  const auto context = MakeContext(10, scene.MakeTarget(kWidth, kHeight).get());
  auto* const band = Add(context.get(), new Visual, 0);
  band->SetTextureByName("data\\gfx\\white.dds");
  band->SetColour({0.1f, 0.2f, 0.4f, 0.5f});
  band->size = {1.8f, 0.4f};
  auto* const glow = Add(context.get(), new Sprite, 1);
  glow->SetTexture(GetOrLoadResource<GpuSurface>("data\\gfx\\panel_light.dds", true));
  glow->SetTint({1, 0.8f, 0.3f, 1});
  glow->size = {0.5f, 0.5f};
  glow->SetPosition({-0.6f, 0, 0});
  auto* const text = Add(context.get(), new TextElement, 2);
  text->SetFont(GetOrLoadResource<Font>("data\\fonts\\text.fnt", true).get());
  text->size = 1.0f / kHeight;
  text->wrap_width = 0.8f;
  text->colour = {1, 0.9f, 0.8f, 1};
  text->SetText("Lines break between words, and each of them stands in the middle");
  tests::ExpectPicture(scene.Capture(), "texts");
}

TEST_F(Pictures, AreDrawnOnQuadsThatAllShare) {
  RecordedDraws draws;
  const RefPtr<ScreenPicture> visual = new ScreenPicture, other = new ScreenPicture;
  for (int i = 0; i < 3; ++i) EXPECT_EQ(visual->quads[i].get(), other->quads[i].get());
  EXPECT_EQ(visual->effect.get(), other->effect.get());

  visual->SetTexture(nullptr);
  EXPECT_TRUE(draws.Draw(visual.get()).empty());
  const RefPtr<Sprite> sprite = new Sprite;
  sprite->SetTexture(nullptr);
  EXPECT_EQ(draws.Draw(sprite.get()).size(), 1u) << "it has a plain one of its own";
  visual->SetTextureByName("data\\gfx\\white.dds");
  visual->quad = static_cast<ScreenPicture::Quad>(3);
  EXPECT_TRUE(draws.Draw(visual.get()).empty());
  visual->quad = ScreenPicture::Quad::kLeft;
  visual->blend = BlendMode::kAdd;
  visual->SetOpacity(0.25f);
  const auto& records = draws.Draw(visual.get());
  ASSERT_EQ(records.size(), 1u);
  EXPECT_EQ(records[0]->part.get(), other->quads[1]->parts[0].get());
  EXPECT_EQ(records[0]->blend, BlendMode::kAdd);
  EXPECT_EQ(records[0]->material->vectors[0].w, 0.25f);
  EXPECT_EQ(draws.context->blend, BlendMode::kOpaque);
}

TEST_F(Pictures, ShowModelsInUnitSize) {
  RecordedDraws draws;
  const RefPtr<ResourceNode> node = new ResourceNode;
  EXPECT_TRUE(draws.Draw(node.get()).empty());
  node->model = GetOrLoadResource<RenderObject>("data\\models\\ace.mdl", true);
  node->model->bounds = {{0, 0, 0}, {1, 4, 2}};
  node->unit_size = true;
  node->single_part = true;
  node->part = 99u;
  EXPECT_TRUE(draws.Draw(node.get()).empty());
  node->part = 0u;
  const auto& records = draws.Draw(node.get());
  ASSERT_EQ(records.size(), node->model->parts[0]->sections.size());
  EXPECT_EQ(records[0]->model_view.m[0][0], 0.25f);
}

}  // namespace
}  // namespace tavrin
