#pragma once

#include "game/core/cubic_path.h"
#include "game/frontend/screen_base.h"
#include "game/match/play_state.h"

namespace tavrin {

struct InputComponent;
struct ChipPiles;
struct PlayBoard;
struct RenderContext;
struct ScrollList;
struct TextGrid;
struct ThemeRecord;
struct ScreenPicture;

// What is played. The last two are matches: kHost if this machine opened it, else kGuest.
enum class PlayMode : int32_t { kClassic, kPuzzles, kEndless, kHost, kGuest };

// The screen on which a game is played. A game goes through several themes: scenes around the
// board, each with its own music. Times are in seconds on the game clock.
struct GameScreen : Extends<GameScreen, ScreenBase> {
  static constexpr Slot<25, void()> kHandlePad{};  // once a frame while the screen is active
  // Steps of the states, once a frame.
  static constexpr Slot<26, void(uint32_t frame)> kResultsStep{};
  static constexpr Slot<27, void(uint32_t frame)> kLoadingStep{};
  static constexpr Slot<28, void(uint32_t frame)> kDealingStep{};
  static constexpr Slot<29, void(uint32_t frame)> kPlayingStep{};
  static constexpr Slot<30, void(uint32_t frame)> kClosingStep{};
  static constexpr Slot<31, void(uint32_t frame)> kReadyStep{};
  static constexpr Slot<32, void()> kPostResults{};  // on a thread of its own
  static constexpr Slot<33, void()> kOfferResults{};
  static constexpr Slot<34, void(PlayState now)> kOnStateChanged{};
  static constexpr Slot<35, void()> kShowState{};
  static constexpr Slot<36, void()> kQuit{};
  static constexpr Slot<37, bool()> kIsUncounted{};

  GameScreen();
  ~GameScreen();

  Be<bool> uses_theme_list;  // +4896: the one that the player has put together
  Be<PlayMode> mode;         // +4900
  Ptr<PlayBoard> board;      // +4904: owned
  RefPtr<Camera> scene_camera;
  Vector3 unused_4912;
  RefPtr<RefCountedObject> unused_4924;
  RefPtr<ChipPiles> score_chips;  // +4928
  Be<int16_t> unused_4932[2];
  Be<int16_t> unused_4936 = int16_t{32767};
  RefPtr<RefCountedObject> unused_4940[2];
  CameraFollow unused_4948;
  RefPtr<ItemList> scenery, next_scenery;               // +4992: of the themes below
  RefPtr<RenderContext> scene_context, marker_context;  // +5000
  RefPtr<RefCountedObject> unused_5008[2];
  RefPtr<ScreenPicture> curtain;    // +5016: black between two themes
  Be<double> start_time;            // +5024: of the board
  CubicPath eye_path, target_path;  // +5032: of the camera while the cards fly in
  Be<int32_t> theme_number;         // +5168: its index in the sequence; -1 before the first
  Ptr<ThemeRecord> theme;           // +5172: owned by the catalogue
  Ptr<ThemeRecord> next_theme;      // +5176
  Be<double> theme_end_time;        // +5184
  Be<double> curtain_time;          // +5192: when the curtain is closed
  Be<int32_t> theme_frame;          // +5200: in which the theme started
  Be<bool> idle_hands;              // +5204: for developers: sample hands appear by themselves
  CurrentPlayState state;           // +5208
  RefPtr<RefCountedObject> unused_5224;
  Be<double> unused_5232[2] = {title::Double{0x82004E38}, title::Double{0x82004E38}};
  Be<bool> scenery_is_new;             // +5248
  RefPtr<Definition> end_effect;       // +5252: where the cards burst away
  RefPtr<Definition> play_effects[8];  // +5256: held so that they are loaded
  RefPtr<ItemList> results_list;       // +5288: what stands around the results
  Be<uint32_t> unused_5292[3];
  Vector3 unused_5304[2];
  RefPtr<Definition> board_cues[9];  // +5328: likewise
  Be<int32_t> unused_5364;
  RefPtr<RenderContext> results_context;  // +5368
  RefPtr<TextGrid> statistics;            // +5372: the table of the results
  Be<int32_t> unused_5376;
  Be<float> first_row;       // +5380: of the table; the fraction is scrolled away
  RefPtr<SoundGroup> music;  // +5384
  RefPtr<RefCountedObject> unused_5388[6];
  // Each shows a part of the interface while it is 1.
  RefPtr<TuningValue> play_value;      // +5412: in every mode
  RefPtr<TuningValue> puzzle_value;    // +5416
  RefPtr<TuningValue> classic_value;   // +5420
  RefPtr<TuningValue> endless_value;   // +5424
  RefPtr<TuningValue> progress_value;  // +5428: how much of the theme's time has passed, up to 1
  RefPtr<TuningValue> goals_value;     // +5432
  RefPtr<TuningValue> unused_5436[2];
  RefPtr<TuningValue> ready_value;    // +5444: the game waits for the player
  RefPtr<TuningValue> results_value;  // +5448
  RefPtr<TuningValue> unused_5452;
  RefPtr<TuningValue> warning_value;  // +5456: the stack is high
  RefPtr<TuningValue> unused_5460;
  RefPtr<TuningValue> standings_value;  // +5464
  Be<double> unused_5472;
  RefPtr<InputComponent> input;         // +5480
  RefPtr<ScrollList> idle_panels;       // +5484: show the sample hands
  RefPtr<ResourceNode> warning_marker;  // +5488
  Be<bool> sign_in_shown;  // +5492: the player was asked, which happens once per connection
  // Requests that the next update carries out.
  Be<bool> pause_requested;   // +5493
  Be<bool> resume_requested;  // +5494
  Be<bool> offer_requested;   // +5495

