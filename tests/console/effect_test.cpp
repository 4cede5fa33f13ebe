#include "console/effect.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "game/core/matrix.h"
#include "runtime/folders.h"
#include "tests/folder.h"
#include "tests/gpu/d3d_scene.h"
#include "tests/title/title.h"

namespace console {
namespace {

using guest::Be;
using tavrin::Matrix;

std::string ReadTitleEffect(const std::string& name) {
  return tests::ReadTitleFile("data/effects/" + name + ".fx");
}

// An effect that is called as the game does.
class GameEffect {
 public:
  explicit GameEffect(const std::string& text) {
    guest::Ptr<Effect> made;
    EXPECT_EQ(CreateEffectFromMemory("a.fx", text.data(), text.size(), &made, nullptr), 0);
    effect_ = made;
  }
  ~GameEffect() { Call(2); }

  template <class... A>
  int32_t Call(int slot, A... arguments) {
    const auto* const slots = static_cast<const Be<uint32_t>*>(guest::ToHost(effect_->table));
    return guest::Call<int32_t, void*, A...>(slots[slot], effect_, arguments...);
  }
  int32_t Find(const char* name) { return Call(9, 0, name); }
  // Does nothing when the effect doesn't name it.
  template <class T, size_t N>
  void Set(const char* name, const Be<T> (&values)[N]) {
    Call(20, Find(name), static_cast<const void*>(values), sizeof values);
  }
  void Set(const char* name, const Matrix& matrix) {
    Call(38, Find(name), static_cast<const void*>(&matrix));
  }

 private:
  Effect* effect_;
};

// Draws squares with effects over black, and tells the colours of two pixels.
class EffectDrawing : public testing::Test {
 protected:
  EffectDrawing() {
    VertexElement elements[4] = {};
    elements[0].type = elements[1].type = 0x002A23B9;
    elements[1].offset = 12;
    elements[1].usage = 3;
    elements[2].offset = 24;
    elements[2].type = 0x002C23A5;
    elements[2].usage = 5;
    elements[3].stream = 0xFF;
    layout_ = CreateVertexLayout(elements);
  }
  ~EffectDrawing() override { ReleaseGpuResource(layout_); }

  // From -1 to 1.
  tests::Picture Draw(GameEffect& effect) {
    BindVertexLayout(scene_.device, layout_);
    BindVertexStream(scene_.device, 0, &square_->header, 0, 32, 1);
    Be<uint32_t> passes;
    EXPECT_EQ(effect.Call(65, static_cast<void*>(&passes), 0), 0);
    for (size_t i = 0; i < std::size(textures_); ++i)
      effect.Call(52, effect.Find(("Texture" + std::to_string(i)).c_str()),
                  static_cast<void*>(&textures_[i].header));
    EXPECT_EQ(effect.Call(67), 0);
    for (uint32_t pass = 0; pass < passes; ++pass) {
      EXPECT_EQ(effect.Call(66, pass), 0);
      DrawVertexRange(scene_.device, 6, 0, 4);
      EXPECT_EQ(effect.Call(68), 0);
    }
    EXPECT_EQ(effect.Call(69), 0);
    return scene_.Present();
  }

  void FillTexture(int stage, uint32_t left, uint32_t right) {
    uint32_t pixels[kSize];
    for (int x = 0; x < kSize; ++x) pixels[x] = x < kSize / 2 ? left : right;
    textures_[stage].Write(pixels);
  }

  static constexpr int kSize = 16;
  tests::D3dScene scene_{kSize, kSize};

