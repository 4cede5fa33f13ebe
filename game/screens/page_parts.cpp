#include "game/screens/page_parts.h"

#include <algorithm>
#include <cmath>

#include "console/notify.h"
#include "game/engine/timer_table.h"
#include "game/profile/stat_table.h"
#include "game/scene/visual.h"
#include "game/screens/slide.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"
#include "game/ui/text_grid.h"

namespace tavrin {
namespace {

constexpr float kShortestTurn = 0.1f;  // seconds
constexpr title::Global<Ptr<const char>> kResultKeys{0x826A048C};

enum EntryPicture { kBand, kFirstArrow, kSecondArrow };

}  // namespace

RefPtr<Carousel> MakeCarousel(const CarouselPlace& look, float window) {
  const RefPtr<Carousel> carousel = new Carousel;
  if (!carousel) return nullptr;
  carousel->step = look.item_step;
  carousel->pop_out = look.focus_offset;
  carousel->far_scale = look.far_scale;
  carousel->slide_time = std::max<float>(look.duration, kShortestTurn);
  // Without a step between them, pages place themselves, so all are shown.
  carousel->window = Float3(look.item_step) == Float3{} ? float{Carousel::kEverywhere} : window;
  SlideIn(carousel.get(), look.position, 0, look.slide_duration);
  return carousel;
}

bool MayChangeContent(uint32_t notification) {
  const auto id = static_cast<console::Notification>(notification);
  return id == console::Notification::kStorageDevices ||
         id == console::Notification::kContentInstalled;
}

TextGridRowFormat GetStatFormat(uint32_t statistic) {
  TextGridRowFormat format;
  format.unused_0 = statistic == kStatResult || statistic == kStatPlace;
  if (statistic == kStatResult) format.keys = kResultKeys.get();
  return format;
}

bool ScrollByPad(Be<float>* place, const PadState* pad, float rows_per_second) {
  const float push = pad->GetPush().y;
  if (!Pushed(push)) return false;
  const float way = rows_per_second * static_cast<float>(TimerGetDelta());
  *place = std::max(MulAdd(-way, push, *place), 0.0f);
  return true;
}

bool HeldSteps::IsDue() const { return TimerNowSeconds() - last_step_ > delay_; }

Visual* GetEntryBand(Layout* entry) {
  if (!entry || entry->pictures.empty() || entry->pictures[kBand].visuals.empty()) return nullptr;
  return entry->pictures[kBand].visuals[0].get();
}

void TintEntry(Layout* entry, Colour colour) {
  Visual* const band = GetEntryBand(entry);
  if (!band) return;
  colour.a = band->GetColour().a;
  band->SetColour(colour);
}

void MarkEntry(Layout* entry, bool chosen, Colour highlight) {
  if (!entry) return;
  TintEntry(entry, chosen ? highlight : kWhite);
  entry->SetPictureVisible(kFirstArrow, chosen);
  entry->SetPictureVisible(kSecondArrow, chosen);
}

}  // namespace tavrin