  bool IsMatch() const { return mode == PlayMode::kHost || mode == PlayMode::kGuest; }

  void HandlePad() { Virtual(kHandlePad); }
  void RunStep(uint32_t frame);  // the step of its state
  void PostResults() { Virtual(kPostResults); }
  void OfferResults() { Virtual(kOfferResults); }
  void OnStateChanged(PlayState now) { Virtual(kOnStateChanged, now); }
  // Sets the values that the interface shows in this state.
  void ShowState() { Virtual(kShowState); }
  void Quit() { Virtual(kQuit); }
  // Whether games on this screen leave the player's statistics alone.
  bool IsUncounted() { return Virtual(kIsUncounted); }

  // A match also makes sure that the player may play online.
  void SetMode(PlayMode mode);
  // Restarts the state's time, even if the state stays the same. kClosing ends the game.
  void SetState(PlayState state);
  // Deals a new game.
  void Restart();
  // Shows or hides everything that belongs to the board.
  void SetViewVisible(bool visible);
};
GUEST_SIZE(GameScreen, 5496);

// The leaderboard at which the page of leaderboards opens: that of the last game.
inline constexpr title::Global<Be<int32_t>> kLeaderboardOfGame{0x826F3430};

// A tuning value: whether games go through the player's own list of themes.
inline constexpr title::Text kThemeListValue{0x82004650};

// Back to the main menu.
void GameScreenQuitToMenu(GameScreen* screen);

// Derived screens call these in their own versions: first those of ScreenBase, then the steps, then
// the others.
void GameScreenSetUpPlay(GameScreen* screen);
void GameScreenUpdate(GameScreen* screen, uint32_t frame);
void GameScreenOnEnter(GameScreen* screen);
void GameScreenOnLeave(GameScreen* screen);
void GameScreenTransitionOut(GameScreen* screen, float progress);
void GameScreenOnCommand(GameScreen* screen, const char* command);
void GameScreenResultsStep(GameScreen* screen, uint32_t frame);
void GameScreenLoadingStep(GameScreen* screen, uint32_t frame);
void GameScreenDealingStep(GameScreen* screen, uint32_t frame);
void GameScreenPlayingStep(GameScreen* screen, uint32_t frame);
void GameScreenClosingStep(GameScreen* screen, uint32_t frame);
void GameScreenReadyStep(GameScreen* screen, uint32_t frame);
void GameScreenHandlePad(GameScreen* screen);
void GameScreenShowState(GameScreen* screen);

}  // namespace tavrin
