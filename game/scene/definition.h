#pragma once

#include "console/time.h"
#include "game/core/map.h"
#include "game/core/ref_counted_object.h"
#include "game/core/string.h"
#include "game/data/key_value_fields.h"
#include "game/engine/path_buffer.h"
#include "guest/lock.h"

namespace tavrin {

struct Definition;
struct GameObject;

// A child that is spawned with the objects of a definition.
struct ChildEntry {
  PathBuffer name;                // of its definition
  Be<float> delay;                // +260: seconds after the parent
  RefPtr<Definition> definition;  // +264: null when there is none of that name
  Be<float> speed_max;            // +268: its speed is a random one between these
  Be<float> speed_min;
  Vector3 cone_axis{0, 1, 0};  // +276: it starts in a random direction around this one
  Be<float> cone_angle;        // +288: degrees, from one side to the other
  Be<bool> follow_parent;      // +292
  Vector3 offset;              // +296: from the parent
  Be<bool> absolute;           // +308: from the origin instead, when it has no delay
  Vector3 acceleration;        // +312

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(ChildEntry, 324);

// Makes game objects. It is a text file, whose folder says of which class, such as
// "data\particles\spark.def". Found by its name, and shared. It is read again when it changes.
struct Definition : Extends<Definition, RefCountedObject> {
  static constexpr Slot<2, void()> kPostLoad{};
  static constexpr Slot<3, bool()> kIsReady{};
  static constexpr Slot<4, RefPtr<GameObject>(Vector3)> kSpawn{};
  static constexpr Slot<5, void(const char*)> kLoadFromFile{};

  Definition();

  PathBuffer path;               // +48: its path key
  console::FileTime last_check;  // +308: of the file; 0 before the first
  Be<float> lifetime = 3;        // +316: seconds
  Be<bool> unit_scale;           // +320: sizes are in pixels, and it shows itself in one context
  Vector<PathBuffer> contexts;   // +324: render contexts that show it otherwise
  Vector<ChildEntry> child_entries;  // +340
  Be<bool> break_on_start;           // +356: for developers
  Be<uint8_t> padding_357[3];

  bool ReadFields(KeyValueFile* file);

  // Once its values are read: looks up what they name.
  void PostLoad() { Virtual(kPostLoad); }
  // Whether all that its objects need is loaded.
  bool IsReady() { return Virtual(kIsReady); }
  // A new object at that place, started. Null when that isn't possible now; callers must expect it.
  RefPtr<GameObject> Spawn(Vector3 position) { return Virtual(kSpawn, position); }
  // Reads the values that the file has; the others stay.
  void LoadFromFile(const char* path) { Virtual(kLoadFromFile, path); }
};
GUEST_SIZE(Definition, 360);

// Starts an effect that ends by itself. A missing one shows nothing.
void PlayEffect(const RefPtr<Definition>& effect, Float3 position = {});

// The definition of a file, loaded at the first call. Null when there is no such file or its folder
// names no class.
RefPtr<Definition> FindDefinition(const char* name);
// Reads all definitions again whose files have changed.
void ReloadChangedDefinitions();

// For derived classes, which call these in their own functions for the slots: they find the
// definitions of the children, and ask whether they are ready.
void ResolveChildEntries(Definition* definition);
bool DefinitionChildrenReady(Definition* definition);

using DefinitionFactory = FunctionPtr<RefPtr<Definition>(const char* path)>;

// All classes by the name of their folder, and all definitions by path key.
struct DefinitionRegistry {
  Map<String, DefinitionFactory> types;
  Map<String, RefPtr<Definition>> loaded;
  guest::CriticalSection lock;  // +24
};
GUEST_SIZE(DefinitionRegistry, 52);

void RegisterDefinitionType(const char* folder, DefinitionFactory create);
// Registers all classes.
void RegisterDefinitionTypes();

// For each class: the first is its function of kLoadFromFile, the second its factory.
template <class T>
void LoadDefinitionFields(T* definition, const char* path) {
  KeyValueFile file(path);
  ReadAllFields(&file, definition);
}
template <class T>
RefPtr<Definition> CreateDefinition(const char* path) {
  const RefPtr<T> definition = new T;
  if (definition && path) {
    definition->path = path;
    LoadDefinitionFields(definition.get(), path);
    definition->PostLoad();
  }
  return definition;
}

}  // namespace tavrin
