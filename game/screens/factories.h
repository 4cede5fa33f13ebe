#pragma once

#include "game/engine/named_object_base.h"

// These create the screens that are registered by the names of their classes.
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

// Ways into a match: join any, open one, or search for one, each for standard and ranked matches.
RefPtr<NamedObject> CreateQuickMatchStandardScreen();
RefPtr<NamedObject> CreateQuickMatchRankedScreen();
RefPtr<NamedObject> CreateHostStandardScreen();
RefPtr<NamedObject> CreateHostRankedScreen();
RefPtr<NamedObject> CreateSearchStandardScreen();
RefPtr<NamedObject> CreateSearchRankedScreen();

// Registers the screens that aren't made from files: games of each kind, their options, and the
// ways into a match.
void RegisterPlayScreenFactories();

}  // namespace tavrin
