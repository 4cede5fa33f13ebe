#include "runtime/lzx.h"

#include <gtest/gtest.h>

#include <string>

#include "console/lzx.h"
#include "tests/package.h"
#include "tests/title/container.h"
#include "tests/title/title.h"

namespace kiv {
namespace {

using namespace std::literals;

// The packed files of these tests come from other programs: text.lzx is the content of a help file
// that holds the text at byte 2751, code.lzx a block of a disk image.
std::string MakeText() {
  constexpr const char* kWords[] = {"ace",       "king",        "queen",     "jack",
                                    "ten",       "of hearts\n", "of spades", "flush",
                                    "straight,", "wins",        "loses.\n"};
  std::string text;
  for (uint32_t i = 1; text.size() < 100'000; ++i) {
    const uint32_t number = i * i * 2654435761u;
    text += number >> 28 ? kWords[(number >> 20) % 11] : std::to_string(number >> 12);
    text += ' ';
  }
  return text.substr(0, 100'000);
}

// Like x86 code: calls of a few functions from many places, in units of 8 bytes.
std::string MakeCode() {
  std::string code;
  for (uint32_t i = 1; code.size() < 32'000; ++i) {
    const uint32_t number = i * i * 2654435761u >> 20;
    if (number % 4) {
      code += "\x48\x89\xC7\x8B\x45\x83\xC0"s + static_cast<char>(number % 64);
    } else {
      const uint32_t distance = number % 7 * 4096 - static_cast<uint32_t>(code.size());
      code += '\xE8';
      code.append(reinterpret_cast<const char*>(&distance), 4);
      code += "\x0F\x1F\x00"s;
    }
  }
  return code;
}

std::string Unpack(std::string_view packed, size_t size, uint32_t window, size_t interval = 0) {
  std::string output(size, '\0');
  const LzxPart part{{reinterpret_cast<const uint8_t*>(packed.data()), packed.size()}, size};
  const bool good =
      UnpackLzx({&part, 1}, window, {reinterpret_cast<uint8_t*>(output.data()), size}, interval);
  return good ? output : "damaged";
}

TEST(Lzx, UnpacksWhatOtherProgramsPack) {
  EXPECT_EQ(Unpack(tests::ReadData("text.lzx"), 4 << 15, 1 << 16, 1 << 16).substr(2751, 100'000),
            MakeText());
  EXPECT_EQ(Unpack(tests::ReadData("code.lzx"), 32'000, 1 << 15), MakeCode());
}

TEST(Lzx, ReadsStoredBlocksOfAnySizeAcrossFrames) {
  const std::string text = MakeText();
  std::string packed;
  bool first = true;
  for (size_t at = 0; at < text.size();) {
    const std::string block = text.substr(at, first ? 33'333 : 40'000);
    packed += tests::StoredLzxBlock(block, first);
    first = false;
    at += block.size();
  }
  EXPECT_EQ(Unpack(packed, text.size(), 1 << 15), text);
}

// A match may go on after the last byte of the output.
TEST(Lzx, EndsWhereItIsTold) {
  const std::string packed = tests::ReadData("code.lzx");
  int ends = 0;
  for (size_t size = 31'980; size < 32'000; ++size)
    ends += Unpack(packed, size, 1 << 15) == MakeCode().substr(0, size);
  EXPECT_EQ(ends, 20);
}

TEST(Lzx, RejectsDamagedData) {
  const std::string packed = tests::ReadData("code.lzx");
  EXPECT_EQ(Unpack(packed, 32'000, 1 << 16), "damaged");  // another window
  EXPECT_EQ(Unpack(packed, 32'000, 12345), "damaged");
  EXPECT_EQ(Unpack(packed, 32'001, 1 << 15), "damaged");
  for (size_t size = 0; size < packed.size() - 2; size += 99)
    EXPECT_EQ(Unpack(packed.substr(0, size), 32'000, 1 << 15), "damaged") << size;
}

TEST(SystemLzx, UnpacksTheFramesOfAnArchive) {
  const std::string text = MakeText().substr(0, 70'000);
  const std::string source = tests::PackFrames(text);
  guest::Ptr<console::LzxContext> context;
  ASSERT_EQ(console::CreateLzxContext(0, nullptr, 0, &context), 0);
  const auto unpack = [&](size_t source_size, uint32_t room) {
    std::string output(room, '\0');
    guest::Be<uint32_t> size = room;
    const auto status =
        console::DecompressLzx(context, source.data(), source_size, output.data(), &size);
    return status ? "failed" : output.substr(0, size);
  };
  EXPECT_EQ(unpack(source.size(), 70'000), text);
  EXPECT_EQ(unpack(source.size(), 80'000), text);
  EXPECT_EQ(unpack(source.size(), 69'999), "failed");
  EXPECT_EQ(unpack(source.size() - 1, 70'000), "failed");
  console::DestroyLzxContext(context);
}

}  // namespace
}  // namespace kiv
