#include <gtest/gtest.h>

#include <chrono>
#include <optional>
#include <thread>

#include "guest/log.h"
#include "guest/thread.h"
#include "runtime/flags.h"
#include "tests/folder.h"
#include "tests/title/title.h"

namespace {

// Threads that a test has started may still be ending.
void WaitForThreads() {
  for (int i = 0; i < 5000 && !guest::JoinEndedThreads(); ++i)
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

// Every test begins with the title's data as it was loaded, and without a player's.
struct FreshTitle : testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override {
    WaitForThreads();
    folder.reset();
    folder.emplace();
    tests::ResetTitle();
    host_pointers = guest::HostPointerCount();
  }
  void OnTestEnd(const testing::TestInfo&) override {
    EXPECT_EQ(guest::HostPointerCount(), host_pointers)
        << "the game can't point at members of a fixture, statics or host containers: make the "
           "object with new, or in the test's body";
  }

  void OnTestProgramEnd(const testing::UnitTest&) override { folder.reset(); }

  std::optional<tests::UserFolder> folder;  // for tests without one of their own
  int host_pointers = 0;
};

}  // namespace

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  kiv::cvar::SetFlagByName("language", "en");  // not that of the person who runs the tests
  kiv::cvar::SetFlagByName("network_play", "false");
  kiv::cvar::SetFlagByName("network_broadcast", "127.255.255.255");
  tests::LoadTitle();
  testing::UnitTest::GetInstance()->listeners().Append(new FreshTitle);
  int result = 1;
  guest::RunOnGuestThread([&] { result = RUN_ALL_TESTS(); });
  WaitForThreads();
  return result;
}
