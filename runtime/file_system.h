#pragma once

#include <filesystem>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace kiv::filesystem {

// The disk as the title sees it. A device is a folder of the host; a symbolic link is another name
// for a place on a device. Names match without regard to case, take either slash, and never lead
// out of the folder of their device. For any thread.
class VirtualFileSystem {
 public:
  // Names such as "game:" or "\Device\Harddisk0\Partition1". False when there is no such folder or
  // the name is in use.
  bool RegisterDevice(std::string_view name, const std::filesystem::path& folder);
  bool RegisterSymbolicLink(std::string_view name, std::string_view target);
  // Removes a device or a link.
  void Unregister(std::string_view name);

  // Where the host has a file or folder. Parts of the path that don't exist yet are taken as they
  // are written. Empty when the name leads to no device or out of it.
  std::filesystem::path Resolve(std::string_view name);

  // The names in a folder, in alphabetical order.
  std::vector<std::string> List(std::string_view folder);

 private:
  struct Entry {
    std::string key;   // name in lower case
    std::string name;  // as the disk has it
    bool outside;      // a link out of the device
  };
  struct Listing {
    std::filesystem::file_time_type time;
    bool settled = false;  // any later change shows in the folder's time
    std::vector<Entry> entries{};
  };
  struct Mount {
    std::string name;
    std::string target{};            // of a link
    std::filesystem::path folder{};  // of a device
    std::unordered_map<std::string, Listing> listings{};
  };

  bool Register(Mount mount);
  Mount* Find(std::string_view name);
  std::filesystem::path ResolveLocked(std::string_view name, Mount*& device);
  static std::filesystem::path Walk(Mount& device, std::string_view rest);
  static const Listing& Read(Mount& device, const std::filesystem::path& folder);

  std::mutex mutex_;
  std::vector<Mount> mounts_;
};

// The disk of the running title.
VirtualFileSystem& GetFileSystem();

}  // namespace kiv::filesystem
