#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace tests {

// A folder that is deleted after the test.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();

  const std::filesystem::path path;

  // Lets processes that the test starts, and that run the same test, use this folder too.
  void Share();

  // Both take a path below the folder.
  void Write(const char* name, std::string_view text) const;
  std::string Read(const char* name) const;

 private:
  bool shared_ = false;
};

// The same as the device "game:" of the title.
class GameFolder : public TemporaryFolder {
 public:
  GameFolder();
  ~GameFolder();
};

// The same as the place of the player's data.
class UserFolder : public TemporaryFolder {
 public:
  UserFolder();
  ~UserFolder();

 private:
  std::filesystem::path before_;
};

}  // namespace tests
