#include "console/effect.h"

#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <thread>

#include "console/d3d_pass.h"
#include "game/core/matrix.h"
#include "runtime/file_system.h"
#include "runtime/settings.h"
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
  explicit GameEffect(const std::string& text, const std::string& name = "a.fx") {
    guest::Ptr<Effect> made;
    EXPECT_EQ(CreateEffectFromMemory(name.c_str(), text.data(), text.size(), &made, nullptr), 0);
    effect_ = made;
  }
  ~GameEffect() { Call(2); }

  template <class... A>
  int32_t Call(int slot, A... arguments) {
    const auto* const slots = static_cast<const Be<uint32_t>*>(guest::ToHost(effect_->table));
    return guest::Call<int32_t, void*, A...>(slots[slot], effect_, arguments...);
  }
  int32_t Find(const char* name) { return Call(9, 0, name); }
  // Does nothing when the effect has no such parameter.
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
  tests::Picture Draw(GameEffect& effect, bool all_textures = false) {
    BindVertexLayout(scene_.device, layout_);
    BindVertexStream(scene_.device, 0, &square_->header, 0, 32, 1);
    Be<uint32_t> passes;
    EXPECT_EQ(effect.Call(65, static_cast<void*>(&passes), 0), 0);
    for (size_t i = 0; i < std::size(textures_); ++i)
      effect.Call(52, effect.Find(("Texture" + std::to_string(i)).c_str()),
                  static_cast<void*>(&textures_[i].header));
    for (int handle = 1; all_textures && handle < 40; ++handle)
      effect.Call(52, handle, static_cast<void*>(&textures_[0].header));
    EXPECT_EQ(effect.Call(67), 0);
    for (uint32_t pass = 0; pass < passes; ++pass) {
      EXPECT_EQ(effect.Call(66, pass), 0);
      DrawVertexRange(scene_.device, 4, 0, 6);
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
      std::vector<float>{-1, -1, 0.5, 0, 0, 1, 0, 1, 1,  -1, 0.5, 0, 0, 1, 1, 1,  //
                         -1, 1,  0.5, 0, 0, 1, 0, 0, -1, 1,  0.5, 0, 0, 1, 0, 0,  //
                         1,  -1, 0.5, 0, 0, 1, 1, 1, 1,  1,  0.5, 0, 0, 1, 1, 0})};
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

// Effects like those in real games, each with a feature or two of its own. The first line names the
// colour in the middle, with all matrices at rest and one colour in all textures.
TEST_F(EffectDrawing, RealFiles) {
  FillTexture(0, 0xFF6699CC, 0xFF6699CC);
  const std::string folder = tests::TitleFolder() + "/../test-data/effects";
  kiv::filesystem::GetFileSystem().RegisterDevice("effects:", folder);
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    const std::string name = file.path().filename().string();
    if (!name.ends_with(".fx")) continue;
    const std::string text = tests::ReadData("effects/" + name);
    GameEffect effect(text, "effects:\\" + name);
    const auto expected = static_cast<uint32_t>(std::stoul(text.substr(3, 6), nullptr, 16));
    for (int handle = 1; handle < 40; ++handle)
      effect.Call(38, handle, static_cast<const void*>(&tavrin::kIdentity));
    const uint32_t drawn = Draw(effect, true).At(8, 8);
    for (const int shift : {0, 8, 16})
      EXPECT_NEAR(drawn >> shift & 255, expected >> shift & 255, 2)
          << name << " " << std::hex << drawn;
  }
  kiv::filesystem::GetFileSystem().Unregister("effects:");
}

