// A package file, of which every entry is unpacked.
#include "game/engine/package_index.h"
#include "tests/folder.h"
#include "tests/fuzz/guest.h"

using namespace tavrin;

static void Run() {
  PackageIndex index;
  index.Load("fuzz.pak");
  constexpr uint32_t kRoom = 100'000;
  void* const room = TrackedNew(kRoom);
  for (const PackageEntry* entry : index.entries) index.Unpack(entry->name.c_str(), room, kRoom);
  TrackedDelete(room);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const tests::GameFolder folder;
  folder.Write("fuzz.pak", {reinterpret_cast<const char*>(data), size});
  tests::RunOnLoadedTitle(Run);
  return 0;
}
