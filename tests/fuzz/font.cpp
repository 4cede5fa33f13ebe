// The file of a font, beside a page with its letters; then a text is measured with it.
#include "game/render/font.h"

#include "game/render/render_object.h"
#include "tests/folder.h"
#include "tests/fuzz/guest.h"

using namespace tavrin;

static void Run() {
  const RefPtr<Font> font = new Font;
  LoadGlyphFont("fuzz.fnt", font);
  if (!font->model) return;
  const WideUnit text[] = {u'A', u' ', u'z', u'\n', 0xFFFF, 0};
  BoundingBox box;
  font->MeasureWideText(text, 0, &box, 20);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const tests::GameFolder folder;
  static const bool written =
      (folder.Write("fuzz.dds", tests::ReadTitleFile("data/gfx/white.dds")), true);
  if (!written) return 0;
  folder.Write("fuzz.fnt", {reinterpret_cast<const char*>(data), size});
  tests::RunOnLoadedTitle([] {
    Run();
    DestroyAllPendingObjects();
  });
  return 0;
}
