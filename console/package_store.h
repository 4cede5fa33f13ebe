#pragma once

#include <filesystem>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace console {

// Packages in a folder of the host: each is a folder with its title and a folder of its files. A
// new package takes the place of an old one at once or not at all, whenever the process ends. For
// any thread; one at a time works on a new package.
class PackageStore {
 public:
  // Also completes or drops what an earlier process has left unfinished.
  explicit PackageStore(std::filesystem::path folder);

  // In alphabetical order.
  std::vector<std::string> List() const;
  // Empty when there is none; a package that the player has put there needs none.
  std::string ReadTitle(const std::string& name) const;
  // The folder of a package's files.
  std::filesystem::path GetFiles(const std::string& name) const;

  // Begins a new package and returns the folder for its files.
  std::filesystem::path Begin(const std::string& name, std::string_view title,
                              std::error_code& error);
  // Puts it in its place, or drops it.
  std::error_code Complete(const std::string& name);
  void Drop(const std::string& name);

  std::error_code Remove(const std::string& name);

 private:
  const std::filesystem::path folder_;
  mutable std::mutex mutex_;  // held while a package changes its place
};

}  // namespace console
