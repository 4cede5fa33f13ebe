#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>

namespace tavrin {

// Where a folder that the player has filled holds the game: itself, or the first folder in it with
// a default.xex, however that is written. Empty when there is none.
std::filesystem::path FindGame(const std::filesystem::path& folder);

// Whether the player has put a game there, or a package from which EnsureGameFiles makes it.
bool HasGameFiles(const std::filesystem::path& executable_folder,
                  const std::filesystem::path& game_folder, uint32_t title_id);

// Called while a package is unpacked: before each file, and once at the end with an empty name.
// False has it stop: that is a failure without an error text.
using SetupProgress =
    std::function<bool(const std::string& file, uint64_t bytes_done, uint64_t bytes)>;

// Makes sure that the game folder holds the player's copy of the game: when it doesn't, looks for
// the title's package file near the executable and unpacks it. False when there is no game
// afterwards; the player has been told why.
bool EnsureGameFiles(const std::filesystem::path& executable_folder,
                     const std::filesystem::path& game_folder, uint32_t title_id,
                     const std::string& caption, const SetupProgress& progress = {});

enum class SetupResult { kFailed = -1, kNoPackage = 0, kInstalled = 1 };

// Unpacks the first package of the title that lies in the folder or at most two levels below. The
// game folder appears only when it is complete. Damaged bytes don't stop it: `error` then tells of
// them beside kInstalled.
SetupResult FindAndExtractPackage(const std::filesystem::path& folder,
                                  const std::filesystem::path& game_folder, uint32_t title_id,
                                  std::string& error, std::string& package_name,
                                  const SetupProgress& progress = {});

// Unpacks a package into the folder. What was written before an error stays.
bool ExtractPackage(const std::filesystem::path& package, const std::filesystem::path& folder,
                    std::string& error, uint32_t& hash_failures,
                    const SetupProgress& progress = {});

}  // namespace tavrin
