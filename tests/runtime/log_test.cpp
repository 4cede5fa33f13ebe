#include "runtime/log.h"

#include <gtest/gtest.h>

#include <sstream>
#include <thread>

#include "guest/log.h"
#include "tests/folder.h"

namespace kiv {
namespace {

TEST(Log, FileHoldsTheLinesOfAllThreadsInTheirOrder) {
  const tests::TemporaryFolder folder;
  InitLogging({"test.log", folder.path / "logs", LogLevel::kWarning, false});
  constexpr int kThreads = 4, kLines = 100;
  std::vector<std::thread> threads;
  for (int thread = 0; thread < kThreads; ++thread) {
    threads.emplace_back([thread] {
      for (int line = 0; line < kLines; ++line) {
        LogDebug("test", "left out");
        LogWarning("test", "{} {}", thread, line);
      }
    });
  }
  for (auto& thread : threads) thread.join();
  guest::LogError("from the game: 100%% {}");
  FlushLogging();

  std::istringstream file(folder.Read("logs/test.log"));
  int next[kThreads] = {}, lines = 0;
  std::string text;
  while (std::getline(file, text) && text.find("game: from") == text.npos) {
    if (text.find(" test: ") == text.npos) continue;  // of earlier tests
    ++lines;
    std::istringstream end(text.substr(text.find(": ") + 2));
    int thread = -1, line = -1;
    end >> thread >> line;
    ASSERT_TRUE(thread >= 0 && thread < kThreads) << text;
    ASSERT_EQ(line, next[thread]++);
  }
  EXPECT_EQ(lines, kThreads * kLines);
  EXPECT_NE(text.find("E game: from the game: 100% {}"), text.npos) << text;

  // Where no folder can be, it goes on without a file.
  InitLogging({"test.log", folder.path / "logs/test.log", LogLevel::kInfo, false});
}

}  // namespace
}  // namespace kiv
