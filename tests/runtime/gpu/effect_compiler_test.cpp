#include "runtime/gpu/effect_compiler.h"

#include <gtest/gtest.h>

#include <bit>

namespace kiv::gpu {
namespace {

// Technique and shaders for texts that are about something else.
const std::string kTechnique = R"(
float4 V(float4 p : POSITION) : POSITION { return p; }
technique T { pass { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(); } }
)";
const std::string kRest = "float4 P() : COLOR { return 1; }" + kTechnique;

std::shared_ptr<const CompiledEffect> Compile(const std::string& text) {
  std::string messages;
  auto effect = CompileEffect("a.fx", text, messages);
  EXPECT_EQ(messages, "");
  return effect;
}

const CompiledEffect::Parameter& Find(const CompiledEffect& effect, const char* name) {
  for (const auto& parameter : effect.parameters)
    if (parameter.name == name) return parameter;
  ADD_FAILURE() << name;
  return effect.parameters.at(0);
}

TEST(EffectCompiler, TellsFileAndLineOfWhatIsWrong) {
  const std::string pixel = "float4 P() : COLOR {\n return ", end = "; }" + kTechnique;
  const struct {
    std::string text;
    const char* message;
  } kCases[] = {
      {"", "a.fx:1: there is no technique"},
      {pixel + "1 }" + kTechnique, "a.fx:2: ';' expected instead of '}'"},
      {"#define ADD(x) \\\n x + y\n" + pixel + "ADD(1)" + end, "a.fx:4: 'y' is unknown"},
      {pixel + "Unknown(1)" + end, "a.fx:2: there is no function 'Unknown'"},
      {"float F(float2 a) { return 1; }" + pixel + "F(S)" + end, "a.fx:2: 'S' is unknown"},
      {"float F(float2 a) { return 1; } float3x3 M;" + pixel + "F(M)" + end,
       "a.fx:2: no 'F' takes (float3x3)"},
      {"float2 A;" + pixel + "float4(A, 1)" + end, "a.fx:2: float4 takes 4 numbers, not 3"},
      {"float2 A;" + pixel + "A.z" + end, "a.fx:2: float2 has no 'z'"},
      {"float F(float a); float F(float a) { return F(a); }" + pixel + "F(1)" + end,
       "a.fx:4: 'F' calls itself"},
      {"float4 P() : COLOR {\n asm { mov r0, c0 }; }" + kTechnique,
       "a.fx:2: assembly can't be translated"},
      {"#include \"b.fxh\"\n" + kRest, "a.fx:1: #include: there is no file 'b.fxh'"},
      {"\n#if 1\n" + kRest, "a.fx:2: #if without #endif"},
      {"#define A(x) x x x x x x x x\n" + pixel + "A(A(A(A(A(A(A(A(1))))))))" + end, "a.fx:"},
      {"technique T {\n pass { VertexShader = compile vs_3_0 Missing(); } }",
       "a.fx:2: there is no function 'Missing'"},
      {"technique T { pass {", "a.fx:1: a state of the pass expected before the end of the file"},
      {"sampler S = sampler_state { MagFilter =", "a.fx:1: '' is no value of 'MagFilter'"},
      {pixel + std::string(5000, '(') + end, "a.fx:2: too many brackets"},
      {pixel + std::string(5000, '-') + "1" + end, "a.fx:2: too many brackets"},
  };
  for (const auto& [text, message] : kCases) {
    std::string messages;
    EXPECT_FALSE(CompileEffect("a.fx", text, messages)) << message;
    EXPECT_EQ(messages.substr(0, strlen(message)), message) << messages;
  }
}

TEST(EffectCompiler, NamesMayBeLong) {
  const std::string name(200'000, 'a');
  EXPECT_TRUE(Compile("sampler " + name + "; float4 P() : COLOR { return tex2D(" + name +
                      ", 0); }" + kTechnique));
}

TEST(EffectCompiler, PlacesValuesInTheBlockOfConstants) {
  const auto effect = Compile(R"(
    float Scale = -1.5f / 2;
    float4 Colour = float4(1, 0.5, 0x10, .25);
    bool Lit = true;
    int Steps = { 3 };
    string Model : FILE < bool Shown = true; > = "..\\Models\\Sphere.3ds";
    float3 Points[2] : LIGHTS < string Name = "x"; > = { {1, 2, 3}, {4, 5, 6} };
    float4x4 Matrix;
    row_major float4x3 Rows;
    static const float kOther = sin(1);
    float Unused[4000];
    float4 V(float4 p : POSITION) : POSITION {
      return mul(p, Matrix) * Scale * Colour * Steps + mul(p, Rows).xyzz * Points[1].x * Lit;
    }
    float4 P() : COLOR { return 1; }
    technique T { pass { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(); } })");
  ASSERT_TRUE(effect);
  const auto value = [&](const char* name, int word) {
    return effect->constants[Find(*effect, name).places.at(word)];
  };
  const auto number = [&](const char* name, int word) {
    return std::bit_cast<float>(value(name, word));
  };
  EXPECT_EQ(number("Scale", 0), -0.75f);
  EXPECT_EQ(number("Colour", 2), 16);
  EXPECT_EQ(number("Colour", 3), 0.25f);
  EXPECT_EQ(value("Lit", 0), 1u);
  EXPECT_EQ(value("Steps", 0), 3u);
  EXPECT_EQ(number("Points", 3), 4);
  const auto distance = [&](const char* name, int a, int b) {
    return Find(*effect, name).places.at(b) - Find(*effect, name).places.at(a);
  };
  EXPECT_EQ(distance("Points", 0, 3), 4);  // a vector of three takes the room of four
  EXPECT_EQ(distance("Matrix", 0, 4), 4);  // the next row
  EXPECT_EQ(distance("Rows", 0, 3), 4);
  EXPECT_TRUE(Find(*effect, "Unused").places.empty());
}

TEST(EffectCompiler, CallsTheFunctionWhoseParametersFitBest) {
  const std::string functions = R"(
    float Number, Whole, Two, Three, Pair, Mixed, Turned;
    float4 V4;
    float F(float a) { return Number; }
    float F(float3 a) { return Three; }
    float F(int a) { return Whole; }
    float F(float2 a) { return Two; }
    float F(float2 a, float2 b) { return Pair; }
    float F(float2 a, float b) { return Mixed; }
    float F(float a, float2 b) { return Turned; }
    float4 P() : COLOR { return )";
  constexpr std::pair<const char*, const char*> kCalls[] = {
      {"F(0.5)", "Number"},      {"F(1)", "Whole"},           {"F(V4.xy)", "Two"},
      {"F(V4.xyz)", "Three"},    {"F(V4.xy, V4.xy)", "Pair"}, {"F(V4.xy, 1)", "Mixed"},
      {"F(1, V4.xy)", "Turned"},
  };
  for (const auto& [call, called] : kCalls) {
    const auto effect = Compile(functions + call + "; }" + kTechnique);
    ASSERT_TRUE(effect) << call;
    for (const char* const name : {"Number", "Whole", "Two", "Three", "Pair", "Mixed", "Turned"})
      EXPECT_EQ(Find(*effect, name).places.empty(), strcmp(name, called) != 0) << call << name;
  }
}

TEST(EffectCompiler, ReadsStatesOfSamplersAndPasses) {
  const auto effect = Compile(R"(
    #define SAMPLER(name, filter) \
      sampler2D name = sampler_state { Texture = (Picture); MinFilter = filter; AddressU = Mirror; }
    texture Picture;
    SAMPLER(Fine, ANISOTROPIC; MaxAnisotropy = 8);
    SAMPLER(Coarse, point);
    sampler2D Alone : register(s3);
    float4 V(float4 p : POSITION, float2 uv : TEXCOORD, out float2 to : TEXCOORD0) : POSITION {
      to = uv;
      return p;
    }
    float4 P(float2 uv : TEXCOORD, uniform bool all) : COLOR {
      return tex2D(Fine, uv) + (all ? tex2D(Coarse, uv) + tex2D(Alone, uv) : 0);
    }
    technique T {
      pass One {
        VertexShader = compile vs_3_0 V();
        PixelShader = compile ps_3_0 P(true);
        CullMode = CW;
        SrcBlend = InvDestColor;
        ColorWriteEnable = 0x0F;
        ColorWriteEnable = Red | Alpha;
        ZWriteEnable = 0;
      }
    }
    technique Other {})");
  ASSERT_TRUE(effect);
  EXPECT_EQ(effect->techniques, (std::vector<std::string>{"T", "Other"}));
  const CompiledEffect::Pass& pass = effect->passes.at(0);
  States states;
  for (const StateChange& change : pass.states) change.Apply(states);
  EXPECT_EQ(states, (States{.depth_write = false,
                            .source = Factor::kInverseDestinationColour,
                            .cull = Cull::kClockwise,
                            .colour_mask = 9}));
  ASSERT_EQ(pass.units.size(), 3u);
  const auto &alone = pass.units[0], &fine = pass.units[1], &coarse = pass.units[2];
  EXPECT_EQ(effect->parameters.at(alone.parameter).name, "Alone");
  EXPECT_EQ(fine.sampler.anisotropy, 8);
  EXPECT_EQ(fine.sampler.u, Wrap::kMirror);
  EXPECT_EQ(fine.sampler.v, Wrap::kRepeat);
  EXPECT_EQ(coarse.sampler.minify, Filter::kPoint);
  EXPECT_EQ(effect->parameters.at(coarse.parameter).name, "Picture");
}

TEST(EffectCompiler, LeavesOutWhatItDoesntKnowOfStates) {
  std::string messages;
  const auto effect = CompileEffect("a.fx", R"(
    sampler2D S = sampler_state { MinFilter = Cubic; AddressU = Clamp; };
    float4 V(float4 p : POSITION) : POSITION { return p; }
    float4 P() : COLOR { return tex2D(S, 0); }
    technique T { pass { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P();
      CullMode = Sideways; ZEnable = (Deep); StencilEnable = True; SrcBlend = One; } })",
                                    messages);
  ASSERT_TRUE(effect);
  EXPECT_EQ(messages,
            "a.fx:2: 'Cubic' is no value of 'MinFilter'\n"
            "a.fx:6: 'Sideways' is no value of 'CullMode'\n"
            "a.fx:6: '(' is no value of 'ZEnable'\n"
            "a.fx:6: the pass state 'StencilEnable' is ignored\n");
  EXPECT_EQ(effect->passes[0].units.at(0).sampler.u, Wrap::kClamp);
  EXPECT_EQ(effect->passes[0].states.size(), 1u);
}

}  // namespace
}  // namespace kiv::gpu
