// BFBFBF: an even surface hides nothing; a quarter is taken off
#define SAMPLES 8
float radius = 0.5; float intensity = .75f;
static const float3 samples[SAMPLES] =
{
	float3( 0.5, 0.5, 0.5), float3(-0.5, 0.5, 0.5),
	float3( 0.5,-0.5, 0.5), float3(-0.5,-0.5, 0.5),
	{ 0, 0, 1 }, { 0, 0.7071, 0.7071 }, { 0.7071, 0, 0.7071 }, normalize(float3(1, 2, 3)),
};
texture DepthMap;
sampler DepthSampler = sampler_state { Texture = <DepthMap>; };
float depthAt(float2 uv) { return tex2Dlod(DepthSampler, float4(uv, 0, 0)).r; }
float4 SSAO(float2 uv : TEXCOORD0, float2 vpos : VPOS) : COLOR
{
	float3 random = normalize(float3(frac(vpos / 4), 1));
	float depth = depthAt(uv), occlusion = 0;
	for (uint i = 0; i < SAMPLES; ++i)
	{
		float3 ray = radius * reflect(samples[i], random);
		float difference = depth - depthAt(uv + sign(dot(ray, float3(0, 0, 1))) * ray.xy);
		occlusion += step(0.0001, difference) * (1 - smoothstep(0.0001, .5, difference));
	}
	float ao = 1.0 - occlusion / SAMPLES;
	return float4((ao * intensity).xxx, 1);
}
technique SSAO { pass P0 { VertexShader = NULL; PixelShader = compile ps_3_0 SSAO(); } }
