#include <gtest/gtest.h>
#include <turbojpeg.h>

#include <bit>
#include <filesystem>

#include "console/effect.h"
#include "console/texture_layout.h"
#include "game/core/globals.h"
#include "game/engine/archive.h"
#include "game/engine/memory_stream.h"
#include "game/engine/resource_cache.h"
#include "game/render/device.h"
#include "game/render/frame.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_resource.h"
#include "tests/folder.h"
#include "tests/gpu/d3d_scene.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

// The log's lines about the textures of a test.
std::string log_lines;
void KeepError(guest::LogLevel level, const char* line) {
  if (level == guest::LogLevel::kError) log_lines.append(line).append("\n");
}

// Texture files of 16 x 16 texels: four squares in a row of two and below, each in one colour.
constexpr uint32_t kSide = 16;
constexpr uint32_t kSquares[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0x88FFFFFF};
uint32_t SquareAt(uint32_t x, uint32_t y) {
  return kSquares[y / (kSide / 2) * 2 + x / (kSide / 2)];
}

void AppendLittle(std::string& bytes, uint64_t value, int size) {
  for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * i);
}

struct Dds {
  uint32_t width = kSide, height = kSide;
  uint32_t levels = 0;       // 0: the file doesn't say
  const char* letters = "";  // none: 32 bits a texel
  uint32_t red = 0xFF0000;
  std::string texels;

  std::string Write() const {
    uint32_t words[31] = {124, levels ? 0x21007u : 0x1007u, height, width, 0, 0, levels};
    words[19] = *letters ? 4 : 0x41;
    std::copy_n(letters, strnlen(letters, 4), reinterpret_cast<char*>(&words[20]));
    words[22] = red;
    words[23] = 0xFF00;
    words[24] = 0xFF;
    words[25] = 0xFF000000;
    std::string bytes = "DDS ";
    for (const uint32_t word : words) AppendLittle(bytes, word, 4);
    return bytes + texels;
  }
};

std::string ColourTexels() {
  std::string texels;
  for (uint32_t i = 0; i < kSide * kSide; ++i)
    AppendLittle(texels, SquareAt(i % kSide, i / kSide), 4);
  return texels;
}

// Blocks of one colour each, with the alpha of the second or the third kind in front.
std::string CompressedTexels(int kind) {
  std::string texels;
  for (uint32_t i = 0; i < kSide * kSide / 16; ++i) {
    const uint32_t colour = SquareAt(i % 4 * 4, i / 4 * 4), alpha = colour >> 24;
    if (kind == 3) AppendLittle(texels, alpha / 17 * 0x1111111111111111u, 8);
    if (kind == 5) AppendLittle(texels, alpha, 8);
    const uint32_t packed =
        (colour >> 19 & 31) << 11 | (colour >> 10 & 63) << 5 | (colour >> 3 & 31);
    AppendLittle(texels, packed, 8);
  }
  return texels;
}

struct Textures : testing::Test {
  Textures() {
    log_lines.clear();
    guest::SetLogSink(&KeepError);
    for (const char* name : {"data/effects/sprite.fx", "data/gfx/white.dds"})
      folder.Write(name, tests::ReadTitleFile(name));
  }
  ~Textures() override {
    ReleaseGlobals();
    guest::SetLogSink(nullptr);
  }

  RefPtr<GpuSurface> Load(const char* name, const std::string& bytes) {
    folder.Write(name, bytes);
    return GetOrLoadResource<GpuSurface>(name, true);
  }
  // The texels of one level, as they lie in rows.
  static std::string ReadTexels(const GpuSurface& surface, uint32_t level) {
    const auto& header =
        *static_cast<const console::TextureHeader*>(guest::ToHost(surface.texture));
    const console::TextureFormat format{header.format};
    const console::LevelLayout layout =
        console::LayoutOfLevel({header.width, header.height}, level, format);
    std::string texels(layout.columns * layout.rows * format.block_size(), '\0');
    console::ReadLevel(layout, format,
                       guest::ToHost(level ? header.mips + layout.offset : +header.base),
                       texels.data(), layout.columns * format.block_size());
    console::SwapBytes(format.swap(), texels.data(), texels.data(), texels.size());
    return texels;
  }

  tests::GameFolder folder;
};

// Makes the scene's device the game's.
struct GameScene : tests::D3dScene {
  explicit GameScene(int width = 320, int height = 60, bool captures = true)
      : D3dScene(width, height, captures) {
    SetWrapperDevice(device);
    SetGraphicsDevice(device, &front.header);
    DeviceSetRenderState(console::kBlendState, 1);
    DeviceSetRenderState(console::kSourceFactorState, 6);
    DeviceSetRenderState(console::kDestinationFactorState, 7);
    DeviceSetRenderState(console::kHalfPixelState, 1);
  }
  ~GameScene() { SetWrapperDevice(nullptr); }

  void Draw(RenderResource* effect, Material* material, float left, float right) {
    Be<uint32_t> passes;
    effect->effect->Begin(&passes, 0);
    effect->Apply(material);
    effect->effect->CommitChanges();
    effect->effect->BeginPass(0);
    DrawRectangle(left, 0.9f, right, -0.9f);
    effect->effect->EndPass();
    effect->effect->End();
  }
};

