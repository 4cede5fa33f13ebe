#include "game/engine/screen_registry.h"

#include "console/debugger.h"
#include "game/core/globals.h"
#include "game/core/map.h"
#include "game/core/string.h"

namespace tavrin {
namespace {

using ScreenRegistry = Map<String, FunctionPtr<NamedObjectFactory>>;
constexpr title::Global<Ptr<ScreenRegistry>> kRegistry{0x8270A8A8};

void CreateScreenRegistry() {
  void* const memory = TrackedNew(sizeof(ScreenRegistry));
  *kRegistry = memory ? ::new (memory) ScreenRegistry : nullptr;
}

}  // namespace

void RegisterNamedObject(const char* class_name, FunctionPtr<NamedObjectFactory> factory) {
  if (!*kRegistry) CreateScreenRegistry();
  ScreenRegistry* const registry = *kRegistry;
  if (!registry || !class_name || !factory) return;
  const auto [entry, is_new] = registry->insert(String(class_name), factory);
  if (is_new) return;
  guest::LogError("class %s is registered twice", class_name);
  console::BreakIntoDebugger();
  entry->value = factory;
}

bool IsClassRegistered(const char* class_name) {
  ScreenRegistry* const registry = *kRegistry;
  return registry && registry->find(std::string_view(class_name)) != registry->end();
}

RefPtr<NamedObject> CreateObjectByClassName(const char* class_name) {
  ScreenRegistry* const registry = *kRegistry;
  if (!registry || !class_name) return nullptr;
  const auto entry = registry->find(std::string_view(class_name));
  return entry == registry->end() ? nullptr : entry->value();
}

RefPtr<NamedObject> CreateNamedObjectByClassName(const char* class_name) {
  RefPtr<NamedObject> object = CreateObjectByClassName(class_name);
  if (object) object->SetName(class_name);
  return object;
}

RELEASE_AT_END(DeleteGlobal(kRegistry));
GUEST_FUNCTION(0x8221B7E8, RegisterNamedObject);
GUEST_FUNCTION(0x8221B580, CreateObjectByClassName);
GUEST_FUNCTION(0x8221A350, CreateNamedObjectByClassName);
GUEST_FUNCTION(0x8221B760, CreateScreenRegistry);

}  // namespace tavrin
