#include "game/render/font.h"

#include <cstring>

#include "game/core/field.h"
#include "game/core/title.h"
#include "game/engine/archive.h"
#include "game/engine/screen_registry.h"
#include "game/render/render_object.h"

namespace tavrin {
namespace {

constexpr title::Text kExtension{0x8202E598}, kClassName{0x82007D20};

void FontLoadFromFile(Font* font) {
  if (!font->named) return;
  const char* const extension = std::strrchr(font->name(), '.');
  if (extension && console::CompareNoCase(extension, kExtension) == 0)
    LoadGlyphFont(font->name(), font);
}

void FontLoadModelNow(Font* font) {
  if (font->model) font->model->Load(true);
}
void FontUnloadModel(Font* font) {
  if (font->model) font->model->CompleteUnload();
}
void FontNoOp(Font*) {}

void UseModel(Font* font, RefPtr<RenderObject> model) {
  if (model) {
    model->UpdateBounds();
    font->line_height = model->bounds.max.y - model->bounds.min.y;
    font->material = model->GetMaterial(0);
  }
  font->model = std::move(model);
}

// Writes, reads or measures the font. Glyph measures and the map aren't part of it.
void FontSerialize(Font* font, Archive* archive) {
  const bool reading = archive->IsReading();
  PathBuffer class_name(kClassName), name = font->name();
  Serialize(archive, &class_name);
  Serialize(archive, &name);
  font->SetName(name.c_str());
  Serialize(archive, &font->unused_348[0]);
  Serialize(archive, &font->unused_348[1]);
  Serialize(archive, &font->line_height);
  Serialize(archive, &font->spacing);
  Serialize(archive, &font->first);
  Serialize(archive, &font->last);
  const RefPtr<RenderObject> model = reading ? new RenderObject : font->model.get();
  if (model) RenderObjectSerialize(model.get(), archive);
  if (!reading) return;
  font->SetGlyphMap(nullptr);  // it was for other characters
  UseModel(font, model);
  font->SetReady(true);
}

}  // namespace

Font::~Font() {
  TrackedDelete(metrics);
  TrackedDelete(map);
  metrics = nullptr;
  map = nullptr;
  glyph_count = 0;
}

void Font::SetGlyphMap(Be<uint16_t>* map) {
  TrackedDelete(this->map);
  this->map = map;
}

void Font::AllocateMetrics(uint16_t count) {
  TrackedDelete(metrics);
  const size_t size = count * sizeof(GlyphMetrics);
  metrics = static_cast<GlyphMetrics*>(TrackedNew(size));
  glyph_count = metrics ? count : uint16_t{0};
  if (metrics) std::memset(metrics, 0, size);
}

void Font::SetMetrics(uint16_t glyph, int16_t before, int16_t width, int16_t after) {
  if (glyph < glyph_count) metrics[glyph] = {before, width, after};
}

void Font::SetUp(RefPtr<RenderObject> model, uint16_t first, uint16_t last) {
  this->first = first;
  this->last = last;
  UseModel(this, std::move(model));
}

GUEST_ALIAS(0x82206400, FontConstruct, guest::Construct<Font>);
GUEST_ALIAS(0x822064C0, FontDestroy, guest::Destruct<Font>);
GUEST_ALIAS(0x82206AA8, FontDeletingDestructor, guest::Delete<Font>);
GUEST_ALIAS(0x82206A10, FontCreate, Create<Font>);
GUEST_ALIAS(0x82206498, FontTypeNumber, GetKindOf<Font>);
GUEST_ALIAS(0x822064A0, FontClassInfo, GetClassRecord<0x826A251C>);
GUEST_FUNCTION(0x822065B8, FontLoadFromFile);
GUEST_ALIAS(0x82206678, FontSetup, Font::SetUp);
GUEST_FUNCTION(0x822067A0, FontSerialize);
GUEST_ALIAS(0x82204FC8, FontGetLineHeight, GetField<&Font::line_height>);
GUEST_ALIAS(0x82204FD0, FontSetGlyphMetrics, Font::SetMetrics);
GUEST_ALIAS(0x82205EE0, FontAllocGlyphMetrics, Font::AllocateMetrics);
GUEST_ALIAS(0x82206118, FontSetGlyphMap, Font::SetGlyphMap);
GUEST_FUNCTION(0x82205068, FontLoadModelNow);
GUEST_ALIAS(0x82205080, FontForwardToModel, FontUnloadModel);
GUEST_FUNCTION(0x8220507C, FontNoOp);
GUEST_TABLE(Font, 0x8202E518, {kGetClassRecord, Fn<GetClassRecord<0x826A251C>>},
            {kGetKind, Fn<GetKindOf<Font>>}, {kCompleteUnload, Fn<FontUnloadModel>},
            {kCompleteLoad, Fn<FontLoadModelNow>}, {kBeginLoad, Fn<FontLoadFromFile>},
            {kBeginUnload, Fn<FontNoOp>}, {kSerialize, Fn<FontSerialize>});

}  // namespace tavrin
