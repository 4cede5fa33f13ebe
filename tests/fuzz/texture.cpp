// A texture file: DDS or a picture.
#include "game/render/gpu_surface.h"
#include "tests/folder.h"
#include "tests/fuzz/guest.h"

using namespace tavrin;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const tests::GameFolder folder;
  folder.Write("fuzz.dds", {reinterpret_cast<const char*>(data), size});
  tests::RunOnLoadedTitle([] {
    {
      const RefPtr<GpuSurface> surface = new GpuSurface;
      surface->SetFileName("fuzz.dds");
      surface->Load(true);
    }
    DestroyAllPendingObjects();
  });
  return 0;
}
