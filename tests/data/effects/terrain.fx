// 6699CC: four layers of the same texture, whose weights add up to one
texture layer0; texture layer1; texture layer2; texture layer3; texture blendMap;
#define LAYER(n) sampler2D layerSampler##n = sampler_state { Texture = <layer##n>; MinFilter = Anisotropic; MagFilter = Linear; MipFilter = Linear; AddressU = Wrap; AddressV = Wrap; }
LAYER(0); LAYER(1);
LAYER(2);
LAYER(3);
#undef LAYER
sampler2D blendSampler = sampler_state { Texture = <blendMap>; };
float4x4 xWorldViewProjection;
float2 xTiling[4] = { 1, 1, 2, 2, 4, 4, 8, 8 };
struct V { float4 position : POSITION; float4 uv[2] : TEXCOORD0; };
V TerrainVS(float4 position : POSITION, float2 uv : TEXCOORD0)
{
	V o = (V)0;
	o.position = mul(position, xWorldViewProjection);
	o.uv[0] = float4(uv * xTiling[0], uv * xTiling[1]);
	o.uv[1] = float4(uv * xTiling[2], uv * xTiling[3]);
	return o;
}
float4 TerrainPS(V i) : COLOR
{
	float4 w = tex2D(blendSampler, i.uv[0].xy);
	w.a = 1;
	w /= dot(w, (float4)1);
	float4 c = tex2D(layerSampler0, i.uv[0].xy) * w.r;
	c += tex2D(layerSampler1, i.uv[0].zw) * w.g;
	c += tex2D(layerSampler2, i.uv[1].xy) * w.b;
	c += tex2D(layerSampler3, i.uv[1].zw) * w.a;
	return c;
}
technique Terrain { pass Single { VertexShader = compile vs_2_0 TerrainVS(); PixelShader = compile ps_2_0 TerrainPS(); FillMode = Solid; } }
