#include "game/profile/language.h"
#include "game/profile/player_record.h"
#include "game/profile/player_refresh.h"
#include "game/profile/save_data.h"
#include "game/profile/storage.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void SetPlayerStateFlag() { UNBUILT(); }
[[gnu::weak]] void RefreshPlayerRecords() { UNBUILT(); }
[[gnu::weak]] void UserRefreshThread(void*) { UNBUILT(); }
[[gnu::weak]] void PlayerInfoRefreshThread(void*) { UNBUILT(); }
[[gnu::weak]] void LoadProfileAtStartup() { UNBUILT(); }
[[gnu::weak]] bool IsSavePromptPending() { return UNBUILT(); }
[[gnu::weak]] bool IsDevicePromptPending() { return UNBUILT(); }
[[gnu::weak]] void ClearSelectedDevice() { UNBUILT(); }
[[gnu::weak]] void RefreshContentPackages() { UNBUILT(); }
[[gnu::weak]] void MountContentPackages() { UNBUILT(); }
[[gnu::weak]] void LoadLocalizedResources() { UNBUILT(); }

}  // namespace tavrin
