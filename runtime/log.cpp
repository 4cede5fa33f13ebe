#include "runtime/log.h"

#include <fmt/format.h>
#include <spdlog/details/log_msg_buffer.h>
#include <spdlog/logger.h>
#include <spdlog/sinks/dist_sink.h>
#include <spdlog/sinks/ringbuffer_sink.h>
#include <spdlog/sinks/rotating_file_sink.h>
#include <spdlog/sinks/stdout_color_sinks.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "guest/log.h"
#include "runtime/flags.h"

namespace kiv {
namespace {

cvar::Flag<std::string> log_file{"log_file", "Log",
                                 "Log file; a plain name lies in the logs folder", "tavrin.log"};
constexpr std::string_view kLevelNames[] = {"debug", "info", "warning", "error"};
const std::string_view* FindLevel(const std::string& name) {
  return std::ranges::find(kLevelNames, name);
}
cvar::Flag<std::string> log_level{
    "log_level",
    "Log",
    "The least that is logged: debug, info, warning or error",
    "info",
    {.accepts = [](const std::string& name) { return FindLevel(name) != std::end(kLevelNames); }}};
cvar::Flag<bool> log_verbose{"log_verbose", "Log", "Log lines have their thread and source line",
                             false};

constexpr const char* kPattern = "%T.%e %^%L%$ %n: %v";
constexpr const char* kVerbosePattern = "%T.%e %^%L%$ %n: %v  [thread %t, %s:%#]";

spdlog::level::level_enum ToSpdlog(LogLevel level) {
  constexpr spdlog::level::level_enum kLevels[] = {spdlog::level::debug, spdlog::level::info,
                                                   spdlog::level::warn, spdlog::level::err};
  return kLevels[static_cast<int>(level)];
}

LogLevel FromSpdlog(spdlog::level::level_enum level) {
  return static_cast<LogLevel>(std::clamp<int>(level, spdlog::level::debug, spdlog::level::err) -
                               spdlog::level::debug);
}

// Hands the lines to a thread that writes them, so that nobody waits for the disk.
class BackgroundSink : public spdlog::sinks::sink {
 public:
  explicit BackgroundSink(std::shared_ptr<spdlog::sinks::sink> target)
      : target_(std::move(target)), thread_([this] { Work(); }) {}
  ~BackgroundSink() override {
    {
      std::scoped_lock lock(mutex_);
      ending_ = true;
    }
    changed_.notify_all();
    thread_.join();
  }

  void log(const spdlog::details::log_msg& message) override {
    std::scoped_lock lock(mutex_);
    waiting_.emplace_back(message);
    changed_.notify_all();
  }
  void flush() override {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return waiting_.empty() && !writing_; });
    target_->flush();
  }
  void set_pattern(const std::string& pattern) override { target_->set_pattern(pattern); }
  void set_formatter(std::unique_ptr<spdlog::formatter> formatter) override {
    target_->set_formatter(std::move(formatter));
  }

 private:
  void Work() {
    std::vector<spdlog::details::log_msg_buffer> lines;
    std::unique_lock lock(mutex_);
    while (true) {
      changed_.wait(lock, [this] { return !waiting_.empty() || ending_; });
      if (waiting_.empty()) return;
      lines.swap(waiting_);
      writing_ = true;
      lock.unlock();
      try {
        for (const auto& line : lines) target_->log(line);
        target_->flush();
      } catch (const spdlog::spdlog_ex&) {
        // A full disk costs log lines, nothing else.
      }
      lines.clear();
      lock.lock();
      writing_ = false;
      changed_.notify_all();
    }
  }

  const std::shared_ptr<spdlog::sinks::sink> target_;
  std::mutex mutex_;
  std::condition_variable changed_;
  std::vector<spdlog::details::log_msg_buffer> waiting_;
  bool writing_ = false, ending_ = false;
  std::thread thread_;
};

constexpr size_t kKeptLines = 500;

struct Categories {
  // What all loggers write to.
  const std::shared_ptr<spdlog::sinks::dist_sink_mt> outputs =
      std::make_shared<spdlog::sinks::dist_sink_mt>();
  const std::shared_ptr<spdlog::sinks::ringbuffer_sink_mt> last_lines =
      std::make_shared<spdlog::sinks::ringbuffer_sink_mt>(kKeptLines);
  std::mutex mutex;
  std::vector<std::unique_ptr<spdlog::logger>> loggers;  // by number
  spdlog::level::level_enum level = spdlog::level::info;
  std::shared_ptr<spdlog::sinks::sink> file;
  spdlog::log_clock::time_point file_closed;
};
Categories& GetCategories() {
  static auto* const categories = new Categories;  // threads may log until the very end
  return *categories;
}

