// 336699: half way between two colours, by one of several curves
typedef float Curve[4];
static const Curve linear_ = { 0, 1, 0, 0 }, smooth_ = { 0, 0, 3, -2 };
float At(Curve c, float t) { float r = 0; [unroll] for (int i = 3; i >= 0; --i) r = r * t + c[i]; return r; }
extern uniform float progress : register(c4) = 0.5;
float3 from : packoffset(c5.x) = float3(0.0, 0.2, 0.8), to = float3(0.4, 0.6, 0.4);
struct { float3 low; float3 high; } range = { { 0, 0, 0 }, { 1, 1, 1 } };
float4 VS(float4 p : POSITION, uniform float4x4 m = { 1,0,0,0, 0,1,0,0, 0,0,1,0, 0,0,0,1 }) : POSITION { return mul(m, p); }
float3 Mix(float3 a, float3 b, float t) { return clamp(a + (b - a) * t, range.low, range.high); }
float4 PS() : COLOR { return float4(Mix(from, to, (At(linear_, progress) + At(smooth_, progress)) / 2), 1); }
technique T { pass { VertexShader = compile vs_3_0 VS(); PixelShader = compile ps_3_0 PS(); } }
