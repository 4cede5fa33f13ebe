#include "console/statistics.h"
#include "console/user.h"
#include "game/board/play_board.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/frame_worker.h"
#include "game/match/match_session.h"
#include "game/profile/save_data.h"
#include "game/screens/play/game_screen_parts.h"
#include "game/screens/play/posted_results.h"

// Posts the results of finished games to the leaderboards, on a thread of its own.
namespace tavrin {
namespace {

constexpr title::Text kSignInScreen{0x820127E8};
constexpr uint32_t kPostingProcessor = 2;
// The session counts for the leaderboards, and nobody can be invited or join.
constexpr uint32_t kStatisticsSession = 0x706;

// The level that a game has reached. It only counts after a start at level 1, or a rise by more
// than 5.
uint32_t ReachedLevel(const PlayBoard* board) {
  return board->start_level == 1u || board->level > board->start_level + 5 ? +board->level : 1;
}

void GameScreenPostResultsThread(void* parameter) {
  auto* const screen = static_cast<GameScreen*>(parameter);
  if (const auto session = FindMatchSession()) {
    if (session->CreateResultsSession(kStatisticsSession, GetActiveUserIndex(), 0, 1)) {
      session->StartResultsSession(0);
      screen->PostResults();
      session->EndResultsSession();
    }
  }
  ReleaseRef(screen);
}

}  // namespace

void GameScreenOfferResults(GameScreen* screen) {
  console::SignInInfo info{};
  if (console::GetUserSignInInfo(GetActiveUserIndex(), &info) != console::kSuccess) return;
  if (!(info.flags & console::SignInInfo::kMayGoOnline)) return;
  if (info.state == console::SignInState::kOnline) {
    // The thread releases this reference.
    if (AddRefIfLive(screen) &&
        !StartThread(Fn<GameScreenPostResultsThread>, screen, kPostingProcessor, nullptr))
      ReleaseRef(screen);
  } else if (!screen->sign_in_shown) {
    screen->OpenChild(kSignInScreen);
    screen->sign_in_shown = true;
  }
}

void GameScreenPostResults(GameScreen* screen) {
  const auto session = FindMatchSession();
  if (!session) return;
  const PlayBoard* const board = screen->board;
  const auto chain = Result(kChainProperty, board->best_chain);
  const auto score = Result(kScoreProperty, board->score);
  const auto slowed_chain = Result(kSlowedChainProperty, board->best_slowed_chain);
  const auto level = Result(kLevelProperty, ReachedLevel(board));
  const auto puzzles = Result(kPuzzlesProperty, SumPuzzleScores());
  const console::StatsWriteView classic[] = {{kChainBoard, 1u, &chain},
                                             {kAnyChainBoard, 1u, &chain},
                                             {kScoreBoard, 1u, &score},
                                             {kSlowedChainBoard, 1u, &slowed_chain},
                                             {kLevelBoard, 1u, &level}};
  const console::StatsWriteView puzzle[] = {{kPuzzleBoard, 1u, &puzzles}};
  if (screen->mode == PlayMode::kClassic)
    session->WriteResults(GetActiveUserIndex(), std::size(classic), classic);
  if (screen->mode == PlayMode::kPuzzles)
    session->WriteResults(GetActiveUserIndex(), std::size(puzzle), puzzle);
}

GUEST_FUNCTION(0x82153D48, GameScreenOfferResults);
GUEST_FUNCTION(0x82153A20, GameScreenPostResultsThread);
GUEST_FUNCTION(0x82153B18, GameScreenPostResults);

}  // namespace tavrin
