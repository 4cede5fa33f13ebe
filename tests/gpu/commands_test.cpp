#include "runtime/gpu/commands.h"

#include <gtest/gtest.h>

#include <cstring>

#include "runtime/gpu/program.h"
#include "runtime/gpu/resources.h"
#include "tests/gpu/offscreen.h"

namespace kiv::gpu {
namespace {

constexpr char kVertexShader[] = R"(#version 330 core
layout(location = 0) in vec2 position;
layout(location = 9) in vec2 coordinate;
layout(std140) uniform VertexConstants { vec4 offset; };
out vec2 uv;
void main() {
  uv = coordinate;
  gl_Position = vec4(position + offset.xy, 0.5, 1.0);
  gl_Position.z = 2.0 * gl_Position.z - gl_Position.w;
  gl_Position.y = -gl_Position.y;
})";
constexpr char kFragmentShader[] = R"(#version 330 core
in vec2 uv;
layout(std140) uniform FragmentConstants { vec4 colour; };
uniform sampler2D picture;
out vec4 result;
void main() { result = texture(picture, uv) * colour; })";

class GpuCommands : public testing::Test {
 protected:
  ~GpuCommands() override {
    ReleaseProgram(program_);
    ReleaseTarget(target_);
    ReleaseTexture(picture_);
  }

  // A quarter of the picture: from the middle to the upper left.
  void DrawQuad(Texture* texture, const States& states = {}) {
    SetProgram(program_);
    SetStates(states);
    SetTexture(0, texture, {.minify = Filter::kPoint, .magnify = Filter::kPoint});
    constexpr float kOffset[4] = {-1, 0}, kColour[4] = {1, 1, 1, 1};
    SetConstants(Stage::kVertex, kOffset, sizeof kOffset);
    SetConstants(Stage::kFragment, kColour, sizeof kColour);
    constexpr float kQuad[][4] = {{0, 0, 0, 1}, {1, 0, 1, 1}, {0, 1, 0, 0}, {1, 1, 1, 0}};
    Place place;
    std::memcpy(Reserve(sizeof kQuad, 16, &place), kQuad, sizeof kQuad);
    SetVertices(place, 16, {2, {{0, ElementType::kFloat2, 0}, {9, ElementType::kFloat2, 8}}});
    Draw(Primitive::kTriangleStrip, 0, 4);
  }
  void CopyTo(Texture* texture, bool is_last = false) {
    CopyTarget(target_, {0, 0, 64, 32}, texture, 0, 0, is_last);
  }
  tests::Picture Show() {
    CopyTo(picture_);
    Present(picture_);
    return offscreen_.Capture();
  }

  tests::Offscreen offscreen_{64, 32};
  Target* const target_ = CreateTarget(64, 32, false, 0);

 private:
  Program* const program_ = CreateProgram({.name = "test",
                                           .vertex = kVertexShader,
                                           .fragment = kFragmentShader,
                                           .vertex_constants = "VertexConstants",
                                           .fragment_constants = "FragmentConstants",
                                           .samplers = {"picture"},
                                           .is_plain = true});
  Texture* const picture_ = CreateTexture({64, 32, 1, TexelFormat::kColour});
};

TEST_F(GpuCommands, DrawAQuad) {
  Texture* texture = CreateTexture({2, 1, 1, TexelFormat::kColour});
  std::unique_ptr<std::byte[]> texels(new std::byte[8]);
  constexpr uint32_t kTexels[] = {0xFFFF0000, 0xFF00FF00};
  std::memcpy(texels.get(), kTexels, 8);
  SetTexels(texture, std::move(texels));
  SetTargets({{target_}, nullptr, 64, 32});
  Clear({.colours = 1, .colour = {0, 0, 1, 1}});
  DrawQuad(texture);

  const tests::Picture shown = Show();
  EXPECT_EQ(shown.At(0, 0), 0xFFFF0000);
  EXPECT_EQ(shown.At(15, 15), 0xFFFF0000);
  EXPECT_EQ(shown.At(16, 0), 0xFF00FF00);
  EXPECT_EQ(shown.At(32, 0), 0xFF0000FF);
  EXPECT_EQ(shown.At(0, 16), 0xFF0000FF);
  ReleaseTexture(texture);
}

