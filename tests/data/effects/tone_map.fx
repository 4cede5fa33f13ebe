// 808080: luminance 0.5 in, half of it out, in all three channels
static const float3x3 RGB2XYZ = {0.5141364, 0.3238786,  0.16036376,
                                 0.265068,  0.67023428, 0.06409157,
                                 0.0241188, 0.1228178,  0.84442666};
const float3 LUMINANCE_VECTOR  = float3(0.2125f, 0.7154f, 0.0721f);
static const float  BLUE_SHIFT_LUM = 0.5, epsilon = 1e-4f;
float g_fMiddleGray = 0.18f;
float2 g_avSampleOffsets[16] : OFFSETS;
float4 g_avSampleWeights[16];
sampler s0 : register(s0) = sampler_state { MinFilter = None; };

float3 ToneMap(float3 color)
{
	float lum = dot(color, LUMINANCE_VECTOR);
	float3 XYZ = mul(RGB2XYZ, color);
	float3 Yxy;
	Yxy.r = XYZ.g;                            // copy luminance Y
	Yxy.g = XYZ.r / (XYZ.r + XYZ.g + XYZ.b ); // x = X / (X + Y + Z)
	Yxy.b = XYZ.g / max(dot(XYZ, 1), epsilon);
	float Lp = Yxy.r * g_fMiddleGray / (BLUE_SHIFT_LUM * .36);
	return saturate(Yxy.ggg > 2 ? 0 : Lp.xxx);
}

float4 FinalPass( in float2 vScreenPosition : TEXCOORD0 ) : COLOR
{
	float4 vSample = 0.0f;
	for( int iSample=0; iSample < 15; iSample++ )
		vSample += g_avSampleWeights[iSample]*tex2D( s0, vScreenPosition + g_avSampleOffsets[iSample] );
	vSample.rgb += 0.5;
	return float4(ToneMap(vSample), 1.0f);
}
technique FinalScenePass { pass p0 { VertexShader = null; PixelShader = compile ps_2_0 FinalPass(); ZEnable = false; } }
