// A stored resource: the first byte chooses its class and the order of its bytes.
#include "game/engine/archive.h"
#include "game/engine/memory_stream.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_object.h"
#include "tests/folder.h"
#include "tests/fuzz/guest.h"

using namespace tavrin;

template <class T>
static void Read(void (*serialize)(T*, Archive*), Archive* archive) {
  const RefPtr<T> resource = new T;
  serialize(resource.get(), archive);
}

static void Run(const uint8_t* data, size_t size) {
  MemoryStream file;
  file.Write(data + 1, static_cast<uint32_t>(size - 1));
  MemoryStream stored(file.data, file.size);
  Archive archive(&stored, data[0] & 4);
  switch (data[0] & 3) {
    case 0:
      return Read(GpuSurfaceSerialize, &archive);
    case 1:
      return Read(MaterialSerialize, &archive);
    default:
      return Read(RenderObjectSerialize, &archive);
  }
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const tests::GameFolder folder;
  if (size == 0) return 0;
  tests::RunOnLoadedTitle([=] {
    Run(data, size);
    DestroyAllPendingObjects();
  });
  return 0;
}
