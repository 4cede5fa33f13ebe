#include "runtime/runtime.h"

#include <fmt/format.h>

#include <chrono>
#include <mutex>
#include <utility>

#include "guest/memory.h"
#include "guest/thread.h"
#include "runtime/file_system.h"
#include "runtime/log.h"
#include "runtime/saved_files.h"
#include "runtime/title_image.h"

namespace kiv {
namespace {

constexpr char kGame[] = "game:", kPartition[] = "\\Device\\Harddisk0\\Partition1",
               kUpdate[] = "update:", kCache[] = "cache:";

TitleProgram& GetProgram() {
  static TitleProgram program;
  return program;
}

constinit std::atomic<bool> restart_requested{false};
std::mutex failure_lock;
std::string failure;

}  // namespace

void SetTitleProgram(TitleProgram program) { GetProgram() = std::move(program); }

void RequestRestart() { restart_requested = true; }
bool RestartRequested() { return restart_requested; }

void ReportFailure(std::string text) {
  std::scoped_lock lock(failure_lock);
  failure = std::move(text);
}
std::string GetFailure() {
  std::scoped_lock lock(failure_lock);
  return failure;
}

std::string Runtime::Setup() {
  guest::MapMemory();
  auto& files = filesystem::GetFileSystem();
  const auto& game = paths_.game_data_root;
  if (!files.RegisterDevice(kGame, game) || !files.RegisterDevice(kPartition, game))
    return fmt::format("there is no folder {}", game.string());
  std::error_code error;
  std::filesystem::create_directories(paths_.cache_root, error);
  files.RegisterDevice(kCache, paths_.cache_root);
  files.RegisterDevice(kUpdate, paths_.update_data_root);
  return {};
}

Runtime::~Runtime() {
  for (const char* const name : {kGame, kPartition, kUpdate, kCache})
    filesystem::GetFileSystem().Unregister(name);
  guest::JoinEndedThreads();
}

std::string Runtime::LoadXexImage(std::string_view path) {
  const auto file = filesystem::GetFileSystem().Resolve(path);
  TitleInfo info;
  std::string error = LoadTitleImage(file.string(), &info);
  title_id_ = info.title_id;
  return error;
}

bool Runtime::LaunchTitle(std::function<void()> ended) {
  if (!GetProgram().run) return false;
  running_ = true;
  const auto body = [this, ended = std::move(ended)] {
    GetProgram().run();
    ended();
    running_ = false;  // from here on the runtime may be gone
  };
  if (guest::StartThread(body)) return true;
  running_ = false;
  return false;
}

bool Runtime::TerminateTitle(const std::function<bool()>& serve) {
  using namespace std::chrono;
  for (auto busy = steady_clock::now(); running_;) {
    GetProgram().quit();  // again and again, as a title that still starts may not hear it
    const auto now = steady_clock::now();
    if (Saving::IsUnderWay()) busy = now;
    if (!serve() || now > busy + seconds(3)) return false;
  }
  return true;
}

}  // namespace kiv
