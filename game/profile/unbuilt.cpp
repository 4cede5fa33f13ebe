#include "game/profile/achievements.h"
#include "game/profile/catalogue.h"
#include "game/profile/picture_cache.h"
#include "game/profile/player_record.h"
#include "game/profile/player_refresh.h"
#include "game/profile/purchases.h"
#include "game/profile/save_data.h"
#include "game/profile/storage.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] bool IsAchievementRecorded(uint32_t) { return UNBUILT(); }
[[gnu::weak]] uint32_t AchievementPoints(uint32_t) { return UNBUILT(); }
[[gnu::weak]] void AwardAchievementAsync(uint32_t) { UNBUILT(); }
[[gnu::weak]] void AwardGamerPictureAsync(uint32_t) { UNBUILT(); }
[[gnu::weak]] uint32_t CountPendingRequests() { return UNBUILT(); }
[[gnu::weak]] uint32_t SumPendingAchievementPoints() { return UNBUILT(); }
[[gnu::weak]] double GetLastQueuedTime() { return UNBUILT(); }
[[gnu::weak]] bool FlushPendingRequests() { return UNBUILT(); }
[[gnu::weak]] void RefreshContentPacks() { UNBUILT(); }
[[gnu::weak]] void RebuildContentLists() { UNBUILT(); }
[[gnu::weak]] void RebuildItemListA() { UNBUILT(); }
[[gnu::weak]] void RebuildItemListB() { UNBUILT(); }
[[gnu::weak]] uint32_t GetListSizeA() { return UNBUILT(); }
[[gnu::weak]] ThemeRecord* GetListItemA(uint32_t) { return UNBUILT(); }
[[gnu::weak]] uint32_t GetListSizeB() { return UNBUILT(); }
[[gnu::weak]] PathPairEntry* GetListItemB(uint32_t) { return UNBUILT(); }
[[gnu::weak]] ThemeRecord* GetItemA(uint32_t) { return UNBUILT(); }
[[gnu::weak]] uint32_t NextUnlockedItemA(uint32_t) { return UNBUILT(); }
[[gnu::weak]] uint32_t PrevUnlockedItemA(uint32_t) { return UNBUILT(); }
[[gnu::weak]] PathPairEntry* GetItemB(uint32_t) { return UNBUILT(); }
[[gnu::weak]] uint32_t NextItemBId(uint32_t) { return UNBUILT(); }
[[gnu::weak]] uint32_t PrevItemBId(uint32_t) { return UNBUILT(); }
[[gnu::weak]] uint32_t GetItemGroup(uint32_t) { return UNBUILT(); }
[[gnu::weak]] bool IsItemGroupOpen(uint32_t) { return UNBUILT(); }
[[gnu::weak]] RefPtr<GpuSurface> LoadGamerPicture(uint64_t) { return UNBUILT(); }
[[gnu::weak]] RefPtr<GpuSurface> FindCachedPicture(uint64_t) { return UNBUILT(); }
[[gnu::weak]] void ForgetCachedPicture(uint64_t) { UNBUILT(); }
[[gnu::weak]] void SetPlayerStateFlag() { UNBUILT(); }
[[gnu::weak]] void RefreshPlayerRecords() { UNBUILT(); }
[[gnu::weak]] void UserRefreshThread(void*) { UNBUILT(); }
[[gnu::weak]] void PlayerInfoRefreshThread(void*) { UNBUILT(); }
[[gnu::weak]] void GrantUnlockA(uint32_t) { UNBUILT(); }
[[gnu::weak]] void GrantUnlockB(uint32_t) { UNBUILT(); }
[[gnu::weak]] void GrantUnlockC(uint32_t) { UNBUILT(); }
[[gnu::weak]] void SelectNextOwnedItem(int32_t) { UNBUILT(); }
[[gnu::weak]] void SelectPreviousOwnedItem(int32_t) { UNBUILT(); }
[[gnu::weak]] void LoadProfileAtStartup() { UNBUILT(); }
[[gnu::weak]] void StartSaveWorker() { UNBUILT(); }
[[gnu::weak]] void FinishSaving() { UNBUILT(); }
[[gnu::weak]] bool IsSavePromptPending() { return UNBUILT(); }
[[gnu::weak]] void RequestSaveRetry() { UNBUILT(); }
[[gnu::weak]] void CancelSaveRetry() { UNBUILT(); }
[[gnu::weak]] uint32_t GetSaveCounter(uint32_t) { return UNBUILT(); }
[[gnu::weak]] bool HasSaveCounter(uint32_t) { return UNBUILT(); }
[[gnu::weak]] uint32_t SumSaveCounters() { return UNBUILT(); }
[[gnu::weak]] uint32_t CountRecordsWithScore() { return UNBUILT(); }
[[gnu::weak]] void RaiseSaveCounter(uint32_t, uint32_t) { UNBUILT(); }
[[gnu::weak]] void SetAllSaveCountersToOne() { UNBUILT(); }
[[gnu::weak]] bool TestUnlockBitA(uint32_t) { return UNBUILT(); }
[[gnu::weak]] bool TestUnlockBitB(uint32_t) { return UNBUILT(); }
[[gnu::weak]] bool TestUnlockBitC(uint32_t) { return UNBUILT(); }
[[gnu::weak]] uint8_t CountSaveList() { return UNBUILT(); }
[[gnu::weak]] uint8_t* GetSaveList() { return UNBUILT(); }
[[gnu::weak]] void AddCredits(uint32_t) { UNBUILT(); }
[[gnu::weak]] StatTable* GetSaveStatTableA() { return UNBUILT(); }
[[gnu::weak]] StatTable* GetSaveStatTableB() { return UNBUILT(); }
[[gnu::weak]] void RaiseSaveStat1(uint32_t) { UNBUILT(); }
[[gnu::weak]] void IncrementSaveStat8() { UNBUILT(); }
[[gnu::weak]] void IncrementSaveStat9() { UNBUILT(); }
[[gnu::weak]] void IncrementSaveStat10() { UNBUILT(); }
[[gnu::weak]] void IncrementSaveStat11() { UNBUILT(); }
[[gnu::weak]] void MergeSaveStats(const StatTable*) { UNBUILT(); }
[[gnu::weak]] void RecordBestGameStats(const StatTable*) { UNBUILT(); }
[[gnu::weak]] bool TestSaveOption(uint32_t) { return UNBUILT(); }
[[gnu::weak]] void SetSaveOption(uint32_t, bool) { UNBUILT(); }
[[gnu::weak]] void ToggleSaveOption(uint32_t) { UNBUILT(); }
[[gnu::weak]] float GetSaveLevelA() { return UNBUILT(); }
[[gnu::weak]] float GetSaveLevelB() { return UNBUILT(); }
[[gnu::weak]] void SetSaveLevelA(float) { UNBUILT(); }
[[gnu::weak]] void SetSaveLevelB(float) { UNBUILT(); }
[[gnu::weak]] void RestoreDefaultOptions() { UNBUILT(); }
[[gnu::weak]] void ApplySaveOptions() { UNBUILT(); }
[[gnu::weak]] void PublishProgressValues() { UNBUILT(); }
[[gnu::weak]] void SelectStorageDevice(uint32_t, bool) { UNBUILT(); }
[[gnu::weak]] uint32_t GetSelectedDevice() { return UNBUILT(); }
[[gnu::weak]] void ClearSelectedDevice() { UNBUILT(); }
[[gnu::weak]] bool IsDevicePromptPending() { return UNBUILT(); }
[[gnu::weak]] void ClearStorageError() { UNBUILT(); }
[[gnu::weak]] void StartContentWrite(const char*, const WideUnit*, MemoryStream*) { UNBUILT(); }
[[gnu::weak]] bool WriteContentFile(const char*, const WideUnit*, const void*, uint32_t) {
  return UNBUILT();
}
[[gnu::weak]] uint32_t ReadContentFile(const ContentRecord*, void*, uint32_t) { return UNBUILT(); }
[[gnu::weak]] console::Status DeleteContent(const ContentRecord*) { return UNBUILT(); }
[[gnu::weak]] void EnumerateSavedContent(Vector<ContentRecord>*) { UNBUILT(); }

}  // namespace tavrin
