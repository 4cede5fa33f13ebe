#include <cstring>

#include "game/core/title.h"
#include "game/engine/game_file.h"
#include "game/engine/resource_cache.h"
#include "game/render/font.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_object.h"
#include "game/render/render_resource.h"

// Reads a font from its file and the picture of its letters, which lies beside that.
namespace tavrin {
namespace {

constexpr title::Text kPageExtension{0x8202D4B8}, kGlyphEffect{0x8202EF68};

struct FontFile {
  // A letter's place in the page, from the upper left, and its measures.
  struct Glyph {
    Be<uint16_t> left, top, right, bottom;
    Be<uint16_t> before, width, end;  // the space after it begins at the width
    Be<uint16_t> unused_14;
  };

  bool Read(Stream* file);
  uint32_t glyph_count() const { return glyphs.size() - 1; }
  const Glyph& glyph(uint32_t index) const { return glyphs[index + 1]; }

  Be<uint32_t> header[5];
  Be<uint16_t> last;  // character
  Vector<Be<uint16_t>> map;
  Vector<Glyph> glyphs;  // the first isn't used
};
GUEST_SIZE(FontFile::Glyph, 16);

template <class T>
bool ReadList(Stream* file, Vector<T>* list, uint32_t count) {
  if (count > (file->GetSize() - file->Tell()) / sizeof(T)) return false;
  list->resize(count);
  return file->Read(list->data(), count * sizeof(T)) == count * sizeof(T);
}

bool FontFile::Read(Stream* file) {
  Be<uint32_t> count;
  return file->Read(header, sizeof header) == sizeof header &&
         file->Read(&last, sizeof last) == sizeof last && ReadList(file, &map, last + 1u) &&
         file->Read(&count, sizeof count) == sizeof count && count > 1 && count <= 0xFFFF &&
         ReadList(file, &glyphs, count);
}

RefPtr<GpuSurface> LoadPage(const char* font_path) {
  PathBuffer path;
  MakePathKey(font_path, &path);
  if (char* const extension = std::strrchr(path.data(), '.'))
    path = std::string(path.data(), extension).append(kPageExtension);
  const auto page = GetOrLoadResource<GpuSurface>(path.c_str(), true);
  // Another request for it may still wait for the loader.
  if (page && !page->IsReady()) page->Load(true);
  if (page && page->GetTexture()) return page;
  guest::LogError("%s has no letters: %s is missing or damaged", font_path, path.c_str());
  return nullptr;
}

struct GlyphVertex {
  Vector3 position, normal;
  Vector2 uv;
  Vector3 tangent, binormal;
};

// A strip of two triangles for each glyph.
void WriteVertices(VertexArray* vertices, const FontFile& file, const GpuSurface& page) {
  using enum VertexUsage;
  vertices->AddElement(kPosition, 0, VertexType::kFloat3, -1);
  vertices->AddElement(kNormal, 0, VertexType::kFloat3, -1);
  vertices->AddElement(kTexture, 0, VertexType::kFloat2, -1);
  vertices->AddElement(kTangent, 0, VertexType::kFloat3, -1);
  vertices->AddElement(kBinormal, 0, VertexType::kFloat3, -1);
  vertices->Resize(4 * file.glyph_count());

  auto* vertex = reinterpret_cast<GlyphVertex*>(vertices->data.get());
  if (!vertex) return;
  const auto page_width = static_cast<float>(page.width);
  const auto page_height = static_cast<float>(page.height);
  for (uint32_t i = 0; i < file.glyph_count(); ++i) {
    const FontFile::Glyph& glyph = file.glyph(i);
    for (const bool top : {false, true})
      for (const bool right : {false, true}) {
        const int x = right ? glyph.right : glyph.left, y = top ? glyph.top : glyph.bottom;
        *vertex++ = {{static_cast<float>(x - glyph.left), static_cast<float>(glyph.bottom - y), 0},
                     {0, 0, 1},
                     {static_cast<float>(x) / page_width, static_cast<float>(y) / page_height},
                     {1, 0, 0},
                     {0, 1, 0}};
      }
  }
}

RefPtr<RenderObject> MakeModel(const FontFile& file, GpuSurface* page) {
  RefPtr<RenderObject> model = new RenderObject;
  if (!model) return nullptr;
  model->materials[0]->SetTexture(0, page);
  MeshPart* const part = model->GetPart(0);
  part->primitive = PrimitiveType::kTriangleStrip;
  WriteVertices(&part->vertices, file, *page);
  const auto effect = GetOrLoadResource<RenderResource>(kGlyphEffect);
  part->ResizeSections(file.glyphs.size());
  for (uint32_t i = 0; i < file.glyph_count(); ++i) {
    MeshSection* const section = part->sections[i];
    section->first = 4 * i;
    section->count = 4u;
    section->effect = effect;
  }
  return model;
}

uint16_t FirstCharacter(const FontFile& file) {
  uint32_t character = file.map.size() - 1;
  while (character > 0 && file.map[character] != 1) --character;
  return static_cast<uint16_t>(character);
}

Be<uint16_t>* Copy(const Vector<Be<uint16_t>>& map) {
  const size_t size = map.size() * sizeof(Be<uint16_t>);
  void* const copy = TrackedNew(size);
  if (copy) std::memcpy(copy, map.data(), size);
  return static_cast<Be<uint16_t>*>(copy);
}

}  // namespace

void LoadGlyphFont(const char* path, RefPtr<Font> font) {
  GameFile stream;
  if (!stream.Open(path)) {
    guest::LogError("%s can't be opened", path);
    return;
  }
  FontFile file;
  if (!file.Read(&stream)) {
    guest::LogError("%s is damaged", path);
    return;
  }
  const auto page = LoadPage(path);
  if (!page) return;
  const auto model = MakeModel(file, page.get());
  font->SetGlyphMap(Copy(file.map));
  font->AllocateMetrics(static_cast<uint16_t>(file.glyphs.size()));
  for (uint32_t i = 0; i < file.glyph_count(); ++i) {
    const FontFile::Glyph& glyph = file.glyph(i);
    font->SetMetrics(static_cast<uint16_t>(i), static_cast<int16_t>(glyph.before),
                     static_cast<int16_t>(glyph.width),
                     static_cast<int16_t>(glyph.end - glyph.width));
  }
  font->SetUp(model, FirstCharacter(file), file.last);
}

GUEST_FUNCTION(0x8220E990, LoadGlyphFont);

}  // namespace tavrin
