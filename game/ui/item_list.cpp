#include "game/ui/item_list.h"

#include <algorithm>
#include <cstring>
#include <mutex>

#include "game/core/field.h"
#include "game/data/key_search.h"
#include "game/data/settings_object.h"
#include "game/engine/file_index.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/gpu_surface.h"
#include "game/render/language_font.h"
#include "game/render/render_context.h"
#include "game/render/render_object.h"
#include "game/scene/collision_mesh.h"
#include "game/scene/game_object.h"
#include "game/scene/motion_path.h"
#include "game/scene/resource_node.h"
#include "game/scene/sprite.h"
#include "game/scene/text_element.h"

namespace tavrin {
namespace {

constexpr title::Float kTextSize{0x82021350};

constexpr KeyField<ItemAnimationRecord> kAnimationFields[] = {
    {'"',
     [](KeyValueFile* file, const char* key, ItemAnimationRecord* animation) {
       PathBuffer text;
       if (!ReadValue(file, key, &text)) return false;
       // Only the name of a file has a point.
       (std::strchr(text.c_str(), '.') ? animation->file_name : animation->name) = text;
       return true;
     }},
};

// An empty name leaves the one that is there.
bool ReadContext(KeyValueFile* file, const char* key, PathBuffer* context) {
  PathBuffer name;
  if (!ReadValue(file, key, &name)) return false;
  if (!name.empty()) *context = name;
  return true;
}

constexpr guest::Range kItemTexts{0x82025DF0, 0x82026FB0};

constexpr KeyField<ItemRecord> kItemFields[] = {
    {'"', Field<&ItemRecord::source>},
    {'"', Field<&ItemRecord::mask_texture>},
    {0x82025820, Field<&ItemRecord::context, ReadContext>},
    {0x820021FC, Field<&ItemRecord::position>},
    {0x82022014, Field<&ItemRecord::scale>},
    {0x82021124, Field<&ItemRecord::axis_angle>},
    {'a', Field<&ItemRecord::enabled>},
    {{0x82021140, '0'}, Field<&ItemRecord::layer>},
    {{0x82022E9C, 'a'}, Field<&ItemRecord::depth_write>},
    {{0x82022EA8, '0'}, Field<&ItemRecord::depth_test>},
    {'a', Field<&ItemRecord::masked>},
    {{0x82022E68, 'a'}, Field<&ItemRecord::collides>},
    {'{', Field<&ItemRecord::animations>},
};

constexpr KeyField<PlacementRecord> kPlacementFields[] = {
    {'"', Field<&PlacementRecord::definition_name>},
    {0x820021FC, Field<&PlacementRecord::position>},
    {0x82022014, Field<&PlacementRecord::scale>},
    {0x82021124, Field<&PlacementRecord::axis_angle>},
};

constexpr KeyField<ItemList> kListFields[] = {
    {0x82021210, Field<&ItemList::items>},
    {'{', Field<&ItemList::placements>},
    {0x82002748, Field<&ItemList::lights>},
};

bool IsPicture(const ItemRecord& item) { return IsTextureFile(item.source.c_str()); }
bool IsModel(const ItemRecord& item) { return IsModelFile(item.source.c_str()); }

// Where an item or a placed object stands.
template <class Record>
Matrix MakePlace(const Record& record) {
  return PlaceMatrix(record.position, record.axis_angle, record.scale);
}

RefPtr<SceneNode> MakeSprite(const ItemRecord& item) {
  RefPtr<Sprite> sprite = new Sprite;
  sprite->SetTexture(GetOrLoadResource<GpuSurface>(item.source.c_str()));
  sprite->half_pixel = true;
  if (item.masked) {
    sprite->SetSecondTexture(item.mask_texture.c_str());
    sprite->SetThirdTexture(kBlankTexture);
    sprite->mode = Sprite::Mode::kMask;
  }
  return sprite;
}

RefPtr<SceneNode> MakeModel(const ItemRecord& item) {
  RefPtr<ResourceNode> node = new ResourceNode;
  node->SetResourceByName(item.source.c_str());
  return node;
}

RefPtr<SceneNode> MakeText(const ItemRecord& item) {
  RefPtr<TextElement> text = new TextElement;
  text->SetFont(GetFontForLanguage(GetSettings()->default_font.c_str()).get());
  text->align = TextAlign::kLeft;
  text->vertical_align = TextVerticalAlign::kMiddle;
  text->size = kTextSize;
  text->SetText(item.source.c_str());
  return text;
}

// Makes what the items show. All of it is hidden at first.
void ItemListBuild(ItemList* list) {
  list->collision_meshes.clear();
  for (ItemRecord& item : list->items) {
    if (item.enabled) {
      item.element = IsPicture(item) ? MakeSprite(item)
                     : IsModel(item) ? MakeModel(item)
                                     : MakeText(item);
      SceneNode* const element = item.element.get();
      element->SetLocal(MakePlace(item));
      element->SetLayer(item.layer);
      element->depth_write = item.depth_write;
      element->depth_test = item.depth_test;
      element->visible = false;
      ShowInContext(item.context.c_str(), element);
    }
    if (item.collides)
      list->collision_meshes.push_back(GetOrLoadResource<CollisionMesh>(item.source.c_str()));
  }
}

void ResolvePlacementDefinitions(ItemList* list) {
  for (PlacementRecord& placement : list->placements)
    placement.definition = FindDefinition(placement.definition_name.c_str());
}

bool IsNamedBefore(const ItemAnimationRecord& a, const ItemAnimationRecord& b) {
  return console::CompareNoCase(a.name.c_str(), b.name.c_str()) < 0;
}

void ResolveItemAnimations(ItemList* list) {
  for (ItemRecord& item : list->items) {
    for (ItemAnimationRecord& animation : item.animations)
      animation.animation = GetOrLoadResource<MotionPath>(animation.file_name.c_str());
    std::stable_sort(item.animations.begin(), item.animations.end(), IsNamedBefore);
  }
}

// The main thread goes on with the old contents until the new ones are complete. The object into
// which these were read then takes the old ones along.
void ItemListLoad(ItemList* list) {
  if (!FileExists(list->name())) return;
  const RefPtr<ItemList> loaded = new ItemList;
  {
    // These stay when the file has none.
    std::scoped_lock guard(list->lock);
    loaded->placements = list->placements;
    loaded->lights = list->lights;
  }
  {
    KeyValueFile file(list->name());
    ReadAllFields(&file, loaded.get());
  }
  ItemListBuild(loaded.get());
  ResolvePlacementDefinitions(loaded.get());
  ResolveItemAnimations(loaded.get());

  std::scoped_lock guard(list->lock);
  std::swap(list->items, loaded->items);
  std::swap(list->placements, loaded->placements);
  std::swap(list->collision_meshes, loaded->collision_meshes);
  std::swap(list->lights, loaded->lights);
  list->respawn_pending = true;
  list->SetShown(list->shown);
}

void AnimateItem(ItemRecord* item) {
  if (!item->element || static_cast<uint32_t>(item->current_animation) >= item->animations.size())
    return;
  MotionPath* const path = item->animations[item->current_animation].animation.get();
  if (!path) return;
  PathKey pose;
  pose.scale = {};
  path->Eval(&pose, static_cast<float>(TimerNowSeconds() - item->animation_start));
  item->element->SetLocal(pose.ToMatrix());
}

void AnimateItems(ItemList* list) {
  for (ItemRecord& item : list->items) AnimateItem(&item);
}

}  // namespace

bool ItemAnimationRecord::ReadFields(KeyValueFile* file) {
  return ReadFieldsByForm(file, this, kAnimationFields);
}
bool ItemRecord::ReadFields(KeyValueFile* file) {
  static const auto fields = FindKeys(kItemFields, kItemTexts, file->path.c_str());
  return ReadFieldsByForm(file, this, fields);
}
bool PlacementRecord::ReadFields(KeyValueFile* file) {
  return ReadFieldsByForm(file, this, kPlacementFields);
}
bool ItemList::ReadFields(KeyValueFile* file) { return ReadFieldsByForm(file, this, kListFields); }

ItemList::~ItemList() { ReleaseObjects(); }

void ItemList::SetShown(bool shown) {
  std::scoped_lock guard(lock);
  this->shown = shown;
  for (const ItemRecord& item : items)
    if (item.element) item.element->visible = shown;
  for (const PlacementRecord& placement : placements)
    if (placement.object) placement.object->SetVisible(shown);
}

void ItemList::Update() {
  std::scoped_lock guard(lock);
  if (respawn_pending) RespawnObjects();
  AnimateItems(this);
}

void ItemList::SetAnimation(const char* name) {
  std::scoped_lock guard(lock);
  for (ItemRecord& item : items) item.SetAnimation(name);
}

void ItemRecord::SetAnimation(const char* name) {
  ItemAnimationRecord wanted;
  wanted.name = name;
  const ItemAnimationRecord* const found =
      std::lower_bound(animations.begin(), animations.end(), wanted, IsNamedBefore);
  if (found == animations.end() || IsNamedBefore(wanted, *found) || !found->animation) return;
  current_animation = static_cast<int32_t>(found - animations.begin());
  animation_start = TimerNowSeconds();
  AnimateItem(this);  // it may be drawn before the list is updated
}

bool ItemList::HasAllItems() {
  if (!IsReady()) return false;
  std::scoped_lock guard(lock);
  const auto is_loading = [](const RefPtr<Resource>& resource) {
    return resource && !resource->IsReady();
  };
  for (const ItemRecord& item : items) {
    if (!item.enabled) continue;
    const char* const source = item.source.c_str();
    if (IsPicture(item) ? is_loading(FindResource<GpuSurface>(source))
                        : IsModel(item) && is_loading(FindResource<RenderObject>(source)))
      return false;
  }
  return std::ranges::all_of(placements, [](const PlacementRecord& placement) {
    return !placement.definition || placement.definition->IsReady();
  });
}

void ItemList::ApplyLights() {
  std::scoped_lock guard(lock);
  for (uint32_t i = 0; i < lights.size(); ++i) lights[i].Apply(i);
}

void ItemList::RegisterMeshes() {
  std::scoped_lock guard(lock);
  ClearCollisionMeshRegistry();
  for (const auto& mesh : collision_meshes)
    if (mesh) mesh->Register();
}

void ItemList::ReleaseObjects() {
  std::scoped_lock guard(lock);
  for (PlacementRecord& placement : placements) {
    if (placement.object) placement.object->Deactivate();
    placement.object.Reset();
  }
}

void ItemList::RespawnObjects() {
  std::scoped_lock guard(lock);
  ReleaseObjects();
  for (PlacementRecord& placement : placements) {
    if (!placement.definition) continue;
    placement.object = placement.definition->Spawn({});
    if (placement.object && placement.object->transform)
      placement.object->transform->matrix = MakePlace(placement);
  }
  respawn_pending = false;
}

GUEST_ALIAS(0x821CEE98, ItemListConstruct, guest::Construct<ItemList>);
GUEST_ALIAS(0x82103798, GetOrCreateServiceType12, GetOrLoadResource<ItemList>);
GUEST_ALIAS(0x821C85A8, SetItemsShown, ItemList::SetShown);
GUEST_ALIAS(0x821C81E8, GetItemsShown, GetField<&ItemList::shown>);
GUEST_ALIAS(0x821C81E0, SetListFlag, SetField<&ItemList::respawn_pending>);
GUEST_ALIAS(0x821C9A80, UpdateItemList, ItemList::Update);
GUEST_FUNCTION(0x821C8818, AnimateItems);
GUEST_ALIAS(0x821CA418, SetListAnimation, ItemList::SetAnimation);
GUEST_ALIAS(0x821CA250, SetItemAnimation, ItemRecord::SetAnimation);
GUEST_ALIAS(0x821CA4A8, IsItemListReady, ItemList::HasAllItems);
GUEST_ALIAS(0x821C8798, ApplyShaderSlots, ItemList::ApplyLights);
GUEST_ALIAS(0x821C8718, RegisterListObjects, ItemList::RegisterMeshes);
GUEST_ALIAS(0x821C9428, ReleasePlacedObjects, ItemList::ReleaseObjects);
GUEST_ALIAS(0x821C9540, RespawnPlacedObjects, ItemList::RespawnObjects);
GUEST_TABLE(ItemList, 0x82026D08, {kGetKind, Fn<GetKindOf<ItemList>>},
            {kCompleteLoad, Fn<ItemListLoad>});

}  // namespace tavrin
