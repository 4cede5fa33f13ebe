#include "game/board/hand_history_strip.h"

#include <cmath>
#include <numbers>

#include "console/format.h"
#include "game/data/settings_object.h"
#include "game/engine/timer_table.h"
#include "game/render/gfx.h"
#include "game/scene/text_element.h"

namespace tavrin {
namespace {

constexpr title::Float kSlideSpeed{0x82005578};
constexpr title::Float kEntryLeft{0x82005768}, kEntryRight{0x82005578};
constexpr float kFadeTime = 0.5f;

// Which way the line grows.
float Direction(const HandHistoryStrip* strip) { return strip->to_right ? 1 : -1; }

// Where a row belongs: at the anchor, or next to the row before it.
float TargetOf(const HandHistoryStrip* strip, uint32_t index) {
  const float width = strip->rows[index]->GetWidth();
  if (index == 0) return GetSettings()->hand_row_anchor.x + Direction(strip) * (width * 0.5f);
  const HandCardRow* const previous = strip->rows[index - 1].get();
  const float distance = (width + previous->GetWidth()) * 0.5f + strip->spacing;
  return previous->local.position().x + Direction(strip) * distance;
}

// A row slides in from the far end. Once it has arrived, it keeps to its target.
void Slide(const HandHistoryStrip* strip, HandCardRow* row, float target) {
  const float direction = Direction(strip), x = row->local.position().x;
  if (!((x - target) * direction > 0)) {
    row->SetPosition({target, 0, 0});
    return;
  }
  const float next = MulAdd(-direction * kSlideSpeed, static_cast<float>(TimerGetDelta()), x);
  const bool arrived = (next - target) * direction < 0;
  if (arrived && row->arrival_time == 0) row->arrival_time = TimerGetTime();
  row->SetPosition({arrived ? target : next, 0, 0});
}

void Fade(const HandHistoryStrip* strip, HandCardRow* row, float time) {
  constexpr title::Float kWay{0x82001954};
  const float progress = time / kFadeTime;
  if (strip->slide_out) {
    const Float3 place = row->local.position();
    row->SetPosition({place.x, GetSettings()->hand_row_anchor.y - progress * kWay, place.z});
  }
  row->SetOpacity(1 - progress);
}

// The cards of a row that has arrived swing for a moment.
float SwingingGap(const HandCardRow* row) {
  constexpr title::Double kSwingTime{0x82005580};
  constexpr float kWholeTurn = 2 * std::numbers::pi_v<float>, kHalfTurn = std::numbers::pi_v<float>;
  constexpr title::Float kGap{0x82005590};
  const float rest = GetSettings()->cell_height;
  const double since = TimerGetTime() - row->arrival_time;
  if (!(since < kSwingTime)) return rest * kGap;
  const float time = static_cast<float>(since) * 2;
  const float angle = kWholeTurn * time + kHalfTurn;
  const float swing = static_cast<float>(std::sin(static_cast<double>(angle)));
  return rest * ((1 - time) * swing + 1) * kGap;
}

bool HandHistoryStripDraw(HandHistoryStrip* strip) {
  GfxPushMatrix(MatrixStack::kModelView);
  GfxMultMatrix(MatrixStack::kModelView, strip->local);
  GfxSetEffectFlag(false);
  for (uint32_t i = 0; i < strip->rows.size(); ++i) strip->rows[i]->Draw();
  GfxSetEffectFlag(true);
  GfxPopMatrix(MatrixStack::kModelView);
  return true;
}

}  // namespace

HandHistoryStrip::HandHistoryStrip()
    : spacing(title::Float{0x820054D4} * GetSettings()->cell_width) {}

void HandHistoryStrip::AddHand(const Vector<CardValue>& cards, int32_t count) {
  const RefPtr<HandCardRow> row = new HandCardRow(cards);
  if (!row) return;
  row->SetSecondLook(true);
  row->at_rest = false;
  row->count = count;
  if (row->count >= 2u && row->count_text) {
    char text[16];
    console::Format(text, title::Text{0x820054D0}, count);
    row->count_text->SetText(text);
  }
  float x = to_right ? kEntryRight : kEntryLeft;
  if (!rows.empty()) {
    const HandCardRow* const last = rows.back().get();
    const float distance = last->GetWidth() + row->GetWidth() * 0.5f;
    const float behind = last->local.position().x + Direction(this) * distance;
    if ((behind - x) * Direction(this) > 0) x = behind;
  }
  Matrix place = kIdentity;
  place.position() = {x, GetSettings()->hand_row_anchor.y, 0};
  row->SetLocal(place);
  rows.push_back(row);
}

void HandHistoryStrip::Update() {
  const float shown = GetSettings()->hand_row_time;
  for (uint32_t i = 0; i < rows.size();) {
    const RefPtr<HandCardRow> row = rows[i];
    const auto age = static_cast<float>(TimerGetTime() - row->start_time);
    if (age > shown + kFadeTime) {
      rows.erase(rows.begin() + i);
      continue;
    }
    Slide(this, row.get(), TargetOf(this, i));
    if (age > shown) Fade(this, row.get(), age - shown);
    row->SetGap(SwingingGap(row.get()));
    ++i;
  }
}

GUEST_ALIAS(0x821004D8, HandHistoryStripConstruct, guest::Construct<HandHistoryStrip>);
GUEST_ALIAS(0x821005D0, HandHistoryStripDestruct, guest::Destruct<HandHistoryStrip>);
GUEST_ALIAS(0x82101368, HandHistoryStripDelete, guest::Delete<HandHistoryStrip>);
GUEST_ALIAS(0x82101990, HandHistoryStripAddHand, HandHistoryStrip::AddHand);
GUEST_ALIAS(0x82100640, HandHistoryStripUpdate, HandHistoryStrip::Update);
GUEST_FUNCTION(0x82100438, HandHistoryStripDraw);
GUEST_TABLE(HandHistoryStrip, 0x820054D8, {kDraw, Fn<HandHistoryStripDraw>});

}  // namespace tavrin
