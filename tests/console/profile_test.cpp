#include "console/profile.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cstring>
#include <random>

#include "console/user.h"
#include "runtime/flags.h"
#include "runtime/folders.h"
#include "tests/folder.h"

namespace console {
namespace {

constexpr uint32_t kProgress = 0x63E83FFF;
using Progress = std::array<guest::Be<uint32_t>, 227>;  // 908 bytes

struct Profile : testing::Test {
  Profile() {
    kiv::PathConfig paths;
    paths.user_data_root = folder.path / "new";
    kiv::SetPaths(paths);
  }
  ~Profile() { kiv::SetPaths({}); }

  static Status Write(const Progress& progress, uint32_t user = 0) {
    ProfileSetting setting;
    setting.id = kProgress;
    setting.value.type = ValueType::kBinary;
    setting.value.bytes = {uint32_t{sizeof progress}, &progress};
    return XamUserWriteProfileSettings(user, setting);
  }

  // As the game reads it: it asks for the size first.
  static Status Read(Progress* progress) {
    guest::Be<uint32_t> size;
    const Status status = XamUserReadProfileSettings(0, kProgress, &size, nullptr);
    if (status != kBufferTooSmall) return status;
    alignas(8) std::byte buffer[4096];
    EXPECT_LE(size, sizeof buffer);
    auto* const result = reinterpret_cast<ProfileSettings*>(buffer);
    EXPECT_EQ(XamUserReadProfileSettings(0, kProgress, &size, result), kSuccess);
    const Value& value = result->settings->value;
    EXPECT_EQ(value.type, ValueType::kBinary);
    if (value.bytes.size != sizeof *progress) return kRequestFailed;
    std::memcpy(progress, value.bytes.data, sizeof *progress);
    return kSuccess;
  }

  tests::TemporaryFolder folder;
};

TEST_F(Profile, KeepsTheProgress) {
  Progress progress;
  EXPECT_EQ(Read(&progress), kFileNotFound);  // the game starts with its defaults
  progress.fill(11);
  EXPECT_EQ(Write(progress, 1), kNotLoggedOn);
  EXPECT_EQ(Write(progress), kSuccess);
  Progress read;
  EXPECT_EQ(Read(&read), kSuccess);
  EXPECT_EQ(read, progress);
}

TEST_F(Profile, AFailedWriteIsReportedAndKeepsTheOldProgress) {
  Progress progress, read;
  progress.fill(1);
  EXPECT_EQ(Write(progress), kSuccess);
  std::filesystem::create_directory(folder.path / "new/profile/63E83FFF.new");  // in the way
  progress.fill(2);
  EXPECT_NE(Write(progress), kSuccess);
  EXPECT_EQ(Read(&read), kSuccess);
  EXPECT_EQ(read[0], 1u);
}

// Another process writes ever new progress and is killed at any moment.
TEST_F(Profile, ProgressIsWholeWheneverTheProcessEnds) {
  std::mt19937 random(1);
  Progress progress{};
  for (int round = 0; round < 200; ++round) {
    const uint32_t before = progress[0];
    int written[2];
    ASSERT_EQ(pipe(written), 0);
    const pid_t writer = fork();
    ASSERT_GE(writer, 0);
    if (writer == 0) {
      for (uint32_t i = before + 1;; ++i) {
        progress.fill(i);
        if (Write(progress)) _exit(1);
        if (i == before + 1) close(written[1]);
      }
    }
    close(written[1]);
    char end;
    EXPECT_EQ(read(written[0], &end, 1), 0);  // waits for the first write
    close(written[0]);
    usleep(random() % 5000);
    kill(writer, SIGKILL);
    int status;
    waitpid(writer, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status)) << "a write failed";
    ASSERT_EQ(Read(&progress), kSuccess);
    ASSERT_GT(progress[0], before);
    for (const uint32_t word : progress) ASSERT_EQ(word, progress[0]) << "in round " << round;
  }
}

}  // namespace
}  // namespace console
