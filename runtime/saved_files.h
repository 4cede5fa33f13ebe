#pragma once

#include <atomic>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <system_error>

// Files that hold what players have earned and chosen. Each is small and written as a whole. A file
// that the program can't read is never lost: the player is told, and finds it as it was. All
// functions may be called from any thread.
namespace kiv {

// The contents of a file; empty, without an error, when there is none. A file that can't be read
// isn't replaced either, until it could be read.
std::string ReadSavedFile(const std::filesystem::path& path, std::error_code& error);
std::error_code WriteSavedFile(const std::filesystem::path& path, std::string_view bytes);

// For a file that isn't understood: it stays beside its place under another name. The player reads
// what is wrong, as in "Your progress is damaged".
void SetAside(const std::filesystem::path& path, const std::string& problem);

// Hands on each line of a text. When `take` doesn't understand one, the file is set aside, and a
// new one has the others.
void ReadSavedLines(const std::filesystem::path& path,
                    const std::function<bool(const std::string& line)>& take);

// The program doesn't end while one of these exists: something of the player's is being written.
class Saving {
 public:
  Saving() { ++count; }
  Saving(const Saving&) : Saving() {}
  ~Saving() { --count; }
  static bool IsUnderWay() { return count != 0; }

 private:
  static inline std::atomic<int> count{0};
};

}  // namespace kiv
