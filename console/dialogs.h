#pragma once

#include <cstdint>
#include <filesystem>
#include <system_error>

namespace console {

// Dialogs of the console's system. Most of them belong to the online service, so all that they do
// here is to tell the player that there is none. The game goes on meanwhile.

// The first signs in everybody else who has a controller, as guests.
inline constexpr uint32_t kLocalSignIn = 1, kOnlineSignIn = 2;
void ShowSignInDialog(uint32_t panes, uint32_t flags);
void ShowGamerCardDialog(uint32_t user, uint64_t player);
void ShowPlayerReviewDialog(uint32_t user, uint64_t player);
void ShowAchievementsDialog(uint32_t user);
void ShowMarketplaceDialog(uint32_t user);

// Tells the player that something can't be saved.
void TellOfLoss(const std::filesystem::path& file, const std::error_code& error);

}  // namespace console
