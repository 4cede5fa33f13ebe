#include "game/render/font.h"

#include <gtest/gtest.h>

#include <atomic>

#include "game/data/settings_object.h"
#include "game/engine/resource_cache.h"
#include "game/render/frame.h"
#include "game/render/language_font.h"
#include "guest/thread.h"
#include "runtime/flags.h"
#include "tests/folder.h"
#include "tests/game/render/recorded_draws.h"
#include "tests/title/container.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

std::string log_lines;
void KeepLine(guest::LogLevel, const char* line) { log_lines.append(line).append("\n"); }

// A font with the characters from the blank to Z. They move the pen by 8 units, the blank by 4,
// and all are 16 high.
std::string MakeFont() {
  constexpr uint32_t kFirst = ' ', kLast = 'Z', kCount = kLast - kFirst + 2;
  std::string bytes(20, '\0');
  tests::Append<uint16_t>(bytes, kLast);
  for (uint32_t i = 0; i <= kLast; ++i)
    tests::Append<uint16_t>(bytes, i < kFirst ? 0 : i - kFirst + 1);
  tests::Append(bytes, kCount);
  for (uint32_t i = 0; i < kCount; ++i) {
    const uint32_t before = i == 1 ? 0 : 1, width = i == 1 ? 4 : 7;
    for (const uint32_t value : {2u, 4u, 2 + width, 20u, before, width, width, 0u})
      tests::Append<uint16_t>(bytes, value);
  }
  return bytes;
}

struct Fonts : testing::Test {
  Fonts() {
    log_lines.clear();
    guest::SetLogSink(&KeepLine);
    for (const char* name : {"data/gfx/white.dds", "data/gfx/flat_normal.dds"})
      folder.Write(name, tests::ReadTitleFile(name));
    folder.Write("font.dds", tests::ReadTitleFile("data/gfx/white.dds"));
    folder.Write("font.fnt", MakeFont());
  }
  ~Fonts() override { guest::SetLogSink(nullptr); }

  // The font without its second half of loading, which needs a device.
  static RefPtr<Font> Load(const char* name) {
    RefPtr<Font> font = new Font;
    font->SetFileName(name);
    font->BeginLoad();
    font->SetReady(true);
    return font;
  }

  tests::GameFolder folder;
};

TEST_F(Fonts, BreakLinesAtBlanks) {
  const auto font = Load("font.fnt");
  ASSERT_TRUE(font->model) << log_lines;
  font->spacing = 1;
  constexpr struct {
    const char16_t* text;
    float limit;
    const char* lines;
    float width, height;  // 16 for each line
  } kCases[] = {
      {u"", 100, "", 0, 16},
      {u"AB", 5, "AB", 17, 16},
      {u"A B", 21, "A B", 21, 16},
      {u"A B", 20, "A |B", 12, 32},
      {u"A BCD E", 30, "A |BCD |E", 30, 48},
      {u" AB", 5, " AB", 22, 16},
      {u"A\n\nB", 100, "A|\n|\nB", 8, 48},
      {u"ABC\nA BC", 30, "ABC|\nA BC", 30, 32},
      {u"A\u2014B", 15, "A\u2014|B", 8, 32},
      {u"\n\n\n\n\n\n\n\n\n\n\n\n\n\n\n\n\n\n\n\n", 100,
       "|\n|\n|\n|\n|\n|\n|\n|\n|\n|\n|\n|\n|\n|\n", 0, 240},
  };
  for (const auto& expected : kCases) {
    const WideText<64> text(expected.text);
    LineStarts starts;
    const uint32_t count = font->BreakLines(text.c_str(), &starts, expected.limit);
    std::string lines;
    for (uint32_t i = 0; i + 1 < count; ++i) {
      const WideUnit* const line = starts.lines[i];
      if (i > 0) lines += '|';
      lines += ToUtf8(line, static_cast<size_t>(starts.lines[i + 1] - line));
    }
    EXPECT_EQ(lines, expected.lines);
    BoundingBox box;
    font->MeasureWideText(text.c_str(), 0, &box, expected.limit);
    EXPECT_EQ(box.max.x, expected.width) << expected.lines;
    EXPECT_EQ(box.max.y - box.min.y, expected.height) << expected.lines;
    EXPECT_EQ(box.max.y, 16);
  }
}

