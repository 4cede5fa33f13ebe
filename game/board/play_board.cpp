#include "game/board/play_board.h"

#include "game/board/board_replay.h"
#include "game/board/board_slots.h"
#include "game/board/card.h"
#include "game/board/chip_piles.h"
#include "game/board/hand_scoring.h"
#include "game/board/play_board_slots.h"
#include "game/core/field.h"
#include "game/data/settings_object.h"
#include "game/engine/name_registry.h"
#include "game/engine/tuning_value.h"
#include "game/input/input_component.h"
#include "game/profile/catalogue.h"
#include "game/profile/save_data.h"
#include "game/scene/resource_node.h"
#include "game/scene/sound_emitter.h"
#include "game/scene/text_element.h"
#include "game/sound/sound_system.h"
#include "game/ui/countdown_node.h"

namespace tavrin {
namespace {

RefPtr<BoardPiece> PlayBoardCreatePiece(PlayBoard*) { return new Card; }

void PlayBoardSetScore(PlayBoard* board, uint32_t score) {
  BoardSetScore(board, score);
  board->statistics[kStatScore] = +board->score;
}
bool PlayBoardCrush(PlayBoard* board) {
  const bool crushed = CrushAtCursor(board);
  if (crushed) ++board->statistics[kStatCrushes];
  return crushed;
}
// Nothing but moving pieces holds up the stack.
bool PlayBoardHoldsRise(PlayBoard*) { return false; }

void PlayBoardClearOut(PlayBoard* board, float progress) {
  if (board->stack_high) board->stack_high->Deactivate();
  board->stack_high = nullptr;
  SoundSetEffectsVolume(GetSettings()->effects_volume);
  UpdateBoardClearOut(board, progress);
}

void PlayBoardSetShown(PlayBoard* board, bool visible) {
  BoardSetShown(board, visible);
  const auto show = [&](SceneNode* node) {
    if (node) node->visible = visible;
  };
  show(board->chips.get());
  show(board->goal_clock.get());
  for (const auto& model : board->chip_models) show(model.get());
  if (board->goal_text) board->goal_text->visible = visible && board->goal_deadline != 0;
}

// The title's own way to the statistics.
void PlayBoardStatClear(PlayBoard* board) { board->statistics = {}; }
uint32_t PlayBoardStatGet(PlayBoard* board, uint32_t i) { return board->statistics[i]; }

RefPtr<InputComponent> FindInput() {
  return static_cast<InputComponent*>(FindRegisteredObject(kInputComponent).get());
}

}  // namespace

PlayBoard::PlayBoard() = default;

PlayBoard::~PlayBoard() { UnbindBoardRecording(this); }

void BindBoardRecording(ReplayRecorder* recorder) {
  if (const auto input = FindInput()) input->recorder = recorder;
}
void UnbindBoardRecording(const PlayBoard* board) {
  const RefPtr<InputComponent> input = FindInput();
  if (input && input->recorder == board->replay.get()) input->recorder = nullptr;
}

void PlayBoard::SetPuzzle(uint32_t puzzle) {
  this->puzzle = puzzle;
  SetValue(puzzle_best_value, GetPuzzleScore(puzzle));
  SetValue(total_best_value, SumPuzzleScores());
}
void PlayBoard::SetNextPuzzle() { SetPuzzle(NextPuzzle(puzzle)); }

GUEST_ALIAS(0x8212DE58, PlayBoardCtor, guest::Construct<PlayBoard>);
GUEST_ALIAS(0x8212ECB0, PlayBoardDtor, guest::Destruct<PlayBoard>);
GUEST_ALIAS(0x821336D0, PlayBoardDeletingDtor, guest::Delete<PlayBoard>);
GUEST_ALIAS(0x82130148, PlayBoardCreateCard, PlayBoardCreatePiece);
GUEST_FUNCTION(0x8212BDE0, PlayBoardSetScore);
GUEST_ALIAS(0x8212B440, PlayBoardSetFade, BoardSetTextAlpha);
GUEST_ALIAS(0x8212B460, PlayBoardShiftAtCursor, BoardSwapSideways);
GUEST_ALIAS(0x8212BDA0, PlayBoardCursorAction, PlayBoardCrush);
GUEST_FUNCTION(0x8212C430, PlayBoardHoldsRise);
GUEST_ALIAS(0x82130358, PlayBoardClearOutSweep, PlayBoardClearOut);
GUEST_ALIAS(0x8212C500, PlayBoardSetVisible, PlayBoardSetShown);
GUEST_ALIAS(0x8212C1A8, ShowCounterAndTotal, PlayBoard::SetPuzzle);
GUEST_ALIAS(0x8212C238, ShowNextCounterAndTotal, PlayBoard::SetNextPuzzle);
GUEST_FUNCTION(0x8212B458, PlayBoardStatClear);
GUEST_FUNCTION(0x8212BD68, PlayBoardStatGet);
GUEST_ALIAS(0x8212B448, GetWord2340, GetField<&PlayBoard::best_chain>);
GUEST_ALIAS(0x8212B450, GetWord2344, GetField<&PlayBoard::best_slowed_chain>);
GUEST_ALIAS(0x8212B468, GetWord2384, GetField<&PlayBoard::puzzle>);
GUEST_ALIAS(0x8212B470, SetWord2628, SetField<&PlayBoard::multiplier>);
GUEST_ALIAS(0x8212B478, VectorSize, Vector<RefPtr<RefCountedObject>>::size);
GUEST_ALIAS(0x8212B4A0, VectorSize16, Vector<Be<uint16_t>>::size);
GUEST_ALIAS(0x8212D688, Vector16PushBack, Vector<Be<uint16_t>>::push_back);
GUEST_ALIAS(0x8212CE98, Vector16Reserve, Vector<Be<uint16_t>>::reserve);
GUEST_ALIAS(0x8212D928, HandRecordVectorPushBack, Vector<HandLine>::push_back);
GUEST_TABLE(PlayBoard, 0x8200C1A0, {kSetUp, Fn<PlayBoardStartGame>}, {kUpdate, Fn<PlayBoardUpdate>},
            {kCreatePiece, Fn<PlayBoardCreatePiece>}, {kScanLine, Fn<DetectHandsInLine>},
            {kOnRowInserted, Fn<BreakFirstRowHands>}, {kSetScore, Fn<PlayBoardSetScore>},
            {kClearOut, Fn<PlayBoardClearOut>}, {kApplyTheme, Fn<PlayBoardApplyTheme>},
            {kHoldsRise, Fn<PlayBoardHoldsRise>}, {kCrush, Fn<PlayBoardCrush>},
            {kIsReplay, Fn<PlayBoardIsReplay>}, {kSetShown, Fn<PlayBoardSetShown>},
            {kOnFrameEnd, Fn<ScoreLinkedHands>});

}  // namespace tavrin
