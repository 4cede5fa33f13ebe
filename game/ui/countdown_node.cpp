#include "game/ui/countdown_node.h"

#include "console/format.h"
#include "game/core/conversion.h"
#include "game/data/game_config.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/context_names.h"
#include "game/render/font.h"
#include "game/render/gfx.h"
#include "game/render/render_context.h"
#include "game/scene/resource_node.h"

namespace tavrin {
namespace {

constexpr title::Text kSeconds{0x82002640}, kMinutesAndSeconds{0x82015B68};

void DrawTimeLeft(const CountdownNode* node, int32_t seconds) {
  const ThemeRecord& theme = GetGameConfig()->themes[0];
  const int32_t minutes = seconds / 60, rest = seconds % 60 + 1;  // from 60 down to 1
  Text<32> text;
  if (minutes)
    console::Format(text, kMinutesAndSeconds, minutes, rest);
  else
    console::Format(text, kSeconds, rest);

  // The clock's own axes are those of something that lies on a table and is seen from above.
  Matrix place{{{1, 0, 0, 0}, {0, 0, -1, 0}, {0, 1, 0, 0}, {0, 0, 0, 1}}};
  place.position() = theme.countdown_position;
  GfxPushMatrix(MatrixStack::kModelView);
  GfxMultMatrix(MatrixStack::kModelView, place);
  node->font->DrawText(0, text.c_str(), 0, 0, theme.countdown_size, kWhite, TextAlign::kCentre,
                       TextVerticalAlign::kMiddle, node->layer);
  GfxPopMatrix(MatrixStack::kModelView);
}

void CountdownNodeDraw(CountdownNode* node) {
  const double now = TimerGetTime();
  if (now < node->start || now >= node->deadline) return;
  node->background->Draw();
  if (node->font && GetCurrentRenderContext() != node->context.get())
    DrawTimeLeft(node, ToInt(node->deadline - now));
}

}  // namespace

CountdownNode::CountdownNode() {
  const ThemeRecord& theme = GetGameConfig()->themes[0];
  font = FindResource<Font>(theme.countdown_font.c_str());
  background = new ResourceNode;
  background->SetResourceByName(theme.countdown_model.c_str());
  context = FindResource<RenderContext>(kPlayTextsContext);
}

void CountdownNode::SetTimes(double start, double deadline) {
  this->start = start;
  this->deadline = deadline;
}

GUEST_ALIAS(0x82165368, CountdownNodeConstruct, guest::Construct<CountdownNode>);
GUEST_ALIAS(0x82165600, CountdownNodeDestruct, guest::Destruct<CountdownNode>);
GUEST_ALIAS(0x821656E8, CountdownNodeDelete, guest::Delete<CountdownNode>);
GUEST_ALIAS(0x82165110, SetDoublesAt304, CountdownNode::SetTimes);
GUEST_FUNCTION(0x82165120, CountdownNodeDraw);
GUEST_ALIAS(0x82165298, FindServiceType8, FindResource<Font>);
GUEST_TABLE(CountdownNode, 0x82015BA8, {kDrawContent, Fn<CountdownNodeDraw>});

}  // namespace tavrin
