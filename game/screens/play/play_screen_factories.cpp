#include "game/screens/play/play_screen_factories.h"

#include <initializer_list>

#include "game/board/board_base.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/match/match_rules.h"
#include "game/profile/save_data.h"
#include "game/screens/content_list_screen.h"
#include "game/screens/match/match_start.h"
#include "game/screens/option_list_screen.h"
#include "game/screens/play/game_screen.h"
#include "game/screens/play/tutorial_screen.h"
#include "game/ui/display_panel.h"

// Creates screens that have no class of their own, but only other settings.
namespace tavrin {
namespace {

constexpr title::Text kLessonScreen{0x82003C0C}, kPlayScreen{0x82003BEC};
constexpr title::Text kSoloStart{0x82003BE0}, kPuzzlePlay{0x82003CA0}, kFreePlay{0x82003D08};
constexpr title::Text kHelpPanel{0x82004298}, kCreditsPanel{0x82004318};

constexpr title::Text kAllThemes{0x82004640}, kOwnThemes{0x82004638};

enum Presence : uint32_t { kSolo = 1, kPuzzles = 2, kEndless = 6 };

RefPtr<NamedObject> MakeGame(PlayMode mode, Presence presence, const char* name) {
  const RefPtr<GameScreen> screen = new GameScreen;
  if (!screen) return nullptr;
  screen->presence_value = presence;
  screen->SetMode(mode);
  screen->SetName(name);
  return screen.get();
}

// A new player's first game begins with the lessons.
RefPtr<NamedObject> CreateSoloGame() {
  if (!TestSaveOption(SaveData::kLessonsDone)) {
    if (const RefPtr<ScreenBase> lesson = CreateScreenByName(kLessonScreen)) {
      static_cast<TutorialScreen*>(lesson.get())->SetExitScreen(kPlayScreen);
      return lesson.get();
    }
  }
  return MakeGame(PlayMode::kClassic, kSolo, kSoloStart);
}
RefPtr<NamedObject> CreatePuzzleGame() {
  return MakeGame(PlayMode::kPuzzles, kPuzzles, kPuzzlePlay);
}
RefPtr<NamedObject> CreateEndlessGame() {
  return MakeGame(PlayMode::kEndless, kEndless, kFreePlay);
}

RefPtr<NamedObject> CreateMainMenu() { return CreateScreenByName(kMainScreen).get(); }

RefPtr<NamedObject> MakeSettings(std::initializer_list<title::Text> names) {
  const RefPtr<OptionListScreen> screen = new OptionListScreen;
  if (!screen) return nullptr;
  Vector<RefPtr<TuningValue>> values;
  for (const title::Text name : names) values.push_back(GetOrCreateTuningValue(name));
  screen->SetOptions(std::move(values));
  return screen.get();
}
RefPtr<NamedObject> CreateSettingsScreenHostStandard() {
  return MakeSettings({kPlacesRule, kPublicPlacesRule, kSpeedRule, kJunkRule});
}
RefPtr<NamedObject> CreateSettingsScreenHostRanked() {
  return MakeSettings({kPlacesRule, kSpeedRule, kJunkRule});
}
RefPtr<NamedObject> CreateSettingsScreenSearch() {
  return MakeSettings({kWantedSpeedRule, kWantedJunkRule});
}
RefPtr<NamedObject> CreateTwoPlayerSettingsScreen() {
  return MakeSettings({kSpeedRule, kJunkRule});
}

// The options of a game for one player. They always start with level 1 and all themes.
RefPtr<NamedObject> CreateSoloSettingsScreen() {
  const RefPtr<TuningValue> level = GetOrCreateTuningValue(kStartLevel);
  level->minimum = 1;
  level->maximum = kHighestStartLevel;
  level->Set(1);
  const RefPtr<TuningValue> order = GetOrCreateTuningValue(kThemeListValue);
  order->SetOptions({kAllThemes, kOwnThemes});
  // Set twice, as only a change makes the text anew.
  order->Set(1);
  order->Set(0);
  return MakeSettings({kStartLevel, kThemeListValue});
}

RefPtr<NamedObject> MakeText(const char* panel) {
  const RefPtr<ContentListScreen> screen = new ContentListScreen;
  if (!screen) return nullptr;
  screen->panel = GetOrLoadResource<DisplayPanel>(panel);
  screen->SelectItem(1);
  return screen.get();
}
RefPtr<NamedObject> CreateHelpScreen() { return MakeText(kHelpPanel); }
RefPtr<NamedObject> CreateCreditsScreen() { return MakeText(kCreditsPanel); }

}  // namespace

void RegisterPlayScreenFactories() {
  const struct {
    title::Text name;
    FunctionPtr<NamedObjectFactory> factory;
  } classes[] = {
      {{0x8200480C}, Fn<CreateMainMenu>},
      {kSoloStart, Fn<CreateSoloGame>},
      {{0x82004800}, Fn<CreatePuzzleGame>},
      {{0x820047F0}, Fn<CreateEndlessGame>},
      {{0x820047E4}, Fn<CreateQuickMatchStandardScreen>},
      {{0x820047D0}, Fn<CreateQuickMatchRankedScreen>},
      {{0x820047BC}, Fn<CreateHostStandardScreen>},
      {{0x820047A8}, Fn<CreateHostRankedScreen>},
      {{0x82004794}, Fn<CreateSearchStandardScreen>},
      {{0x82004780}, Fn<CreateSearchRankedScreen>},
      {{0x82004770}, Fn<CreateSettingsScreenHostStandard>},
      {{0x82004760}, Fn<CreateSettingsScreenHostRanked>},
      {{0x82004750}, Fn<CreateSettingsScreenSearch>},
      {{0x82004740}, Fn<CreateSettingsScreenSearch>},
      {{0x8200472C}, Fn<CreateTwoPlayerSettingsScreen>},
      {{0x82004718}, Fn<CreateSoloSettingsScreen>},
      {{0x82004708}, Fn<CreateCreditsScreen>},
      {{0x820046F8}, Fn<CreateHelpScreen>},
  };
  for (const auto& each : classes) RegisterNamedObject(each.name, each.factory);
}

}  // namespace tavrin
