#include "game/frontend/screen_definition.h"

#include "game/core/pointer_set.h"
#include "game/data/key_value_fields.h"
#include "game/engine/file_index.h"
#include "game/engine/name_registry.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/screen_steps.h"
#include "game/render/camera.h"
#include "game/render/context_names.h"
#include "game/sound/sound_group.h"
#include "game/ui/item_list.h"
#include "game/ui/menu.h"

namespace tavrin {
namespace {

constexpr KeyField<ButtonBinding> kBindingFields[] = {
    {0x8201FF20, Field<&ButtonBinding::action>},
    {0x8201FF0C, Field<&ButtonBinding::target>},
};

constexpr KeyField<ScreenDefinition> kFields[] = {
    {0x8202014C, Field<&ScreenDefinition::class_name>},
    {0x82020140, Field<&ScreenDefinition::return_to>},
    {0x82020134, Field<&ScreenDefinition::spare_flag>},
    {0x82020120, Field<&ScreenDefinition::sound_group>},
    {0x8202010C, Field<&ScreenDefinition::menu_items>},
    {0x820200F8, Field<&ScreenDefinition::tuning_values>},
    {0x820200DC, Field<&ScreenDefinition::menu_target_position>},
    {0x820200C0, Field<&ScreenDefinition::menu_base_position>},
    {0x820200AC, Field<&ScreenDefinition::menu_item_step>},
    {0x82020094, Field<&ScreenDefinition::selected_item_scale>},
    {0x8202007C, Field<&ScreenDefinition::other_item_scale>},
    {0x82020064, Field<&ScreenDefinition::transition_length>},
    {0x820027A0, Field<&ScreenDefinition::camera_position>},
    {0x82020050, Field<&ScreenDefinition::camera_target>},
    {0x82002774, Field<&ScreenDefinition::camera_up>},
    {0x82020044, Field<&ScreenDefinition::item_list>},
    {0x82020038, Field<&ScreenDefinition::any_pad>},
    {0x82020028, Field<&ScreenDefinition::needs_online>},
    {0x82020010, Field<&ScreenDefinition::needs_multiplayer>},
    {0x8201FFFC, Field<&ScreenDefinition::presence_value>},
    {0x8201FFF0, Field<&ScreenDefinition::buttons, 0>},
    {0x8201FFE4, Field<&ScreenDefinition::buttons, 1>},
    {0x8201FFD8, Field<&ScreenDefinition::buttons, 2>},
    {0x8201FFCC, Field<&ScreenDefinition::buttons, 3>},
    {0x8201FFC4, Field<&ScreenDefinition::buttons, 4>},
    {0x8201FFBC, Field<&ScreenDefinition::buttons, 5>},
    {0x8201FFB0, Field<&ScreenDefinition::buttons, 6>},
    {0x8201FFA0, Field<&ScreenDefinition::buttons, 7>},
    {0x8201FF90, Field<&ScreenDefinition::buttons, 8>},
    {0x8201FF80, Field<&ScreenDefinition::buttons, 9>},
    {0x8201FF7C, Field<&ScreenDefinition::buttons, 10>},
    {0x8201FF78, Field<&ScreenDefinition::buttons, 11>},
    {0x8201FF74, Field<&ScreenDefinition::buttons, 12>},
    {0x8201FF70, Field<&ScreenDefinition::buttons, 13>},
};

void SetScreenItemObjects(ScreenBase* screen, const Vector<PathBuffer>* files) {
  screen->menus.clear();
  for (const PathBuffer& file : *files)
    screen->menus.push_back(GetOrLoadResource<Menu>(file.c_str()));
}

void SetScreenTuningValues(ScreenBase* screen, const Vector<PathBuffer>* names) {
  screen->tuning_values.clear();
  for (const PathBuffer& name : *names)
    if (const auto value = GetOrCreateTuningValue(name.c_str()))
      PtrSetInsert(&screen->tuning_values, value.get());
}

void SetScreenItemList(ScreenBase* screen, const char* name) {
  screen->item_list = GetOrLoadResource<ItemList>(name);
  if (screen->item_list) screen->item_list->ApplyLights();
}
void SetScreenSoundGroup(ScreenBase* screen, const char* name) {
  screen->sound_group = GetOrLoadResource<SoundGroup>(name);
}

void ApplyDefinition(ScreenBase* screen, const ScreenDefinition& definition) {
  screen->return_target = definition.return_to;
  screen->unused_137 = definition.spare_flag;
  SetScreenSoundGroup(screen, definition.sound_group.c_str());
  SetScreenItemObjects(screen, &definition.menu_items);
  SetScreenTuningValues(screen, &definition.tuning_values);
  SetScreenItemList(screen, definition.item_list.c_str());
  screen->any_player = definition.any_pad;
  screen->needs_online = definition.needs_online;
  screen->needs_multiplayer = definition.needs_multiplayer;
  screen->presence_value = definition.presence_value;
  for (int i = 0; i < ScreenDefinition::kButtons; ++i)
    screen->buttons[ScreenDefinition::kButtonOf[i]] = definition.buttons[i];
  screen->camera_position = definition.camera_position;
  screen->camera_target = definition.camera_target;
  screen->camera_up = definition.camera_up;
  screen->menu_target_position = definition.menu_target_position;
  screen->menu_base_position = definition.menu_base_position;
  screen->menu_item_step = definition.menu_item_step;
  screen->selected_item_scale = definition.selected_item_scale;
  screen->other_item_scale = definition.other_item_scale;
  screen->transition_length = definition.transition_length;
}

ScreenDefinition ReadScreenFile(const char* path) {
  ScreenDefinition definition;
  KeyValueFile file(path);
  ReadAllFields(&file, &definition);
  return definition;
}

}  // namespace

bool ButtonBinding::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kBindingFields);
}
bool ScreenDefinition::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kFields);
}