TEST_F(GpuCommands, ACopyIsAsTheTargetWasThen) {
  Texture* copy = CreateTexture({64, 32, 1, TexelFormat::kColour});
  SetTargets({{target_}, nullptr, 64, 32});
  Clear({.colours = 1, .colour = {1, 0, 0, 1}});
  CopyTo(copy);  // nobody sees it
  Clear({.colours = 1, .colour = {0, 1, 0, 1}});
  CopyTo(copy);
  Clear({.colours = 1, .colour = {0, 0, 1, 1}});
  DrawQuad(copy);
  CopyTo(copy);

  EXPECT_EQ(Show().At(0, 0), 0xFF00FF00);
  SetTargets({{target_}, nullptr, 64, 32});
  Clear({.colours = 1, .colour = {1, 1, 1, 1}});
  DrawQuad(copy);  // of the frame before
  const tests::Picture shown = Show();
  EXPECT_EQ(shown.At(0, 0), 0xFF00FF00);
  EXPECT_EQ(shown.At(31, 15), 0xFF0000FF);
  EXPECT_EQ(shown.At(40, 0), 0xFFFFFFFF);
  ReleaseTexture(copy);
}

TEST_F(GpuCommands, ACopyIsThatOfTheLastFrameForWhoBeginsToRead) {
  Texture* copy = CreateTexture({64, 32, 1, TexelFormat::kColour});
  for (const float green : {0.0f, 0.0f, 1.0f}) {
    SetTargets({{target_}, nullptr, 64, 32});
    Clear({.colours = 1, .colour = {1, green, 0, 1}});
    CopyTo(copy);
    Show();
  }
  DrawQuad(copy);
  EXPECT_EQ(Show().At(0, 0), 0xFFFFFF00);
  ReleaseTexture(copy);
}

TEST_F(GpuCommands, ASmallTargetOnlyFillsItsPartOfACopy) {
  Target* const small = CreateTarget(32, 16, false, 0);
  Texture* copy = CreateTexture({64, 32, 1, TexelFormat::kColour});
  SetTargets({{target_}, nullptr, 64, 32});
  Clear({.colours = 1, .colour = {0, 1, 0, 1}});
  CopyTo(copy);
  SetTargets({{small}, nullptr, 32, 16});
  Clear({.colours = 1, .colour = {1, 0, 0, 1}});
  CopyTarget(small, {0, 0, 32, 16}, copy, 0, 0, true);
  SetTargets({{target_}, nullptr, 64, 32});
  DrawQuad(copy);
  const tests::Picture shown = Show();
  EXPECT_EQ(shown.At(4, 4), 0xFFFF0000);
  EXPECT_EQ(shown.At(24, 4), 0xFF00FF00);
  ReleaseTexture(copy);
  ReleaseTarget(small);
}

// Whatever the target's opacity was, and also from the second frame on, when that is written.
TEST_F(GpuCommands, ACopyWithoutOpacityHidesWhatIsBehind) {
  Texture* copy = CreateTexture({64,
                                 32,
                                 1,
                                 TexelFormat::kColour,
                                 {Channel::kRed, Channel::kGreen, Channel::kBlue, Channel::kOne}});
  int frame = 0;
  for (const uint32_t colour : {0xFFFF0000, 0xFFFFFF00, 0xFFFF0000, 0xFFFFFF00}) {
    SetTargets({{target_}, nullptr, 64, 32});
    Clear({.colours = 1, .colour = {1, colour & 0xFF00 ? 1.0f : 0.0f, 0, 0}});
    CopyTo(copy, frame++ > 1);
    Clear({.colours = 1, .colour = {0, 0, 1, 1}});
    DrawQuad(copy, {.depth_test = false, .blend = true});
    EXPECT_EQ(Show().At(0, 0), colour);
  }
  ReleaseTexture(copy);
}

TEST_F(GpuCommands, ADepthCopyIsFarWhereNothingWasCopied) {
  Target* depth = CreateTarget(64, 32, true, 0);
  Texture* copy = CreateTexture({64, 32, 1, TexelFormat::kDepth});
  SetTargets({{target_}, depth, 64, 32});
  Clear({.clear_depth = true, .depth = 0});
  CopyTarget(depth, {0, 0, 32, 32}, copy, 0, 0);
  SetTargets({{target_}, nullptr, 64, 32});
  DrawQuad(copy);
  const tests::Picture shown = Show();
  EXPECT_EQ(shown.At(8, 8), 0xFF000000);
  EXPECT_EQ(shown.At(24, 8), 0xFFFF0000);
  ReleaseTexture(copy);
  ReleaseTarget(depth);
}

}  // namespace
}  // namespace kiv::gpu
