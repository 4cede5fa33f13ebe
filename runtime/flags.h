#pragma once

#include <atomic>
#include <filesystem>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// The program's settings by name. A file that needs one defines it with its value:
//   cvar::Flag<bool> vsync{"vsync", "Video", "Wait for the monitor refresh", true};
// The command line (--vsync=false) beats the environment (TAVRIN_VSYNC=false), which beats the
// configuration file. A flag that is registered late still gets its value from them. All functions
// may be called from any thread, and before main.
namespace kiv::cvar {

enum class Scope {
  kPlayer,   // one of the settings that the player is shown
  kFile,     // kept in the configuration file, but not shown
  kThisRun,  // neither: only the command line and the environment give it
};

// A flag as the registry sees it. Values are passed as text.
struct FlagEntry {
  std::string name, category;  // plain words
  std::string description, default_text;
  std::function<bool(std::string_view text)> parse;  // false leaves the value as it is
  std::function<std::string()> format;
  std::function<void()> changed;  // after a change, on the thread that made it
  Scope scope = Scope::kPlayer;
};
void RegisterFlag(FlagEntry entry);
void UnregisterFlag(std::string_view name);

// The value of a flag; false, 0 or an empty text when there is none of that name.
template <class T>  // bool, int or std::string
T Query(std::string_view name);

// False, with a line in the log, when the flag can't have this value.
bool SetFlagByName(std::string_view name, std::string_view text);
// Sets the value that the configuration file keeps. For this run, a value from the command line or
// the environment still counts.
bool SetKeptValue(std::string_view name, std::string_view text);

// The loaders, in this order. --help and --version end the program.
void Init(const std::vector<std::string>& arguments);  // as main gets them
void ApplyEnvironment();
void LoadConfig(const std::filesystem::path& path);
// Logs each setting of the command line or the environment that doesn't exist.
void ReportUnknownFlags();
// Writes every flag that is kept, with the value that it has beyond this run. Without a path
// nothing is saved. Returns whether the file was written.
bool SaveConfig(const std::filesystem::path& path);

struct FlagInfo {
  std::string name, category, description, default_text;
  std::string text;       // its value
  std::string kept_text;  // what the configuration file keeps
  Scope scope;
};
// By category and name.
std::vector<FlagInfo> ListFlags();

// A text that threads share, used like an atomic.
class SharedText {
 public:
  SharedText(std::string text) : text_(std::move(text)) {}
  operator std::string() const {
    std::scoped_lock lock(mutex_);
    return text_;
  }
  void operator=(std::string text) {
    std::scoped_lock lock(mutex_);
    text_.swap(text);
  }

 private:
  mutable std::mutex mutex_;
  std::string text_;
};

template <class T>
struct FlagOptions {
  std::function<bool(const T&)> accepts{};  // which values it can have; all when empty
  std::function<void()> changed{};          // as in FlagEntry
  Scope scope = Scope::kPlayer;
};

// A flag and its value. T is bool, int or std::string.
template <class T>
class Flag {
 public:
  Flag(std::string name, std::string category, std::string description, T value,
       FlagOptions<T> options = {});
  ~Flag() { UnregisterFlag(name_); }
  Flag(const Flag&) = delete;

  T Get() const { return value_; }
  operator T() const { return value_; }
  void Set(const T& value);

 private:
  const std::string name_;
  std::conditional_t<std::is_same_v<T, std::string>, SharedText, std::atomic<T>> value_;
};

}  // namespace kiv::cvar
