#include "console/user.h"

#include <gtest/gtest.h>

#include "runtime/flags.h"
#include "runtime/host/user.h"
#include "runtime/network/signature.h"
#include "tests/folder.h"

namespace console {
namespace {

TEST(User, OneLocalPlayerIsSignedIn) {
  SignInInfo info;
  guest::Be<uint64_t> id = 5u;
  EXPECT_EQ(GetUserSignInState(0), SignInState::kLocal);
  EXPECT_EQ(GetUserSignInInfo(0, &info), kSuccess);
  EXPECT_EQ(info.flags, 0u);
  EXPECT_EQ(QueryUserXuid(3, &id), kNotLoggedOn);
  EXPECT_EQ(id, 5u);
  EXPECT_EQ(QueryUserXuid(0, &id), kSuccess);
  EXPECT_EQ(id, info.id);
  EXPECT_NE(id, 0u);
}

TEST(User, TheNameComesFromItsSettingAndFits) {
  const std::string old = kiv::cvar::Query<std::string>("user_name");
  const struct {
    const char *setting, *name;
  } kCases[] = {{"Ann Lee", "Ann Lee"},
                {"A name of more than fifteen", "A name of more "},
                {"Zo\xC3\xAB", "Zo"},
                {"\xC3\xAB", "Player"}};
  for (const auto& [setting, name] : kCases) {
    kiv::cvar::SetFlagByName("user_name", setting);
    char text[kGamerNameSize];
    EXPECT_EQ(GetUserGamerName(0, text, sizeof text), kSuccess);
    EXPECT_STREQ(text, name);
  }
  kiv::cvar::SetFlagByName("user_name", old);
}

TEST(User, PropertiesAreReadBack) {
  PropertyRecord property;
  property.id = 0x10000004u;
  property.value.int32 = -7;
  EXPECT_EQ(SetUserPropertyValue(0, property), kSuccess);
  property.value.int32 = 0;
  EXPECT_EQ(UserPropertyQuery(0, &property), kSuccess);
  EXPECT_EQ(property.value.int32, -7);
  property.id = 0x10000005u;
  EXPECT_EQ(UserPropertyQuery(0, &property), kRequestFailed);
}

// The id is read once, so each of these needs a process of its own, as ctest gives it.
bool IsAlone() { return testing::UnitTest::GetInstance()->test_to_run_count() == 1; }

TEST(PlayerId, IsAnotherOneInAFolderFromAnotherMachine) {
  if (!IsAlone()) GTEST_SKIP() << "other tests run in this process";
  if (kiv::host::GetMachineId().empty()) GTEST_SKIP() << "this machine has no id";
  const tests::UserFolder folder;
  constexpr uint64_t kThere = 0xE012'3456'789A'BCDC;
  folder.Write("profile/player", "E0123456789ABCDC 1\n");
  EXPECT_NE(GetLocalPlayerId(), kThere);
}
TEST(PlayerIdWithoutMachine, Stays) {
  if (!IsAlone()) GTEST_SKIP() << "other tests run in this process";
  const tests::UserFolder folder;
  folder.Write("profile/player", "E0123456789ABCDC 00000000\n");
  EXPECT_EQ(GetLocalPlayerId(), 0xE012'3456'789A'BCDC);
}

TEST(PlayerIdWithoutItsKey, IsAnotherOne) {
  if (!IsAlone()) GTEST_SKIP() << "other tests run in this process";
  const tests::UserFolder folder;
  folder.Write("profile/player", "E0123456789ABCDC 00000000 1\n");
  EXPECT_NE(GetLocalPlayerId(), 0xE012'3456'789A'BCDC);
}
TEST(PlayerIdWithAnUnreadableKey, IsAnotherOneOnlyThisTime) {
  if (!IsAlone()) GTEST_SKIP() << "other tests run in this process";
  const tests::UserFolder folder;
  const std::string kept = "E0123456789ABCDC 00000000 1\n";
  folder.Write("profile/player", kept);
  std::filesystem::create_directory(folder.path / "profile/key");
  EXPECT_NE(GetLocalPlayerId(), 0xE012'3456'789A'BCDC);
  EXPECT_EQ(folder.Read("profile/player"), kept);
}

TEST(NewPlayerKey, IsKept) {
  if (!IsAlone()) GTEST_SKIP() << "other tests run in this process";
  const tests::UserFolder folder;
  const std::string key = GetLocalPlayerKey().public_half();
  EXPECT_EQ(kiv::net::SigningKey(folder.Read("profile/key")).public_half(), key);
#ifndef _WIN32
  EXPECT_EQ(std::filesystem::status(folder.path / "profile/key").permissions(),
            std::filesystem::perms{0600});
#endif
}
TEST(PlayerKey, IsTheSameAtTheNextStart) {
  if (!IsAlone()) GTEST_SKIP() << "other tests run in this process";
  const tests::UserFolder folder;
  const kiv::net::SigningKey key;
  folder.Write("profile/key", key.secret());
  EXPECT_EQ(GetLocalPlayerKey().public_half(), key.public_half());
}

}  // namespace
}  // namespace console
