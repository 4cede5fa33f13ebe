#include "console/d3d.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <optional>
#include <thread>

#include "console/d3d_pass.h"
#include "console/memory.h"
#include "guest/thread.h"
#include "runtime/gpu/gpu.h"
#include "runtime/settings.h"
#include "tests/gpu/d3d_scene.h"

namespace console {
namespace {

using tests::D3dScene;
using tests::Picture;
using tests::TestBuffer;
using tests::TestTexture;
using tests::TestVertex;

constexpr uint32_t kBlack = 0xFF000000, kWhite = 0xFFFFFFFF, kRed = 0xFFFF0000, kGreen = 0xFF00FF00,
                   kBlue = 0xFF0000FF;

// How many pixels of a picture have a colour.
int64_t Count(const Picture& picture, uint32_t colour) {
  return std::ranges::count(picture.pixels, colour);
}

// 2 x 2 texels: red and green above blue and white.
constexpr std::array kFour = {kRed, kGreen, kBlue, kWhite};

// Draws a quad and two glyphs as the game does, which asks for more vertices than they have.
void DrawQuadAndGlyphs(D3dScene& scene, const TextureHeader* texture) {
  constexpr TestVertex kQuad[] = {{-0.8f, -0.5f, 0, 0, 1}, {-0.3f, -0.5f, 0, 1, 1},
                                  {-0.8f, 0.5f, 0, 0, 0},  {-0.8f, 0.5f, 0, 0, 0},
                                  {-0.3f, -0.5f, 0, 1, 1}, {-0.3f, 0.5f, 0, 1, 0}};
  constexpr TestVertex kGlyphs[] = {
      {0, 0, 0, 0, 1}, {0.2f, 0, 0, 1, 1}, {0, 0.5f, 0, 0, 0},  {0.2f, 0.5f, 0, 1, 0},
      {0, 0, 0, 0, 1}, {0.5f, 0, 0, 1, 1}, {0, 0.25f, 0, 0, 0}, {0.5f, 0.25f, 0, 1, 0}};
  SetRenderState(scene.device, kCullState, 2);
  scene.Use(texture);
  TestBuffer quad(kQuad), glyphs(kGlyphs);
  scene.Bind(quad);
  DrawVertexRange(scene.device, 4, 0, 18);
  scene.Bind(glyphs);
  DrawVertexRange(scene.device, 6, 0, 6);
  SetRenderState(scene.device, kCullState, 0);
}

// The same picture when the player wants more pixels.
struct D3dScales : testing::TestWithParam<int> {
  D3dScales() { kiv::settings::resolution_scale.Set(GetParam()); }
  ~D3dScales() { kiv::settings::resolution_scale.Set(1); }
};
INSTANTIATE_TEST_SUITE_P(Times, D3dScales, testing::Values(1, 2));

TEST_P(D3dScales, QuadsAndGlyphsCoverTheirRectangles) {
  D3dScene scene(160, 80);
  TestTexture texture(2, 2);
  texture.Write(kFour);
  DrawQuadAndGlyphs(scene, &texture.header);
  const Picture direct = scene.Present();
  tests::ExpectPicture(direct, "quad_and_glyph", 0);

  // The same drawn into another picture first.
  Surface* const surface = CreateRenderSurface(160, 80, 0x18280186, 0, nullptr, 0);
  TestTexture picture(160, 80, 0x28280186);
  BindColourTarget(scene.device, 0, surface);
  DrawQuadAndGlyphs(scene, &texture.header);
  ResolveSurface(scene.device, 0, nullptr, &picture.header, nullptr, 0, 0, nullptr, 1, 0, nullptr);
  BindColourTarget(scene.device, 0, scene.surface);
  scene.Use(&picture.header);
  scene.DrawRectangle(-1, 1, 1, -1);
  EXPECT_TRUE(scene.Present().pixels == direct.pixels);
  ReleaseGpuResource(surface);
}

TEST_P(D3dScales, ATiledTargetGivesTheSamePicture) {
  constexpr uint32_t kColourFormat = 0x18280186, kDepthFormat = 0x2D200196;
  constexpr Rectangle kTiles[] = {{0, 0, 160, 32}, {0, 32, 160, 64}, {0, 64, 160, 96}};
  D3dScene scene(160, 96);
  TestTexture texture(2, 2), middle(160, 96, 0x28280186);
  texture.Write(kFour);
  Picture pictures[2];
  for (const bool tiled : {false, true}) {
    const uint32_t height = tiled ? 32 : 96;
    Surface* const colour = CreateRenderSurface(160, height, kColourFormat, 2, nullptr, 0);
    Surface* const depth = CreateRenderSurface(160, height, kDepthFormat, 2, nullptr, 0);
    EXPECT_EQ(colour->size, 5120u * 4 * (height / 8));
    BindColourTarget(scene.device, 0, colour);
    BindDepthTarget(scene.device, depth);
    if (tiled)
      BeginTiledPass(scene.device, 0, 3, kTiles, nullptr, 1, 0);
    else
      ClearTargets(scene.device, 1, nullptr, 0x3F, 0, 1, 0, 0);
    const auto resolve = [&](uint32_t flags) {
      if (!tiled)
        return ResolveSurface(scene.device, flags, nullptr, &middle.header, nullptr, 0, 0, nullptr,
                              1, 0, nullptr);
      for (uint32_t i = 0; i < 3; ++i) {
        const Point corner{kTiles[i].left, kTiles[i].top};
        SetTileMask(scene.device, 3u << 2 * i);
        ResolveSurface(scene.device, flags, &kTiles[i], &middle.header, &corner, 0, 0, nullptr, 1,
                       0, nullptr);
      }
      SetTileMask(scene.device, 0);
    };
    scene.Use(nullptr, {1, 0, 0, 1});
    scene.DrawRectangle(-0.9f, 0.9f, 0.2f, -0.7f, 0.3f);
    scene.Use(&texture.header);
    scene.DrawRectangle(-0.5f, 0.5f, 0.5f, -0.9f, 0.6f);  // in part behind the red one
    resolve(0);
    scene.Use(&middle.header);
    scene.DrawRectangle(0.3f, 1, 1, -1, 0.1f);
    resolve(0x300);
    if (tiled) EndTiledPass(scene.device, 0, nullptr, nullptr, nullptr, 1, 0, 0);

    BindColourTarget(scene.device, 0, scene.surface);
    BindDepthTarget(scene.device, nullptr);
    scene.Use(&middle.header);
    scene.DrawRectangle(-1, 1, 1, -1);
    pictures[tiled] = scene.Present();
    ReleaseGpuResource(colour);
    ReleaseGpuResource(depth);
  }
  if (GetParam() == 1) tests::ExpectPicture(pictures[0], "tiles");
  EXPECT_TRUE(pictures[0].pixels == pictures[1].pixels);
}

TEST(D3d, ASecondTargetKeepsWhatProgramsDontWrite) {
  D3dScene scene(32, 16);
  Surface* const second = CreateRenderSurface(32, 16, 0x18280186, 0, nullptr, 0);
  BindColourTarget(scene.device, 1, second);
  ClearTargets(scene.device, 1, nullptr, 0x0F, kBlue, 1, 0, 0);
  scene.Use(nullptr, {1, 0, 0, 1});
  scene.DrawRectangle(-1, 1, 1, -1);
  ResolveSurface(scene.device, 1, nullptr, &scene.front.header, nullptr, 0, 0, nullptr, 1, 0,
                 nullptr);
  PresentFrame(scene.device, &scene.front.header, 0);
  EXPECT_EQ(Count(scene.offscreen.Capture(), kBlue), 32 * 16);
  EXPECT_EQ(Count(scene.Present(), kRed), 32 * 16);
  BindColourTarget(scene.device, 1, nullptr);
  ReleaseGpuResource(second);
}

TEST(D3d, AFrameStartsBlack) {
  D3dScene scene(32, 16);
  scene.Use(nullptr, {1, 0, 0, 1});
  scene.DrawRectangle(-1, 1, 1, -1);
  EXPECT_EQ(Count(scene.Present(), kRed), 32 * 16);
  EXPECT_EQ(Count(scene.Present(), kBlack), 32 * 16);
}

TEST(D3d, ChangedTexelsShowInTheNextFrame) {
  D3dScene scene(32, 16);
  const auto shown = [&](const TextureHeader& texture) {
    scene.Use(&texture);
    scene.DrawRectangle(-1, 1, 1, -1);
    return scene.Present().At(31, 15);
  };
  for (const uint32_t side : {64u, 256u}) {
    std::vector<uint32_t> texels(side * side, kRed);
    TestTexture texture(side, side);
    texture.Write(texels);
    EXPECT_EQ(shown(texture.header), kRed);
    std::ranges::fill(texels, kGreen);
    texture.Write(texels);
    EXPECT_EQ(shown(texture.header), kGreen);

    // A single texel takes some frames.
    texels[side * side * 31 / 32 + side * 63 / 64] = kBlue;
    texture.Write(texels);
    int frames = 1;
    while (shown(texture.header) != kBlue && frames < 1000) ++frames;
    EXPECT_LE(frames, std::max(1u, side * side * 4 >> 12));
  }

  // The smaller level is the one that is seen here.
  TestTexture texture(64, 64, TestTexture::kColour, 2);
  texture.Write(std::vector<uint32_t>(64 * 64, kRed));
  for (const uint32_t colour : {kGreen, kBlue}) {
    texture.Write(std::vector<uint32_t>(32 * 32, colour), 1);
    EXPECT_EQ(shown(texture.header), colour);
  }
}

// The frame in which the window opens may be lost, but not the textures that it shows.
TEST(D3d, DrawingBeginsBeforeThereIsAWindow) {
  TestTexture texture(64, 64);
  texture.Write(std::vector<uint32_t>(64 * 64, kRed));
  BindTexture(0, &texture.header, {});
  kiv::gpu::Place place;
  for (int part = 0; part < 3; ++part) kiv::gpu::Reserve(1 << 20, 4, &place);
  D3dScene scene(32, 16);
  for (int frame = 0; frame < 2; ++frame) {
    scene.Use(&texture.header);
    scene.DrawRectangle(-1, 1, 1, -1);
    scene.Present();
  }
  EXPECT_EQ(Count(scene.offscreen.Capture(), kRed), 32 * 16);
}

TEST(D3d, ATextureInTheSamePlaceIsAnotherOne) {
  D3dScene scene(32, 16);
  const void* place = nullptr;
  for (const uint32_t colour : {kRed, kGreen, kBlue}) {
    TestTexture texture(64, 64);
    EXPECT_TRUE(!place || texture.memory == place);
    place = texture.memory;
    texture.Write(std::vector<uint32_t>(64 * 64, colour));
    scene.Use(&texture.header);
    scene.DrawRectangle(-1, 1, 1, -1);
    EXPECT_EQ(Count(scene.Present(), colour), 32 * 16);
  }
  scene.Present();
  scene.Present();
  EXPECT_EQ(kiv::gpu::GetStatistics().texture_bytes, 32u * 16 * 4);  // the front buffer
}

// How each state that the game sets changes a green rectangle over a red one behind it.
TEST(D3d, RenderStates) {
  D3dScene scene(8, 8);
  Surface* const depth = CreateRenderSurface(8, 8, 0x2D200196, 0, nullptr, 0);
  BindDepthTarget(scene.device, depth);
  struct Change {
    RenderState state;
    uint32_t value;
  };
  const struct {
    std::vector<Change> changes;
    uint32_t colour;  // in the middle
  } kCases[] = {
      {{}, kRed},  // the green one lies behind it
      {{{kDepthTestState, 0}}, kGreen},
      {{{kDepthTestState, 0}, {kBlendState, 1}}, 0xFF7F8000},
      {{{kDepthTestState, 0},
        {kBlendState, 1},
        {kSourceFactorState, 1},
        {kDestinationFactorState, 1}},
       0xFFFFFF00},
      {{{kDepthTestState, 0},
        {kBlendState, 1},
        {kSourceFactorState, 0},
        {kDestinationFactorState, 4}},
       kBlack},
      {{{kDepthTestState, 0}, {kCullState, 2}}, kGreen},
      {{{kDepthTestState, 0}, {kCullState, 6}}, kRed},
  };
  constexpr Change kDefaults[] = {{kDepthTestState, 1},    {kDepthWriteState, 1},
                                  {kCullState, 0},         {kBlendState, 0},
                                  {kSourceFactorState, 6}, {kDestinationFactorState, 7}};
  for (const auto& [changes, colour] : kCases) {
    for (const auto& [state, value] : kDefaults) SetRenderState(scene.device, state, value);
    ClearTargets(scene.device, 1, nullptr, 0x3F, 0, 1, 0, 0);
    scene.Use(nullptr, {1, 0, 0, 1});
    scene.DrawRectangle(-1, 1, 1, -1, 0.25f);
    for (const auto& [state, value] : changes) SetRenderState(scene.device, state, value);
    scene.Use(nullptr, {0, 1, 0, 0.5f});
    scene.DrawRectangle(-1, 1, 1, -1, 0.75f);
    EXPECT_EQ(scene.Present().At(4, 4), colour) << &colour - &kCases[0].colour;
  }
  BindDepthTarget(scene.device, nullptr);
  ReleaseGpuResource(depth);
}

TEST(D3d, PicturesKeepTheirShapeInTheWindow) {
  D3dScene scene(64, 64);
  TestTexture wide(64, 32);
  wide.Write(std::vector<uint32_t>(64 * 32, kRed));
  PresentFrame(scene.device, &wide.header, 0);
  EXPECT_EQ(Count(scene.offscreen.Capture(), kRed), 64 * 64);
  const Picture boxed = scene.offscreen.CaptureLetterboxed();
  EXPECT_EQ(Count(boxed, kRed), 64 * 32);
  EXPECT_EQ(Count(boxed, kBlack), 64 * 32);
  EXPECT_EQ(boxed.At(0, 16), kRed);
}

// The game loads before there is a window, releases after it has closed, and does both on other
// threads than the one that draws.
TEST(D3dThreads, ResourcesComeAndGoWhileAnotherThreadDraws) {
  std::optional<TestTexture> early(std::in_place, 64, 64);
  early->Write(std::vector<uint32_t>(64 * 64, kRed));
  std::optional<D3dScene> scene;
  guest::Atomic<uint32_t> frames, running = 1;
  guest::StartThread([&] {
    scene.emplace(64, 32);
    while (running == 1u) {
      scene->Use(&early->header);
      scene->DrawRectangle(-1, 1, 1, -1);
      EXPECT_EQ(Count(scene->Present(), kRed), 64 * 32);
      ++frames;
      frames.Wake();
    }
    while (running == 2u) scene->Present();  // waits for no window any more
    running = 4;
  });
  for (uint32_t seen = 0; seen < 20; seen = frames) {
    // Released textures go at the end of a frame, so each frame may only release a limited number.
    for (int i = 0; i < 20; ++i) {
      TestTexture texture(32, 32);
      ReleaseGpuResource(CreateTextureResource(16, 16, 1, 1, 0, 0x18280186, 0, 3));
      ReleaseGpuResource(CreateRenderSurface(64, 64, 0x18280186, 0, nullptr, 0));
      kiv::gpu::ReleaseProgram(tests::CreateSceneProgram());
      if (seen) SetRenderState(scene->device, kFillState, 0);
    }
    frames.Wait(seen);
  }
  running = 2;
  scene->offscreen.Close();
  running = 3;
  while (running != 4u) std::this_thread::yield();
  scene.reset();
  early.reset();
}

}  // namespace
}  // namespace console
