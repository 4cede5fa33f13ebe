#pragma once

#include "game/render/font.h"
#include "game/render/render_context.h"

namespace tavrin {

// Records what drawables draw, without a device: for tests that look at draws, not pictures.
class RecordedDraws {
 public:
  RecordedDraws();
  ~RecordedDraws();

  // Lets it draw itself. The records are valid until the next call.
  const Vector<Ptr<DrawRecord>>& Draw(Drawable* drawable);

  const RefPtr<RenderContext> context = new RenderContext;
};

// A font that is loaded. Its characters from the blank to Z move the pen by 8 units, the blank by
// 4, and a line is 16 high.
RefPtr<Font> MakePlainFont();

}  // namespace tavrin
