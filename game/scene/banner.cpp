#include "game/scene/banner.h"

#include <algorithm>

#include "game/core/conversion.h"
#include "game/data/string_table.h"
#include "game/engine/display_size.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/render/context_names.h"
#include "game/render/gpu_surface.h"
#include "game/render/language_font.h"
#include "game/render/render_context.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"

namespace tavrin {
namespace {

constexpr title::Text kCountdown[] = {{0x8202B388}, {0x8202B384}, {0x8202B380}};
constexpr int32_t kBandLayer = 32767, kTextLayer = 32768;

// Places as shares of the picture's width.
constexpr float kLeftOfPicture = -0.5f, kMiddle = 0.5f;

constexpr KeyField<BannerDefinition> kFields[] = {
    {0x8201E84C, Field<&BannerDefinition::font_name>},
    {0x82022BC4, Field<&BannerDefinition::text_size>},
    {0x82022BB4, Field<&BannerDefinition::band_y>},
    {0x82022BA0, Field<&BannerDefinition::band_height>},
    {0x82022B84, Field<&BannerDefinition::band_slide_time>},
    {0x82022B70, Field<&BannerDefinition::text_slide_time>},
    {0x82022B58, Field<&BannerDefinition::band_colour>},
    {0x82022B48, Field<&BannerDefinition::text_colour>},
    {0x82022B30, Field<&BannerDefinition::backdrop_texture>},
    {0x820211CC, Field<&BannerDefinition::text_tuning>},
    {0x82021FCC, Field<&BannerDefinition::text_keys>},
};

void BannerDefinitionRefresh(BannerDefinition* definition) {
  definition->font = LoadFontForLanguage(definition->font_name.c_str(), false);
  definition->texture = GetOrLoadResource<GpuSurface>(definition->backdrop_texture.c_str());
  if (const RefPtr<StringTable> table = GetLanguageTexts()) {
    definition->texts.clear();
    for (const PathBuffer& key : definition->text_keys) {
      WideText<260> text(key.c_str());
      if (const WideUnit* const found = table->Find(key.c_str())) text = found;
      definition->texts.push_back(text);
    }
  }
  if (!definition->text_tuning.empty())
    definition->tuning_value = GetOrCreateTuningValue(definition->text_tuning.c_str());
}

// The place of something that comes in from the left at `start`, rests in the middle, and has left
// to the right at `end`. Both moves take the same time.
float Pass(float time, float start, float end, float slide_time) {
  const auto part = [&](float since) {
    return slide_time > 0 ? std::min(1.0f, since / slide_time) : 1;
  };
  const float leave = end - slide_time;
  return time > leave ? kMiddle + part(time - leave) : kLeftOfPicture + part(time - start);
}

// The second text comes from the right, and meets the first in the middle.
void PlaceTexts(Banner* banner, float place) {
  const float aspect = GetScreenAspect();
  banner->texts[0]->SetPosition({place * aspect, banner->y, 0});
  banner->texts[1]->SetPosition({(1 - place) * aspect, banner->y, 0});
}
void PlaceBand(Banner* banner, float place) {
  banner->band->SetPosition({place * GetScreenAspect(), banner->y, 0});
}

void BannerUpdate(Banner* banner) {
  const BannerDefinition& definition = *banner->banner_definition;
  const float time = static_cast<float>(TimerGetTime(banner->clock) - banner->start_time);
  const float slide_time = definition.band_slide_time;
  PlaceBand(banner, Pass(time, 0, banner->lifetime, slide_time));

  // The texts share the time in which the band rests.
  const uint32_t count = definition.tuning_value ? 1 : definition.texts.size();
  if (count == 0) return;
  const float each = (banner->lifetime - 2 * slide_time) / static_cast<float>(count);
  const int32_t index = ToInt((time - slide_time) / each);
  if (index < 0 || index >= static_cast<int32_t>(count)) return PlaceTexts(banner, kLeftOfPicture);
  for (const auto& text : banner->texts) {
    if (definition.tuning_value)
      text->SetText(definition.tuning_value->text.c_str());
    else
      text->SetWideText(definition.texts[index].c_str());
  }
  const float start = slide_time + static_cast<float>(index) * each;
  PlaceTexts(banner, Pass(time, start, start + each, definition.text_slide_time));
}

void BannerSetVisible(Banner* banner, bool visible) {
  GameObjectSetNodesVisible(banner, visible);
  for (const auto& text : banner->texts) text->visible = visible;
  banner->band->visible = visible;
}

void BannerDeactivate(Banner* banner) {
  for (const auto& text : banner->texts) text->active = false;
  banner->band->active = false;
  GameObjectDeactivateRecursive(banner);
}

}  // namespace

BannerDefinition::BannerDefinition() {
  for (const title::Text& key : kCountdown) text_keys.push_back(PathBuffer(key));
}
BannerDefinition::~BannerDefinition() = default;

bool BannerDefinition::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<Definition>(file, this, kFields);
}

Banner::Banner(BannerDefinition* from)
    : Extends(from),
      banner_definition(from),
      texts{new TextElement, new TextElement},
      y(from->band_y * kPixel),
      band(new Visual) {
  for (const auto& text : texts) {
    text->SetFont(from->font.get());
    text->size = from->text_size * kPixel;
    text->colour = from->text_colour;
    text->SetLayer(kTextLayer);
  }
  band->size = {GetScreenAspect(), from->band_height * kPixel};
  band->SetColour(from->band_colour);
  band->SetTexture(from->texture);
  band->SetLayer(kBandLayer);
  PlaceTexts(this, kLeftOfPicture);
  PlaceBand(this, kLeftOfPicture);
  for (const auto& text : texts) ShowInContext(kFlatContext, text.get());
  ShowInContext(kFlatContext, band.get());
}

Banner::~Banner() = default;

GUEST_ALIAS(0x821EACD0, BannerDefinitionConstruct, guest::Construct<BannerDefinition>);
GUEST_ALIAS(0x821EB058, BannerDefinitionDestruct, guest::Destruct<BannerDefinition>);
GUEST_ALIAS(0x821EB1D8, BannerDefinitionDelete, guest::Delete<BannerDefinition>);
GUEST_ALIAS(0x821EB230, BannerDefinitionReload, LoadDefinitionFields<BannerDefinition>);
GUEST_ALIAS(0x821B3BD0, ReadBannerKeys, BannerDefinition::ReadFields);
GUEST_ALIAS(0x821B4A88, ReadBannerFile, ReadAllFields<BannerDefinition>);
GUEST_ALIAS(0x821B5390, CreateBannerDefinition, CreateDefinition<BannerDefinition>);
GUEST_TABLE(BannerDefinition, 0, {kPostLoad, Fn<BannerDefinitionRefresh>},
            {kSpawn, Fn<SpawnObject<Banner, BannerDefinition>>},
            {kLoadFromFile, Fn<LoadDefinitionFields<BannerDefinition>>});
GUEST_TABLE(Banner, 0, {kOnFrame, Fn<BannerUpdate>}, {kSetVisible, Fn<BannerSetVisible>},
            {kDeactivate, Fn<BannerDeactivate>});

}  // namespace tavrin
