#include "game/app/class_registration.h"

#include "game/board/match_messages.h"
#include "game/core/title.h"
#include "game/display/frame_presenter.h"
#include "game/engine/background_loader.h"
#include "game/engine/class_number_registry.h"
#include "game/engine/screen_registry.h"
#include "game/input/input_component.h"
#include "game/match/match_session.h"
#include "game/online/leaderboard_publisher.h"
#include "game/online/session_manager.h"
#include "game/render/font.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_object.h"
#include "game/scene/emitter_manager.h"
#include "game/screens/content_list_screen.h"
#include "game/screens/game_record_browser_screen.h"
#include "game/screens/leaderboard_screen.h"
#include "game/screens/level_select_screen.h"
#include "game/screens/match/match_lobby_screen.h"
#include "game/screens/match/match_play_screen.h"
#include "game/screens/match/match_players_screen.h"
#include "game/screens/match/match_search_screen.h"
#include "game/screens/menu_page_screen.h"
#include "game/screens/option_list_screen.h"
#include "game/screens/options_screen.h"
#include "game/screens/page_carousel_screen.h"
#include "game/screens/play/game_screen.h"
#include "game/screens/play/replay_screen.h"
#include "game/screens/play/timed_play_screen.h"
#include "game/screens/play/tutorial_screen.h"
#include "game/screens/play/versus_screen.h"
#include "game/screens/player_stats_screen.h"
#include "game/screens/sample_title.h"
#include "game/screens/save_list_screen.h"
#include "game/screens/sound_test_screen.h"
#include "game/screens/two_player_join_screen.h"
#include "game/screens/unlock_shop_screen.h"
#include "game/ui/display_panel_list.h"

namespace tavrin {
namespace {

struct NamedClass {
  title::Text name;
  FunctionPtr<NamedObjectFactory> factory;
};

}  // namespace

void RegisterClasses() {
  const NamedClass classes[] = {
      {kInputComponent, Fn<Create<InputComponent>>},
      {{0x82007EB0}, Fn<CreateEmitterManager>},
      {kFramePresenter, Fn<Create<FramePresenter>>},
      {{0x82007E94}, Fn<Create<BackgroundLoader>>},
      {{0x82007E88}, Fn<Create<ScreenBase>>},
      {{0x82007E78}, Fn<Create<GameScreen>>},
      {{0x820039B0}, Fn<Create<MatchPlayScreen>>},
      {{0x82007E64}, Fn<Create<TimedPlayScreen>>},
      {{0x82007E4C}, Fn<Create<ReplayScreen>>},
      {{0x82007E40}, Fn<Create<VersusScreen>>},
      {{0x82007E30}, Fn<Create<SoundTestScreen>>},
      {{0x82007E24}, Fn<Create<SessionManager>>},
      {kMatchSession, Fn<Create<MatchSession>>},
      {{0x82007E18}, Fn<Create<MatchLobbyScreen>>},
      {{0x82007E0C}, Fn<Create<MatchPlayersScreen>>},
      {{0x82007DF8}, Fn<Create<TwoPlayerJoinScreen>>},
      {{0x82007DEC}, Fn<Create<PlayerStatsScreen>>},
      {{0x82007DE0}, Fn<Create<UnlockShopScreen>>},
      {{0x82007DCC}, Fn<Create<LevelSelectScreen>>},
      {{0x82007DBC}, Fn<Create<PageCarouselScreen>>},
      {{0x82007DAC}, Fn<Create<OptionsScreen>>},
      {{0x82007D9C}, Fn<Create<SaveListScreen>>},
      {{0x82007D90}, Fn<Create<ContentListScreen>>},
      {{0x82007D84}, Fn<Create<GameRecordBrowserScreen>>},
      {{0x82007D74}, Fn<Create<MatchSearchScreen>>},
      {{0x82007D64}, Fn<Create<LeaderboardScreen>>},
      {{0x82007D54}, Fn<Create<TutorialScreen>>},
      {kPublisher, Fn<Create<LeaderboardPublisher>>},
      {{0x82007D40}, Fn<CreateDisplayUpdateService>},
      {{0x82007D30}, Fn<Create<OptionListScreen>>},
      {{0x82007D28}, Fn<Create<RenderObject>>},
      {{0x82007D20}, Fn<Create<Font>>},
      {{0x82007D18}, Fn<Create<GpuSurface>>},
  };
  for (const NamedClass& each : classes) RegisterNamedObject(each.name, each.factory);
  RegisterNamedObject("MenuPage", Fn<Create<MenuPageScreen>>);
  RegisterNamedObject("SampleTitle", Fn<Create<SampleTitle>>);

  RegisterMessage<RoundStartMessage>();
  RegisterMessage<SessionStateMessage>();
  RegisterClassNumber(kPlayerOutMessage, Fn<CreateMessage<MatchMessage>>);
  RegisterMessage<HandScoredMessage>();
  RegisterMessage<PlayerUpdate>();
  RegisterMessage<PlayerTurnMessage>();
  RegisterMessage<PlayerStatsRecord>();
}

}  // namespace tavrin
