#include "game/render/log_tail.h"

#include <gtest/gtest.h>

#include "console/text_stream.h"
#include "game/core/title.h"
#include "game/engine/resource_cache.h"
#include "game/render/font.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

TEST(LogTail, KeepsTheLastLines) {
  constexpr title::Global<Be<console::Handle>> kStream{0x82709EAC};
  constexpr title::Text kTail{0x82708B78}, kFontName{0x8202EB74};
  const tests::GameFolder folder;
  const console::Handle log = console::OpenTextStream("game:\\log.txt", "w+");
  *kStream = log;
  const auto write = [&](int first, int last) {
    std::string text;
    for (int i = first; i <= last; ++i) text += "line " + std::to_string(i) + "\n";
    console::PrintTo(log, "%s", text.c_str());
    UpdateLogTail(nullptr);
    return text;
  };
  write(1, 1);
  EXPECT_STREQ(kTail, "");  // there is no font
  const auto font = GetOrCreateResource<Font>(kFontName);

  EXPECT_EQ(write(2, 50).insert(0, "line 1\n"), +kTail);
  write(51, 52);
  EXPECT_TRUE(std::string_view(kTail).starts_with("line 3\n"));
  EXPECT_TRUE(std::string_view(kTail).ends_with("line 51\nline 52\n"));

  // Only the end of a line that is too long stays.
  console::PrintTo(log, "%s", std::string(5000, 'x').c_str());
  UpdateLogTail(nullptr);
  EXPECT_EQ(std::string_view(kTail), std::string(5000 - 4 * 1023, 'x'));
  console::CloseTextStream(log);
}

}  // namespace
}  // namespace tavrin
