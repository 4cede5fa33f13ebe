#include "console/texture_tools.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <random>
#include <set>

#include "console/memory.h"
#include "console/texture_layout.h"

namespace console {
namespace {

using guest::Be;

struct Case {
  const char* name;
  uint32_t width, height, levels, format;
  friend void PrintTo(const Case& c, std::ostream* out) { *out << c.name; }
};
using Textures = testing::TestWithParam<Case>;

// Writes every level of a texture as the game's loaders do and reads them all back afterwards.
TEST_P(Textures, KeepEveryLevel) {
  const Case& c = GetParam();
  const TextureFormat format{c.format};
  const TextureSize base{c.width, c.height};
  TextureHeader header;
  Be<uint32_t> base_size, mip_size;
  const uint32_t size = FillTextureHeader(c.width, c.height, c.levels, 0, c.format, 0, 0, ~0u, 0,
                                          &header, &base_size, &mip_size);
  EXPECT_EQ(size, base_size + mip_size);
  auto* const memory = static_cast<std::byte*>(AllocatePhysicalMemory(size + 4096, ~0u, 0, 0x404));
  std::memset(memory + size, 0x55, 4096);
  RebaseResourceMemory(&header, memory);

  std::vector<std::vector<uint8_t>> levels;
  std::vector<uint32_t> pitches;
  std::mt19937 random(1);
  for (uint32_t level = 0; level < c.levels; ++level) {
    LevelDescription description;
    GetTextureLevelDescription(&header, level, &description);
    EXPECT_EQ(description.width, std::max(c.width >> level, 1u));
    EXPECT_EQ(description.height, std::max(c.height >> level, 1u));
    const uint32_t side = format.block_side();
    pitches.push_back((description.width + side - 1) / side * format.block_size());
    levels.emplace_back(pitches[level] * ((description.height + side - 1) / side));
    std::ranges::generate(levels[level], random);
    std::byte* place = memory;
    if (level) place += base_size + GetMipLevelOffset(&header, 0, level);
    TileTextureLevel(c.width, c.height, level, c.format & 63, 0, place, nullptr,
                     levels[level].data(), pitches[level], nullptr);
  }
  for (uint32_t level = 0; level < c.levels; ++level) {
    const LevelLayout layout = LayoutOfLevel(base, level, format);
    std::vector<uint8_t> read(levels[level].size());
    ReadLevel(layout, format, memory + (level ? base_size + layout.offset : 0), read.data(),
              pitches[level]);
    EXPECT_TRUE(read == levels[level]) << "level " << level;
  }
  EXPECT_EQ(std::count(memory + size, memory + size + 4096, std::byte{0x55}), 4096);
  FreePhysicalMemory(memory);
}

INSTANTIATE_TEST_SUITE_P(All, Textures,
                         testing::Values(Case{"Dxt1", 256, 256, 9, 0x1A200152},
                                         Case{"Dxt5Wide", 512, 32, 10, 0x1A200154},
                                         Case{"Dxt3Odd", 341, 190, 9, 0x1A200153},
                                         Case{"Colour", 64, 128, 8, 0x18280186},
                                         Case{"ColourOdd", 341, 192, 1, 0x18280186},
                                         Case{"ColourFlat", 256, 4, 9, 0x18280186},
                                         Case{"Tiny", 1, 1, 1, 0x18280186},
                                         Case{"TinyDxt1", 8, 8, 4, 0x1A200152}),
                         [](const auto& info) { return info.param.name; });

// Stored records hold texels as the graphics chip wants them, so the order is fixed.
TEST(TextureLayout, PutsBlocksWhereTheChipExpectsThem) {
  const TextureFormat format{0x18280186};
  std::vector<uint32_t> rows(64 * 64), memory(64 * 64);
  for (uint32_t i = 0; i < rows.size(); ++i) rows[i] = i / 64 << 8 | i % 64;  // row and column
  WriteLevel(LayoutOfLevel({64, 64}, 0, format), format, memory.data(), rows.data(), 256);
  constexpr uint32_t kAt[][2] = {{0, 0x0000},    {1, 0x0001},    {4, 0x0100},         {8, 0x0004},
                                 {16, 0x0008},   {32, 0x0010},   {64, 0x0200},        {512, 0x1000},
                                 {1024, 0x0020}, {2048, 0x2000}, {256, 0x0800 | 0x10}};
  for (const auto& [place, texel] : kAt) EXPECT_EQ(memory[place], texel) << place;
}

TEST(TextureTools, SizesDependOnTheDescriptionOnly) {
  TextureHeader header;
  const auto size = [&](uint32_t width, uint32_t height, uint32_t levels, uint32_t format) {
    return FillTextureHeader(width, height, levels, 0, format, 0, 0, ~0u, 0, &header, nullptr,
                             nullptr);
  };
  EXPECT_EQ(size(64, 64, 1, 0x18280086), 64u * 64 * 4);
  EXPECT_EQ(size(1280, 720, 1, 0x28280186), 1280u * 736 * 4);
  EXPECT_EQ(size(256, 256, 0, 0x1A200152), 256u * 256 / 2);
  EXPECT_EQ(header.levels, 1u);
  EXPECT_EQ(size(100'000, 1, 1, 0x18280186), 0u);
}

TEST(TextureTools, SwapBytesInPlaceAsTheFormatAsks) {
  uint8_t bytes[] = {1, 2, 3, 4, 5, 6, 7, 8};
  EndianSwapSurface(bytes, 8, bytes, 8, 4, 4, 0x1A200052);
  EXPECT_EQ(bytes[0], 2);
  EXPECT_EQ(bytes[7], 7);
  EndianSwapSurface(bytes, 4, bytes, 4, 1, 2, 0x18280086);
  EXPECT_EQ(bytes[0], 3);
  EXPECT_EQ(bytes[4], 7);
}

}  // namespace
}  // namespace console
