#include "game/scene/definition.h"

#include <mutex>
#include <set>

#include "console/file.h"
#include "game/core/characters.h"
#include "game/core/globals.h"
#include "game/engine/content_package.h"
#include "game/engine/file_index.h"
#include "game/render/context_names.h"
#include "game/scene/game_object.h"

namespace tavrin {
namespace {

constexpr title::Global<DefinitionRegistry> kRegistry{0x82702E1C};
constexpr size_t kLongestName = 258;

constexpr KeyField<ChildEntry> kChildFields[] = {
    {0x82022350, Field<&ChildEntry::name>},          {0x82022344, Field<&ChildEntry::delay>},
    {0x82022334, Field<&ChildEntry::speed_max>},     {0x82022324, Field<&ChildEntry::speed_min>},
    {0x82022314, Field<&ChildEntry::cone_axis>},     {0x82022304, Field<&ChildEntry::cone_angle>},
    {0x820222F0, Field<&ChildEntry::follow_parent>}, {0x820222E4, Field<&ChildEntry::offset>},
    {0x820222D4, Field<&ChildEntry::absolute>},      {0x820222C0, Field<&ChildEntry::acceleration>},
};

constexpr KeyField<Definition> kFields[] = {
    {0x82022B24, Field<&Definition::lifetime>},
    {0x82022B14, Field<&Definition::unit_scale>},
    {0x82022B08, Field<&Definition::contexts>},
    {0x82022AF8, Field<&Definition::child_entries>},
    {0x82022AE8, Field<&Definition::break_on_start>},
};

// The folder above the file. Empty when the path has no second-last part.
std::string_view FolderName(std::string_view path) {
  const size_t file = path.rfind('\\');
  if (file == path.npos || file == 0) return {};
  const size_t folder = path.rfind('\\', file - 1);
  return folder == path.npos ? std::string_view() : path.substr(folder + 1, file - folder - 1);
}

bool LeadsTo(const Definition* from, const Definition* to) {
  if (from == to) return true;
  for (const ChildEntry& entry : from->child_entries)
    if (entry.definition && LeadsTo(entry.definition.get(), to)) return true;
  return false;
}

// Reads the definition again if its file was written since the last check, and its children in the
// same way. Each is checked once. Returns whether anything was read.
bool DefinitionReloadIfChanged(Definition* definition, std::set<Definition*>* seen) {
  if (!seen->insert(definition).second) return false;
  bool changed = false;
  console::FileTime now;
  console::QuerySystemTime(&now);
  if (definition->last_check == 0u) definition->last_check = now;
  PathBuffer full;
  ResolveGamePath(&full, definition->path.c_str());
  console::FindData data;
  const console::Handle search = console::FindFirstFile(full.c_str(), &data);
  if (search != console::kInvalidHandle) {
    console::CloseSystemHandle(search);
    if (console::CompareTimeStamps(&data.last_write_time, &definition->last_check) >= 0) {
      definition->LoadFromFile(definition->path.c_str());
      definition->PostLoad();
      changed = true;
    }
  }
  definition->last_check = now;
  for (uint32_t i = 0; i < definition->child_entries.size(); ++i)
    if (Definition* const child = definition->child_entries[i].definition.get())
      changed |= DefinitionReloadIfChanged(child, seen);
  return changed;
}
bool ReloadOneIfChanged(Definition* definition) {
  std::set<Definition*> seen;
  return DefinitionReloadIfChanged(definition, &seen);
}

}  // namespace

bool ChildEntry::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kChildFields);
}
bool Definition::ReadFields(KeyValueFile* file) { return tavrin::ReadFields(file, this, kFields); }

Definition::Definition() { contexts.push_back(PathBuffer(kObjectsContext)); }

void PlayEffect(const RefPtr<Definition>& effect, Float3 position) {
  if (effect) effect->Spawn(position);
}

