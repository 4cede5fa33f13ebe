#include "src/game_installer.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "runtime/host/file.h"
#include "runtime/host/host.h"
#include "runtime/title_image.h"
#include "src/title_package.h"

namespace fs = std::filesystem;

namespace tavrin {
namespace {

constexpr char kTitleImage[] = "default.xex";
constexpr uint32_t kArcadeTitle = 0xD0000;    // the content type of a game
constexpr uintmax_t kSmallestPackage = 8192;  // in bytes
constexpr int kDeepestFolder = 2;             // below the folder that is searched
constexpr size_t kMostNames = 64;             // in one path, as parents may form a circle

using Entries = std::map<int, PackagedFile>;

// Whether a name stays in its folder, also where the system drops spaces and dots at its end.
bool IsPlainName(const std::string& name) {
  return name.find_first_not_of(". ") != std::string::npos &&
         std::ranges::none_of(name, [](unsigned char character) {
           return character < ' ' || character == '/' || character == '\\' || character == ':';
         });
}

// The place of an entry below the game folder; empty when a name on its way isn't plain.
fs::path EntryPath(const Entries& entries, int index) {
  fs::path path;
  size_t names = 0;
  for (auto entry = entries.find(index); entry != entries.end() && names < kMostNames; ++names) {
    if (!IsPlainName(entry->second.name)) return {};
    const fs::path name = entry->second.name;
    path = path.empty() ? name : name / path;
    entry = entries.find(entry->second.parent);
  }
  return path;
}

bool WriteWholeFile(const fs::path& path, const std::vector<uint8_t>& bytes) {
  std::error_code ignored;
  fs::create_directories(path.parent_path(), ignored);
  std::FILE* file = std::fopen(path.string().c_str(), "wb");
  if (!file) return false;
  const bool written = bytes.empty() || std::fwrite(bytes.data(), bytes.size(), 1, file) == 1;
  return std::fclose(file) == 0 && written;
}

bool IsTitleImage(std::string name) {
  for (char& c : name) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  return name == kTitleImage;
}

// The title id of a package with a game; nothing for other files.
std::optional<uint32_t> ReadGameId(const fs::directory_entry& file) {
  std::error_code no_size;
  if (file.file_size(no_size) < kSmallestPackage && !no_size) return {};
  PackageReader reader;
  if (!reader.OpenPackage(file.path()) || reader.content_type() != kArcadeTitle) return {};
  return reader.title_id();
}

// Whether a package holds the title, whatever its id says.
bool HoldsTitle(const fs::path& package) {
  PackageReader reader;
  Entries entries;
  if (!reader.OpenPackage(package) || !reader.ReadFileTable(entries).empty()) return false;
  return std::ranges::any_of(entries, [&](const auto& entry) {
    std::vector<uint8_t> image;
    return IsTitleImage(EntryPath(entries, entry.first).string()) &&
           reader.ReadFile(entry.second, image).empty() && kiv::IsTitleImage(image);
  });
}

// The title's packages. Where none has its id, as in another region, those that hold it count.
std::vector<fs::path> FindPackages(const fs::path& folder, const fs::path& game_folder,
                                   uint32_t title_id) {
  std::vector<fs::path> packages, others;
  std::error_code error;
  fs::recursive_directory_iterator walk(folder, fs::directory_options::skip_permission_denied,
                                        error);
  for (; !error && walk != fs::recursive_directory_iterator(); walk.increment(error)) {
    std::error_code ignored;
    if (walk->is_directory(ignored)) {
      if (walk.depth() >= kDeepestFolder || walk->path() == game_folder)
        walk.disable_recursion_pending();
    } else if (walk->is_regular_file(ignored)) {
      if (const auto id = ReadGameId(*walk))
        (*id == title_id ? packages : others).push_back(walk->path());
    }
  }
  if (!packages.empty()) return packages;
  std::erase_if(others, [](const fs::path& package) { return !HoldsTitle(package); });
  return others;
}

// The title's image in a folder, whatever the case of its name; empty when there is none.
fs::path FindTitleImage(const fs::path& folder) {
  std::error_code error;
  for (const auto& entry : fs::directory_iterator(folder, error))
    if (IsTitleImage(entry.path().filename().string())) return entry.path();
  return {};
}

// A folder beside the game folder that holds the files until all are there.
class Staging {
 public:
  explicit Staging(const fs::path& game_folder) {
    std::error_code error;
    target_ = fs::weakly_canonical(game_folder, error);  // it may be a link to another disk
    if (error) target_ = game_folder;
    if (!target_.has_filename()) target_ = target_.parent_path();
    folder_ = target_;
    folder_ += ".unpacking";
    fs::remove_all(folder_, error);
  }
  ~Staging() {
    std::error_code ignored;
    fs::remove_all(folder_, ignored);
  }

  const fs::path& folder() const { return folder_; }

  // Makes it the game folder. Where it can't have that name, as when there is one already, its
  // files go there one by one, and others stay. The title image comes last: it tells the next start
  // that the game is complete.
  bool Publish() {
    using kiv::host::Rename;
    std::error_code error;
    if (kiv::host::FlushAll(folder_)) return false;
    if (!fs::exists(target_, error) && !Rename(folder_, target_))
      return !kiv::host::Flush(target_.parent_path());
    fs::create_directories(target_, error);
    const fs::path image = FindTitleImage(folder_);
    for (fs::recursive_directory_iterator file(folder_, error), end; !error && file != end;
         file.increment(error)) {
      const fs::path name = file->path().lexically_relative(folder_);
      if (file->is_directory())
        fs::create_directory(target_ / name, error);
      else if (file->path() != image)
        error = Rename(*file, target_ / name);
      if (error) return false;
    }
    if (!error) error = kiv::host::FlushAll(target_);
    if (!error) error = Rename(image, target_ / image.filename());
    return !error && !kiv::host::Flush(target_);
  }

