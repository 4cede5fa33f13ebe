#include "console/profile.h"

#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <set>
#include <vector>

#include "console/player_picture.h"
#include "console/user.h"
#include "tests/folder.h"
#include "tests/system.h"

namespace console {
namespace {

constexpr uint32_t kProgress = 0x63E83FFF;
using Progress = std::array<guest::Be<uint32_t>, 227>;  // 908 bytes

struct Profile : testing::Test {
  static Status Write(const Progress& progress, uint32_t user = 0) {
    ProfileSetting setting;
    setting.id = kProgress;
    setting.value.type = ValueType::kBinary;
    setting.value.bytes = {uint32_t{sizeof progress}, &progress};
    return XamUserWriteProfileSettings(user, setting);
  }

  // Reads as the game does: it asks for the size first.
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

  tests::UserFolder folder;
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
  std::filesystem::create_directory(folder.path / "profile/63E83FFF.new");  // in the way
  progress.fill(2);
  EXPECT_NE(Write(progress), kSuccess);
  EXPECT_EQ(Read(&read), kSuccess);
  EXPECT_EQ(read[0], 1u);
}

TEST_F(Profile, ProgressThatCannotBeReadIsNotMissing) {
  Progress read;
  folder.Write("profile/63E83FFF", "");
  std::filesystem::resize_file(folder.path / "profile/63E83FFF", 0xFFFF'FFF0);
  EXPECT_EQ(Read(&read), kRequestFailed);
  std::filesystem::remove(folder.path / "profile/63E83FFF");
  std::filesystem::create_directory(folder.path / "profile/63E83FFF");
  EXPECT_EQ(Read(&read), kRequestFailed);
}

TEST_F(Profile, ProgressIsWholeWheneverTheProcessEnds) {
  folder.Share();
  Progress progress{};
  for (int round = 0; round < tests::kKills; ++round) {
    const uint32_t before = progress[0];
    tests::RunAndKill([&](int) {
      Read(&progress);
      progress.fill(progress[0] + 1);
      return Write(progress) == kSuccess;
    });
    ASSERT_EQ(Read(&progress), kSuccess);
    ASSERT_GT(progress[0], before);
    for (const uint32_t word : progress) ASSERT_EQ(word, progress[0]) << "in round " << round;
  }
}

// The texels of a player's picture. Other machines only get the number of the one that was earned.
std::vector<uint32_t> DrawPicture(uint64_t player) {
  constexpr uint32_t kPicture = 0x4064000F, kSide = 64;
  alignas(8) std::byte buffer[256];
  guest::Be<uint32_t> size = uint32_t{sizeof buffer};
  auto* const result = reinterpret_cast<ProfileSettings*>(buffer);
  EXPECT_EQ(ReadProfileSettingsByXuid(player, kPicture, &size, result), kSuccess);
  std::vector<uint32_t> texels(kSide * kSide);
  EXPECT_EQ(ReadGamerPictureToTexture(&result->settings->value, texels.data(), 4 * kSide, kSide),
            kSuccess);
  return texels;
}

TEST_F(Profile, EverybodyHasAPicture) {
  EXPECT_EQ(DrawPicture(1), DrawPicture(1));
  EXPECT_NE(DrawPicture(1), DrawPicture(2));
  std::set<std::vector<uint32_t>> earned;
  for (uint32_t picture = 1; picture <= 4; ++picture) {
    KeepPicture(1, picture);
    earned.insert(DrawPicture(1));
  }
  EXPECT_EQ(earned.size(), 4u);
}

}  // namespace
}  // namespace console
