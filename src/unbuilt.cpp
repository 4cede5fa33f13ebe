#include "guest/log.h"
#include "src/crash_reporter.h"
#include "src/game_installer.h"

// What is called already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void InstallCrashHandler(std::filesystem::path) { UNBUILT(); }
[[gnu::weak]] int CrashFilter(const kiv::host::ExceptionPointers&) { return UNBUILT(); }
[[gnu::weak]] bool EnsureGameFiles(const std::filesystem::path&, const std::filesystem::path&,
                                   uint32_t, const std::string&, const SetupProgress&) {
  return UNBUILT();
}

}  // namespace tavrin
