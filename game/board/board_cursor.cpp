#include "game/board/board_cursor.h"

#include <cmath>

#include "game/board/board_base.h"
#include "game/data/settings_object.h"
#include "game/render/context_names.h"
#include "game/scene/resource_node.h"

namespace tavrin {
namespace {

enum Marker { kAtRest, kLeft, kRight };

BoardCursor* BoardCursorConstruct(void* storage, BoardBase* board) {
  return ::new (storage) BoardCursor(board);
}

void CursorMoveTo(BoardCursor* cursor, int32_t row, int32_t column) {
  if (cursor->row == row && cursor->column == column) return;
  cursor->previous_position = cursor->GetPosition();
  cursor->move_time = TimerNowSeconds();
  cursor->row = row;
  cursor->column = column;
}

void BoardCursorUpdate(BoardCursor* cursor) {
  const CardModelSettings& settings = GetSettings()->card_models;
  const bool second = cursor->second_look;
  const Float3 scale = second ? settings.pointer_scale : settings.cursor_scale;
  const float speed = second ? settings.pointer_speed : settings.cursor_speed;
  const float amplitude = second ? settings.pointer_amplitude : settings.cursor_amplitude;
  const auto time = static_cast<float>(TimerGetTime(cursor->clock));
  const auto wave = static_cast<float>(std::sin(double{time * speed}));
  cursor->SetScale(scale * MulAdd(wave, amplitude, 1));
  cursor->SetPosition(cursor->board->CellPosition(cursor->row, cursor->column));
}

// A marker appears again with the next call of ShowDirection.
void BoardCursorSetShown(BoardCursor* cursor, bool shown) {
  cursor->shown = shown;
  if (shown) return;
  for (const auto& look : cursor->markers)
    for (const auto& marker : look)
      if (marker) marker->visible = false;
}

}  // namespace

BoardCursor::BoardCursor(BoardBase* board) : board(board) {
  const CardModelSettings& settings = GetSettings()->card_models;
  const PathBuffer* const models[2][3] = {
      {&settings.cursor_idle, &settings.cursor_left, &settings.cursor_right},
      {&settings.pointer_idle, &settings.pointer_left, &settings.pointer_right}};
  CreateTransform();
  for (int look = 0; look < 2; ++look) {
    for (const Marker marker : {kAtRest, kLeft, kRight}) {
      const RefPtr<ResourceNode> node = new ResourceNode;
      if (!node) continue;
      node->SetResourceByName(models[look][marker]->c_str());
      node->depth_test = 0;
      node->visible = marker == kAtRest;
      markers[look][marker] = node;
      AttachNode(node.get(), kCursorContext);
    }
  }
}

void ShowCursorCell(BoardBase* board) {
  if (board->cursor) CursorMoveTo(board->cursor.get(), board->cursor_row, board->cursor_column);
}

void BoardCursor::ShowDirection(int32_t direction) {
  const Marker chosen = direction == 0 ? kAtRest : direction < 0 ? kLeft : kRight;
  for (int look = 0; look < 2; ++look)
    for (const Marker marker : {kAtRest, kLeft, kRight})
      if (const auto& node = markers[look][marker])
        node->visible = shown && look == int{second_look} && marker == chosen;
}

GUEST_ALIAS(0x821225B0, BoardSceneObjectCtor, BoardCursorConstruct);
GUEST_ALIAS(0x821221A8, SetEntityValueTimed, CursorMoveTo);
GUEST_ALIAS(0x82122220, BoardSceneObjectUpdate, BoardCursorUpdate);
GUEST_ALIAS(0x82122390, BoardSceneObjectShowDirection, BoardCursor::ShowDirection);
GUEST_ALIAS(0x82122528, BoardSceneObjectSetShown, BoardCursorSetShown);
GUEST_ALIAS(0x82122CC8, BoardSceneObjectRecord, GetClassRecord<0x826A0378>);
GUEST_ALIAS(0x82122CE0, BoardSceneObjectDtor, guest::Destruct<BoardCursor>);
GUEST_ALIAS(0x82122E88, BoardSceneObjectDeletingDtor, guest::Delete<BoardCursor>);
GUEST_TABLE(BoardCursor, 0x8200A8E0, {kGetClassRecord, Fn<GetClassRecord<0x826A0378>>},
            {kOnFrame, Fn<BoardCursorUpdate>}, {kSetVisible, Fn<BoardCursorSetShown>});

}  // namespace tavrin
