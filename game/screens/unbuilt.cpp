#include "game/screens/factories.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] RefPtr<NamedObject> CreatePlainScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateMatchPlayScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateMatchLobbyScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateMatchPlayersScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreatePlayerStatsScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateMatchSearchScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateOptionListScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateQuickMatchStandardScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateQuickMatchRankedScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateHostStandardScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateHostRankedScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateSearchStandardScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateSearchRankedScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateTutorialScreen() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateOptionListScreen() { return UNBUILT(); }
[[gnu::weak]] void TutorialScreenSetExitScreen(TutorialScreen*, const char*) { UNBUILT(); }

}  // namespace tavrin
