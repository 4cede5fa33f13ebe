#pragma once

#include <fmt/core.h>

#include <filesystem>
#include <memory>
#include <source_location>
#include <string>
#include <type_traits>
#include <vector>

namespace spdlog {
class logger;
namespace sinks {
class sink;
}
}  // namespace spdlog

// The program's log. Each area has a category: "core" for the program itself, "cpu" for what the
// title's code breaks, "krnl" for the console's system calls. Lines of guest::Log are in "game".
namespace kiv {

enum class LogLevel { kDebug, kInfo, kWarning, kError };

// A format with {} placeholders, and where it stands.
template <class... A>
struct LogFormat {
  template <class Text>
  consteval LogFormat(const Text& text,
                      std::source_location place = std::source_location::current())
      : text(text), place(place) {}
  fmt::format_string<A...> text;
  std::source_location place;
};

void WriteLog(LogLevel level, const char* category, const std::source_location& place,
              fmt::string_view format, fmt::format_args arguments);

template <class... A>
void LogDebug(const char* category, LogFormat<std::type_identity_t<A>...> format,
              A&&... arguments) {
  WriteLog(LogLevel::kDebug, category, format.place, format.text,
           fmt::make_format_args(arguments...));
}
template <class... A>
void LogInfo(const char* category, LogFormat<std::type_identity_t<A>...> format, A&&... arguments) {
  WriteLog(LogLevel::kInfo, category, format.place, format.text,
           fmt::make_format_args(arguments...));
}
template <class... A>
void LogWarning(const char* category, LogFormat<std::type_identity_t<A>...> format,
                A&&... arguments) {
  WriteLog(LogLevel::kWarning, category, format.place, format.text,
           fmt::make_format_args(arguments...));
}
template <class... A>
void LogError(const char* category, LogFormat<std::type_identity_t<A>...> format,
              A&&... arguments) {
  WriteLog(LogLevel::kError, category, format.place, format.text,
           fmt::make_format_args(arguments...));
}

// The number of a category, which is made if it doesn't exist yet.
int RegisterLogCategory(const char* name);
// A category's logger, or null before the log is started. It stays valid until the process ends.
spdlog::logger* GetLoggerRaw(int category);

// Starts the log on the console, and takes over the lines of guest::Log.
void InitLoggingEarly();

struct LogConfig {
  std::filesystem::path file;  // a relative one lies in `folder`; none when empty
  std::filesystem::path folder;
  LogLevel level;
  bool verbose;  // lines have their thread and place in the code
};
// From the flags log_file, log_level and log_verbose.
LogConfig BuildLogConfig();
// Adds the file, which begins with what was logged before there was one. Its lines are written by a
// thread of their own.
void InitLogging(const LogConfig& config);

// Further output.
void AddSink(std::shared_ptr<spdlog::sinks::sink> sink);

struct LogLine {
  LogLevel level;
  std::string text;
};
// The last lines, to be shown in the running program.
std::vector<LogLine> GetLogLines();

// Returns when every line is written. To be called before a hard exit.
void FlushLogging();
// Writes the remaining lines and closes the file; the console stays.
void CloseLogging();

}  // namespace kiv
