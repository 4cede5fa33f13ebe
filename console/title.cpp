#include "console/title.h"

#include <atomic>
#include <utility>
#include <vector>

#include "guest/log.h"

namespace console {
namespace {

constinit Title title{};
constinit std::vector<void (*)()> exit_handlers;  // of the title's main thread only
constinit std::atomic<bool> launch_requested{false};

}  // namespace

void SetTitle(const Title& to) { title = to; }

void RunTitle() {
  title.initialize();
  const int result = title.main();
  while (!exit_handlers.empty()) {
    const auto handler = exit_handlers.back();
    exit_handlers.pop_back();  // first: it may add others
    handler();
  }
  guest::Log("the title has ended with %d", result);
}

void AtExit(void (*handler)()) { exit_handlers.push_back(handler); }

void LaunchTitle(const char* /*path*/, uint32_t /*flags*/) { launch_requested = true; }
bool TakeLaunchRequest() { return launch_requested.exchange(false); }

}  // namespace console
