#include <benchmark/benchmark.h>

#include "console/effect.h"
#include "runtime/gpu/resources.h"

// The cost of an effect for the drawing thread in each draw, with every input that the game can
// pass.
namespace console {
namespace {

constexpr char kText[] = R"(
float4x4 Matrices0, Matrices1, Matrices2, Matrices3, Matrices4, Matrices5;
float4 Vectors0, Vectors1, Vectors2, Vectors3, Vectors4, Vectors5, Vectors6, Vectors7, Vectors8,
       Vectors9;
float Scalars0, Scalars1, Scalars2, Scalars3, Scalars4, Scalars5, Scalars6, Scalars7;
float4 Tables0[2], Tables1[2], Tables2[2], Tables3[2], Tables4[2];
texture Textures0, Textures1, Textures2, Textures3, Textures4, Textures5;
sampler2D S0 = sampler_state { Texture = <Textures0>; };
sampler2D S1 = sampler_state { Texture = <Textures1>; };
float4 PlaceVertex(float4 place : POSITION) : POSITION { return mul(place, Matrices0); }
float4 ShadePixel() : COLOR { return Vectors0 * tex2D(S0, Vectors1.xy) * tex2D(S1, Vectors1.xy); }
technique T {
  pass { VertexShader = compile vs_3_0 PlaceVertex(); PixelShader = compile ps_3_0 ShadePixel(); }
}
)";

void EffectDraw(benchmark::State& state) {
  guest::Ptr<Effect> made;
  if (CreateEffectFromMemory("bench.fx", kText, sizeof kText - 1, &made, nullptr))
    return state.SkipWithError("the effect doesn't compile");
  Effect* const effect = made;
  const auto find = [&](const char* kind, int count) {
    std::vector<Effect::Handle> handles;
    for (int i = 0; i < count; ++i)
      handles.push_back(effect->GetParameterByName(0, (kind + std::to_string(i)).c_str()));
    return handles;
  };
  const auto matrices = find("Matrices", 6), vectors = find("Vectors", 10),
             scalars = find("Scalars", 8), tables = find("Tables", 5),
             textures = find("Textures", 6);
  const guest::Be<uint32_t> words[16] = {};
  guest::Be<uint32_t> passes;
  int draws = 0;
  for (auto _ : state) {
    effect->Begin(&passes, 0);
    for (const auto handle : matrices) effect->SetMatrix(handle, words);
    for (const auto handle : vectors) effect->SetValue(handle, words, 16);
    for (const auto handle : scalars) effect->SetValue(handle, words, 4);
    for (const auto handle : tables) effect->SetValue(handle, words, 32);
    for (const auto handle : textures) effect->SetTexture(handle, nullptr);
    effect->CommitChanges();
    effect->BeginPass(0);
    effect->EndPass();
    effect->End();
    if (++draws % 1000 == 0) kiv::gpu::Present(nullptr);  // so that the memory is used again
  }
  effect->Release();
}
BENCHMARK(EffectDraw);

}  // namespace
}  // namespace console
