#include "runtime/saved_files.h"

#include <fmt/format.h>

#include <map>
#include <mutex>
#include <sstream>

#include "runtime/host/file.h"
#include "runtime/log.h"
#include "runtime/ui/overlays.h"

namespace kiv {
namespace {

namespace fs = std::filesystem;

// Files that must not be replaced, and why.
struct Unread {
  std::mutex mutex;
  std::map<fs::path, std::error_code> files;
};
Unread& GetUnread() {
  static auto* const unread = new Unread;  // outlives every thread
  return *unread;
}

// Returns whether the file is a new one of them.
bool SetError(const fs::path& path, std::error_code error) {
  Unread& unread = GetUnread();
  std::scoped_lock lock(unread.mutex);
  if (error) return unread.files.insert_or_assign(path, error).second;
  unread.files.erase(path);
  return false;
}

std::error_code GetError(const fs::path& path) {
  Unread& unread = GetUnread();
  std::scoped_lock lock(unread.mutex);
  const auto found = unread.files.find(path);
  return found == unread.files.end() ? std::error_code() : found->second;
}

void Tell(const std::string& text) {
  LogError("core", "{}", text);
  ui::ShowNotice(text);
}

// An earlier one stays, too.
fs::path FindFreeName(const fs::path& path) {
  std::error_code error;
  for (int i = 1;; ++i) {
    const fs::path name = fs::path(path) += i == 1 ? ".damaged" : fmt::format(".damaged{}", i);
    if (!fs::exists(name, error)) return name;
  }
}

// Tells the player of a file that isn't understood, and of its copy. Without one nothing may take
// its place.
void TellOfDamage(const fs::path& path, const std::string& problem, const fs::path& copy,
                  std::error_code error) {
  SetError(path, error);
  Tell(error ? fmt::format("{}. It can't be set aside, so nothing new is kept in {}: {}", problem,
                           path.string(), error.message())
             : fmt::format("{}. The file is kept as {}", problem, copy.string()));
}

}  // namespace

std::string ReadSavedFile(const fs::path& path, std::error_code& error) {
  std::string bytes = host::ReadWholeFile(path, error);
  if (SetError(path, error))
    Tell(fmt::format("Can't read {}: {}. It stays as it is, so nothing new is kept there",
                     path.string(), error.message()));
  return error ? std::string() : bytes;
}

std::error_code WriteSavedFile(const fs::path& path, std::string_view bytes) {
  const Saving saving;
  const std::error_code error = GetError(path);
  return error ? error : host::ReplaceFile(path, bytes);
}

void SetAside(const fs::path& path, const std::string& problem) {
  const fs::path copy = FindFreeName(path);
  TellOfDamage(path, problem, copy, host::Rename(path, copy));
}

void ReadSavedLines(const fs::path& path,
                    const std::function<bool(const std::string& line)>& take) {
  std::error_code error;
  const std::string text = ReadSavedFile(path, error);
  std::istringstream lines(text);
  std::string understood;
  bool damaged = false;
  for (std::string line; std::getline(lines, line);) {
    if (take(line))
      understood += line + '\n';
    else
      damaged = true;
  }
  if (!damaged) return;
  // The file stays in its place until the new one is there.
  const fs::path copy = FindFreeName(path);
  TellOfDamage(path, fmt::format("A part of {} is damaged", path.string()), copy,
               host::ReplaceFile(copy, text));
  WriteSavedFile(path, understood);
}

}  // namespace kiv