 private:
  tests::TestTexture textures_[3] = {{kSize, 1}, {kSize, 1}, {kSize, 1}};
  VertexLayout* layout_;
  const std::unique_ptr<tests::TestBuffer> square_{new tests::TestBuffer(
      std::vector<float>{-1, -1, 0.5, 0, 0, 1, 0, 1, 1, -1, 0.5, 0, 0, 1, 1, 1,  //
                         -1, 1,  0.5, 0, 0, 1, 0, 0, 1, 1,  0.5, 0, 0, 1, 1, 0})};
};

TEST_F(EffectDrawing, MovesByTheMatrixWhateverItsStorageOrder) {
  const Matrix to_upper_right{{{0.5, 0, 0, 0}, {0, 0.5, 0, 0}, {0, 0, 1, 0}, {0.5, 0.5, 0, 1}}};
  for (const std::string declaration :
       {"float4x4 Place;", "row_major float4x4 Place;", "column_major float4x4 Place;",
        "\n#pragma pack_matrix(row_major)\nfloat4x4 Place;", "float4x3 Place;"}) {
    GameEffect effect(declaration + R"(
      float4 V(float4 p : POSITION) : POSITION { return float4(mul(p, Place).xyz, 1); }
      float4 P() : COLOR { return 1; }
      technique T { pass { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(); } }
    )");
    effect.Set("Place", to_upper_right);
    const tests::Picture picture = Draw(effect);
    for (const int x : {7, 8})
      for (const int y : {7, 8})
        EXPECT_EQ(picture.At(x, y), x == 8 && y == 7 ? 0xFFFFFFFF : 0xFF000000) << declaration;
  }
}

TEST_F(EffectDrawing, TakesValuesWithoutGaps) {
  GameEffect effect(R"(
    float3 Points[2];
    bool Flag;
    int Count;
    float4 V(float4 p : POSITION) : POSITION { return p; }
    float4 P() : COLOR { return float4(Points[1].yz, Flag ? Count / 255.0 : 1, 1); }
    technique T { pass { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(); } }
  )");
  effect.Set<float>("Points", {0, 0, 0, 0, 0.2, 0.4});
  effect.Set<uint32_t>("Flag", {1});
  effect.Set<int32_t>("Count", {3});
  EXPECT_EQ(Draw(effect).At(0, 0), 0xFF336603);
}

// Each is drawn over black with half of the colour's opacity.
TEST_F(EffectDrawing, TheSampleTitleShowsItsColoursAndPictures) {
  FillTexture(0, 0xFFFF0000, 0x80FFFFFF);
  FillTexture(1, 0xFFFFFFFF, 0x80404040);
  FillTexture(2, 0xFFFFFFFF, 0x80FFFFFF);
  SetRenderState(scene_.device, kBlendState, 1);
  const struct {
    const char* file;
    uint32_t left, right;
  } kCases[] = {
      {"default", 0x4D6680, 0x4D6680},     {"picture", 0x4D0000, 0x263340},
      {"glyph", 0x4D6680, 0x263340},       {"sprite", 0x4D0000, 0x263340},
      {"sprite_fade", 0x000000, 0x4D6680}, {"sprite_mask", 0x4D0000, 0x0A0D10},
      {"standard", 0x390000, 0x1D2630},
  };
  for (const auto& [file, left, right] : kCases) {
    GameEffect effect(ReadTitleEffect(file));
    effect.Set("ModelViewProjection", tavrin::kIdentity);
    effect.Set<float>("MaterialColour", {0.6, 0.8, 1, 0.5});
    effect.Set("ObjectWorld", tavrin::kIdentity);
    effect.Set<float>("LightVectors", {0, 0, 5, 0, 0, -5});
    effect.Set<float>("LightColours2", {0.25, 0.25, 0.25, 1, 1, 1, 1, 1});
    const tests::Picture picture = Draw(effect);
    for (const int shift : {0, 8, 16}) {
      EXPECT_NEAR(picture.At(2, 8) >> shift & 255, left >> shift & 255, 1) << file;
      EXPECT_NEAR(picture.At(13, 8) >> shift & 255, right >> shift & 255, 1) << file;
    }
  }
}

// A picture ends at its edge or begins again, as its effect says.
TEST_F(EffectDrawing, SamplersFollowTheFile) {
  FillTexture(0, 0xFFFF0000, 0xFF00FF00);
  for (const char* file : {"picture", "sprite"}) {
    GameEffect effect(ReadTitleEffect(file));
    effect.Set("ModelViewProjection", tavrin::kIdentity);
    effect.Set<float>("Stage0Offset", {0.5, 0});
    const tests::Picture picture = Draw(effect);
    EXPECT_EQ(picture.At(2, 8), 0xFF00FF00) << file;
    EXPECT_EQ(picture.At(13, 8), *file == 'p' ? 0xFF00FF00 : 0xFFFF0000) << file;
  }
}

// OpenGL is stricter than effect files are: in names, and in what one stage hands to the next.
TEST_F(EffectDrawing, StagesFitTogether) {
  FillTexture(0, 0xFFFF8000, 0xFFFF8000);
  GameEffect effect(R"(
    texture Texture0;
    sampler filter = sampler_state { Texture = <Texture0>; };
    struct Output { float4 colour : COLOR; float depth : DEPTH; };
    void V(float3 p : POSITION, out float4 place : POSITION, out float2 uv : TEXCOORD0,
           out float4 more : TEXCOORD1) {
      place = float4(p, 1);
      uv = 0.5;
      more = float4(1, 0.5, 1, 0);
    }
    Output P(float more : TEXCOORD1, float4 uv : TEXCOORD0_centroid) {
      Output output;
      output.colour = tex2D(filter, uv) * more;
      output.depth = 0;
      return output;
    }
    technique T { pass { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(); } }
  )");
  EXPECT_EQ(Draw(effect).At(0, 0), 0xFFFF8000);
}

// Red adds to what is there, then green is blended as the game has set it.
TEST_F(EffectDrawing, StatesOfAPassHoldForThatPass) {
  GameEffect effect(R"(
    float4 V(float4 p : POSITION) : POSITION { return p; }
    float4 P(uniform float4 colour) : COLOR { return colour; }
    technique T {
      pass Blue { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(float4(0, 0, 1, 1)); }
      pass Red {
        VertexShader = compile vs_3_0 V();
        PixelShader = compile ps_3_0 P(float4(1, 0, 0, 0));
        SrcBlend = One;
        DestBlend = One;
      }
      pass Green { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(float4(0, 1, 0, 0.2)); }
    })");
  SetRenderState(scene_.device, kBlendState, 1);
  EXPECT_EQ(Draw(effect).At(0, 0), 0xFFCC33CC);
}

TEST_F(EffectDrawing, APassMayLeaveOutPixelsByTheirOpacity) {
  FillTexture(0, 0x20FF0000, 0x2100FF00);
  const struct {
    const char* states;
    uint32_t left, right;
  } kCases[] = {
      {"AlphaRef = 0x20; AlphaFunc = Greater;", 0xFF000000, 0xFF00FF00},
      {"AlphaRef = 32; AlphaFunc = Equal;", 0xFFFF0000, 0xFF000000},
      {"AlphaRef = 255; AlphaFunc = Never;", 0xFF000000, 0xFF000000},
      {"AlphaRef = 255;", 0xFFFF0000, 0xFF00FF00},
  };
  for (const auto& [states, left, right] : kCases) {
    GameEffect effect(R"(
      texture Texture0;
      sampler2D Picture = sampler_state { Texture = <Texture0>; };
      float4 V(float4 p : POSITION, inout float2 uv : TEXCOORD) : POSITION { return p; }
      float4 P(float2 uv : TEXCOORD) : COLOR { return tex2D(Picture, uv); }
      technique T { pass { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P();
        AlphaTestEnable = True; )" +
                      std::string(states) + "} }");
    const tests::Picture picture = Draw(effect);
    EXPECT_EQ(picture.At(2, 8), left) << states;
    EXPECT_EQ(picture.At(13, 8), right) << states;
  }
}

TEST_F(EffectDrawing, GoesOnWhileOtherThreadsMakeEffects) {
  GameEffect effect(ReadTitleEffect("default"));
  effect.Set("ModelViewProjection", tavrin::kIdentity);
  std::vector<std::thread> threads;
  std::atomic<int> running{3};
  for (const char* file : {"sprite", "sprite", "standard"}) {
    threads.emplace_back([&running, text = ReadTitleEffect(file)] {
      for (int i = 0; i < 3; ++i) GameEffect(text).Find("Texture0");
      --running;
    });
  }
  do {
    EXPECT_EQ(Draw(effect).At(0, 0), 0xFFFFFFFF);
  } while (running);
  for (std::thread& thread : threads) thread.join();
}

TEST(Effect, IsCompiledOnceForAllStarts) {
  const tests::TemporaryFolder folder;
  const kiv::PathConfig old = kiv::GetPaths();
  kiv::PathConfig paths = old;
  paths.cache_root = folder.path;
  kiv::SetPaths(paths);
  const auto compiled = [] {
    const int before = kiv::gpu::CompiledEffectCount();
    GameEffect effect(ReadTitleEffect("picture"));
    return kiv::gpu::CompiledEffectCount() - before;
  };
  EXPECT_EQ(compiled(), 1);
  EXPECT_EQ(compiled(), 0);
  kiv::SetPaths(old);
}

TEST(Effect, KnowsOnlyWhatItsFileNames) {
  GameEffect effect(ReadTitleEffect("picture"));
  EXPECT_NE(effect.Find("Texture0"), 0);
  EXPECT_EQ(effect.Find("Texture1"), 0);
  EXPECT_EQ(effect.Find("texture0"), 0);
  EXPECT_NE(effect.Call(13, "Normal"), 0);
  EXPECT_EQ(effect.Call(13, "DepthOnly"), 0);
  const Be<float> value[100] = {};
  for (const int handle : {0, effect.Find("Texture0"), 1000, -1})
    EXPECT_NE(effect.Call(20, handle, static_cast<const void*>(value), sizeof value), 0) << handle;
  EXPECT_NE(effect.Call(66, 1), 0);  // there is one pass
}

TEST(Effect, TellsWhyATextIsNone) {
  guest::Ptr<Effect> effect;
  guest::Ptr<DataBuffer> errors;
  const char text[] = "float4 a;\nfloat4 b() { return c; }";
  EXPECT_NE(CreateEffectFromMemory("a.fx", text, sizeof text - 1, &effect, &errors), 0);
  EXPECT_FALSE(effect);
  ASSERT_TRUE(errors);
  EXPECT_STREQ(static_cast<const char*>(errors->GetData()), "a.fx:1: there is no technique\n");
  errors->Release();
}

}  // namespace
}  // namespace console
