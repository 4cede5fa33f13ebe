#include "console/achievements.h"

#include <fmt/format.h>

#include <algorithm>
#include <mutex>
#include <span>
#include <sstream>
#include <string>

#include "console/dialogs.h"
#include "console/notify.h"
#include "console/user.h"
#include "runtime/folders.h"
#include "runtime/saved_files.h"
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

struct {
  std::mutex mutex;
  std::map<uint32_t, std::string> by_number;
} names;

std::filesystem::path GetPlace() { return kiv::GetPaths().user_data_root / "profile" / "awards"; }

std::mutex& Mutex() {
  static std::mutex mutex;
  return mutex;
}

std::vector<Award> Read() {
  std::vector<Award> awards;
  kiv::ReadSavedLines(GetPlace(), [&](const std::string& line) {
    Award award;
    if (!(std::istringstream(line) >> award.kind >> award.id)) return false;
    awards.push_back(award);
    return true;
  });
  return awards;
}

bool Add(const std::vector<Award>& earned) {
  std::scoped_lock lock(Mutex());
  const std::vector<Award> before = Read();
  std::vector<Award> awards = before;
  for (const Award& award : earned) {
    if (award.kind == kPicture) std::erase(awards, award);  // now it is the latest
    if (std::ranges::find(awards, award) == awards.end()) awards.push_back(award);
  }
  if (awards == before) return true;
  std::string text;
  for (const Award& award : awards) text += fmt::format("{} {}\n", award.kind, award.id);
  if (const std::error_code error = kiv::WriteSavedFile(GetPlace(), text)) {
    TellOfLoss(GetPlace(), error);
    return false;
  }
  for (const Award& award : awards)
    if (award.kind == kAchievement && std::ranges::find(before, award) == before.end())
      kiv::ui::ShowNotice(fmt::format("Achievement unlocked: {}", GetAchievementName(award.id)));
  return true;
}

// The numbers of awards or pictures that were earned, the latest last.
std::vector<uint32_t> List(const char* kind) {
  std::scoped_lock lock(Mutex());
  std::vector<uint32_t> ids;
  for (const Award& award : Read())
    if (award.kind == kind) ids.push_back(award.id);
  return ids;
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

std::vector<uint32_t> GetAchievements() { return List(kAchievement); }

void SetAchievementNames(std::map<uint32_t, std::string> by_number) {
  std::scoped_lock lock(names.mutex);
  names.by_number = std::move(by_number);
}

std::string GetAchievementName(uint32_t achievement) {
  std::scoped_lock lock(names.mutex);
  const auto name = names.by_number.find(achievement);
  return name == names.by_number.end() ? fmt::format("Number {}", achievement) : name->second;
}

Status WriteGamerTile(uint32_t user, uint32_t picture) {
  if (const Status status = CheckUser(user)) return status;
  const uint32_t before = GetEarnedPicture();
  if (!Add({{kPicture, picture}})) return kRequestFailed;
  if (picture != before) PostNotification(Notification::kProfileSettings, 1u << user);
  return kSuccess;
}

uint32_t GetEarnedPicture() {
  const std::vector<uint32_t> pictures = List(kPicture);
  return pictures.empty() ? 0 : pictures.back();
}

}  // namespace console
