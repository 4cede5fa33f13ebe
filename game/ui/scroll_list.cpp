#include "game/ui/scroll_list.h"

#include <algorithm>

#include "game/core/cubic_curve.h"
#include "game/data/settings_object.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/ui/dual_texture_node.h"

namespace tavrin {
namespace {

constexpr float kSidestep = 0.1f;  // items that change places pass each other

Float3 RowPosition(const ScrollList* list, uint32_t index) {
  const double row = index;
  return {static_cast<float>(row * list->column_step),
          static_cast<float>(-(row + 1) * list->row_height), 0};
}

void ScrollListStartMoves(ScrollList* list, float duration) {
  list->moves.resize(list->items.size());
  for (uint32_t i = 0; i < list->moves.size(); ++i) {
    ScrollListMove& move = list->moves[i];
    const Float3 from = list->items[i]->local.position(), to = RowPosition(list, i);
    if (from == to || move.end != 0) continue;
    const double now = TimerGetTime();
    move = {now, now + duration, from, to};
  }
}

Float3 Advance(ScrollListMove* move) {
  const double share = (TimerGetTime() - move->start) / (move->end - move->start);
  const float way = share < 1 ? EvalSmoothCurve(std::max(static_cast<float>(share), 0.0f)) : 1;
  const Float3 from = move->from, to = move->to;
  if (way == 1) {
    move->end = 0;
    return to;
  }
  Float3 place = from + (to - from) * way;
  const float sidestep = EvalSmoothCurveMirrored(way) * kSidestep;
  place.x += to.y < from.y ? sidestep : -sidestep;
  return place;
}

void ScrollListPlaceItem(ScrollList* list, uint32_t index) {
  if (!list->animated)
    list->items[index]->SetPosition(RowPosition(list, index));
  else if (index < list->moves.size() && list->moves[index].end != 0)
    list->items[index]->SetPosition(Advance(&list->moves[index]));
}

void ScrollListDraw(ScrollList* list) {
  auto& items = list->items;
  const auto count = static_cast<int32_t>(items.size());
  ScrollListStartMoves(list, GetSettings()->match_player_panel.place_change_time);
  for (uint32_t i = 0; i < items.size(); ++i) ScrollListPlaceItem(list, i);
  GfxUpdateMatrices();
  GfxPushMatrix(MatrixStack::kModelView);
  const uint32_t first = std::max<int32_t>(list->first_shown, 0);
  GfxTranslate(MatrixStack::kModelView, 0, static_cast<float>(first) * list->row_height, 0);
  for (int32_t left = std::min<int32_t>(count, list->shown_count), i = first;
       left > 0 && i < static_cast<int32_t>(items.size()); --left) {
    if (items[i]->Draw())
      ++i;
    else
      items.erase(items.begin() + i);
  }
  GfxPopMatrix(MatrixStack::kModelView);
}

}  // namespace

ScrollList::ScrollList()
    : row_pictures(new DualTextureNode), texture(GetOrLoadResource<GpuSurface>(kBlankTexture)) {}

ScrollList::~ScrollList() = default;

GUEST_ALIAS(0x821E8608, ComponentCtorC, guest::Construct<ScrollList>);
GUEST_TABLE(ScrollList, 0, {kDrawContent, Fn<ScrollListDraw>});

}  // namespace tavrin