constinit std::atomic<bool> started{false};

void TakeGuestLine(guest::LogLevel level, const char* line) {
  using Level = guest::LogLevel;
  static const int game = RegisterLogCategory("game"), cpu = RegisterLogCategory("cpu");
  spdlog::logger* const logger = GetLoggerRaw(level == Level::kTrap ? cpu : game);
  if (!logger) return;
  switch (level) {
    case Level::kInfo:
      return logger->info(line);
    case Level::kWarning:
      return logger->warn(line);
    case Level::kError:
    case Level::kTrap:
      return logger->error(line);
    case Level::kFatal:
      return logger->critical(line);
  }
}

}  // namespace

int RegisterLogCategory(const char* name) {
  Categories& categories = GetCategories();
  std::scoped_lock lock(categories.mutex);
  auto& loggers = categories.loggers;
  for (size_t i = 0; i < loggers.size(); ++i) {
    if (loggers[i]->name() == name) return static_cast<int>(i);
  }
  auto logger = std::make_unique<spdlog::logger>(name, categories.outputs);
  logger->set_level(categories.level);
  logger->flush_on(spdlog::level::critical);
  loggers.push_back(std::move(logger));
  return static_cast<int>(loggers.size()) - 1;
}

spdlog::logger* GetLoggerRaw(int category) {
  if (!started) return nullptr;
  Categories& categories = GetCategories();
  std::scoped_lock lock(categories.mutex);
  const auto index = static_cast<size_t>(category);
  return index < categories.loggers.size() ? categories.loggers[index].get() : nullptr;
}

void WriteLog(LogLevel level, const char* category, const std::source_location& place,
              fmt::string_view format, fmt::format_args arguments) {
  spdlog::logger* const logger = GetLoggerRaw(RegisterLogCategory(category));
  if (!logger) return fmt::print(stderr, "{}\n", fmt::vformat(format, arguments));
  const auto spdlog_level = ToSpdlog(level);
  if (!logger->should_log(spdlog_level)) return;
  const std::string_view file = place.file_name();
  const char* const file_name = place.file_name() + (file.rfind('/') + 1);
  logger->log({file_name, static_cast<int>(place.line()), place.function_name()}, spdlog_level,
              fmt::vformat(format, arguments));
}

void InitLoggingEarly() {
  if (started) return;
  auto console = std::make_shared<spdlog::sinks::stderr_color_sink_mt>();
  console->set_pattern(kPattern);
  AddSink(std::move(console));
  AddSink(GetCategories().last_lines);
  started = true;
  guest::SetLogSink(TakeGuestLine);
}

LogConfig BuildLogConfig() {
  return {log_file.Get(), {}, LogLevel(FindLevel(log_level) - kLevelNames), log_verbose};
}

void InitLogging(const LogConfig& config) {
  InitLoggingEarly();
  CloseLogging();
  Categories& categories = GetCategories();
  {
    std::scoped_lock lock(categories.mutex);
    categories.level = ToSpdlog(config.level);
    for (const auto& logger : categories.loggers) logger->set_level(categories.level);
  }
  const char* const pattern = config.verbose ? kVerbosePattern : kPattern;
  categories.outputs->set_pattern(pattern);
  if (config.file.empty()) return;
  const std::filesystem::path path = config.folder / config.file;
  try {
    constexpr size_t kLargest = 10 << 20, kOlderFiles = 3;
    auto file = std::make_shared<spdlog::sinks::rotating_file_sink_mt>(path.string(), kLargest,
                                                                       kOlderFiles, true);
    file->set_pattern(pattern);
    categories.file = std::make_shared<BackgroundSink>(std::move(file));
    for (const auto& line : categories.last_lines->last_raw())
      if (line.time > categories.file_closed) categories.file->log(line);
    AddSink(categories.file);
  } catch (const spdlog::spdlog_ex& problem) {
    LogWarning("core", "No log file: {}", problem.what());
  }
}

void AddSink(std::shared_ptr<spdlog::sinks::sink> sink) {
  GetCategories().outputs->add_sink(std::move(sink));
}

std::vector<LogLine> GetLogLines() {
  std::vector<LogLine> lines;
  for (const auto& line : GetCategories().last_lines->last_raw())
    lines.push_back(
        {FromSpdlog(line.level), fmt::format("{}: {}", line.logger_name, line.payload)});
  return lines;
}

void FlushLogging() { GetCategories().outputs->flush(); }

void CloseLogging() {
  auto& file = GetCategories().file;
  if (!file) return;
  GetCategories().outputs->remove_sink(file);
  file.reset();  // its thread writes what is left
  GetCategories().file_closed = spdlog::log_clock::now();
}

}  // namespace kiv