TEST_F(Textures, OfEachFormatAreDrawnByTheirMaterial) {
  folder.Write("1.dds", Dds{.texels = ColourTexels()}.Write());
  folder.Write("2.dds", Dds{.letters = "DXT1", .texels = CompressedTexels(1)}.Write());
  folder.Write("3.dds", Dds{.letters = "DXT3", .texels = CompressedTexels(3)}.Write());
  folder.Write("4.dds", Dds{.letters = "DXT5", .texels = CompressedTexels(5)}.Write());
  tests::Picture picture{kSide, kSide, {}};
  for (uint32_t i = 0; i < kSide * kSide; ++i)
    picture.pixels.push_back(SquareAt(i % kSide, i / kSide));
  tests::WritePicture(picture, (folder.path / "5.png").string());
  unsigned char* jpeg = nullptr;
  unsigned long size = 0;
  const tjhandle compressor = tjInitCompress();
  tjCompress2(compressor, reinterpret_cast<unsigned char*>(picture.pixels.data()), kSide, 0, kSide,
              TJPF_BGRA, &jpeg, &size, TJSAMP_444, 95, 0);
  folder.Write("6.jpg", {reinterpret_cast<char*>(jpeg), size});
  tjFree(jpeg);
  tjDestroy(compressor);

  GameScene scene;
  const auto effect = GetOrLoadResource<RenderResource>("data/effects/sprite.fx", true);
  ASSERT_TRUE(effect->effect);
  const RefPtr<Material> material = new Material;
  const auto place = [](int i) { return -0.98f + 1.96f * static_cast<float>(i) / 7; };
  int i = 0;
  for (const char* name : {"1.dds", "2.dds", "3.dds", "4.dds", "5.png", "6.jpg", "missing.dds"}) {
    material->SetTextureByName(0, name);
    const Colour colour{1, 1, 1, i == 6 ? 0.5f : 1.0f};
    material->SetColour(colour);
    scene.Draw(effect.get(), material.get(), place(i), place(i + 1) - 0.04f);
    ++i;
  }
  tests::ExpectPicture(scene.Present(), "texture_formats", 6);
  EXPECT_EQ(log_lines, "");
}

TEST_F(Textures, OfDamagedFilesAreEmptyAndTheLogTellsWhy) {
  const std::string whole = Dds{.letters = "DXT1", .texels = CompressedTexels(1)}.Write();
  const struct {
    const char* name;
    std::string bytes;
    const char* reason;
  } cases[] = {
      {"empty.dds", "", "isn't a DDS file"},
      {"other.dds", "RIFF" + whole.substr(4), "isn't a DDS file"},
      {"header.dds", whole.substr(0, 100), "isn't a DDS file"},
      {"cut.dds", whole.substr(0, whole.size() - 1), "ends after 0 of 1 levels"},
      {"huge.dds", Dds{.width = 1u << 31, .texels = ColourTexels()}.Write(),
       "too short for 2147483648 x 16"},
      {"letters.dds", Dds{.letters = "DXT6", .texels = ColourTexels()}.Write(), "unknown kind"},
      {"order.dds", Dds{.red = 0xFF, .texels = ColourTexels()}.Write(), "neither compressed nor"},
      {"text.png", "no picture", "isn't a picture"},
      {"text.txt", "no picture", "doesn't have the name of a texture"},
  };
  for (const auto& c : cases) {
    log_lines.clear();
    const RefPtr<GpuSurface> surface = Load(c.name, c.bytes);
    EXPECT_FALSE(surface->GetTexture()) << c.name;
    EXPECT_FALSE(surface->memory) << c.name;
    EXPECT_NE(log_lines.find(c.reason), std::string::npos) << c.name << ": " << log_lines;
  }
}

// Only the sanitizers see more here than a crash.
TEST_F(Textures, SurviveEachWrongByteOfAHeader) {
  const std::string whole =
      Dds{.levels = 5, .letters = "DXT1", .texels = CompressedTexels(1)}.Write();
  const RefPtr<GpuSurface> surface = Load("a.dds", whole);
  MemoryStream written;
  Archive writer(&written);
  GpuSurfaceSerialize(surface.get(), &writer);
  for (size_t i = 0; i < 128; ++i) {
    for (const char byte : {'\x7F', '\xFF'}) {
      std::string damaged = whole;
      damaged[i] = byte;
      folder.Write("a.dds", damaged);
      surface->Load(true);

      const uint8_t right = written.bytes[i];
      written.bytes[i] = static_cast<uint8_t>(byte);
      MemoryStream stored(written.bytes.data(), written.bytes.size());
      Archive reader(&stored);
      const RefPtr<GpuSurface> copy = new GpuSurface;
      GpuSurfaceSerialize(copy.get(), &reader);
      written.bytes[i] = right;
    }
  }
  DestroyPendingObjects();
}

