#include "game/board/item_stack.h"

#include <algorithm>

#include "game/core/random.h"
#include "game/data/settings_object.h"
#include "game/engine/timer_table.h"
#include "game/render/camera.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_object.h"
#include "game/scene/game_object.h"
#include "game/scene/resource_node.h"
#include "game/scene/sprite.h"

namespace tavrin {
namespace {

constexpr title::Text kLandingEffect{0x82001B28};
constexpr title::Float kDropHeight{0x82001958}, kJitter{0x82001B20}, kGravity{0x82001B24};
constexpr float kShadowFade = 0.1f;  // for each unit of height

void ItemStackSpawnEffect(ItemStack* stack, Vector3 offset) {
  const Camera* const camera = GetActiveCamera();
  if (!stack->landing || !camera) return;
  const Matrix place = GfxGetModelViewTop() * camera->world;
  stack->landing->Spawn(Float3(place.position()) + Float3(offset));
}

bool IsFalling(const StackItem& item) { return Float3(item.acceleration) != Float3(); }

void Fall(StackItem* item, float seconds) {
  const Float3 velocity = item->velocity, gained = Float3(item->acceleration) * seconds;
  item->position = Float3(item->position) + velocity * seconds + gained * 0.5f;
  item->velocity = velocity + gained;
}

void ItemStackUpdateItems(ItemStack* stack) {
  const auto seconds = static_cast<float>(TimerGetDelta());
  for (uint32_t i = 0; i < stack->items.size(); ++i) {
    StackItem& item = stack->items[i];
    if (!IsFalling(item)) continue;
    Fall(&item, seconds);
    const StackItem* const below = i > 0 ? &stack->items[i - 1] : nullptr;
    const float rest = below ? below->position.z + stack->item_thickness : 0;
    if (item.position.z >= rest) continue;
    // If the item below is still falling, they fall on together.
    item.position.z = rest;
    item.velocity = below ? below->velocity : Vector3();
    item.acceleration = below ? below->acceleration : Vector3();
    if (!IsFalling(item)) ItemStackSpawnEffect(stack, item.position);
  }
}

void DrawShadow(ItemStack* stack) {
  const float height = stack->items[0].position.z;
  stack->shadow->SetTint(Colour(1, 1, 1, std::max(1 - height * kShadowFade, 0.0f)));
  stack->shadow->Draw();
}

void DrawItems(ItemStack* stack) {
  GfxPushMatrix(MatrixStack::kModelView);
  GfxTranslate(MatrixStack::kModelView, 0, 0, 0.5f * stack->item_thickness);
  for (const StackItem& item : stack->items) {
    const Float3 place = item.position;
    GfxPushMatrix(MatrixStack::kModelView);
    GfxTranslate(MatrixStack::kModelView, place.x, place.y, stack->height_offset + place.z);
    stack->model_node->Draw();
    GfxPopMatrix(MatrixStack::kModelView);
  }
  GfxPopMatrix(MatrixStack::kModelView);
}

// Takes the thickness of an item from its model.
void MeasureItem(ItemStack* stack) {
  const RenderObject* const model = stack->model.get();
  if (model && model->IsReady()) stack->item_thickness = DepthRatio(model->bounds);
}

bool ItemStackDraw(ItemStack* stack) {
  if (stack->item_thickness == 0.0f) MeasureItem(stack);
  if (stack->item_thickness == 0.0f || stack->items.empty()) return stack->active;
  ItemStackUpdateItems(stack);
  if (stack->shadow) DrawShadow(stack);
  if (stack->model_node) DrawItems(stack);
  return stack->active;
}

}  // namespace

ItemStack::ItemStack()
    : shadow(new Sprite), model_node(new ResourceNode), landing(FindDefinition(kLandingEffect)) {
  const SettingsObject& settings = *GetSettings();
  if (!shadow) return;
  shadow->SetTexture(GetOrLoadResource<GpuSurface>(settings.shadow_texture.c_str()));
  shadow->size = {settings.shadow_size, settings.shadow_size};
  shadow->depth_write = false;
}
ItemStack::~ItemStack() = default;

void ItemStack::SetModelByName(const char* path) {
  model = GetOrLoadResource<RenderObject>(path);
  if (!model || !model_node) return;
  model_node->model = model;
  model_node->unit_size = true;
}

void ItemStack::AddItems(uint32_t count) {
  for (; count > 0; --count) {
    const float top = items.empty() ? 0 : items.back().position.z + item_thickness;
    StackItem item;
    item.time = static_cast<float>(TimerGetTime());
    const float y = RandomFloat() * kJitter, x = RandomFloat() * kJitter;
    item.position = Vector3(x, y, std::max<float>(top, kDropHeight));
    item.acceleration.z = +kGravity;
    items.push_back(item);
  }
}

void ItemStack::PopItems(int32_t count) {
  for (; count > 0 && !items.empty(); --count) items.pop_back();
}

GUEST_ALIAS(0x820E7B58, ItemStackConstruct, guest::Construct<ItemStack>);
GUEST_ALIAS(0x820E7E70, ItemStackDestruct, guest::Destruct<ItemStack>);
GUEST_ALIAS(0x820E8150, ItemStackDeletingDtor, guest::Delete<ItemStack>);
GUEST_ALIAS(0x820E81A8, ItemStackSetModelByName, ItemStack::SetModelByName);
GUEST_ALIAS(0x820E76F8, ItemStackAddItems, ItemStack::AddItems);
GUEST_ALIAS(0x820E6280, ItemStackPopItems, ItemStack::PopItems);
GUEST_FUNCTION(0x820E8248, ItemStackUpdateItems);
GUEST_FUNCTION(0x820E8748, ItemStackDraw);
GUEST_FUNCTION(0x820E7FF0, ItemStackSpawnEffect);
GUEST_ALIAS(0x820E5488, UpdateDepthRatio, MeasureItem);
GUEST_TABLE(ItemStack, 0x82001B50, {kDraw, Fn<ItemStackDraw>});

}  // namespace tavrin
