#include "tests/game/render/recorded_draws.h"

#include "game/render/frame.h"
#include "game/render/gfx.h"
#include "game/render/render_object.h"
#include "game/render/render_resource.h"

namespace tavrin {

RecordedDraws::RecordedDraws() { *kCurrentRenderContext = context.get(); }
RecordedDraws::~RecordedDraws() { *kCurrentRenderContext = nullptr; }

const Vector<Ptr<DrawRecord>>& RecordedDraws::Draw(Drawable* drawable) {
  auto& records = context->records[GetWriteBufferIndex()];
  RecycleDrawRecords(&records);
  drawable->Draw();
  return records;
}

RefPtr<Font> MakePlainFont() {
  constexpr uint16_t kFirst = ' ', kLast = 'Z', kCount = kLast - kFirst + 1;
  const RefPtr<RenderObject> model = new RenderObject;
  MeshPart* const glyphs = model->GetPart(0);
  glyphs->ResizeSections(kCount);
  const RefPtr<RenderResource> effect = new RenderResource;
  for (MeshSection* glyph : glyphs->sections) glyph->effect = effect;
  model->SetReady(true);

  RefPtr<Font> font = new Font;
  font->AllocateMetrics(kCount);
  font->SetMetrics(0, 0, 4, 0);
  for (uint16_t i = 1; i < kCount; ++i) font->SetMetrics(i, 1, 7, 0);
  auto* const map = static_cast<Be<uint16_t>*>(TrackedNew((kLast + 1) * sizeof(uint16_t)));
  for (uint16_t i = 0; i <= kLast; ++i) map[i] = i < kFirst ? 0 : i - kFirst + 1;
  font->SetGlyphMap(map);
  font->SetUp(model, kFirst, kLast);
  font->line_height = 16;
  font->SetReady(true);
  return font;
}

}  // namespace tavrin
