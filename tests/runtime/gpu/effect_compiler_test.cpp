#include "runtime/gpu/effect_compiler.h"

#include <gtest/gtest.h>

#include <bit>

#include "runtime/gpu/effect_cache.h"
#include "tests/folder.h"

namespace kiv::gpu {
namespace {

// Technique and shaders for texts that are about something else.
const std::string kRest = R"(
float4 V(float4 p : POSITION) : POSITION { return p; }
float4 P() : COLOR { return 1; }
technique T { pass { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(); } }
)";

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
  const struct {
    std::string text;
    const char* message;
  } kCases[] = {
      {"", "a.fx:1: there is no technique"},
      {"float4 V() : POSITION { return 1 }" + kRest, "a.fx:1: ';' : Expected"},
      {"\n/* \n */ float4 V(float4 p : POSITION) : POSITION {\n return Foo(p); }\n",
       "a.fx:1: there"},
      {"#define ADD(x) \\\n x + y\nfloat F(float x) { return ADD(x); }" + kRest,
       "a.fx:3: 'y' : unknown"},
      {"\nfloat F(float x) {\n  return Unknown(x);\n}" + kRest, "a.fx:3: 'Unknown' : no matching"},
      {"#include \"a.fx\"" + kRest, "a.fx:1: '#include'"},
      {"#if 1\n" + kRest, "a.fx"},
      {"technique T {\n pass { VertexShader = compile vs_3_0 Missing(); } }",
       "a.fx:2: there is no function 'Missing'"},
      {"technique T { pass { CullMode = Sideways; } }",
       "a.fx:1: 'Sideways' is no value of 'CullMode'"},
      {"technique T {\n pass {\n } }", "a.fx:2: the pass needs a vertex and a pixel shader"},
      {"technique T { pass {", "a.fx:2: a state of the pass expected before the end of the file"},
      {"texture T; sampler2D S = sampler_state { Texture = <T>; MinFilter = 3; };",
       "a.fx:1: '3' is no value of 'MinFilter'"},
      {std::string(5000, '(') + kRest, "a.fx:1: too many brackets"},
      {R"(float4 V(float4 p : POSITION) : POSITION { return p; }
float4 P(float2 uv : TEXCOORD3) : COLOR { return uv.xyxy; }
technique T {
  pass { VertexShader = compile vs_3_0 V(); PixelShader = compile ps_3_0 P(); } })",
       "a.fx:4: 'P': the vertex shader gives no TEXCOORD3"},
  };
  for (const auto& [text, message] : kCases) {
    std::string messages;
    EXPECT_FALSE(CompileEffect("a.fx", text, messages));
    EXPECT_EQ(messages.substr(0, strlen(message)), message) << messages;
  }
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
  EXPECT_EQ(distance("Matrix", 0, 1), 4);  // the next column
  EXPECT_EQ(distance("Rows", 0, 1), 1);
  EXPECT_EQ(distance("Rows", 0, 3), 4);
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
  ASSERT_EQ(pass.program.samplers,
            (std::vector<std::string>{"sampler_Fine", "sampler_Coarse", "sampler_Alone"}));
  EXPECT_EQ(pass.units[0].sampler.anisotropy, 8);
  EXPECT_EQ(pass.units[0].sampler.u, Wrap::kMirror);
  EXPECT_EQ(pass.units[0].sampler.v, Wrap::kRepeat);
  EXPECT_EQ(pass.units[1].sampler.minify, Filter::kPoint);
  EXPECT_EQ(effect->parameters.at(pass.units[1].parameter).name, "Picture");
  EXPECT_EQ(effect->parameters.at(pass.units[2].parameter).name, "Alone");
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

TEST(EffectCache, CompilesATextOnceWhileItsFileIsWhole) {
  const tests::TemporaryFolder folder;
  const auto compiled = [&](const std::string& text) {
    const int before = CompiledEffectCount();
    std::string messages;
    const auto effect = LoadEffect("a.fx", text, folder.path / "effects", messages);
    const auto fresh = CompileEffect("a.fx", text, messages);
    EXPECT_EQ(effect->passes.at(0).program.vertex, fresh->passes.at(0).program.vertex);
    EXPECT_EQ(effect->constants, fresh->constants);
    return CompiledEffectCount() - before == 2;
  };
  const std::string text = "float4 Colour = 3;" + kRest;
  EXPECT_TRUE(compiled(text));
  EXPECT_FALSE(compiled(text));
  EXPECT_TRUE(compiled(text + " "));

  for (const size_t size : {0, 20, 200}) {
    for (const auto& file : std::filesystem::directory_iterator(folder.path / "effects"))
      std::filesystem::resize_file(file.path(), size);
    EXPECT_TRUE(compiled(text));
    EXPECT_FALSE(compiled(text));
  }
}

}  // namespace
}  // namespace kiv::gpu
