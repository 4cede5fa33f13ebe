#include "console/package_store.h"

#include <algorithm>
#include <utility>

#include "runtime/host/file.h"

namespace console {
namespace {

namespace fs = std::filesystem;

constexpr char kTitle[] = "title", kFiles[] = "files";

// Folders with these marks in front of a package's name may lie beside the packages.
constexpr char kUnfinished[] = ".new-";  // not complete yet, or not any more
constexpr char kReplaced[] = ".old-";    // until the new one is in its place

// Names of packages don't begin with a dot.
std::vector<std::string> ListFolder(const fs::path& folder, bool marked) {
  std::vector<std::string> names;
  std::error_code error;
  for (fs::directory_iterator i(folder, error), end; !error && i != end; i.increment(error)) {
    const std::string name = i->path().filename().string();
    if (name.starts_with('.') == marked && i->is_directory(error)) names.push_back(name);
  }
  std::ranges::sort(names);
  return names;
}

}  // namespace

PackageStore::PackageStore(fs::path folder) : folder_(std::move(folder)) {
  std::error_code error;
  for (const std::string& name : ListFolder(folder_, true)) {
    if (!name.starts_with(kUnfinished) && !name.starts_with(kReplaced)) continue;  // the player's
    const fs::path package = folder_ / name.substr(sizeof kReplaced - 1);
    if (name.starts_with(kReplaced) && !fs::exists(package, error))
      error = kiv::host::Rename(folder_ / name, package);
    else
      fs::remove_all(folder_ / name, error);
  }
}

std::vector<std::string> PackageStore::List() const {
  std::scoped_lock lock(mutex_);
  return ListFolder(folder_, false);
}

std::string PackageStore::ReadTitle(const std::string& name) const {
  std::scoped_lock lock(mutex_);
  std::error_code error;
  const auto file =
      kiv::host::File::Open(folder_ / name / kTitle, kiv::host::File::Mode::kRead, error);
  std::string title(file ? std::min<size_t>(file.size(), 4096) : 0, '\0');
  title.resize(file.Read(0, title.data(), title.size(), error));
  return title;
}

fs::path PackageStore::GetFiles(const std::string& name) const { return folder_ / name / kFiles; }

fs::path PackageStore::Begin(const std::string& name, std::string_view title,
                             std::error_code& error) {
  const fs::path package = folder_ / (kUnfinished + name);
  fs::remove_all(package, error);
  fs::create_directories(package / kFiles, error);
  if (!error) error = kiv::host::ReplaceFile(package / kTitle, title);
  return package / kFiles;
}

std::error_code PackageStore::Complete(const std::string& name) {
  const fs::path package = folder_ / name, fresh = folder_ / (kUnfinished + name),
                 old = folder_ / (kReplaced + name);
  std::error_code error = kiv::host::FlushAll(fresh), ignored;
  if (error) return error;
  std::scoped_lock lock(mutex_);
  const bool replaces = fs::exists(package, error);
  if (replaces) error = kiv::host::Rename(package, old);
  if (error) return error;
  error = kiv::host::Rename(fresh, package);
  if (error) {
    kiv::host::Rename(old, package);
    return error;
  }
  error = kiv::host::Flush(folder_);
  fs::remove_all(old, ignored);
  return error;
}

void PackageStore::Drop(const std::string& name) {
  std::error_code ignored;
  fs::remove_all(folder_ / (kUnfinished + name), ignored);
}

std::error_code PackageStore::Remove(const std::string& name) {
  std::error_code error;
  {
    std::scoped_lock lock(mutex_);
    Drop(name);
    error = kiv::host::Rename(folder_ / name, folder_ / (kUnfinished + name));
  }
  Drop(name);
  return error;
}

}  // namespace console
