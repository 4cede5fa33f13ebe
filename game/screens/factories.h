#pragma once

#include "game/engine/named_object_base.h"

// Makers of the screens, which are known by the names of their classes.
namespace tavrin {

RefPtr<NamedObject> CreateGameScreen();
RefPtr<NamedObject> CreateMatchPlayScreen();
RefPtr<NamedObject> CreateTimedPlayScreen();
RefPtr<NamedObject> CreateReplayScreen();
RefPtr<NamedObject> CreateVersusScreen();
RefPtr<NamedObject> CreateSoundTestScreen();
RefPtr<NamedObject> CreateMatchLobbyScreen();
RefPtr<NamedObject> CreateMatchPlayersScreen();
RefPtr<NamedObject> CreateTwoPlayerJoinScreen();
RefPtr<NamedObject> CreatePlayerStatsScreen();
RefPtr<NamedObject> CreateLevelSelectScreen();
RefPtr<NamedObject> CreateOptionsScreen();
RefPtr<NamedObject> CreateGameRecordBrowserScreen();
RefPtr<NamedObject> CreateMatchSearchScreen();
RefPtr<NamedObject> CreateLeaderboardScreen();
RefPtr<NamedObject> CreateTutorialScreen();

// Ways to a match: join any, open one, or choose one; each in two kinds.
RefPtr<NamedObject> CreateQuickMatchStandardScreen();
RefPtr<NamedObject> CreateQuickMatchRankedScreen();
RefPtr<NamedObject> CreateHostStandardScreen();
RefPtr<NamedObject> CreateHostRankedScreen();
RefPtr<NamedObject> CreateSearchStandardScreen();
RefPtr<NamedObject> CreateSearchRankedScreen();

// Makes the names of screens known that aren't made from files: games of each kind, and what leads
// to a match.
void RegisterPlayScreenFactories();

}  // namespace tavrin
