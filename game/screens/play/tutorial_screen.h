#pragma once

#include "game/board/board_snapshot.h"
#include "game/frontend/screen_base.h"
#include "game/match/play_state.h"

namespace tavrin {

struct DisplayPanel;
struct GameObject;
struct ChipPiles;
struct PlayBoard;
struct RenderContext;
struct ThemeRecord;
struct ScreenPicture;

// What a step waits for before it begins.
enum class StepCondition : int32_t {
  kBoard,        // the player has brought the board into the step's position
  kStackHeight,  // the stack has grown
};

// A step of a lesson: a panel that tells the player what to do, an English voice that reads it, a
// marker over a card, and what the player is allowed to use.
struct TutorialStep {
  PathBuffer prompt_list, voice_definition;
  BoardSnapshot board;                             // +520
  RefPtr<DisplayPanel> panel;                      // +664
  Vector2 marker_cell{-1, -1};                     // +668: column and row; no marker below 0
  RefPtr<Definition> voice;                        // +676
  RefPtr<GameObject> speech;                       // +680: while it can be heard
  Be<double> start_time;                           // +688: of the step
  Be<bool> left_stick = true, right_stick = true;  // +696: what works on the board
  Be<bool> button_a = true, slow_motion = true;    // +698
  Be<bool> raise_rows = true;                      // +700
  Be<bool> direction_pad = true;                   // +701
  Be<bool> side_buttons = true;                    // +702: X and B
  Be<StepCondition> condition;                     // +704
  Be<uint32_t> stack_height = 4u;                  // +708: for kStackHeight

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(TutorialStep, 712);

using TutorialLesson = Vector<TutorialStep>;

// Teaches the game on a prepared board. Times are in seconds on the game clock.
struct TutorialScreen : Extends<TutorialScreen, ScreenBase> {
  TutorialScreen();
  ~TutorialScreen();

  CurrentPlayState state;                               // +4896: never kReady
  Ptr<PlayBoard> board;                                 // +4912: owned
  RefPtr<Camera> scene_camera;                          // +4916
  RefPtr<ChipPiles> score_chips;                        // +4920
  RefPtr<ItemList> scenery;                             // +4924: of the theme
  RefPtr<RenderContext> scene_context, marker_context;  // +4928
  Be<double> unused_4936;
  Ptr<ThemeRecord> theme;  // +4944: owned by the configuration
  RefPtr<RefCountedObject> unused_4948;
  Be<double> unused_4952[2] = {title::Double{0x82004E38}, title::Double{0x82004E38}};
  RefPtr<Definition> end_effect;       // +4968: where the cards burst away
  RefPtr<Definition> slow_effects[2];  // +4972: held so that they are loaded
  RefPtr<RefCountedObject> unused_4980[4];
  RefPtr<SoundGroup> music;        // +4996
  Vector<TutorialLesson> lessons;  // +5000: one for each file that the configuration names
  TutorialLesson unused_5016;
  Be<int32_t> step = -1;              // +5032: of the lesson; -1 before the first
  Be<uint32_t> lesson;                // +5036
  RefPtr<ResourceNode> marker;        // +5040: over a card
  RefPtr<TuningValue> running_value;  // +5044: 1 while a lesson runs
  RefPtr<RefCountedObject> unused_5048;
  RefPtr<ScreenPicture> curtain;  // +5052: black between screens
  Be<bool> speaks;                // +5056: in English; then steps also end by themselves
  Be<uint32_t> unused_5060;
  RefPtr<TuningValue> progress_value;  // +5064: through all lessons, up to 1
  RefPtr<DisplayPanel> prompt;         // +5068: pulses when a button leads to the next step
  PathBuffer exit_screen;  // +5072: shown after the last lesson; if empty, the screen before
  Be<uint32_t> padding_5332;

  // Sets the screen that follows the last lesson.
  void SetExitScreen(const char* name);
};
GUEST_SIZE(TutorialScreen, 5336);

// Reads a lesson from its file, with the panels and voices that it names.
void LoadTutorialLesson(TutorialLesson* lesson, const char* path);

}  // namespace tavrin
