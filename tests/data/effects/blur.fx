// 6699CC: a blur of one colour is that colour
#ifndef BLUR_RADIUS
#	define BLUR_RADIUS 2
#endif
#define TAPS (BLUR_RADIUS * 2 + 1)

uniform extern texture SceneMap;
sampler TextureSampler : register(s0) = sampler_state { texture = <SceneMap>; AddressU = CLAMP; AddressV = CLAMP; MinFilter = LINEAR; MagFilter = LINEAR; };

static const float weights[] = { 0.0625f, 0.25f, 0.375f, 0.25f, 0.0625f };
static float2 texel = 1.0 / float2(1280, 720);

float4 Blur(float2 uv : TEXCOORD0, uniform float2 direction) : COLOR0
{
	float4 c = 0;
	[unroll]
	for (int i = 0; i < TAPS; i++)
		c += tex2D(TextureSampler, uv + (i - BLUR_RADIUS) * texel * direction) * weights[i];
	return c;
}

technique GaussianBlur
{
	pass Horizontal { PixelShader = compile ps_2_0 Blur(float2(1, 0)); ZEnable = false; }
	pass Vertical { PixelShader = compile ps_2_0 Blur(float2(0, 1)); ZEnable = false; }
}
