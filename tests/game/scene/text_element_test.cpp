#include "game/scene/text_element.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "game/data/string_table.h"
#include "game/engine/timer_table.h"
#include "runtime/flags.h"
#include "tests/clock.h"
#include "tests/game/render/recorded_draws.h"

namespace tavrin {
namespace {

struct TextElements : testing::Test {
  TextElements() {
    InitTimers();
    text->SetFont(MakePlainFont().get());
    text->size = 0.5f;
  }
  ~TextElements() override { kiv::cvar::SetFlagByName("language", "en"); }

  // The lines with marks between them.
  std::string Lines() {
    std::string lines;
    const auto& starts = text->line_starts;
    for (uint32_t i = 0; i + 1 < starts.size(); ++i)
      lines += (i ? "|" : "") + ToUtf8(starts[i], starts[i + 1] - starts[i]);
    return lines;
  }

  tests::StoppedClock clock;
  const RefPtr<TextElement> text = new TextElement;
};

TEST_F(TextElements, BreakAtBlanks) {
  constexpr struct {
    const char* text;
    float width;  // a letter takes 4, a blank 2
    const char* lines;
  } kCases[] = {
      {nullptr, 10, ""},
      {"AB CD", 100, "AB CD"},
      {"AB\nCD", 100, "AB\n|CD"},
      {"AB CD", 17, "AB |CD"},
      {"AB CD EF", 17, "AB |CD |EF"},
      {"ABCDEF", 10, "ABCDEF"},
      {"ABCDEF G", 10, "ABCDEF |G"},
  };
  for (const auto& c : kCases) {
    text->wrap_width = c.width;
    text->SetText(c.text);
    EXPECT_EQ(Lines(), c.lines);
  }
}

TEST_F(TextElements, BreakChineseTextsAnywhereButBeforeMarks) {
  kiv::cvar::SetFlagByName("language", "zh");
  text->wrap_width = 13;
  text->SetText("ABCDEF");
  EXPECT_EQ(Lines(), "AB|CDEF") << "the first letter of a line that is broken so isn't measured";
  text->SetText("AB?DEF");
  EXPECT_EQ(Lines(), "A|B?D|EF");
}

TEST_F(TextElements, ShowANumberWhereALongTextWas) {
  const RefPtr<StringTable> table = new StringTable;
  table->text.resize(TextElement::kCapacity + 9);
  std::fill(table->text.begin(), table->text.end() - 1, u'A');
  table->text[1] = u'\0';  // behind the key
  table->entries.insert({table->text.data()}, table->text.data() + 2);
  TextSetStringTable(table);
  text->SetTextByKey("A");
  EXPECT_GT(Lines().size(), TextElement::kCapacity);
  text->SetNumber(7);
  EXPECT_EQ(Lines(), "7");
}

TEST_F(TextElements, DrawEachLetterFromTheMiddle) {
  RecordedDraws draws;
  text->SetText("AB\nC");
  const auto& records = draws.Draw(text.get());
  ASSERT_EQ(records.size(), 3u);
  const Float3 places[] = {{-3.5f, -4, 0}, {0.5f, -4, 0}, {-1.5f, -12, 0}};
  for (uint32_t i = 0; i < 3; ++i)
    EXPECT_EQ(Float3(records[i]->model_view.position()), places[i]) << i;
}

TEST_F(TextElements, ScrollSmoothlyToTheLastLines) {
  text->visible_lines = 2;
  text->SetText("A\nB\nC\nD");
  text->ScrollTo(9);
  RecordedDraws draws;
  EXPECT_EQ(draws.Draw(text.get()).size(), 3u) << "and the one that is coming, not yet seen";
  clock.Pass(0.125);
  draws.Draw(text.get());
  EXPECT_EQ(text->scroll_line, 1.5f);
  clock.Pass(1);
  draws.Draw(text.get());
  EXPECT_EQ(text->scroll_line, 3);
}

// Fonts are loaded in the background.
TEST_F(TextElements, BreakTheirLinesOnceTheFontIsThere) {
  const RefPtr<Font> font = MakePlainFont();
  font->SetReady(false);
  const RefPtr<TextElement> early = new TextElement;
  early->SetFont(font.get());
  early->wrap_width = 20;
  early->SetText("AB CD");
  RecordedDraws draws;
  draws.Draw(early.get());
  EXPECT_EQ(early->line_starts.size(), 2u);
  font->SetReady(true);
  draws.Draw(early.get());
  EXPECT_EQ(early->line_starts.size(), 3u);
  EXPECT_EQ(early->GetWidth(), 20);
}

}  // namespace
}  // namespace tavrin
