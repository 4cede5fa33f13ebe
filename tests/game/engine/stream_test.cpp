#include <gtest/gtest.h>

#include "console/text_stream.h"
#include "game/engine/disk_file.h"
#include "game/engine/memory_stream.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

std::string Read(Stream& stream, uint32_t count) {
  std::string bytes(count, '?');
  bytes.resize(stream.Read(bytes.data(), count));
  return bytes;
}
std::string Content(const MemoryStream& stream) {
  return {reinterpret_cast<const char*>(stream.data.get()), stream.size};
}

TEST(MemoryStream, WritesAtItsPositionWithoutGaps) {
  MemoryStream stream;
  EXPECT_EQ(stream.Write("", 0), 0u);
  EXPECT_EQ(stream.Write("01234", 5), 5u);
  stream.Seek(3, SeekOrigin::kStart);
  EXPECT_EQ(stream.Write("abc", 3), 3u);
  EXPECT_EQ(Content(stream), "012abc");
  stream.Seek(1, SeekOrigin::kEnd);
  EXPECT_EQ(stream.Write("xyz", 3), 3u) << "lost past the end";
  EXPECT_EQ(Content(stream), "012abc");
  EXPECT_EQ(stream.Tell(), 10u);
  EXPECT_EQ(Read(stream, 1), "");
  stream.Reset();
  stream.Write("new", 3);
  EXPECT_EQ(Content(stream), "new");
}

TEST(MemoryStream, ReadsWhatBelongsToOthers) {
  char* const text = static_cast<char*>(TrackedNew(8));
  std::memcpy(text, "01234567", 8);
  {
    MemoryStream stream(text, 8);
    EXPECT_EQ(stream.GetMode(), StreamMode::kRead);
    EXPECT_EQ(Read(stream, 5), "01234");
    EXPECT_EQ(Read(stream, 5), "567");
    EXPECT_EQ(Read(stream, 5), "");
    stream.Seek(-4, SeekOrigin::kEnd);
    EXPECT_EQ(Read(stream, 2), "45");
    stream.Seek(-1, SeekOrigin::kCurrent);
    EXPECT_EQ(Read(stream, 1), "5");
    EXPECT_EQ(stream.Write("x", 1), 0u);
  }
  EXPECT_EQ(std::string(text, 8), "01234567");
  TrackedDelete(text);
}

TEST(DiskFile, ReadsAndWritesTheGamesFolder) {
  const tests::GameFolder folder;
  folder.Write("Data/Notes.txt", "0123456789");
  DiskFile file;
  EXPECT_FALSE(file.Open("data\\absent.txt", StreamMode::kRead));
  EXPECT_EQ(file.Seek(0, SeekOrigin::kStart), -1);
  EXPECT_EQ(Read(file, 1), "");
  EXPECT_EQ(file.GetSize(), 0u);

  ASSERT_TRUE(file.Open("data\\notes.txt", StreamMode::kWrite));
  EXPECT_EQ(file.GetMode(), StreamMode::kWrite);
  EXPECT_EQ(file.Write("abc", 3), 3u);
  ASSERT_TRUE(file.Open("game:\\data\\notes.txt", StreamMode::kRead));
  EXPECT_EQ(file.GetSize(), 10u);
  file.Seek(1, SeekOrigin::kStart);
  EXPECT_EQ(Read(file, 4), "bc34");
  EXPECT_EQ(file.Tell(), 5u);
  EXPECT_EQ(file.Seek(-2, SeekOrigin::kEnd), 8);
  EXPECT_EQ(Read(file, 4), "89");
  file.AttachStream(console::OpenTextStream("game:\\log.txt", "w"));
  EXPECT_EQ(Read(file, 1), "") << "the other one is closed";
  console::PrintTo(file.text_stream, "%d", 5);
  file.Close();
  EXPECT_EQ(folder.Read("log.txt"), "5");
}

}  // namespace
}  // namespace tavrin
