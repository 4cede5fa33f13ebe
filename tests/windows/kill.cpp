#include <gtest/gtest.h>
#include <windows.h>
// Needs the one above.
#include <ntstatus.h>

#include <cstdlib>
#include <random>
#include <string>

#include "runtime/host/host.h"
#include "tests/system.h"

namespace tests {
namespace {

// An environment variable of a process that will be killed: it names the process that kills it.
constexpr char kKiller[] = "TESTS_KILLER";

// The memory that both share is found by its name.
std::string SharedName(const char* what) {
  const char* const killer = std::getenv(kKiller);
  return std::string("tavrin-") + what + (killer ? killer : std::to_string(GetCurrentProcessId()));
}

}  // namespace

const int kBadAccess = static_cast<int>(EXCEPTION_ACCESS_VIOLATION),
          kGaveUp = static_cast<int>(STATUS_FATAL_APP_EXIT),
          kFullStack = static_cast<int>(EXCEPTION_STACK_OVERFLOW);
std::function<bool(int status)> EndedBy(int end) { return testing::ExitedWithCode(end); }

void* GetSharedMemory() {
  static void* const memory =
      MapViewOfFile(CreateFileMappingA(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, 4096,
                                       SharedName("memory").c_str()),
                    FILE_MAP_ALL_ACCESS, 0, 0, 0);
  return memory;
}

const int kKills = 5;

void RunAndKill(const std::function<bool(int)>& function) {
  static std::mt19937 random(1);
  static const HANDLE done = CreateEventA(nullptr, false, false, SharedName("done").c_str());
  if (std::getenv(kKiller)) {
    for (int i = 0; function(i); ++i)
      if (i == 0) SetEvent(done);
    std::_Exit(1);
  }

  const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
  std::string line = std::string("tests --gtest_brief --gtest_also_run_disabled_tests ") +
                     "--gtest_filter=" + test.test_suite_name() + "." + test.name();
  wchar_t program[kiv::host::kMaxPath];
  GetModuleFileNameW(nullptr, program, kiv::host::kMaxPath);
  STARTUPINFOW start = {};
  start.cb = sizeof start;
  PROCESS_INFORMATION process;
  SetVariable(kKiller, std::to_string(GetCurrentProcessId()).c_str());
  const bool started =
      CreateProcessW(program, std::wstring(line.begin(), line.end()).data(), nullptr, nullptr, true,
                     0, nullptr, nullptr, &start, &process);
  RemoveVariable(kKiller);
  ASSERT_TRUE(started);
  const HANDLE first[] = {done, process.hProcess};
  EXPECT_EQ(WaitForMultipleObjects(2, first, false, INFINITE), WAIT_OBJECT_0)
      << "the function has failed";
  Sleep(random() % 6);
  TerminateProcess(process.hProcess, 1);
  WaitForSingleObject(process.hProcess, INFINITE);
  CloseHandle(process.hProcess);
  CloseHandle(process.hThread);
}

}  // namespace tests