TEST_F(Fonts, DrawTextsAtTheirPlace) {
  const auto font = MakePlainFont();
  font->spacing = 1;
  const RecordedDraws draws;

  const struct {
    const char* text;
    TextAlign align;
    TextVerticalAlign vertical_align;
    std::vector<Float2> glyphs;  // their lower left corners
  } cases[] = {
      {"AB", TextAlign::kLeft, TextVerticalAlign::kBottom, {{102, 50}, {120, 50}}},
      {"AB", TextAlign::kRight, TextVerticalAlign::kMiddle, {{68, 34}, {86, 34}}},
      {"AB", TextAlign::kCentre, TextVerticalAlign::kTop, {{85, 18}, {103, 18}}},
      // Characters that it doesn't have are drawn as blanks.
      {"\x90 A", TextAlign::kLeft, TextVerticalAlign::kBottom, {{122, 50}}},
  };
  auto& records = draws.context->records[GetWriteBufferIndex()];
  for (const auto& expected : cases) {
    const Colour red(1, 0, 0, 1);
    font->DrawText(0, expected.text, 100, 50, 2, red, expected.align, expected.vertical_align, 7);
    ASSERT_EQ(records.size(), expected.glyphs.size());
    for (uint32_t i = 0; i < records.size(); ++i) {
      const Vector3& place = records[i]->model_view.position();
      EXPECT_EQ((Float2{place.x, place.y}), expected.glyphs[i]) << expected.text;
      EXPECT_TRUE(records[i]->has_colour);
      EXPECT_EQ(records[i]->layer, 7);
    }
    RecycleDrawRecords(&records);
    EXPECT_FALSE(draws.context->has_colour);
  }
}

TEST_F(Fonts, MayBeLoadedWhileTheirTextsAreDrawn) {
  const RecordedDraws draws;
  RefPtr<Font> font = new Font;
  std::atomic<bool> ended = false;
  ASSERT_TRUE(guest::StartThread([&] {
    font->SetFileName("font.fnt");
    font->BeginLoad();
    font->SetReady(true);
    ended = true;
  }));
  BoundingBox box;
  while (!ended) {
    const int width = font->GetMetrics('A')->width;
    EXPECT_TRUE(width == 0 || width == 7) << width;
    font->MeasureText("A", &box);
    font->DrawGlyph('A', 0);
  }
  font->MeasureText("A", &box);
  EXPECT_EQ(box.max.x, 8);
}

TEST_F(Fonts, MayBeOthersForALanguage) {
  GetSettings()->font_language_8 = "font.fnt";
  EXPECT_FALSE(GetFontForLanguage("absent.fnt"));
  kiv::cvar::SetFlagByName("language", "zh");
  const auto font = GetFontForLanguage("absent.fnt");
  GetSettings()->font_language_8 = "absent.fnt";
  const auto usual = GetFontForLanguage("font.fnt");
  kiv::cvar::SetFlagByName("language", "en");
  ASSERT_TRUE(font);
  EXPECT_STREQ(font->name(), "font.fnt");
  EXPECT_EQ(usual, font);
}

TEST_F(Fonts, StayEmptyWhenTheirFilesAreDamaged) {
  const std::string whole = MakeFont();
  std::string no_glyphs = whole.substr(0, 24 + 2 * 'Z');
  tests::Append(no_glyphs, 1u);
  no_glyphs.append(16, '\0');
  const struct {
    std::string bytes;
    const char* message;
  } cases[] = {{"", "damaged"},
               {whole.substr(0, 21), "damaged"},
               {whole.substr(0, 100), "damaged"},
               {whole.substr(0, whole.size() - 1), "damaged"},
               {no_glyphs, "damaged"},
               {whole, "missing"}};
  for (const auto& damaged : cases) {
    folder.Write("damaged.fnt", damaged.bytes);
    log_lines.clear();
    const auto font = Load("damaged.fnt");
    EXPECT_FALSE(font->model);
    EXPECT_EQ(font->glyph_count, 0);
    EXPECT_NE(log_lines.find("damaged.fnt"), std::string::npos) << damaged.message;
    EXPECT_NE(log_lines.find(damaged.message), std::string::npos) << log_lines;
    EXPECT_EQ(font->GetMetrics('A')->width, 0);
  }
}

}  // namespace
}  // namespace tavrin
