// A wave file of either kind: the first byte chooses which.
#include "game/sound/wave_resource.h"
#include "tests/folder.h"
#include "tests/fuzz/guest.h"

using namespace tavrin;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const tests::GameFolder folder;
  if (size == 0) return 0;
  static const char* path;
  path = data[0] % 2 ? "fuzz.wav" : "fuzz.xma";
  folder.Write(path, {reinterpret_cast<const char*>(data + 1), size - 1});
  tests::RunOnLoadedTitle([] {
    {
      const RefPtr<WaveResource> wave = new WaveResource;
      wave->SetFileName(path);
      wave->Load(true);
    }
    DestroyAllPendingObjects();
  });
  return 0;
}
