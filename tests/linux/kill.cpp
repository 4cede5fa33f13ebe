#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>

#include "guest/thread.h"
#include "tests/system.h"

namespace tests {

const int kBadAccess = SIGSEGV, kGaveUp = SIGABRT, kFullStack = SIGSEGV;
std::function<bool(int status)> EndedBy(int end) { return testing::KilledBySignal(end); }

void* GetSharedMemory() {
  static void* const memory =
      mmap(nullptr, 4096, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  return memory;
}

const int kKills = 50;

void RunAndKill(const std::function<bool(int)>& function) {
  static std::mt19937 random(1);
  int done[2];
  ASSERT_EQ(pipe(done), 0);
  // In the new process there are no other threads that could free a lock or come to their end.
  guest::JoinEndedThreads();
  const pid_t process = fork();
  ASSERT_GE(process, 0);
  if (process == 0) {
    for (int i = 0; function(i); ++i)
      if (i == 0) close(done[1]);
    _exit(1);
  }
  close(done[1]);
  char end;
  EXPECT_EQ(read(done[0], &end, 1), 0);  // waits until the other end is closed
  close(done[0]);
  usleep(random() % 5000);
  kill(process, SIGKILL);
  int status;
  waitpid(process, &status, 0);
  EXPECT_TRUE(WIFSIGNALED(status)) << "the function has failed";
}

}  // namespace tests
