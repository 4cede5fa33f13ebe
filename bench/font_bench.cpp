#include <benchmark/benchmark.h>

#include "game/engine/resource_cache.h"
#include "game/render/camera.h"
#include "game/render/font.h"
#include "game/render/frame.h"
#include "game/render/render_context.h"
#include "game/render/render_target_set.h"
#include "runtime/file_system.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

constexpr uint32_t kCount = 500;

// A page of text, as the interface draws it.
struct Page : Extends<Page, Drawable> {
  RefPtr<Font> font;
  WideText<kCount + 1> text;
};
bool DrawPage(Page* page) {
  Font* const font = page->font.get();
  BoundingBox box;
  font->MeasureWideText(page->text.c_str(), 0, &box, 1000);
  for (const WideUnit* place = page->text.c_str(); *place != u'\0'; ++place)
    font->DrawGlyph(*place, 0);
  return true;
}
GUEST_TABLE(Page, 0, {2, Fn<DrawPage>});

void DrawText(benchmark::State& state) {
  kiv::filesystem::GetFileSystem().RegisterDevice("game:", tests::TitleFolder());
  const RefPtr<RenderContext> context = new RenderContext;
  context->SetTarget(new RenderTargetSet(64, 64, 0));
  context->SetCamera(new Camera);
  RegisterRenderContext(context.get());
  const RefPtr<Page> page = new Page;
  page->font = new Font;
  page->font->SetFileName("data\\fonts\\text.fnt");
  page->font->BeginLoad();
  page->font->SetReady(true);
  std::u16string text;
  while (text.size() < kCount) text += u"TheGameIsOver! ";
  page->text = text;
  context->AddDrawable(page.get());
  for (auto _ : state) GfxBeginFrame();
}
BENCHMARK(DrawText)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tavrin
