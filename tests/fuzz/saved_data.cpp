// The files in which the console keeps awards, best results and the titles of packages. The first
// byte chooses which one it is.
#include "console/achievements.h"
#include "console/package_store.h"
#include "console/statistics.h"
#include "console/user.h"
#include "tests/folder.h"
#include "tests/fuzz/guest.h"

using namespace console;

static void Run() {
  AchievementRecord award;
  award.achievement = 7u;
  WriteAchievements(1, &award, nullptr);
  GetAchievements();

  StatsSpec spec{};
  spec.board = spec.column_count = 1u;
  guest::Be<uint32_t> size;
  guest::Be<Handle> list;
  CreateStatsEnumerator(0, 1, 10, 1, &spec, &size, &list);
  guest::Be<uint64_t> player = GetLocalPlayerId();
  alignas(16) char buffer[4000];
  size = sizeof buffer;
  ReadStatsForUsers(0, 1, &player, 1, &spec, &size, reinterpret_cast<StatsResults*>(buffer));
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static constexpr const char* kPlaces[] = {"profile/awards", "profile/leaderboards",
                                            "saves/fuzz/title"};
  static const tests::UserFolder folder;
  if (size == 0) return 0;
  std::filesystem::remove_all(folder.path / "profile");  // damaged files pile up there
  folder.Write(kPlaces[data[0] % 3], {reinterpret_cast<const char*>(data + 1), size - 1});
  tests::RunOnLoadedTitle(Run);
  const PackageStore store(folder.path / "saves");
  for (const std::string& name : store.List()) store.ReadTitle(name);
  return 0;
}