 private:
  fs::path target_, folder_;
};

void Tell(const std::string& message, const std::string& caption) {
  std::fprintf(stderr, "%s\n", message.c_str());
  kiv::host::MessageBoxA(message.c_str(), caption.c_str());
}

}  // namespace

fs::path FindGame(const fs::path& folder) {
  const auto holds_title = [](const fs::path& place) { return !FindTitleImage(place).empty(); };
  if (holds_title(folder)) return folder;
  std::set<fs::path> places;
  std::error_code error;
  for (const auto& entry : fs::directory_iterator(folder, error))
    if (std::error_code ignored; entry.is_directory(ignored)) places.insert(entry.path());
  const auto found = std::ranges::find_if(places, holds_title);
  return found == places.end() ? fs::path() : *found;
}

bool HasGameFiles(const fs::path& executable_folder, const fs::path& game_folder,
                  uint32_t title_id) {
  return !FindGame(game_folder).empty() ||
         !FindPackages(executable_folder, game_folder, title_id).empty();
}

bool EnsureGameFiles(const fs::path& executable_folder, const fs::path& game_folder,
                     uint32_t title_id, const std::string& caption, const SetupProgress& progress) {
  if (!FindGame(game_folder).empty()) return true;
  std::string error, name;
  switch (FindAndExtractPackage(executable_folder, game_folder, title_id, error, name, progress)) {
    case SetupResult::kInstalled:
      if (!error.empty()) Tell(error, caption);
      return true;
    case SetupResult::kFailed:
      if (!error.empty()) Tell("Could not set up the game from " + name + ":\n" + error, caption);
      return false;
    case SetupResult::kNoPackage:
      Tell("Game files not found.\n\nPut your own " + caption +
               " XBLA package (the Xbox 360 LIVE file from your console's storage) in the same "
               "folder as this exe and start it again: the \"assets\" folder is made from it on "
               "the first start.\n\n(Already extracted? Put default.xex and the other game files "
               "in an \"assets\" folder next to the exe.)",
           caption);
  }
  return false;
}

SetupResult FindAndExtractPackage(const fs::path& folder, const fs::path& game_folder,
                                  uint32_t title_id, std::string& error, std::string& package_name,
                                  const SetupProgress& progress) {
  const std::vector<fs::path> packages = FindPackages(folder, game_folder, title_id);
  if (packages.empty()) return SetupResult::kNoPackage;
  const fs::path& package = *std::ranges::min_element(packages);
  package_name = package.filename().string();

  Staging staging(game_folder);
  uint32_t hash_failures = 0;
  if (!ExtractPackage(package, staging.folder(), error, hash_failures, progress))
    return SetupResult::kFailed;
  if (FindTitleImage(staging.folder()).empty()) {
    error = package_name + " has no default.xex";
    return SetupResult::kFailed;
  }
  if (!staging.Publish()) {
    error = "cannot write " + game_folder.string();
    return SetupResult::kFailed;
  }
  if (hash_failures) {
    std::fprintf(stderr, "[setup] %s: %u blocks failed their hash check\n", package_name.c_str(),
                 hash_failures);
    error = package_name + " is damaged: " + std::to_string(hash_failures) +
            " of its blocks failed their hash check. The game was set up with them and may not "
            "run well. To try again with another copy of the package, delete the folder " +
            game_folder.string() + ".";
  }
  return SetupResult::kInstalled;
}

bool ExtractPackage(const fs::path& package, const fs::path& folder, std::string& error,
                    uint32_t& hash_failures, const SetupProgress& progress) {
  const std::string name = package.filename().string();
  PackageReader reader;
  if (!reader.OpenPackage(package)) {
    error = name + " is not an Xbox 360 package";
    return false;
  }
  Entries entries;
  if (const std::string problem = reader.ReadFileTable(entries); !problem.empty()) {
    error = name + " is damaged: its file table " + problem;
    return false;
  }
  uint64_t bytes_done = 0, all_bytes = 0;
  for (const auto& [index, entry] : entries) all_bytes += entry.directory ? 0 : entry.size;

  std::error_code ignored;
  fs::create_directories(folder, ignored);
  int unsafe_names = 0;
  std::vector<uint8_t> bytes;
  for (const auto& [index, entry] : entries) {
    const fs::path path = EntryPath(entries, index);
    if (path.empty()) {
      ++unsafe_names;
    } else if (entry.directory) {
      fs::create_directories(folder / path, ignored);
    } else {
      if (progress && !progress(path.generic_string(), bytes_done, all_bytes)) return false;
      if (const std::string problem = reader.ReadFile(entry, bytes); !problem.empty()) {
        error = name + " is damaged: " + path.generic_string() + " " + problem;
        return false;
      }
      if (!WriteWholeFile(folder / path, bytes)) {
        error = "cannot write " + (folder / path).string();
        return false;
      }
      bytes_done += entry.size;
    }
  }
  if (progress) progress("", bytes_done, all_bytes);
  if (unsafe_names) {
    std::fprintf(stderr, "[setup] %s: %d entries with unsafe names were left out\n", name.c_str(),
                 unsafe_names);
  }
  hash_failures = reader.hash_failures();
  return true;
}

}  // namespace tavrin
