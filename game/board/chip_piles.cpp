#include "game/board/chip_piles.h"

#include <algorithm>

#include "game/core/field.h"
#include "game/data/settings_object.h"
#include "game/engine/timer_table.h"
#include "game/render/gfx.h"

namespace tavrin {
namespace {

constexpr title::Global<const Be<int32_t>> kWorths{0x826A02B0};  // of one chip, by stack
constexpr title::Float kRowFactor{0x82001D58}, kSlideRate{0x82001950};
constexpr title::Float kBounceHeight{0x82001958}, kBounceGravity{0x82001958},
    kHalfBounceGravity{0x82001954};
constexpr uint32_t kMostItems = 14;  // in a pile, before some are changed for a more valuable chip

using Node = ChipPiles;

uint32_t ItemCount(const Node* node, int stack) { return node->stacks[stack]->items.size(); }

int32_t CountNonEmptyStacks(const Node* node, int32_t count) {
  int32_t found = 0;
  for (int i = 0; i < count; ++i) found += ItemCount(node, i) != 0;
  return found;
}

// Returns how many chips of this stack the value buys, and leaves the rest in it.
int32_t TakeChips(int32_t* value, int stack) {
  const int32_t worth = kWorths[stack];
  if (worth <= 0) return 0;
  const int32_t count = *value / worth;
  *value -= count * worth;
  return count;
}

void AddItem(Node* node, int stack) {
  if (ItemCount(node, stack) == 0)
    node->places[stack] = static_cast<float>(CountNonEmptyStacks(node, stack));
  node->stacks[stack]->AddItems(1);
}

void ChipPilesExchangeChips(Node* node) {
  for (bool changed = true; changed;) {
    changed = false;
    for (int i = 1; i < Node::kStacks; ++i) {
      int32_t value = kWorths[i - 1];
      const int32_t count = ItemCount(node, i) > kMostItems ? TakeChips(&value, i) : 0;
      if (count <= 0) continue;
      node->stacks[i]->PopItems(count);
      node->stacks[i - 1]->AddItems(1);
      changed = true;
    }
  }
}

// Lays the value with as few chips as possible, and keeps those that already fit.
void LayValue(Node* node) {
  int32_t value = node->value;
  for (int i = 0; i < Node::kStacks; ++i) {
    const int32_t count = TakeChips(&value, i);
    node->stacks[i]->PopItems(static_cast<int32_t>(ItemCount(node, i)) - count);
    while (static_cast<int32_t>(ItemCount(node, i)) < count) AddItem(node, i);
  }
}

int64_t ValueOfItems(const Node* node) {
  int64_t value = 0;
  for (int i = 0; i < Node::kStacks; ++i) value += int64_t{ItemCount(node, i)} * kWorths[i];
  return value;
}

// Takes the most valuable chips first. If no chip is small enough, a rest stays.
void ChipPilesTakeAway(Node* node, int32_t value) {
  node->value -= value;
  for (int i = 0; i < Node::kStacks; ++i) {
    int32_t rest = value;
    const int32_t count = std::clamp<int32_t>(TakeChips(&rest, i), 0, ItemCount(node, i));
    node->stacks[i]->PopItems(count);
    value -= count * kWorths[i];
  }
}

void Slide(Node* node, int stack, float rank) {
  Be<float>& place = node->places[stack];
  if (rank > place) place += static_cast<float>(TimerGetDelta()) * kSlideRate;
  if (place > rank) place = rank;
}

void Bounce(Node* node, int stack, float seconds) {
  Be<float>&height = node->bounce_heights[stack], &speed = node->bounce_speeds[stack];
  if (height > 0) {
    const float old = speed;
    speed = old - seconds * kBounceGravity;
    height += seconds * (old - seconds * kHalfBounceGravity);
  }
  if (height < 0) height = speed = 0;
}

void ChipPilesDraw(Node* node) {
  const auto seconds = static_cast<float>(TimerGetDelta());
  float rank = 0;
  for (int i = 0; i < Node::kStacks; ++i) {
    if (ItemCount(node, i) == 0) continue;
    Slide(node, i, rank++);
    Bounce(node, i, seconds);
    const auto [x, y, z] = node->path.Eval(node->places[i]);
    GfxPushMatrix(MatrixStack::kModelView);
    GfxTranslate(MatrixStack::kModelView, x, y, z);
    node->stacks[i]->height_offset = +node->bounce_heights[i];
    node->stacks[i]->Draw();
    GfxPopMatrix(MatrixStack::kModelView);
  }
}

// Four rows of 1, 2, 3 and 4 places, back and forth.
void LayPath(CubicPath* path, float spacing) {
  const float width = spacing * kRowFactor;
  float key = 0;
  for (int row = 0; row < 4; ++row) {
    const float way = row % 2 == 0 ? -1 : 1;
    const auto depth = static_cast<float>(row);
    for (int column = 0; column <= row; ++column) {
      const float side = static_cast<float>(column) - 0.5f * depth;
      const Vector3 point(-(depth * width), width * (side * way), 0), tangent(0, 2 * way, 0);
      path->AddKey(point, tangent, key++);
    }
  }
  path->BuildSegments();
}

}  // namespace

ChipPiles::ChipPiles() : unused_308(title::Float{0x82001B20}) {
  const auto& models = GetSettings()->card_models.digit_models;
  for (uint32_t i = 0; i < kStacks; ++i) {
    stacks[i] = new ItemStack;
    bounce_heights[i] = +kBounceHeight;
    const uint32_t model = kStacks - 1 - i;
    if (model < models.size()) stacks[i]->SetModelByName(models[model].c_str());
  }
  LayPath(&path, spacing);
}
ChipPiles::~ChipPiles() = default;

void ChipPiles::SetValue(int32_t value) {
  int32_t change = value - this->value;
  if (change < 0) {
    ChipPilesTakeAway(this, -change);
    if (ValueOfItems(this) != this->value) LayValue(this);
    return;
  }
  for (int i = 0; i < Node::kStacks; ++i)
    for (int32_t count = TakeChips(&change, i); count > 0; --count) AddItem(this, i);
  this->value = value;
  ChipPilesExchangeChips(this);
}

GUEST_ALIAS(0x820E8960, PathStackNodeConstruct, guest::Construct<ChipPiles>);
GUEST_ALIAS(0x820E8CD0, PathStackNodeDestruct, guest::Destruct<ChipPiles>);
GUEST_ALIAS(0x820E8D58, PathStackNodeDeletingDtor, guest::Delete<ChipPiles>);
GUEST_ALIAS(0x820E79C8, PathStackNodeSetValue, ChipPiles::SetValue);
GUEST_ALIAS(0x820E7910, PathStackNodeMergeStacks, ChipPilesExchangeChips);
GUEST_ALIAS(0x820E60E0, PathStackNodeUpdate, ChipPilesDraw);
GUEST_ALIAS(0x820E69F0, PathStackNodeRemoveValue, ChipPilesTakeAway);
GUEST_FUNCTION(0x820E56F0, CountNonEmptyStacks);
GUEST_ALIAS(0x820E5230, PathStackNodeSetFlag, SetField<&ChipPiles::unused_512>);
GUEST_TABLE(ChipPiles, 0x82001D5C, {kDrawContent, Fn<ChipPilesDraw>});

}  // namespace tavrin
