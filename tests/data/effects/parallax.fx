// 99B3CC: the texture at the first step that lies beneath its own height, and a quarter of white
texture heightMap; texture diffuseMap;
sampler HeightSampler = sampler_state { Texture = (heightMap); MIPFILTER = LINEAR; MINFILTER = ANISOTROPIC; MAXANISOTROPY = 16; MIPMAPLODBIAS = -0.5; };
sampler DiffuseSampler = sampler_state { Texture = (diffuseMap); SRGBTexture = FALSE; BorderColor = 0x00000000; AddressU = BORDER; };

void ray_intersect(in sampler2D reliefmap, inout float3 s, inout float3 ds)
{
	const int linear_steps = 10;
	ds /= linear_steps;
	for (int i = 0; i < linear_steps - 1; i++) {
		float4 t = tex2Dlod(reliefmap, float4(s.xy, 0, 0));
		if (s.z < t.w) s += ds;
	}
}
float4 ps(float4 pos : TEXCOORD5, float2 texcoord : TEXCOORD0) : COLOR
{
	float3 s = float3(texcoord, 0), ds = float3(0.01, 0.01, 1);
	float2 dx = ddx(texcoord), dy = ddy(texcoord);
	ray_intersect(HeightSampler, s, ds);
	float4 c = tex2Dgrad(DiffuseSampler, s.xy, dx, dy);
	c = tex2Dbias(DiffuseSampler, float4(s.xy, 0, -1)) * 0.5 + c * 0.5;
	c.rgb = c.rgb * (1 - 0.25) + float3(0.3, 0.25, 0.2);
	return float4(c.rgb, (s.z > 0.85) * c.a);
}
void vs(inout float4 pos : POSITION, inout float2 texcoord : TEXCOORD0, out float4 p : TEXCOORD5) { p = pos; }
technique relief { pass { VertexShader = compile vs_3_0 vs(); PixelShader = compile ps_3_0 ps(); } }
