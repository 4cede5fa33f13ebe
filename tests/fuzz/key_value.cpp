// A text file, read as settings, as a theme and as the manifest of a package.
#include "game/data/key_value_fields.h"
#include "game/data/settings_object.h"
#include "game/data/theme_record.h"
#include "tests/folder.h"
#include "tests/fuzz/guest.h"

using namespace tavrin;

template <class T>
static void ReadAs() {
  T* const record = ::new (TrackedNew(sizeof(T))) T;
  KeyValueFile file("fuzz.cfg");
  ReadAllFields(&file, record);
  record->~T();
  TrackedDelete(record);
}

static void Run() {
  ReadAs<SettingsObject>();
  ReadAs<ThemeRecord>();
  ReadAs<ContentManifest>();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const tests::GameFolder folder;
  folder.Write("fuzz.cfg", {reinterpret_cast<const char*>(data), size});
  tests::RunOnLoadedTitle(Run);
  return 0;
}