// The meaning of HLSL, shown as colours: each case has declarations and an expression for the
// colour.
TEST_F(EffectDrawing, ShadesAsTheFileSays) {
  constexpr struct {
    const char *declarations, *colour;
    uint32_t expected;
  } kCases[] = {
      // Matrices
      {"float4x4 M = { 0.2,0,0,0, 0,0.4,0,0, 0,0,0.6,0, 0,0,0,1 };", "M._11_22_33_44", 0xFF336699},
      {"float4x4 M = { 1,2,3,4, 5,6,7,8, 9,10,11,12, 0.2,0.4,0.6,1 };", "float4(M._41_42_43, 1)",
       0xFF336699},
      {"float4x4 M = { 0,0,0.2,0, 0,0,0.4,0, 0,0,0.6,0, 0,0,0,1 };", "float4(M._m02_m12_m22, 1)",
       0xFF336699},
      {"float3x3 M = { 0,1,0, 0,0,1, 1,0,0 };", "float4(mul(float3(0.6, 0.2, 0.4), M), 1)",
       0xFF669933},
      {"float3x3 M = { 0,1,0, 0,0,1, 1,0,0 };", "float4(mul(M, float3(0.6, 0.2, 0.4)), 1)",
       0xFF336699},
      {"float2x3 M = { 0.2,0.4,0.6, 0,0,0 };", "float4(transpose(M)[0].x, M[0][1], M[0].z, 1)",
       0xFF336699},
      {"float4x4 M = 1; float3 F() { float4x4 m = M; m._11_22 = float2(0.2, 0.4); m[2] *= 0.6;"
       " return float3(m._11_22, m[2][1]); }",
       "float4(F(), 1)", 0xFF336699},
      {"float4x4 M = { 0.2,0,0,0, 0,0.4,0,0, 0,0,0.6,0, 0,0,0,1 };",
       "float4(mul(float3(1, 1, 1), (float3x3)M), determinant((float2x2)M) / 0.08)", 0xFF336699},
      // Start values
      {"float A = radians(45); float B = sqrt(0.25); float3 C = normalize(float3(3, 0, 4));",
       "float4(A / 2, B, C.x, 1)", 0xFF648099},
      {"static const int kSize = 3; float3 C = float3(51, 102, 153) / 255;"
       "float2 D = { 1, (kSize - 1) / 2.0 };",
       "float4(C * D.y, D.x)", 0xFF336699},
      {"float F(float a) { return a * 2; } static float A = F(0.2);", "float4(0.2, A, 0.6, 1)",
       0xFF336699},
      {"static const float2 K[3] = { 1,0, 0.2,0.4, 0.6,1 };", "float4(K[1], K[2])", 0xFF336699},
      {"static const float K[] = { 0.2, 0.4, 0.6, 1 }; static float3 S = float3(K[0], K[1], K[2]);",
       "float4(S, K[3])", 0xFF336699},
      {"struct S { float2 a; float b[2]; }; static const S K = { 0.2, 0.4, { 0.6, 1 } };",
       "float4(K.a, K.b[0], K.b[1])", 0xFF336699},
      {"float4 A = float4(0.1, 0.2, 0.3, 0.5); void Twice() { A = A * 2; }", "(Twice(), A)",
       0xFF336699},
      // Conversions
      {"float F(float a) { return a; }", "float4(F(float2(0.2, 9)), 0.4, 0.6, 1)", 0xFF336699},
      {"float4 A = float4(0.2, 0.4, 0.6, 1); float3 F() { return A; }",
       "F().xyzz + float4(0,0,0,1)", 0xFF336699},
      {"int I = 3; bool B = true;", "float4(I / 2 * 0.2, B * 0.4, (float)I / 5, B)", 0xFF336699},
      {"struct S { float4 a; float b; }; float4 F() { S s = (S)0; s.a.rgb += 0.4; return s.a; }",
       "float4(F().xyz, any(F()))", 0xFF666666},
      {"static const float kFar = 1 / 0.0;", "float4(0.2, min(kFar, 0.4), max(-1e39, 0.6), 1)",
       0xFF336699},
      {"", "0.4.xxxx + float4(float2(0, 0), 0.2.xx) * float4(1, 1, 1, 3)", 0xFF666699},
      // Operators
      {"float3 A = float3(1, 2, 3);", "float4(A > 2 ? 0.6 : 0.2, 1)", 0xFF333399},
      {"float3 A = float3(1, 2, 3);", "float4((A >= 2 && A < 3) * 0.4, 1)", 0xFF006600},
      {"", "float4(-1.4 % 1 + 0.6, 7 % 4 * 0.2 - 0.2, 0.6, !false)", 0xFF336699},
      {"float4 F() { float4 c = 0; for (int i = 0; i < 3; i++) c[i] = 0.2 * (i + 1);"
       " for (int i = 0; i < 1; ++i) c.w++; return i == 1 ? c : 0; }",
       "F()", 0xFF336699},
      {"float2 K[2][2] = { 0,0, 0.2,0.4, 0,0, 0.6,1 }; int I = 1;", "float4(K[0][I], K[I][1])",
       0xFF336699},
      // Functions
      {"void F(out float a, inout float b) { a = 0.2; b *= 2; }"
       "float4 G() { float4 c = 0.2; F(c.x, c.y); return float4(c.xy, 0.6, 1); }",
       "G()", 0xFF336699},
      {"float F(float2 a) { return 0; } float F(float3 a) { return a.x; }",
       "float4(F(float3(0.2, 0, 0)), 0.4, 0.6, 1)", 0xFF336699},
      {"float4 F() { float s, c; sincos(0, s, c); float w, f = modf(1.4, w); return float4(s, f, "
       "w, c); }",
       "F()", 0xFF0066FF},
      {"void F(float a, out float b) { b = a * 2; }"
       "float4 G() { int a, b; F(1.5, a); float f = modf(2.2, b);"
       " return float4(f, b / 5.0, a / 5.0, 1); }",
       "G()", 0xFF336699},
      {"struct A { float a; float3 b; }; struct B { float c; float3 d; };"
       "A F() { A a = { 0.2, 0.4, 0.6, 1 }; return a; } B G() { return F(); }"
       "float4 H(A a) { return float4(a.a, a.b); }",
       "H(G())", 0xFF336699},
      {"float N = -0.5;", "float4(pow(N, 2) * 0.8, pow(N, 3) + 0.525, sqrt(N * 0.72), 1)",
       0xFF336699},
      {"float3 Z = 0;", "float4(normalize(Z) + isfinite(Z) * float3(0.2, 0.4, 0.6), saturate(3))",
       0xFF336699},
      {"", "lit(0.4, 0.5, 1) * float4(0.2, 1, 1.2, 1)", 0xFF336699},
      // The preprocessor
      {"#define JOIN(a, b) a##b\n#define TWICE(x) ((x) + (x))\n"
       "#if defined(JOIN) && !defined(X) && (6 >> 1 & 1)\n"
       "float JOIN(Co, lour) = TWICE(0.1);\n#endif",
       "float4(Colour, TWICE(Colour), 0.6, 1)", 0xFF336699},
      {"#define RED(i) colour##i##.r\nfloat4 colour1 = float4(0.2, 0.4, 0.6, 1);",
       "float4(RED(1), colour1.gba)", 0xFF336699},
      // Texts end where they do in their own script: UTF-8, or the Japanese of that time.
      {"string Names[] = { \"Caf\u00E9\\\\\" }; float4 A = float4(0.2, 0.4, 0.6, 1);", "A",
       0xFF336699},
      {"string Name = \"\x95\\\"; float4 A = float4(0.2, 0.4, 0.6, 1);", "A", 0xFF336699},
      // Things that GLSL lacks or leaves open
      {"float2 Scale = (1, 2);", "float4(Scale / 5, 0.6, 1)", 0xFF666699},
      {"float One = 1.000001; float Angle = acos(1.000001);",
       "float4(acos(One) + 0.2, asin(-One) + 1.9708, Angle + 0.6, 1)", 0xFF336699},
      {"float Zero;",
       "float4(lerp(0.2, 0.2, 1 / Zero), Zero / Zero + 0.4, Zero * rsqrt(Zero) + 0.6, 1)",
       0xFF336699},
      {"float Zero;", "float4(0.2, log2(Zero) * Zero + 0.4, pow(Zero, Zero) * 0.6, 1)", 0xFF336699},
      {"float4 F() { bool b = false; float red = b++ ? 1 : 0.2; return float4(red, b * 0.4, 0.6, "
       "1);"
       " }",
       "F()", 0xFF336699},
      {"struct Nothing { }; float4 F(Nothing n) { return float4(0.2, 0.4, 0.6, 1); }",
       "F((Nothing)0)", 0xFF336699},
      {"float4 F() { float2 a; int b; float c; float4(a, float2(b, c)) = float4(0.2, 0.4, 3, 1);"
       " return float4(a, b / 5.0, c); }",
       "F()", 0xFF336699},
      // Names in other letters, and those that GLSL uses itself
      {"Matrix M; Vector V = { 0.2, 0.4, 0.6, 1 }; Float Half(FLOAT a) { return a / 2; }",
       "Half(2) * V", 0xFF336699},
      {"float4 sample = float4(0.2, 0.4, 0.6, 1); float4 texture2D_(float4 input) { return input; "
       "}",
       "texture2D_(sample)", 0xFF336699},
  };
  for (const auto& [declarations, colour, expected] : kCases) {
    GameEffect effect(declarations + std::string("\nfloat4 P() : COLOR { return ") + colour + R"(; }
      float4 V(float4 p : POSITION) : POSITION { return p; }
      technique T { pass { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(); } })");
    const uint32_t drawn = Draw(effect).At(0, 0);
    for (const int shift : {0, 8, 16})
      EXPECT_NEAR(drawn >> shift & 255, expected >> shift & 255, 1) << declarations << colour;
  }
}

