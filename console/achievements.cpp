#include "console/achievements.h"

#include <fmt/format.h>

#include <algorithm>
#include <mutex>
#include <span>
#include <sstream>
#include <string>

#include "console/dialogs.h"
#include "console/user.h"
#include "runtime/folders.h"
#include "runtime/host/file.h"
#include "runtime/ui/overlays.h"

namespace console {
namespace {

constexpr char kAchievement[] = "achievement", kPicture[] = "picture";

// Kept as a line of text, in the order in which they were earned.
struct Award {
  std::string kind;
  uint32_t id;
  bool operator==(const Award&) const = default;
};

std::filesystem::path GetPlace() { return kiv::GetPaths().user_data_root / "profile" / "awards"; }

// Leaves out lines that are damaged.
std::vector<Award> Read(std::error_code& error) {
  std::vector<Award> awards;
  std::istringstream file(kiv::host::ReadWholeFile(GetPlace(), error));
  for (std::string line; std::getline(file, line);) {
    Award award;
    if (std::istringstream(line) >> award.kind >> award.id) awards.push_back(award);
  }
  return awards;
}

bool Add(const std::vector<Award>& earned) {
  static std::mutex mutex;
  std::scoped_lock lock(mutex);
  std::error_code error;
  std::vector<Award> awards = Read(error);
  const size_t before = awards.size();
  for (const Award& award : earned)
    if (std::ranges::find(awards, award) == awards.end()) awards.push_back(award);
  if (awards.size() == before) return true;
  // What can't be read isn't replaced.
  std::string text;
  for (const Award& award : awards) text += fmt::format("{} {}\n", award.kind, award.id);
  if (!error) error = kiv::host::ReplaceFile(GetPlace(), text);
  if (error) {
    TellOfLoss(GetPlace(), error);
    return false;
  }
  for (size_t i = before; i < awards.size(); ++i)
    if (awards[i].kind == kAchievement) kiv::ui::ShowNotice("Achievement unlocked");
  return true;
}

}  // namespace

Status WriteAchievements(uint32_t count, const AchievementRecord* records, AsyncBlock* block) {
  std::vector<Award> earned;
  for (const AchievementRecord& record : std::span(records, count)) {
    if (CheckUser(record.user) == kSuccess) earned.push_back({kAchievement, record.achievement});
  }
  const Status status = earned.size() == count && Add(earned) ? kSuccess : kRequestFailed;
  if (!block) return status;
  block->Finish(kSuccess, status);
  return kStillRunning;
}

std::vector<uint32_t> GetAchievements() {
  std::vector<uint32_t> ids;
  std::error_code error;
  for (const Award& award : Read(error))
    if (award.kind == kAchievement) ids.push_back(award.id);
  return ids;
}

Status WriteGamerTile(uint32_t user, uint32_t picture) {
  if (const Status status = CheckUser(user)) return status;
  return Add({{kPicture, picture}}) ? kSuccess : kRequestFailed;
}

uint32_t GetEarnedPicture() {
  uint32_t latest = 0;
  std::error_code error;
  for (const Award& award : Read(error))
    if (award.kind == kPicture) latest = award.id;
  return latest;
}

}  // namespace console
