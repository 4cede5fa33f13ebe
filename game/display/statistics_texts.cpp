#include <limits>
#include <mutex>
#include <string>

#include "console/format.h"
#include "game/core/conversion.h"
#include "game/data/settings_object.h"
#include "game/display/display_scene.h"
#include "game/display/frame_presenter.h"
#include "game/engine/display_size.h"
#include "game/engine/name_registry.h"
#include "game/engine/timer_table.h"
#include "game/render/context_names.h"
#include "game/render/draw_order.h"
#include "game/render/language_font.h"
#include "game/scene/text_element.h"

// Texts for developers, who switch their context on: the frame rate, and what keeps the game busy.
namespace tavrin {
namespace {

constexpr title::Float kRateSize{0x8201148C}, kListSize{0x82008B30};  // pixels of a font's unit
constexpr title::Float kX{0x820102BC}, kRateY{0x8200559C}, kListY{0x8200C8E0};

constexpr title::Text kFrameRateFormat{0x820270C8}, kObjectFormat{0x820270C0};
constexpr int32_t kFastEnough = 500;  // objects that could be updated so often aren't listed

struct Place {
  float size, y;
};

RefPtr<TextElement> MakeText(const RefPtr<RenderContext>& context, Font* font, Place place) {
  const RefPtr<TextElement> text = new TextElement;
  if (!text) ThrowOutOfMemory();
  text->SetFont(font);
  text->SetLayer(std::numeric_limits<int32_t>::max());
  text->align = TextAlign::kRight;
  text->vertical_align = TextVerticalAlign::kTop;
  text->size = place.size / static_cast<float>(GetScreenHeight());
  text->SetPosition({kX * GetScreenAspect(), place.y, 0});
  context->AddDrawable(text.get());
  return text;
}

// The objects that take long, a line each: as many as the text can hold.
Text<TextElement::kCapacity> ListSlowObjects() {
  std::string list;
  std::scoped_lock guard(NameRegistryLock());
  for (auto& entry : *GetNameRegistry()) {
    const int32_t rate = ToInt(entry.value->update_rate);
    if (rate >= kFastEnough) continue;
    Text<64> line;
    console::Format(line, kObjectFormat, entry.value->name(), rate);
    list += line;
  }
  return Text<TextElement::kCapacity>(list);
}

}  // namespace

void FramePresenter::CreateStatisticsTexts() {
  const auto context = AddDisplayPass({.name = kStatisticsContext,
                                       .priority = draw_order::kStatistics,
                                       .resolves = false,
                                       .enabled = false});
  const auto font = LoadFontForLanguage(GetSettings()->default_font.c_str(), false);
  if (font) font->spacing = 0.0f;
  frame_rate_text = MakeText(context, font.get(), {kRateSize, kRateY});
  object_list_text = MakeText(context, font.get(), {kListSize, kListY});
}

void FramePresenter::UpdateStatisticsTexts() {
  // The main thread makes the texts and switches their context on, in this order.
  const auto context = FindResource<RenderContext>(kStatisticsContext);
  if (!context || !context->enabled) return;
  TextElement* const frame_rate = frame_rate_text.get();
  TextElement* const objects = object_list_text.get();
  if (!frame_rate || !objects || !frame_rate->IsVisible()) return;
  Text<80> text;
  console::Format(text, kFrameRateFormat, ToInt(TimerGetFrameRate()));
  frame_rate->SetText(text.c_str());
  objects->SetText(ListSlowObjects().c_str());
}

GUEST_ALIAS(0x821D4DA8, SetupPresenterScene, FramePresenter::CreateStatisticsTexts);

}  // namespace tavrin
