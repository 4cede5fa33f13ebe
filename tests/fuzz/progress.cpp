// A player's progress as it is stored in the profile.
#include "game/engine/active_user.h"
#include "game/engine/timer_table.h"
#include "game/profile/save_data.h"
#include "tests/folder.h"
#include "tests/fuzz/guest.h"

using namespace tavrin;

static void Run() {
  InitTimers();
  RefreshUserXuids();
  LoadProfileAtStartup();
  SumPuzzleScores();
  AddCredits(1);
  for (const uint32_t item : {0u, 31u, 95u, ~0u}) {
    OwnsTheme(item);
    OwnsPicture(item);
  }
  StartSaveWorker();
  FinishSaving();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const tests::UserFolder folder;
  std::filesystem::remove_all(folder.path / "profile");  // damaged files pile up there
  folder.Write("profile/63E83FFF", {reinterpret_cast<const char*>(data), size});
  tests::RunOnLoadedTitle(Run);
  return 0;
}
