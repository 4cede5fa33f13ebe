#include "game/profile/storage.h"

#include <gtest/gtest.h>

#include "console/time.h"
#include "game/engine/memory_stream.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

const WideText<16> kTitle("Game 1");

TEST(Storage, KeepsGamesOnTheChosenDevice) {
  const tests::UserFolder folder;
  EXPECT_FALSE(WriteContentFile("a", kTitle.c_str(), "1", 1)) << "no device is chosen";
  EXPECT_FALSE(IsDevicePromptPending());
  SelectStorageDevice(4, false);
  for (int i = 0; i < 51; ++i)
    ASSERT_TRUE(WriteContentFile(("game" + std::to_string(i)).c_str(), kTitle.c_str(), &i, 4));

  Vector<ContentRecord> games;
  EnumerateSavedContent(&games);
  ASSERT_EQ(games.size(), 51u) << "more than the console lists at once";
  int read = 0;
  EXPECT_EQ(ReadContentFile(&games[50], &read, 4), 4u);
  EXPECT_EQ("game" + std::to_string(read), games[50].file_name);
  EXPECT_EQ(DeleteContent(&games[50]), console::kSuccess);
  EXPECT_EQ(ReadContentFile(&games[50], &read, 4), 0u);
}

TEST(Storage, TellsWhenAGameCouldNotBeKept) {
  const tests::UserFolder folder;
  SelectStorageDevice(4, false);
  const std::string too_long(42, 'a');
  auto* const stream = new MemoryStream;
  stream->Write("1234", 4);
  StartContentWrite(too_long.c_str(), kTitle.c_str(), stream);
  while (!IsDevicePromptPending()) console::SleepMilliseconds(1);
  ClearStorageError();
  EXPECT_TRUE(WriteContentFile("a", kTitle.c_str(), "1", 1));
  EXPECT_FALSE(IsDevicePromptPending());
}

}  // namespace
}  // namespace tavrin
