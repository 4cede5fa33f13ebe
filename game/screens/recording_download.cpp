#include "game/screens/recording_download.h"

#include "console/dialogs.h"
#include "console/format.h"
#include "console/online_storage.h"
#include "console/user.h"
#include "game/board/board_replay.h"
#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/frame_worker.h"
#include "game/screens/game_record_browser_screen.h"
#include "game/ui/carousel.h"

namespace tavrin {
namespace {

using Download = GameRecordBrowserScreen::Download;

constexpr title::Float kSizeUnit{0x8200B178};
constexpr uint32_t kPanes = 4, kProcessor = 3;

// Finds the path of a player's recording on the service.
bool FindRecording(uint64_t player, WideText<260>* path) {
  WideText<264> name;
  console::Format(name, kRecordingName, player);
  const Be<uint32_t> board = kTimedBoard;
  Be<uint32_t> length = static_cast<uint32_t>(path->capacity());
  return console::BuildStorageServerPath(player, kLeaderboardStorage, &board, sizeof board,
                                         name.c_str(), path->data(), &length) == console::kSuccess;
}

Download LoadRecording(GameRecordBrowserScreen* screen) {
  WideText<260> path;
  if (!FindRecording(screen->player, &path)) return Download::kFailed;
  const uint32_t size = screen->buffer_size;
  screen->buffer = static_cast<uint8_t*>(TrackedNew(size));
  console::DownloadResults results{};
  if (screen->buffer && console::DownloadStorageToMemory(GetActiveUserIndex(), path.c_str(), size,
                                                         screen->buffer.get(), sizeof results,
                                                         &results) == console::kSuccess) {
    screen->buffer_size = std::min<uint32_t>(results.size, size);
    return Download::kDone;
  }
  TrackedDelete(std::exchange(screen->buffer, nullptr));
  screen->buffer_size = 0u;
  return Download::kFailed;
}

void GameRecordDownloadThread(void* parameter) {
  const RefPtr<GameRecordBrowserScreen> screen = static_cast<GameRecordBrowserScreen*>(parameter);
  screen->download = LoadRecording(screen.get());
}
// Takes over the reference that was taken for it.
void DownloadAndRelease(void* parameter) {
  GameRecordDownloadThread(parameter);
  ReleaseRef(static_cast<GameRecordBrowserScreen*>(parameter));
}

}  // namespace

uint32_t GetRecordingSize(const LeaderboardRow* row) {
  const console::StatsColumn* const column = row->FindColumn(kRecordingColumn);
  return column ? static_cast<uint32_t>(+column->value.int32) : 0;
}

void GameRecordBrowserStartDownload(GameRecordBrowserScreen* screen) {
  if (console::GetUserSignInState(GetActiveUserIndex()) != console::SignInState::kOnline)
    return console::ShowSignInDialog(kPanes, console::kOnlineSignIn);
  const auto chosen = static_cast<uint32_t>(+screen->carousel->current);
  if (chosen >= screen->ranks.size()) return;
  const uint32_t rank = screen->ranks[chosen];
  TrackedDelete(std::exchange(screen->buffer, nullptr));
  const LeaderboardRow* const row = screen->reader->GetRow(rank);
  const float size = static_cast<float>(GetRecordingSize(row)) * kSizeUnit;
  if (size < 1) return;
  // The size comes from the other player's program.
  if (size > BoardReplay::kLargestShared)
    return guest::LogError("the recording of rank %u is too large", rank);
  screen->buffer_size = static_cast<uint32_t>(size);
  screen->player = row->stats->player;
  screen->download = Download::kRunning;
  // The thread releases this reference.
  if (AddRefIfLive(screen)) {
    if (StartThread(Fn<DownloadAndRelease>, screen, kProcessor, nullptr)) return;
    ReleaseRef(screen);
  }
  screen->download = Download::kFailed;
}

GUEST_FUNCTION(0x82125EF8, GameRecordBrowserStartDownload);
GUEST_FUNCTION(0x82125DF0, GameRecordDownloadThread);

}  // namespace tavrin
