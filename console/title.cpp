#include "console/title.h"

#include <vector>

#include "console/thread.h"
#include "guest/log.h"
#include "runtime/runtime.h"
#include "runtime/saved_files.h"

namespace console {
namespace {

// For threads that begin to save something. One that waits for the player's answer never ends.
constexpr uint32_t kPatience = 500;  // milliseconds

constinit Title title{};
constinit std::vector<void (*)()> exit_handlers;  // of the title's main thread only

}  // namespace

void SetTitle(const Title& to) {
  title = to;
  kiv::SetTitleProgram({.run = RunTitle, .quit = to.quit});
}

void RunTitle() {
  title.initialize();
  const int result = title.main();
  // The exit handlers free what the threads work on. If a thread is late they don't run, as the
  // process ends anyway.
  bool ended;
  do {
    ended = WaitForAllThreads(kPatience);
  } while (!ended && kiv::Saving::IsUnderWay());
  if (!ended) {
    guest::LogWarning("the title ends before all its threads");
    exit_handlers.clear();
  }
  while (!exit_handlers.empty()) {
    const auto handler = exit_handlers.back();
    exit_handlers.pop_back();  // first: it may add others
    handler();
  }
  guest::Log("the title has ended with %d", result);
}

void AtExit(void (*handler)()) { exit_handlers.push_back(handler); }

void ReportFailure(const char* text) { kiv::ReportFailure(text); }

void LaunchTitle(const char* /*path*/, uint32_t /*flags*/) { kiv::RequestRestart(); }

}  // namespace console
