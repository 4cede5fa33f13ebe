#include "console/text_stream.h"

#include <gtest/gtest.h>

#include "runtime/file_system.h"
#include "tests/folder.h"

namespace console {
namespace {

TEST(TextStream, WritesAndReadsText) {
  tests::TemporaryFolder folder;
  auto& files = kiv::filesystem::GetFileSystem();
  files.RegisterDevice("test:", folder.path);
  folder.Write("Board.TXT", "some old and longer text");

  Handle stream = OpenTextStream("test:\\board.txt", "wt");
  ASSERT_TRUE(stream);
  PrintTo(stream, "%s=%u\n", "rows", guest::Be<uint8_t>(12));
  const std::string name(1000, 'x');
  PrintTo(stream, "%s", name);
  CloseTextStream(stream);

  stream = OpenTextStream("test:\\board.txt", "r");
  char text[2000];
  SeekTextStream(stream, 5);
  EXPECT_EQ(ReadTextStream(stream, text, 3), 3u);
  EXPECT_EQ(std::string_view(text, 3), "12\n");
  EXPECT_EQ(ReadTextStream(stream, text, sizeof text), 1000u);
  EXPECT_EQ(TellTextStream(stream), 1008u);
  CloseTextStream(stream);

  for (const Handle none : {OpenTextStream("test:\\missing.txt", "r"), stream}) {
    PrintTo(none, "lost");
    EXPECT_EQ(ReadTextStream(none, text, 1), 0u);
    CloseTextStream(none);
  }
  EXPECT_EQ(OpenTextStream("test:\\missing.txt", "r"), 0u);
  files.Unregister("test:");
}

}  // namespace
}  // namespace console