RefPtr<Definition> FindDefinition(const char* name) {
  if (!name || std::strlen(name) > kLongestName) return nullptr;
  PathBuffer key;
  MakePathKey(name, &key);
  std::scoped_lock guard(kRegistry->lock);
  auto& loaded = kRegistry->loaded;
  if (const auto found = loaded.find(std::string_view(key)); found != loaded.end())
    return found->value;
  if (!FileExists(key.c_str())) return nullptr;
  const auto type = kRegistry->types.find(FolderName(key));
  if (type == kRegistry->types.end()) return nullptr;
  // Null until it is complete: a definition can't be among its own children.
  loaded.insert(String(key), nullptr);
  const RefPtr<Definition> definition = type->value(key.c_str());
  loaded.find(std::string_view(key))->value = definition;
  return definition;
}

void ReloadChangedDefinitions() {
  std::scoped_lock guard(kRegistry->lock);
  std::set<Definition*> seen;
  // The map may grow meanwhile, as a changed file may name new definitions.
  for (const auto& entry : kRegistry->loaded)
    if (entry.value) DefinitionReloadIfChanged(entry.value.get(), &seen);
}

void RegisterDefinitionType(const char* folder, DefinitionFactory create) {
  PathBuffer key(folder);
  ToLowerInPlace(key.data());
  kRegistry->types.insert(String(key), create);
}

void ResolveChildEntries(Definition* definition) {
  for (ChildEntry& entry : definition->child_entries) {
    entry.definition = FindDefinition(entry.name.c_str());
    if (!entry.definition || !LeadsTo(entry.definition.get(), definition)) continue;
    guest::LogWarning("%s is among its own children, by %s", definition->path.c_str(),
                      entry.name.c_str());
    entry.definition = nullptr;
  }
}

bool DefinitionChildrenReady(Definition* definition) {
  for (const ChildEntry& entry : definition->child_entries)
    if (entry.definition && !entry.definition->IsReady()) return false;
  return true;
}

GUEST_ALIAS(0x821B1AA0, ChildEntryInit, guest::Construct<ChildEntry>);
GUEST_ALIAS(0x821B1898, ChildEntryDestroy, guest::Destruct<ChildEntry>);
GUEST_ALIAS(0x821B0180, ReadChildEntryFields, ChildEntry::ReadFields);
GUEST_ALIAS(0x821B0518, ReadChildEntryBlock, ReadValue<ChildEntry>);
GUEST_ALIAS(0x821B3908, ReadChildEntryList, ReadValue<Vector<ChildEntry>>);
GUEST_ALIAS(0x821AFEE0, VectorCount324, Vector<ChildEntry>::size);

GUEST_ALIAS(0x821B33F8, DefinitionConstruct, guest::Construct<Definition>);
GUEST_ALIAS(0x821B3678, DefinitionDestruct, guest::Destruct<Definition>);
GUEST_ALIAS(0x821B3540, DefinitionGetTypeRecord, GetClassRecord<0x826A218C>);
GUEST_ALIAS(0x821B3558, DefinitionCreateInstance, SpawnObject<GameObject, Definition>);
GUEST_ALIAS(0x821B3B18, DefinitionReadKeys, Definition::ReadFields);
GUEST_ALIAS(0x821B49D0, DefinitionReadProperties, ReadAllFields<Definition>);
GUEST_ALIAS(0x821B5148, DefinitionLoadFromFile, LoadDefinitionFields<Definition>);
GUEST_ALIAS(0x821B51D8, DefinitionCreate, CreateDefinition<Definition>);
GUEST_ALIAS(0x821B2400, DefinitionFind, FindDefinition);
GUEST_FUNCTION(0x821B1408, RegisterDefinitionType);
GUEST_FUNCTION(0x821B07B8, ReloadChangedDefinitions);
GUEST_ALIAS(0x821B9550, DefinitionReloadIfChanged, ReloadOneIfChanged);
GUEST_FUNCTION(0x821B99E8, ResolveChildEntries);
GUEST_FUNCTION(0x821B98C0, DefinitionChildrenReady);
GUEST_TABLE(Definition, 0x82022998, {kGetClassRecord, Fn<GetClassRecord<0x826A218C>>},
            {kPostLoad, Fn<ResolveChildEntries>}, {kIsReady, Fn<DefinitionChildrenReady>},
            {kSpawn, Fn<SpawnObject<GameObject, Definition>>},
            {kLoadFromFile, Fn<LoadDefinitionFields<Definition>>});
RELEASE_AT_END(ResetGlobal(kRegistry));

}  // namespace tavrin