TEST_F(Textures, OfTheSampleTitleCanBeRead) {
  const std::filesystem::path source = tests::TitleFolder();
  std::filesystem::copy(source / "data" / "gfx", folder.path / "gfx",
                        std::filesystem::copy_options::recursive);
  int count = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path / "gfx")) {
    if (entry.path().extension() != ".dds") continue;
    const std::string name = entry.path().lexically_relative(folder.path).generic_string();
    const auto surface = GetOrLoadResource<GpuSurface>(name.c_str(), true);
    ASSERT_TRUE(surface && surface->GetTexture()) << name;
    // Backdrops, which are shown in their own size, have no smaller levels.
    const int all = std::bit_width(std::max(+surface->width, +surface->height));
    EXPECT_EQ(surface->levels, surface->levels == 1u ? 1 : all) << name;
    ++count;
  }
  EXPECT_GT(count, 21);
  EXPECT_EQ(log_lines, "");
}

// The game's files have smaller levels with sides that are powers of two, those of other programs
// just half of them. A 12 x 12 texture has a second level of 8 x 8 or 6 x 6.
TEST_F(Textures, KeepTheirSmallerLevels) {
  const auto texels = [](uint32_t side, uint32_t value) {
    std::string bytes;
    for (uint32_t i = 0; i < side * side; ++i)
      AppendLittle(bytes, value + (i % side < 6 ? 1 : 0), 4);
    return bytes;
  };
  const std::string first = texels(12, 10), second = texels(6, 20);
  const RefPtr<GpuSurface> surfaces[] = {
      Load("game.dds",
           Dds{.width = 12, .height = 12, .levels = 2, .texels = first + texels(8, 20)}.Write()),
      Load("other.dds",
           Dds{.width = 12, .height = 12, .levels = 2, .texels = first + second}.Write()),
  };
  for (const auto& surface : surfaces) {
    ASSERT_TRUE(surface->GetTexture());
    EXPECT_EQ(ReadTexels(*surface, 0), first) << surface->name();
    EXPECT_EQ(ReadTexels(*surface, 1), second) << surface->name();
  }
  EXPECT_EQ(log_lines, "");

  const auto cut = Load(
      "cut.dds", Dds{.width = 12, .height = 12, .levels = 3, .texels = first + second}.Write());
  EXPECT_EQ(cut->levels, 2u);
  EXPECT_EQ(ReadTexels(*cut, 1), second);
}

TEST_F(Textures, AreStoredWithTheirTexels) {
  const RefPtr<GpuSurface> surface =
      Load("a.dds", Dds{.letters = "DXT5", .texels = CompressedTexels(5)}.Write());
  MemoryStream written;
  Archive writer(&written), measure;
  GpuSurfaceSerialize(surface.get(), &writer);
  GpuSurfaceSerialize(surface.get(), &measure);
  EXPECT_EQ(measure.size, written.bytes.size());

  for (const uint32_t missing : {0u, 1u}) {
    const RefPtr<GpuSurface> copy = new GpuSurface;
    MemoryStream stored(written.bytes.data(), written.bytes.size() - missing);
    Archive reader(&stored);
    GpuSurfaceSerialize(copy.get(), &reader);
    EXPECT_STREQ(copy->name(), "a.dds");
    EXPECT_EQ(copy->ready, !missing);
    ASSERT_EQ(copy->GetTexture() != nullptr, !missing);
    if (!missing) {
      EXPECT_EQ(ReadTexels(*copy, 0), CompressedTexels(5));
    }
  }
  EXPECT_NE(log_lines.find("the record of texture a.dds is damaged"), std::string::npos);
}

TEST_F(Textures, ComeAndGoWithoutUsingUpMemory) {
  // The large one takes a megabyte: the memory for textures would last for a few hundred.
  folder.Write(
      "large.dds",
      Dds{.width = 512, .height = 512, .texels = std::string(size_t{512} * 512 * 4, '\x7F')}
          .Write());
  folder.Write("small.dds", Dds{.texels = ColourTexels()}.Write());
  GameScene scene(16, 16, false);
  const auto effect = GetOrLoadResource<RenderResource>("data/effects/sprite.fx", true);
  const RefPtr<Material> material = new Material;
  [[maybe_unused]] size_t use = 0;
  for (int i = 0; i < 2000; ++i) {
    auto surface = GetOrLoadResource<GpuSurface>(i % 4 ? "small.dds" : "large.dds", true);
    ASSERT_TRUE(surface->GetTexture()) << i;
    material->SetTexture(0, surface.get());
    if (i % 10 == 0) {
      scene.Draw(effect.get(), material.get(), -1, 1);
      console::PresentFrame(scene.device, &scene.front.header, 0);
    }
    surface->Load(true);  // as after a change of its file
    material->SetTexture(0, nullptr);
    RemoveCachedResource(surface);
    surface.Reset();
    DestroyPendingObjects();
    if (i == 1000) use = guest::GetHeapUse().now;
  }
#if !defined(GUEST_ADDRESS_SANITIZER)  // which keeps freed memory for a while
  EXPECT_LE(guest::GetHeapUse().now, use + 4096);
#endif
}

}  // namespace
}  // namespace tavrin
