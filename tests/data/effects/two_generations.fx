// 804020: the half of the file that is for newer hardware doesn't matter
Texture2D newMap; SamplerState newSampler { Filter = MIN_MAG_MIP_LINEAR; AddressU = Wrap; };
RasterizerState NoCull { CullMode = NONE; }; BlendState Blend { BlendEnable[0] = TRUE; SrcBlend = ONE; };
cbuffer cbPerFrame : register(b0) { matrix g_World; float3 g_Tint : TINT = { 0.5f, 0.25f, 0.125f }; }
struct VS_IN { float3 pos : POSITION; float4 colour : COLOR; uint id : SV_VertexID; };
float4 OldVS(float3 pos : POSITION) : SV_POSITION { return float4(pos, 1.0f); }
float4 OldPS() : SV_TARGET
{
  float3 rows[3] = { { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 } }, sum = 0.0;
  float4x4 m = { float4(rows[0], 0), float4(rows[1], 0), float4(rows[2], 0), 0, 0, 0, 1 };
  float3x3 part = (float3x3)m, inverse = transpose(part);
  for (int x = -1; x <= 1; x++) for (int y = -1; y <= 1; y++)
    if (x == 0 && y == 0) sum += mul(mul(g_Tint, part), inverse); else if (x > 1) discard;
  float s, c; sincos(radians(90), s, c);
  float2x2 turn = { c, -s, s, c };
  float2 turned = mul(float2(1, 0), turn);
  bool good = abs(turned.y + 1) < 1e-5 && !(turned.x > 1e-5h);
  return good ? float4(sum, 1.f) : 0;
}
float4 NewPS(float4 pos : SV_POSITION, float2 uv : TEXCOORD) : SV_Target { return newMap.Sample(newSampler, uv); }
technique10 New { pass P0 { SetVertexShader(CompileShader(vs_4_0, OldVS())); SetPixelShader(CompileShader(ps_4_0, NewPS())); SetRasterizerState(NoCull); } }
#define TECHNIQUE(name, vsname, psname) technique name { pass { VertexShader = compile vs_2_0 vsname(); PixelShader = compile ps_2_0 psname(); } }
TECHNIQUE(Old, OldVS, OldPS);
