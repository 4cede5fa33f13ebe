#include "game/profile/achievements.h"

#include <algorithm>
#include <mutex>

#include "console/achievements.h"
#include "console/format.h"
#include "console/time.h"
#include "console/user.h"
#include "game/core/globals.h"
#include "game/core/vector.h"
#include "game/data/string_table.h"
#include "game/engine/active_user.h"
#include "game/engine/frame_worker.h"
#include "game/engine/timer_table.h"
#include "game/profile/player_record.h"
#include "game/profile/player_refresh.h"
#include "game/profile/save_data.h"

namespace tavrin {
namespace {

struct AwardRecord {
  Award id;
  uint32_t bit;  // of SaveData::options: the player has it
};
constexpr AwardRecord kAwards[] = {
    {kAwardChainOf5, 6},   {kAwardChainOf7, 7},       {kAwardFastStart, 9},
    {kAwardAllThemes, 10}, {kAwardMillionPoints, 11}, {kAwardFirstWin, 12},
    {kAwardChainOf3, 5},   {kAwardChainOf24, 8},      {kAwardAllPuzzleGroups, 13},
    {kAwardGoal, 14},      {kAwardAllHands, 15},      {kAwardThreeHandsAtOnce, 16}};
constexpr uint32_t kOtherBit = 17;

constexpr title::Global<Vector<Be<uint32_t>>> kPending{0x826F3CA4};  // in ascending order
constexpr title::Global<Be<double>> kQueuedTime{0x826F38B0};
constexpr title::Global<Atomic<uint32_t>> kUnderWay{0x826F3CB4};  // bits as above

constexpr uint32_t kAwardProcessor = 0;
constexpr double kRefreshDelay = 1;

const AwardRecord* FindAward(uint32_t id) {
  const AwardRecord* const award = std::ranges::find(kAwards, id, &AwardRecord::id);
  return award == std::end(kAwards) ? nullptr : award;
}

uint32_t AchievementOptionBit(uint32_t id) {
  const AwardRecord* const award = FindAward(id);
  return award ? award->bit : kOtherBit;
}

Be<uint32_t>* LowerBound(uint32_t id) {
  return std::lower_bound(kPending->begin(), kPending->end(), id);
}
Be<uint32_t>* FindWaitingAward(uint32_t id) {
  Be<uint32_t>* const found = LowerBound(id);
  return found != kPending->end() && *found == id ? found : kPending->end();
}
void AddWaitingAward(uint32_t id) {
  if (FindWaitingAward(id) == kPending->end()) kPending->insert(LowerBound(id), id);
}

// Waits for the console's answer. Once it has taken them, they are never sent again.
bool Send(const Vector<Be<uint32_t>>& ids) {
  const uint64_t player = GetActiveUserXuid();
  Vector<console::AchievementRecord> records;
  for (const uint32_t id : ids) records.push_back({GetActiveUserIndex(), id});
  console::AsyncBlock block{};
  console::WriteAchievements(records.size(), records.data(), &block);
  while (block.status == console::kStillRunning) console::SleepMilliseconds(10);
  if (player != GetActiveUserXuid()) return true;  // the saved options are another player's now
  if (block.result > 1u) return false;
  ChangeProgress([&](SaveData*) {
    for (const uint32_t id : ids) SetSaveOption(AchievementOptionBit(id), true);
  });
  MarkPlayersChanged();
  return true;
}

bool SendAchievement(uint32_t id) {
  if (IsAchievementRecorded(id)) return false;
  Vector<Be<uint32_t>> ids;
  ids.push_back(id);
  if (Send(ids)) return true;
  std::scoped_lock guard(SaveLock());
  if (!IsAchievementRecorded(id) && FindWaitingAward(id) == kPending->end()) {
    *kQueuedTime = TimerGetTime(Clock::kInterface);
    AddWaitingAward(id);
  }
  return false;
}

// The parameter of these threads is a number, not an address.
void* AsParameter(uint32_t number) { return guest::ToHost(number); }
uint32_t FromParameter(void* parameter) { return guest::ToGuest(parameter); }

void AchievementAwardThread(void* parameter) {
  const uint32_t id = FromParameter(parameter);
  *kProfileDue = TimerNowSeconds() + kRefreshDelay;
  SendAchievement(id);
  kUnderWay->Update([=](uint32_t bits) { return bits & ~(1u << AchievementOptionBit(id)); });
}

void GamerPictureAwardThread(void* parameter) {
  for (uint32_t user = 0; user < kUserCount; ++user) {
    Be<uint64_t> id;
    if (console::QueryUserXuid(user, &id) == console::kSuccess && id == GetActiveUserXuid())
      console::WriteGamerTile(user, FromParameter(parameter));
  }
}

bool IsWaiting(uint32_t id) {
  std::scoped_lock guard(SaveLock());
  return FindWaitingAward(id) != kPending->end();
}

}  // namespace

bool IsAchievementRecorded(uint32_t achievement) {
  return TestSaveOption(AchievementOptionBit(achievement));
}

void NameAchievements(StringTable* texts) {
  std::map<uint32_t, std::string> names;
  for (const AwardRecord& award : kAwards) {
    Text<32> key;
    console::Format(key, "achievement_%u", award.id);
    if (const WideUnit* const name = texts->Find(key.c_str())) names[award.id] = ToUtf8(name);
  }
  console::SetAchievementNames(std::move(names));
}

// The game asks for some of them in every frame.
void AwardAchievementAsync(uint32_t achievement) {
  if (!GetActiveUserXuid() || IsAchievementRecorded(achievement) || IsWaiting(achievement)) return;
  const uint32_t bit = 1u << AchievementOptionBit(achievement);
  if (kUnderWay->SetBits(bit) & bit) return;
  if (!StartThread(Fn<AchievementAwardThread>, AsParameter(achievement), kAwardProcessor, nullptr))
    kUnderWay->Update([=](uint32_t bits) { return bits & ~bit; });
}

void FinishAwards() {
  while (*kUnderWay) console::SleepMilliseconds(1);
}

bool AwardGamerPictureAsync(uint32_t picture) {
  return StartThread(Fn<GamerPictureAwardThread>, AsParameter(picture), kAwardProcessor, nullptr);
}

uint32_t CountWaitingAwards() {
  std::scoped_lock guard(SaveLock());
  return kPending->size();
}
double GetLastRefusalTime() {
  std::scoped_lock guard(SaveLock());
  return *kQueuedTime;
}

bool SendWaitingAwards() {
  Vector<Be<uint32_t>> ids;
  {
    std::scoped_lock guard(SaveLock());
    ids = *kPending;
  }
  if (!Send(ids)) return false;
  std::scoped_lock guard(SaveLock());
  for (const uint32_t id : ids)
    if (const auto found = FindWaitingAward(id); found != kPending->end()) kPending->erase(found);
  return true;
}

void ForgetWaitingAwards() {
  std::scoped_lock guard(SaveLock());
  kPending->clear();
  *kQueuedTime = 0;
}

RELEASE_AT_END(ResetGlobal(kPending));
GUEST_FUNCTION(0x8210EF88, AwardAchievementAsync);
GUEST_FUNCTION(0x8210EF28, AchievementAwardThread);
GUEST_FUNCTION(0x8210F060, AwardGamerPictureAsync);
GUEST_FUNCTION(0x8210EFD8, GamerPictureAwardThread);
GUEST_FUNCTION(0x82146C78, IsAchievementRecorded);
GUEST_ALIAS(0x82146CC0, CountPendingRequests, CountWaitingAwards);
GUEST_ALIAS(0x82147508, FlushPendingRequests, SendWaitingAwards);
GUEST_ALIAS(0x821465A8, GetLastQueuedTime, GetLastRefusalTime);

}  // namespace tavrin
