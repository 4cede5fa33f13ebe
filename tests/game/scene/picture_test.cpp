#include <gtest/gtest.h>

#include "game/core/globals.h"
#include "game/data/light_record.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/camera.h"
#include "game/render/device.h"
#include "game/render/font.h"
#include "game/render/frame.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_object.h"
#include "game/render/render_target_set.h"
#include "game/scene/resource_node.h"
#include "game/scene/visual_b.h"
#include "guest/heap.h"
#include "runtime/file_system.h"
#include "tests/game/render/recorded_draws.h"
#include "tests/gpu/offscreen.h"
#include "tests/title/title.h"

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
  GfxSetFlagAndColor(true, &label->colour);
  GfxSetModeWord(BlendMode::kAlpha);
  for (const WideUnit* place = label->text.c_str(); *place != u'\0'; ++place)
    FontDrawGlyph(label->font.get(), *place, label->layer);
  GfxSetModeWord(BlendMode::kOpaque);
  GfxSetFlagAndColor(false, &label->colour);
}
GUEST_TABLE(Label, 0, {3, Fn<DrawLabel>});

struct Pictures : testing::Test {
  Pictures() {
    kiv::filesystem::GetFileSystem().RegisterDevice("game:", tests::TitleFolder());
    InitTimers();
    console::PresentationParameters parameters{};
    Ptr<console::Device> device;
    console::CreateDevice(0, 1, nullptr, 1, &parameters, &device);
    SetWrapperDevice(device);
    front = new GpuSurface(kWidth, kHeight, 1, 0, 0x28280106, 0);
    SetGraphicsDevice(device, front->GetTexture());

    kLightAmbients[0] = {0.5f, 0.5f, 0.5f, 1};
  }
  ~Pictures() override {
    front = nullptr;
    nodes.clear();
    ReleaseGlobals();  // with the device
    kiv::filesystem::GetFileSystem().Unregister("game:");
  }

  static RefPtr<RenderContext> MakeContext(uint32_t height) {
    const RefPtr<RenderTargetSet> target = new RenderTargetSet(kWidth, height, 0x18280186);
    target->depth_format = 0x2D200196u;
    // The height of the screen is 1.
    const RefPtr<Camera> camera = new Camera;
    const Vector2 centre(0, 0);
    camera->aspect = float{kWidth} / kHeight;
    CameraSetOrthographic(camera.get(), &centre, 1, -50, 50);
    const RefPtr<RenderContext> context = new RenderContext;
    context->target = target;
    context->camera = camera;
    return context;
  }

  template <class T>
  T* Add(RenderContext* context, T* node, int32_t layer) {
    nodes.push_back(node);
    node->SetLayer(layer);
    RenderContextAddDrawable(context, node);
    return node;
  }
  // Five cards in a fan, a line of text and a half-transparent quad over a part of both.
  void AddScene(RenderContext* context) {
    auto* const sky = Add(context, new VisualB, -1);
    VisualBSetTextureByName(sky, "data\\gfx\\sky.dds");
    sky->blend = BlendMode::kOpaque;
    const char* const cards[] = {"ten_spades", "jack_spades", "queen_spades", "king_spades",
                                 "ace_spades"};
    for (int i = 0; i < 5; ++i) {
      auto* const card = Add(context, new ResourceNode, i);
      const std::string path = std::string("data\\models\\cards\\") + cards[i] + ".mdl";
      card->model = GetOrLoadResource<RenderObject>(path.c_str(), true);
      card->depth_test = 0;
      MatrixTranslate(&card->local, 0, -0.55f, 0);
      MatrixRotateAxis(&card->local, 0.28f * static_cast<float>(2 - i), 0, 0, 1);
      MatrixTranslate(&card->local, 0, 0.65f, 0);
      MatrixScaleUniform(&card->local, 0.42f);
    }
    auto* const label = Add(
        context,
        new Label("data\\fonts\\text.fnt", u"Royal flush! \u00C7a, c'est \u00E9l\u00E9gant."), 10);
    MatrixTranslate(&label->local, -0.55f, -0.45f, 0);
    auto* const quad = Add(context, new VisualB, 11);
    VisualBSetTextureByName(quad, "data\\gfx\\white.dds");
    quad->quad = VisualB::Quad::kRight;
    quad->blend = BlendMode::kAlpha;
    const Vector4 colour(0.9f, 0.6f, 0.1f, 0.5f);
    MaterialSetParamVec4(quad->material.get(), 0, &colour);
  }

  // What one frame records is drawn by the next one.
  void Run(int frames) {
    for (int i = 0; i < frames; ++i) {
      UpdateTimers();
      GfxBeginFrame();
      GfxEndFrame();
    }
  }

  const tests::Offscreen offscreen{kWidth, kHeight};
  RefPtr<GpuSurface> front;
  std::vector<RefPtr<SceneNode>> nodes;
};

TEST_F(Pictures, ShowCardsTextAndAQuad) {
  const auto context = MakeContext(kHeight);
  context->target->CompleteLoad();
  RegisterRenderContext(context.get());
  AddScene(context.get());
  Run(3);
  tests::ExpectPicture(offscreen.Capture(), "scene");

#if !defined(GUEST_ADDRESS_SANITIZER)  // keeps freed blocks for a while
  // It takes no more memory with each frame.
  const size_t use = guest::GetHeapUse().now;
  Run(50);
  EXPECT_EQ(guest::GetHeapUse().now, use);
#endif
}

// Three bands share the frame memory. The texture that gets them is put on the screen.
TEST_F(Pictures, AreTheSameInTiles) {
  constexpr int kTile = 128;
  const RefPtr<GpuSurface> texture = new GpuSurface(kWidth, kHeight, 1, 0, 0x28280186, 0);
  ResourceSetReady(texture.get(), true);
  const auto scene = MakeContext(kTile), screen = MakeContext(kHeight);
  const console::Rectangle tiles[] = {
      {0, 0, kWidth, kTile}, {0, kTile, kWidth, 2 * kTile}, {0, 2 * kTile, kWidth, kHeight}};
  RenderTargetSetTiling(scene->target.get(), 3, 0, 2, 0, tiles);
  scene->target->textures[0] = texture;
  for (const auto& context : {scene, screen}) {
    context->target->CompleteLoad();
    RegisterRenderContext(context.get());
  }
  AddScene(scene.get());
  auto* const shown = Add(screen.get(), new VisualB, 0);
  VisualBSetTexture(shown, texture);
  shown->blend = BlendMode::kOpaque;
  Run(3);
  tests::ExpectPicture(offscreen.Capture(), "scene");
}

TEST_F(Pictures, AreDrawnOnQuadsThatAllShare) {
  RecordedDraws draws;
  const RefPtr<VisualB> visual = new VisualB, other = new VisualB;
  for (int i = 0; i < 3; ++i) EXPECT_EQ(visual->quads[i].get(), other->quads[i].get());
  EXPECT_EQ(visual->effect.get(), other->effect.get());

  VisualBSetTexture(visual.get(), nullptr);
  EXPECT_TRUE(draws.Draw(visual.get()).empty());
  VisualBSetTextureByName(visual.get(), "data\\gfx\\white.dds");
  visual->quad = static_cast<VisualB::Quad>(3);
  EXPECT_TRUE(draws.Draw(visual.get()).empty());
  visual->quad = VisualB::Quad::kLeft;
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
