#include "console/title.h"

#include <vector>

#include "guest/log.h"
#include "runtime/runtime.h"

namespace console {
namespace {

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
  while (!exit_handlers.empty()) {
    const auto handler = exit_handlers.back();
    exit_handlers.pop_back();  // first: it may add others
    handler();
  }
  guest::Log("the title has ended with %d", result);
}

void AtExit(void (*handler)()) { exit_handlers.push_back(handler); }

void LaunchTitle(const char* /*path*/, uint32_t /*flags*/) { kiv::RequestRestart(); }

}  // namespace console
