#include "tests/game/board/board_in_play.h"

#include <sstream>

#include "game/app/start_values.h"
#include "game/board/board_piece.h"
#include "game/board/board_replay.h"
#include "game/board/card.h"
#include "game/core/globals.h"
#include "game/core/ref_counted_object.h"
#include "game/data/game_config.h"
#include "game/data/key_value_fields.h"
#include "game/data/settings_object.h"
#include "game/engine/frame_worker.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/scene/definition.h"
#include "game/scene/game_object.h"
#include "runtime/file_system.h"
#include "tests/title/title.h"

namespace tests {
namespace {

using namespace tavrin;

constexpr double kFrame = 1 / 60.0;
constexpr std::string_view kRanks = "TJQKA";

uint8_t CodeOf(const std::string& card) {
  if (card == "--") return BoardSnapshot::kNoCard;
  if (card == "XX") return CardValue::kSpecialCode;
  return static_cast<uint8_t>(kRanks.find(card[0]) * 4 + (card[1] - '1'));
}

}  // namespace

BoardInPlay::BoardInPlay() : BoardInPlay(Game()) {}

BoardInPlay::BoardInPlay(const Game& game) {
  InitTimers();
  clock_.Pass(1);
  UpdateTimers();
  RegisterDefinitionTypes();
  kiv::filesystem::GetFileSystem().RegisterDevice("game:", TitleFolder());
  KeyValueFile settings("data\\all_settings.cfg");
  ReadAllFields(&settings, GetSettings());
  auto& themes = GetGameConfig()->themes;
  themes.reserve(20);  // the board keeps its theme when a test reads all of them
  themes.resize(1);
  themes[0].stack_limit = 11 * GetSettings()->cell_height;
  themes[0].warn_height = 9 * GetSettings()->cell_height;
  board = new PlayBoard;
  Start(game);
}

void BoardInPlay::Start(const Game& game) {
  board->mode = game.mode;
  board->preset_seed = game.seed;
  GetOrCreateTuningValue(title::Text{0x820033B8})->Set(game.level);
  board->SetUp();
  board->ApplyTheme(&GetGameConfig()->themes[0]);
  board->SetShown(true);
  board->StartClock();
}

BoardInPlay::~BoardInPlay() {
  StopFrameWorkers();  // they hold the pages that were shown
  board->Delete(1);
  DestroyPendingObjects();
  DestroyPendingObjects();
  ReleaseGlobals();
  SetStartValues();  // for the next board
  kiv::filesystem::GetFileSystem().Unregister("game:");
}

void BoardInPlay::Frame(uint16_t buttons, float raise, float slow) {
  GamepadRecord pad;
  pad.buttons = buttons;
  pad.left_trigger = static_cast<uint8_t>(raise * 255);
  pad.right_trigger = static_cast<uint8_t>(slow * 255);
  Frame(pad);
}

void BoardInPlay::FrameWithStick(int direction) {
  GamepadRecord pad;
  pad.right_x = static_cast<int16_t>(direction * INT16_MAX);
  Frame(pad);
}

void BoardInPlay::Frame(const GamepadRecord& pad) {
  clock_.Pass(kFrame);
  UpdateTimers();
  UpdatePadState(0, &pad);
  if (board->replay) board->replay->Update();
  board->Update(0);
  DestroyPendingObjects();
}

void BoardInPlay::Run(double seconds) {
  for (double time = 0; time < seconds; time += kFrame) Frame();
}

bool IsSettled(const PlayBoard* board) {
  for (const BoardRow& row : board->rows)
    for (const BoardPiece* const piece : row.cells)
      if (piece && (piece->IsVanishing() || piece->IsTurning() || piece->IsMoving() ||
                    piece->GetVelocity().y != 0))
        return false;
  return true;
}

double BoardInPlay::Settle() {
  constexpr int kLongest = 60 * 60;
  int still = 0, frames = 0;
  // Cards above a gap only begin to fall a little later.
  while (still < 15 && frames < kLongest) {
    Frame();
    ++frames;
    still = IsSettled(board) ? still + 1 : 0;
  }
  return (frames - still) * kFrame;
}

void LayCards(PlayBoard* board, const std::vector<std::string>& rows) {
  BoardSnapshot position = *board->TakeSnapshot();
  for (auto& row : position.cells)
    for (auto& cell : row) cell = BoardSnapshot::kNoCard;
  const char* const unused_row[] = {"T1", "Q2", "A3", "J4", "K1"};
  for (int column = 0; column < 5; ++column) position.cells[0][column] = CodeOf(unused_row[column]);
  for (size_t i = 0; i < rows.size(); ++i) {
    std::istringstream cards(rows[i]);
    std::string card;
    for (int column = 0; cards >> card; ++column)
      position.cells[rows.size() - i][column] = CodeOf(card);
  }
  board->RestorePosition(position);
}

std::string BoardInPlay::Rows() const {
  std::string text;
  for (uint32_t row = BoardBase::kTopRow; row >= 1; --row) {
    std::string line;
    bool empty = true;
    for (const BoardPiece* const piece : board->rows[row].cells) {
      if (!line.empty()) line += ' ';
      if (!piece) {
        line += "--";
        continue;
      }
      empty = false;
      const uint8_t code = static_cast<const Card*>(piece)->GetCode();
      line += code == CardValue::kSpecialCode
                  ? "XX"
                  : std::string{kRanks[code / 4], static_cast<char>('1' + code % 4)};
    }
    if (!empty) text += line + "\n";
  }
  return text;
}

}  // namespace tests
