#include "console/file.h"

#include <gtest/gtest.h>

#include <numeric>

#include "guest/thread.h"
#include "runtime/file_system.h"
#include "tests/folder.h"

namespace console {
namespace {

struct Files : testing::Test {
  Files() { kiv::filesystem::GetFileSystem().RegisterDevice("test:", folder.path); }
  ~Files() { kiv::filesystem::GetFileSystem().Unregister("test:"); }

  std::string Read(Handle file, uint32_t count, AsyncFileBlock* block = nullptr) {
    std::string text(count, '?');
    uint32_t got = 99;
    EXPECT_TRUE(ReadFileData(file, text.data(), count, &got, block));
    return text.substr(0, got);
  }

  tests::TemporaryFolder folder;
};

TEST_F(Files, ReadsFromThePositionOrFromTheBlocksPlace) {
  folder.Write("Digits.txt", "0123456789");
  const Handle file = OpenOrCreateFile("test:\\digits.TXT", FileMode::kRead);
  ASSERT_NE(file, kInvalidHandle);
  EXPECT_EQ(QueryFileSize(file), 10);
  EXPECT_EQ(Read(file, 3), "012");
  AsyncFileBlock block;
  block.offset_low = 7u;
  EXPECT_EQ(Read(file, 10, &block), "789");
  EXPECT_EQ(block.status, kSuccess);
  EXPECT_EQ(block.transferred, 3u);
  EXPECT_EQ(Read(file, 2), "34");
  EXPECT_EQ(SeekFile(file, -2, SeekFrom::kEnd), 8);
  EXPECT_EQ(SeekFile(file, -4, SeekFrom::kCurrent), 4);
  EXPECT_EQ(SeekFile(file, -5, SeekFrom::kCurrent), -1);
  EXPECT_EQ(GetLastErrorCode(), kNegativeSeek);
  EXPECT_EQ(Read(file, 10), "456789");
  EXPECT_EQ(Read(file, 10), "");
  EXPECT_EQ(GetLastErrorCode(), kSuccess);
  EXPECT_TRUE(CloseSystemHandle(file));
  EXPECT_FALSE(CloseSystemHandle(file));
  uint32_t got = 0;
  EXPECT_FALSE(ReadFileData(file, &got, 4, &got));
  EXPECT_EQ(got, 0u);
  EXPECT_EQ(GetLastErrorCode(), kWrongHandle);
}

TEST_F(Files, WritingKeepsWhatIsBehind) {
  folder.Write("old.txt", "0123456789");
  for (const char* name : {"test:\\OLD.txt", "test:\\new.txt"}) {
    const Handle file = OpenOrCreateFile(name, FileMode::kWrite);
    uint32_t written = 0;
    EXPECT_TRUE(WriteFileData(file, "abc", 3, &written));
    EXPECT_EQ(written, 3u);
    CloseSystemHandle(file);
  }
  EXPECT_EQ(folder.Read("old.txt"), "abc3456789");
  EXPECT_EQ(folder.Read("new.txt"), "abc");
}

TEST_F(Files, TellsWhyAFileCannotBeOpened) {
  folder.Write("folder/file", "");
  const struct {
    const char* name;
    FileMode mode;
    Status status;
  } kCases[] = {
      {"test:\\missing", FileMode::kRead, kFileNotFound},
      {"test:\\missing\\file", FileMode::kWrite, kFileNotFound},
      {"test:\\folder\\file\\file", FileMode::kRead, kFileNotFound},
      {"test:\\folder", FileMode::kRead, kAccessDenied},
      {"test:\\folder", FileMode::kWrite, kAccessDenied},
      {"test:\\..\\file", FileMode::kWrite, kFileNotFound},
      {"file", FileMode::kWrite, kFileNotFound},
  };
  for (const auto& [name, mode, status] : kCases) {
    EXPECT_EQ(OpenOrCreateFile(name, mode), kInvalidHandle) << name;
    EXPECT_EQ(GetLastErrorCode(), status) << name;
  }
}

TEST_F(Files, SearchesFoldersAndSingleNames) {
  folder.Write("b.txt", "12345");
  folder.Write("A.txt", "");
  folder.Write("Sub/c.txt", "");
  FindData data;
  std::string found;
  const Handle search = FindFirstFile("test:\\*", &data);
  do {
    found += std::string(data.name) + (data.attributes & FindData::kDirectory ? "/ " : " ");
  } while (FindNextFile(search, &data));
  EXPECT_EQ(found, "A.txt b.txt Sub/ ");
  EXPECT_EQ(GetLastErrorCode(), kNoMoreFiles);
  EXPECT_TRUE(CloseSystemHandle(search));

  const Handle single = FindFirstFile("test:\\B.TXT", &data);
  EXPECT_STREQ(data.name, "b.txt");
  EXPECT_EQ(data.size_low, 5u);
  const uint64_t year_2020 = 132'223'104'000'000'000, year_2100 = 157'469'184'000'000'000;
  EXPECT_GT(data.last_write_time, year_2020);
  EXPECT_LT(data.last_write_time, year_2100);
  EXPECT_FALSE(FindNextFile(single, &data));
  EXPECT_TRUE(CloseSystemHandle(single));
  EXPECT_EQ(FindFirstFile("test:\\missing", &data), kInvalidHandle);
  EXPECT_EQ(FindFirstFile("test:\\missing\\*", &data), kInvalidHandle);
  EXPECT_EQ(GetLastErrorCode(), kFileNotFound);
}

// Each thread writes its own blocks of one file through one handle and reads them back.
TEST_F(Files, ThreadsShareAFile) {
  constexpr uint32_t kThreads = 4, kBlocks = 200, kWords = 256;
  const Handle file = OpenOrCreateFile("test:\\shared", FileMode::kWrite);
  guest::Atomic<uint32_t> running = kThreads, wrong;
  for (uint32_t thread = 0; thread < kThreads; ++thread) {
    guest::StartThread([&, thread] {
      for (uint32_t i = thread; i < kBlocks; i += kThreads) {
        uint32_t words[kWords], read[kWords], count = 0;
        std::iota(words, words + kWords, i * kWords);
        AsyncFileBlock block;
        block.offset_low = i * uint32_t{sizeof words};
        bool right = WriteFileData(file, words, sizeof words, &count, &block) &&
                     ReadFileData(file, read, sizeof read, &count, &block);
        right = right && count == sizeof read && !memcmp(words, read, sizeof read);
        if (!right) ++wrong;
      }
      --running;
      running.Wake();
    });
  }
  while (const uint32_t left = running) running.Wait(left);
  EXPECT_EQ(wrong, 0u);
  EXPECT_EQ(SeekFile(file, 0, SeekFrom::kBegin), 0);
  for (uint32_t i = 0; i < kBlocks * kWords; ++i) {
    uint32_t word = 0, count;
    ReadFileData(file, &word, sizeof word, &count);
    ASSERT_EQ(word, i);
  }
  CloseSystemHandle(file);
}

}  // namespace
}  // namespace console
