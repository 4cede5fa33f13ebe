// A model file of each kind: the first byte chooses which.
#include "game/render/render_object.h"
#include "tests/folder.h"
#include "tests/fuzz/guest.h"

using namespace tavrin;

static const char* path;

static void Run() {
  const RefPtr<RenderObject> object = new RenderObject;
  object->SetFileName(path);
  object->Load(true);
  object->UpdateBounds();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static constexpr const char* kPaths[] = {"fuzz.mdl", "fuzz.mesh", "fuzz.vmesh", "fuzz.x"};
  static const tests::GameFolder folder;
  if (size == 0) return 0;
  path = kPaths[data[0] % 4];
  folder.Write(path, {reinterpret_cast<const char*>(data + 1), size - 1});
  tests::RunOnLoadedTitle([] {
    Run();
    DestroyAllPendingObjects();
  });
  return 0;
}
