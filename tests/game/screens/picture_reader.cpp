#include "tests/game/screens/picture_reader.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <vector>

#include "game/data/string_table.h"
#include "game/display/display_scene.h"
#include "game/frontend/start_settings.h"
#include "game/profile/language.h"
#include "game/render/context_names.h"
#include "game/render/font.h"
#include "game/render/frame.h"
#include "game/render/render_context.h"
#include "game/render/render_target_set.h"
#include "game/scene/text_element.h"
#include "game/ui/display_panel_list.h"
#include "runtime/file_system.h"

namespace tests {

using namespace tavrin;

namespace {

constexpr title::Global<Vector<RefPtr<RenderContext>>> kContexts{0x82703AA4};

struct Letter {
  long line;
  float start, end, blank;  // its place, and how wide a blank is
  char character;
};

Letter ReadLetter(const Font& font, const DrawRecord& draw) {
  constexpr float kLinesInPicture = 100, kBlank = 4;
  const Matrix& place = draw.model_view;
  const float scale = place.m[0][0], start = place.position().x;
  const GlyphMetrics& glyph = font.metrics[+draw.section];
  const Be<uint16_t>* const glyphs = font.map;  // by character, counted from 1
  return {std::lround(-place.position().y * kLinesInPicture), start,
          start + (glyph.width + glyph.after + font.spacing) * scale, kBlank * scale,
          static_cast<char>(std::find(glyphs, glyphs + font.last, draw.section + 1) - glyphs)};
}

}  // namespace

PictureReader::PictureReader() {
  for (const char* const target : {kMainTarget, kSceneTarget})
    ShareResource(new RenderTargetSet(1280, 720, 0), target);
  RegisterRenderContext(GetOrCreateResource<RenderContext>(kFlatContext).get());
  auto& files = kiv::filesystem::GetFileSystem();
  files.RegisterSymbolicLink("data", "game:\\data");  // whose folders the game lists
  PreloadPanels("data\\panels\\", true);
}
PictureReader::~PictureReader() { kiv::filesystem::GetFileSystem().Unregister("data"); }

std::string PictureReader::Read() {
  UpdateDisplayPanels();
  GfxBeginFrame();
  std::vector<Letter> letters;
  for (const auto& context : *kContexts) {
    for (const DrawRecord* const draw : context->records[GetWriteBufferIndex()]) {
      const auto owner = draw->owner.Lock();
      const bool is_letter = owner && owner->table == guest::virtual_table<Font>.address();
      if (is_letter && draw->colour.a > 0.1f)
        letters.push_back(ReadLetter(*static_cast<const Font*>(owner.get()), *draw));
    }
  }
  std::ranges::stable_sort(
      letters, {}, [](const Letter& letter) { return std::tuple(letter.line, letter.start); });
  std::string text;
  const Letter* before = nullptr;
  for (const Letter& letter : letters) {
    const float gap = before ? letter.start - before->end : 0;
    if (before && letter.line != before->line)
      text += '\n';
    else if (gap > letter.blank)
      text += gap > 10 * letter.blank ? " | " : " ";
    text += letter.character;
    before = &letter;
  }
  return text;
}

}  // namespace tests
