#include "runtime/file_system.h"

#include <algorithm>
#include <chrono>
#include <tuple>

#include "guest/log.h"

namespace kiv::filesystem {
namespace {

namespace fs = std::filesystem;

constexpr int kMaxLinks = 8;
// Some disks keep the time of a folder in steps of two seconds.
constexpr std::chrono::seconds kTimeStep{2};

char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c; }

std::string ToLower(std::string_view text) {
  std::string lower(text);
  std::ranges::transform(lower, lower.begin(), Lower);
  return lower;
}

// One backslash before each component but the first; a colon ends the first one.
std::string Normalize(std::string_view name) {
  std::string path;
  for (char c : name) {
    if (c == '/') c = '\\';
    if (c == '\\' && path.ends_with('\\')) continue;
    if (path.ends_with(':') && c != '\\') path += '\\';
    path += c;
  }
  if (path.ends_with('\\')) path.pop_back();
  return path;
}

// Whether a path lies at a place or below it.
bool IsBelow(std::string_view path, std::string_view place) {
  return path.size() >= place.size() &&
         (path.size() == place.size() || path[place.size()] == '\\') &&
         std::ranges::equal(path.substr(0, place.size()), place, {}, Lower, Lower);
}

bool LeadsOut(const fs::path& link, const fs::path& folder) {
  std::error_code error;
  const fs::path target = fs::canonical(link, error);
  return error || std::ranges::mismatch(folder, target).in1 != folder.end();
}

}  // namespace

bool VirtualFileSystem::RegisterDevice(std::string_view name, const fs::path& folder) {
  std::error_code error;
  const fs::path root = fs::canonical(folder, error);
  if (error || !fs::is_directory(root, error)) return false;
  return Register({.name = Normalize(name), .folder = root});
}

bool VirtualFileSystem::RegisterSymbolicLink(std::string_view name, std::string_view target) {
  return Register({.name = Normalize(name), .target = Normalize(target)});
}

bool VirtualFileSystem::Register(Mount mount) {
  std::scoped_lock lock(mutex_);
  const Mount* const found = Find(mount.name);
  if (mount.name.empty() || (found && found->name.size() == mount.name.size())) return false;
  mounts_.push_back(std::move(mount));
  return true;
}

void VirtualFileSystem::Unregister(std::string_view name) {
  const std::string path = Normalize(name);
  std::scoped_lock lock(mutex_);
  std::erase_if(mounts_, [&](const Mount& mount) {
    return mount.name.size() == path.size() && IsBelow(path, mount.name);
  });
}

// The device or link with the longest name that a path begins with.
VirtualFileSystem::Mount* VirtualFileSystem::Find(std::string_view path) {
  Mount* found = nullptr;
  for (Mount& mount : mounts_) {
    if (IsBelow(path, mount.name) && (!found || mount.name.size() > found->name.size()))
      found = &mount;
  }
  return found;
}

fs::path VirtualFileSystem::ResolveLocked(std::string_view name, Mount*& device) {
  std::string path = Normalize(name);
  for (int links = 0; links < kMaxLinks; ++links) {
    device = Find(path);
    if (!device) return {};
    const std::string rest = path.substr(device->name.size());
    if (device->target.empty()) return Walk(*device, rest);
    path = device->target + rest;
  }
  return {};
}

fs::path VirtualFileSystem::Resolve(std::string_view name) {
  std::scoped_lock lock(mutex_);
  Mount* device;
  return ResolveLocked(name, device);
}

std::vector<std::string> VirtualFileSystem::List(std::string_view folder) {
  std::scoped_lock lock(mutex_);
  Mount* device;
  const fs::path path = ResolveLocked(folder, device);
  std::vector<std::string> names;
  if (path.empty()) return names;
  for (const Entry& entry : Read(*device, path).entries)
    if (!entry.outside) names.push_back(entry.name);
  return names;
}

fs::path VirtualFileSystem::Walk(Mount& device, std::string_view rest) {
  std::vector<std::string_view> components;
  while (!rest.empty()) {
    const size_t end = std::min(rest.find('\\'), rest.size());
    const std::string_view component = rest.substr(0, end);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    if (component == "..") {
      if (components.empty()) return {};
      components.pop_back();
    } else if (component.find(':') != component.npos) {
      return {};  // a disk of Windows
    } else if (!component.empty() && component != ".") {
      components.push_back(component);
    }
  }
  fs::path path = device.folder;
  for (const std::string_view component : components) {
    const auto found =
        std::ranges::equal_range(Read(device, path).entries, ToLower(component), {}, &Entry::key);
    if (found.empty()) {
      path /= component;
      continue;
    }
    const auto exact = std::ranges::find(found, component, &Entry::name);
    const Entry& entry = exact == found.end() ? found.front() : *exact;
    if (entry.outside) return {};
    path /= entry.name;
  }
  return path;
}

// The listing of a folder is kept until the folder's time says that a name came or went.
const VirtualFileSystem::Listing& VirtualFileSystem::Read(Mount& device, const fs::path& folder) {
  static const Listing kNothing;
  std::error_code error;
  const auto time = fs::last_write_time(folder, error);
  if (error) return kNothing;
  const auto [place, first] = device.listings.try_emplace(folder.string());
  Listing& listing = place->second;
  if (listing.settled && listing.time == time) return listing;
  listing = {.time = time, .settled = fs::file_time_type::clock::now() - time > kTimeStep};
  for (fs::directory_iterator i(folder, error), end; !error && i != end; i.increment(error)) {
    const std::string name = i->path().filename().string();
    const bool outside = i->is_symlink(error) && LeadsOut(i->path(), device.folder);
    if (outside && first)
      guest::LogWarning("%s leads out of its device, so it is ignored", i->path().string().c_str());
    listing.entries.push_back({ToLower(name), name, outside});
  }
  std::ranges::sort(listing.entries, [](const Entry& a, const Entry& b) {
    return std::tie(a.key, a.name) < std::tie(b.key, b.name);
  });
  return listing;
}

VirtualFileSystem& GetFileSystem() {
  static auto* const system = new VirtualFileSystem;  // outlives every thread
  return *system;
}

}  // namespace kiv::filesystem
