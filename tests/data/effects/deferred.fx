// 8080FF: the normal, packed; other targets get depth and colour
cbuffer PerObject { float4x4 matWorldViewProj; float4x4 matWorldView : WORLDVIEW; };
typedef float4 Packed;
typedef vector<float, 3> Normal;

struct VSIn { float4 pos : POSITION0; Normal nrm : NORMAL0; float2 uv : TEXCOORD0; };
struct VSOut { float4 pos : POSITION0; float3 nrm : TEXCOORD0; float2 depth : TEXCOORD1; };
struct PSOut { Packed normal : COLOR0; Packed depth : COLOR1; Packed albedo : COLOR2; float z : DEPTH; };

VSOut VS(const VSIn i)
{
	VSOut o;
	o.pos = mul(i.pos, matWorldViewProj);
	o.nrm = mul(i.nrm, matWorldView);
	o.depth = o.pos.zw;
	return o;
}

inline float4 Pack(in float3 n) { return float4(n * .5 + .5, 0); }

PSOut PS(VSOut i)
{
	PSOut o;
	float d = i.depth.x / i.depth.y;
	o.normal = Pack(normalize(i.nrm));
	o.normal.a = 1.;
	o.depth = d;
	o.albedo = float4(1, 0, 1, 1);
	o.z = d * 0.5;
	return o;
}

technique GBuffer { pass { VertexShader = compile vs_3_0 VS(); PixelShader = compile ps_3_0 PS(); CullMode = CW; } }
