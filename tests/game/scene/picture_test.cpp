#include <gtest/gtest.h>

#include "game/core/globals.h"
#include "game/display/graphics_startup.h"
#include "game/engine/display_size.h"
#include "game/engine/resource_cache.h"
#include "game/render/camera.h"
#include "game/render/display_settings.h"
#include "game/render/font.h"
#include "game/render/frame.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_target_set.h"
#include "game/scene/resource_node.h"
#include "game/scene/visual_b.h"
#include "runtime/file_system.h"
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
    LoadDisplaySettingsFile("");
    DisplaySettings& display = *GetDisplaySettings();
    display.width = kWidth;
    display.height = kHeight;
    for (int i = 0; i < 3; ++i)
      static_cast<console::Rectangle&>(display.tiling.tiles[i]) = {
          0, 128 * i, kWidth, std::min(128 * (i + 1), kHeight)};
    InitGraphics();
    context = GetOrCreateResource<RenderContext>("Test");
    context->camera = GetOrCreateResource<Camera>("Test");
    const Vector2 centre(GetScreenAspect() / 2, 0.5f);
    CameraSetOrthographic(context->camera.get(), &centre, 1, -50, 50);
    context->clears_colour = true;
    context->clear_colour = 0xFF1D4B3Au;
    RegisterRenderContext(context.get());
  }
  ~Pictures() override {
    ReleaseGlobals();
    kiv::filesystem::GetFileSystem().Unregister("game:");
  }

  // Recorded in one frame, drawn in the next one.
  tests::Picture Show() {
    for (int i = 0; i < 3; ++i) {
      GfxBeginFrame();
      GfxEndFrame();
    }
    return offscreen.Capture();
  }

  tests::Offscreen offscreen{kWidth, kHeight};
  RefPtr<RenderContext> context;
};

TEST_F(Pictures, ShowTextUnderAQuad) {
  const RefPtr<Label> label = new Label("data\\fonts\\text.fnt", u"Four of a kind? \u00C9t\u00E9!");
  MatrixTranslate(&label->local, 0.5f, 0.5f, 0);
  RenderContextAddDrawable(context.get(), label.get());
  const RefPtr<VisualB> quad = new VisualB;
  VisualBSetTextureByName(quad.get(), "data\\gfx\\white.dds");
  quad->quad = VisualB::Quad::kRight;
  quad->layer = 1;
  const Vector4 colour(0.9f, 0.6f, 0.1f, 0.5f);
  MaterialSetParamVec4(quad->material.get(), 0, &colour);
  RenderContextAddDrawable(context.get(), quad.get());
  tests::ExpectPicture(Show(), "text_and_quad");
}

}  // namespace
}  // namespace tavrin
