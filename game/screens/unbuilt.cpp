#include "game/screens/factories.h"
#include "game/screens/option_list_screen.h"
#include "game/screens/page_carousel_screen.h"
#include "game/screens/replay_screen.h"
#include "game/screens/tutorial_screen.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] RefPtr<NamedObject> CreateMatchPlayScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateTimedPlayScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateReplayScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateVersusScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateMatchLobbyScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateMatchPlayersScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreatePlayerStatsScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateMatchSearchScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateTutorialScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateOptionListScreen() { return UNBUILT(); }
[[gnu::weak]] void RegisterPlayScreenFactories() { UNBUILT(); }
[[gnu::weak]] void ReplayScreenSetBuffer(ReplayScreen*, uint8_t*, uint32_t) { UNBUILT(); }
[[gnu::weak]] void ReplayScreenSetFileEntry(ReplayScreen*, PathPairEntry*) { UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateQuickMatchStandardScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateQuickMatchRankedScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateHostStandardScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateHostRankedScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateSearchStandardScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateSearchRankedScreen() { return UNBUILT(); }
[[gnu::weak]] void TutorialScreenSetExitScreen(TutorialScreen*, const char*) { UNBUILT(); }
[[gnu::weak]] ContentListScreen::ContentListScreen() { UNBUILT(); }
[[gnu::weak]] ContentListScreen::~ContentListScreen() { UNBUILT(); }
[[gnu::weak]] void ContentListSelectItem(ContentListScreen*, uint32_t) { UNBUILT(); }
[[gnu::weak]] void LevelSelectScreenSelectEntry(LevelSelectScreen*, uint32_t) { UNBUILT(); }
[[gnu::weak]] void GameRecordBrowserShowList(GameRecordBrowserScreen*,
                                             GameRecordBrowserScreen::Source) {
  UNBUILT();
}

}  // namespace tavrin
