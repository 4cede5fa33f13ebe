#include "game/board/item_stack.h"

#include "game/render/render_object.h"

namespace tavrin {

void UpdateDepthRatio(ItemStack* stack) {
  if (stack->model) stack->item_thickness = DepthRatio(stack->model->bounds);
}

GUEST_FUNCTION(0x820E5488, UpdateDepthRatio);

}  // namespace tavrin
