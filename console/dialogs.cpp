#include "console/dialogs.h"

#include <fmt/format.h>

#include "console/user.h"
#include "guest/function.h"
#include "runtime/flags.h"
#include "runtime/log.h"
#include "runtime/ui/overlays.h"

namespace console {
namespace {

void TellThereIsNoService() { kiv::ui::ShowNotice("There is no online service"); }

}  // namespace

// The local player is always signed in. Others come as guests, without being asked for anything.
void ShowSignInDialog(uint32_t, uint32_t flags) {
  if (flags & kLocalSignIn) return SignInGuests();
  TellThereIsNoService();
}
void ShowGamerCardDialog(uint32_t, uint64_t) { TellThereIsNoService(); }
void ShowPlayerReviewDialog(uint32_t, uint64_t) { TellThereIsNoService(); }
void ShowMarketplaceDialog(uint32_t) { TellThereIsNoService(); }

void ShowAchievementsDialog(uint32_t) {
  const auto key = kiv::cvar::Query<std::string>("bind_achievements");
  kiv::ui::ShowNotice(key.empty() ? "No key is set for your achievements"
                                  : fmt::format("Press {} to see your achievements", key));
}

void TellOfLoss(const std::filesystem::path& file, const std::error_code& error) {
  const std::string text = fmt::format("Can't write {}: {}", file.string(), error.message());
  kiv::LogError("krnl", "{}", text);
  kiv::ui::ShowNotice(text);
}

GUEST_FUNCTION(0x8216D2B0, ShowSignInDialog);
GUEST_FUNCTION(0x8216D2B8, ShowGamerCardDialog);
GUEST_FUNCTION(0x8216D2C8, ShowPlayerReviewDialog);

}  // namespace console