// How shaders are bound to each other, to vertices and to pixels: the colours at (2, 8), (13, 8).
TEST_F(EffectDrawing, TakesAndGivesWhatTheFileNames) {
  constexpr char kVertex[] = "float4 V(float4 p : POSITION) : POSITION { return p; }";
  const std::string kTinted =
      "sampler Texture0; float4 Colour = float4(0.2, 0.4, 1, 1);"
      "struct S { float4 p : POSITION; float2 t : TEXCOORD0; float4 c : TEXCOORD1; };"
      "S V(float4 p : POSITION, float2 t : TEXCOORD0) { S s; s.p = p; s.t = t; s.c = Colour; "
      "return s; } float4 P(S s) : COLOR { ";
  FillTexture(0, 0xFFFF0000, 0xFF00FF00);
  const struct {
    std::string text, vertex, pixel;
    uint32_t left, right;
  } kCases[] = {
      {"sampler Texture0; void V(inout float4 p : POSITION, in out float2 t : TEXCOORD0) { }"
       "float4 P(float2 t : TEXCOORD0) : COLOR { return tex2D(Texture0, t); }",
       "compile vs_3_0 V()", "compile ps_3_0 P()", 0xFFFF0000, 0xFF00FF00},
      {kVertex, "compile vs_3_0 V()", "NULL", 0xFFFFFFFF, 0xFFFFFFFF},
      {"float4 P(float4 c : COLOR0) : COLOR { return c; }" + std::string(kVertex),
       "compile vs_3_0 V()", "compile ps_3_0 P()", 0xFFFFFFFF, 0xFFFFFFFF},
      {"float4 P(float2 v : VPOS) : COLOR { return float4(v.x % 2 == 0, frac(v.x), v.x / 255, 1); "
       "}" +
           std::string(kVertex),
       "compile vs_3_0 V()", "compile ps_3_0 P()", 0xFFFF0002, 0xFF00000D},
      {"float4 P(float f : VFACE) : COLOR { return float4(f, -f, 0, 1); }" + std::string(kVertex),
       "compile vs_3_0 V()", "compile ps_3_0 P()", 0xFF00FF00, 0xFF00FF00},
      // Without a vertex shader, vertices are taken as they are.
      {"sampler Texture0; float4 P(float2 t : TEXCOORD0) : COLOR0 { return tex2D(Texture0, t); }",
       "NULL", "compile ps_2_0 P()", 0xFFFF0000, 0xFF00FF00},
      {"struct Out { float4 p : POSITION; float2 t[2] : TEXCOORD1; };"
       "Out V(float4 p : POSITION0, float2 t : TEXCOORD) { Out o; o.p = p; o.t[0] = 0; o.t[1] = t;"
       " return o; } float4 P(float2 t : texcoord2) : Color { return float4(t.x > 0.5, 0, 0, 1); }",
       "compile vs_3_0 V()", "compile ps_3_0 P()", 0xFF000000, 0xFFFF0000},
      // A sampler has the kind of picture that this program reads.
      {"sampler Texture0; float4 Sky(float3 t : TEXCOORD0) : COLOR { return texCUBE(Texture0, t); }"
       "float4 P(float2 t : TEXCOORD0) : COLOR { return tex2D(Texture0, t); }",
       "NULL", "compile ps_3_0 P()", 0xFFFF0000, 0xFF00FF00},
      // A colour beside the place in the picture.
      {kTinted + "return tex2D(Texture0, s.t) * s.c; }", "compile vs_3_0 V()", "compile ps_3_0 P()",
       0xFF330000, 0xFF006600},
      {kTinted + "return tex2D(Texture0, s.t) * s.c.zyxw; }", "compile vs_3_0 V()",
       "compile ps_3_0 P()", 0xFFFF0000, 0xFF006600},
      {"sampler Texture0; float Fade = 0.5;"
       "struct S { float4 p : POSITION; float4 c : COLOR; float2 t : TEXCOORD0; };"
       "S V(float4 p : POSITION, float2 t : TEXCOORD0) { S s; s.p = p; s.t = t; "
       "s.c = float4(1, 1, 1, Fade); return s; }"
       "float4 P(S s) : COLOR { return tex2D(Texture0, s.t) * s.c; }",
       "compile vs_3_0 V()", "compile ps_3_0 P()", 0xFFFF0000, 0xFF00FF00},
      {"sampler Texture0; float4 V(float4 p : POSITION, uniform float s) : POSITION { return p * "
       "s; }"
       "float4 P(uniform sampler s, uniform bool b) : COLOR { return b ? tex2D(s, float2(0.9, 0)) "
       ": "
       "0; }"
       "int None, I = 1; VertexShader First[1] = { compile vs_1_1 V(1.0) };"
       "PixelShader Shaders[2] = { NULL, compile ps_2_0 P(Texture0, true) };",
       "(First[None])", "(Shaders[I])", 0xFF00FF00, 0xFF00FF00},
      {"texture Texture0, More[2]; sampler R = sampler_state { Texture = <More[1]>; },"
       "S = sampler_state { Texture = <Texture0>; };"
       "float4 Look(texture t, sampler s, float2 at) { sampler same = s; return tex2D(same, at); }"
       "float4 P(float2 t : TEXCOORD0) : COLOR { return Look(Texture0, S, t); }",
       "NULL", "compile ps_3_0 P()", 0xFFFF0000, 0xFF00FF00},
  };
  for (const auto& [text, vertex, pixel, left, right] : kCases) {
    GameEffect effect(text + "technique { pass { VertexShader = " + vertex +
                      "; PixelShader = " + pixel + "; } }");
    const tests::Picture picture = Draw(effect);
    EXPECT_EQ(picture.At(2, 8), left) << text;
    EXPECT_EQ(picture.At(13, 8), right) << text;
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
      {"glyph", 0x4D0000, 0x263340},       {"sprite", 0x4D0000, 0x263340},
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
  for (const std::string wrap : {"Clamp", "Wrap"}) {
    GameEffect effect(
        "texture Texture0; sampler S = sampler_state { Texture = <Texture0>; AddressU = " + wrap +
        R"(; };
      void V(inout float4 p : POSITION, inout float2 t : TEXCOORD0) { }
      float4 P(float2 t : TEXCOORD0) : COLOR { return tex2D(S, t + float2(0.5, 0)); }
      technique T { pass { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(); } }
    )");
    const tests::Picture picture = Draw(effect);
    EXPECT_EQ(picture.At(2, 8), 0xFF00FF00) << wrap;
    EXPECT_EQ(picture.At(13, 8), wrap == "Clamp" ? 0xFF00FF00 : 0xFFFF0000) << wrap;
  }
}

// OpenGL is stricter than effect files are: in names, and in the values that one stage passes to
// the next.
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

// Only until the effect ends: then the device has the game's states again.
TEST_F(EffectDrawing, APassBeginsWhereTheOneBeforeEnds) {
  FillTexture(0, 0xFFFF0000, 0xFF00FF00);
  const struct {
    const char* passes;
    uint32_t left, right;
  } kCases[] = {
      // Twice the first colour and once the other are added.
      {"pass { AlphaBlendEnable = true; SrcBlend = One; DestBlend = <Number>;"
       " ColorWriteEnable = 0xFFFFFFFF;"
       " VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(float4(0.2, 0, 0, 1)); }"
       "pass { } pass { PixelShader = compile ps_3_0 P(float4(0, 0.4, 0.6, 1)); }",
       0xFF666699, 0xFF666699},
      // The second one hides the picture's right half, whose first texel is its last then.
      {"pass { Texture[0] = <Texture0>; AddressU[0] = Clamp;"
       " VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 Show(0); }"
       "pass { PixelShader = compile ps_3_0 Show(0.5); }",
       0xFF00FF00, 0xFF00FF00},
      {"pass { Texture[0] = <Texture0>; VertexShader = compile vs_3_0 V(); }"
       "pass { ColorWriteEnable = 4; Texture[0] = 0; }",
       0xFFFF00FF, 0xFF00FFFF},
  };
  for (const auto& [passes, left, right] : kCases) {
    GameEffect effect(R"(
      int Number = 2;
      texture Texture0;
      sampler Picture;
      void V(inout float4 p : POSITION, inout float2 t : TEXCOORD0) { }
      float4 P(uniform float4 colour) : COLOR { return colour; }
      float4 Show(float2 t : TEXCOORD0, uniform float to_right) : COLOR {
        return tex2D(Picture, t + float2(to_right, 0));
      }
      technique T { )" +
                      std::string(passes) + "}");
    const kiv::gpu::States before = *GetDeviceStates();
    const tests::Picture picture = Draw(effect);
    EXPECT_EQ(picture.At(2, 8), left) << passes;
    EXPECT_EQ(picture.At(13, 8), right) << passes;
    EXPECT_EQ(*GetDeviceStates(), before) << passes;
  }
}

// Direct3D 9 takes a pixel's corner for its middle, unless the game or the file says otherwise.
// Files that show a picture as it is then add half a texel.
TEST_F(EffectDrawing, TexelsMeetPixels) {
  FillTexture(0, 0xFFFF0000, 0xFF00FF00);
  for (const std::string states : {"", "HalfPixelOffset = true;"}) {
    GameEffect effect(R"(
      float Shift;
      texture Texture0;
      sampler S = sampler_state { Texture = <Texture0>; MagFilter = Linear; MinFilter = Linear; };
      void V(inout float4 p : POSITION, inout float2 t : TEXCOORD0) { t += Shift; }
      float4 P(float2 t : TEXCOORD0) : COLOR { return tex2D(S, t); }
      technique T { pass { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(); )" +
                      states + "} }");
    for (const bool half_pixel : {false, true}) {
      SetRenderState(scene_.device, kHalfPixelState, half_pixel);
      effect.Set<float>("Shift", {half_pixel || !states.empty() ? 0 : 0.5f / kSize});
      const tests::Picture picture = Draw(effect);
      for (const int row : {0, kSize - 1}) {
        EXPECT_GE(picture.At(7, row) >> 16 & 255, 254u) << half_pixel << states;
        EXPECT_GE(picture.At(8, row) >> 8 & 255, 254u) << half_pixel << states;
      }
    }
  }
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

// When the player wants more pixels, effects still count those of the console.
struct Twice {
  Twice() { kiv::settings::resolution_scale.Set(2); }
  ~Twice() { kiv::settings::resolution_scale.Set(1); }
};
struct EffectDrawingTwiceAsFine : Twice, EffectDrawing {};
TEST_F(EffectDrawingTwiceAsFine, CountsPixelsOfTheConsole) {
  GameEffect effect(R"(
    float4 P(float2 v : VPOS) : COLOR { return float4(v / 255, frac(v.x), 1); }
    technique { pass { PixelShader = compile ps_3_0 P(); } })");
  const tests::Picture picture = Draw(effect);
  EXPECT_EQ(picture.At(0, 0), 0xFF000000);
  EXPECT_EQ(picture.At(13, 8), 0xFF0D0800);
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
