#include "tests/title/title.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "game/core/literals.h"
#include "game/core/title.h"
#include "guest/table.h"
#include "runtime/title_image.h"

namespace tests {
namespace {

TEST(SampleTitle, IsTheSameForEachTest) {
  const tavrin::title::Global<guest::Be<float>> one{0x820009E8}, far_off{0x8271'0000};
  EXPECT_EQ(*one, 1);
  *one = *far_off = 5.0f;
  ResetTitle();
  EXPECT_EQ(*one, 1);
  EXPECT_EQ(*far_off, 0);
}

TEST(SampleTitle, HoldsTheNumbersThatTheCodeUses) {
  EXPECT_EQ(tavrin::CheckLiterals(), 0);
  *tavrin::title::Global<guest::Be<float>>{0x820009E8} = 1.5f;
  EXPECT_EQ(tavrin::CheckLiterals(), 1);
}

std::vector<uint8_t> UnpackImage() {
  std::vector<uint8_t> image(guest::kImage.size());
  const std::string text = ReadTitleFile("default.xex");
  const std::vector<uint8_t> file(text.begin(), text.end());
  EXPECT_EQ(kiv::UnpackTitleImage(file, "", image), "");
  return image;
}

// The log names a slot that GUEST_TABLE has wrong.
TEST(SampleTitle, HasTheFunctionsOfOurClassesInItsVirtualTables) {
  const std::vector<uint8_t> image = UnpackImage();
  std::memcpy(guest::ToHost(guest::kImage.start), image.data(), image.size());
  EXPECT_EQ(guest::VirtualTable::WriteAll(), 0);
}

// If a class has more slots than its table, the last ones overwrite whatever lies after it.
TEST(SampleTitle, KeepsItsValuesWhenVirtualTablesAreCompleted) {
  const std::vector<uint8_t> loaded = UnpackImage();
  const auto* const words = reinterpret_cast<const guest::Be<uint32_t>*>(loaded.data());
  const tavrin::title::Global<guest::Be<uint32_t>> now{guest::kImage.start};
  for (size_t i = 0; i < loaded.size() / 4; ++i) {
    if (words[i] == 0u || guest::kCode.Contains(words[i])) continue;
    EXPECT_EQ(now[i], words[i]) << std::hex << guest::kImage.start + i * 4;
  }
}

}  // namespace
}  // namespace tests
