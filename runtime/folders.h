#pragma once

#include <filesystem>

namespace kiv {

// Where the program finds and keeps its files. Set at start, before any other thread runs.
struct PathConfig {
  std::filesystem::path game_data_root;    // the player's copy of the game
  std::filesystem::path user_data_root;    // progress, settings and logs
  std::filesystem::path update_data_root;  // updates of the game
  std::filesystem::path cache_root;        // what can be made again
  std::filesystem::path metadata_root;     // what the console knows of its titles
  std::filesystem::path config_path;       // the settings; nothing is saved when empty
};
const PathConfig& GetPaths();
void SetPaths(PathConfig paths);

namespace filesystem {

// Where the program itself lies.
std::filesystem::path GetExecutableFolder();

}  // namespace filesystem
}  // namespace kiv
