// Packages that a player adds to the game. The first byte chooses: a file of packed files, or the
// list of new things.
#include "game/engine/content_package.h"

#include "game/engine/active_user.h"
#include "game/profile/catalogue.h"
#include "tests/folder.h"
#include "tests/fuzz/guest.h"

using namespace tavrin;

static void Run() {
  RefreshUserXuids();
  RefreshContentPacks();
  RebuildContentLists();
  for (const auto& package : *kContentPackages) {
    for (const PathBuffer& name : package->file_names) {
      char bytes[1000];
      GetIndexedFileSize(name.c_str());
      ReadIndexedFile(name.c_str(), bytes, sizeof bytes);
    }
    package->Close();
  }
  kContentPackages->clear();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const tests::UserFolder folder;
  if (size == 0) return 0;
  folder.Write(
      data[0] % 2 ? "additions/fuzz/files/content.pak" : "additions/fuzz/files/manifest.cfg",
      {reinterpret_cast<const char*>(data + 1), size - 1});
  tests::RunOnLoadedTitle([] {
    Run();
    DestroyAllPendingObjects();
  });
  return 0;
}
