#include "game/screens/sample_title.h"

#include "console/gamepad.h"
#include "game/engine/resource_cache.h"
#include "game/render/font.h"

namespace tavrin {
namespace {

constexpr const char* kFonts[] = {"data\\fonts\\text.fnt", "data\\fonts\\title.fnt"};
// The keys stand in the same order as the buttons.
constexpr uint16_t kFirstButton = 0x80, kLastButton = 0x8A, kFirstKey = 0x91;

void SampleTitleUpdate(SampleTitle*, uint32_t /*frame*/) {
  const uint16_t shown = console::UsesFirstKeys() ? kFirstKey : kFirstButton;
  for (const char* const name : kFonts) {
    const RefPtr<Font> font = FindResource<Font>(name);
    if (!font || !font->IsReady() || !font->map) continue;
    for (uint16_t i = 0; i <= kLastButton - kFirstButton; ++i)
      font->map[kFirstButton + i] = static_cast<uint16_t>(shown + i - font->first + 1);
  }
}

}  // namespace

GUEST_TABLE(SampleTitle, 0, {kUpdate, Fn<SampleTitleUpdate>});

}  // namespace tavrin