RefPtr<ScreenBase> CreateScreenByName(const char* name) {
  PathBuffer path;
  MakePathKey(name, &path);
  if (!FileExists(path.c_str())) {
    guest::LogError("there is no screen %s", path.c_str());
    return nullptr;
  }
  const ScreenDefinition definition = ReadScreenFile(path.c_str());
  const RefPtr<NamedObject> object = CreateObjectByClassName(definition.class_name.c_str());
  RefPtr<ScreenBase> screen = static_cast<ScreenBase*>(object.get());
  if (!screen) {  // a known class says itself why there is none now
    const char* const class_name = definition.class_name.c_str();
    if (!IsClassRegistered(class_name))
      guest::LogError("screen %s: there is no class %s", path.c_str(), class_name);
    return nullptr;
  }
  constexpr uint32_t kSetsItselfUp = ScreenDefinition::kSetsItselfUp;
  if (screen->presence_value == kSetsItselfUp && definition.presence_value != kSetsItselfUp)
    return screen;
  screen->SetName(path.c_str());
  ApplyDefinition(screen.get(), definition);
  return screen;
}

RefPtr<ScreenBase> GetOrCreateScreenByName(const char* name) {
  if (const auto object = FindRegisteredObject(name)) return static_cast<ScreenBase*>(object.get());
  RefPtr<ScreenBase> screen = CreateScreenByName(name);
  if (screen) RegisterAndAttachObject(screen, 0);
  return screen;
}

void ReloadScreenDefinition(ScreenBase* screen, const char* path) {
  if (!FileExists(path)) return;
  ApplyDefinition(screen, ReadScreenFile(path));
  if (!screen->camera) screen->camera = FindResource<Camera>(kSceneCamera);
  if (screen->camera)
    screen->camera->LookAt(screen->camera_position, screen->camera_target, screen->camera_up);
}

GUEST_ALIAS(0x8219F810, ScreenFileRecordInit, guest::Construct<ScreenDefinition>);
GUEST_ALIAS(0x8219F7A8, ScreenFileRecordDestroy, guest::Destruct<ScreenDefinition>);
GUEST_ALIAS(0x8219FF40, ReadScreenFile, ReadAllFields<ScreenDefinition>);
GUEST_ALIAS(0x8219FAE8, ReadScreenFileKey, ScreenDefinition::ReadFields);
GUEST_ALIAS(0x8219F640, ReadButtonBindingValue, ReadValue<ButtonBinding>);
GUEST_FUNCTION(0x821A34A8, CreateScreenByName);
GUEST_FUNCTION(0x821A3D08, GetOrCreateScreenByName);
GUEST_FUNCTION(0x821A3E60, ReloadScreenDefinition);
GUEST_FUNCTION(0x821A2E98, SetScreenItemObjects);
GUEST_FUNCTION(0x821A2D78, SetScreenTuningValues);
GUEST_FUNCTION(0x821A15B0, SetScreenItemList);
GUEST_ALIAS(0x821A1658, SetScreenSoundObject, SetScreenSoundGroup);

}  // namespace tavrin
