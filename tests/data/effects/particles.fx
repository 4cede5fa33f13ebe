// 336699: with its opacity of 0.4 over black, twice
float4x4 matWVP; float4 vColor <string UIWidget="Color";> = {0.25, 0.5, 0.75, 0.4};
texture Tex0;
sampler Sampler0 = sampler_state { Texture = <Tex0>; MinFilter = Linear; MagFilter = Linear; MipFilter = None; AddressU = Clamp; AddressV = Clamp; };
struct VS_INPUT { float3 Position : POSITION; float4 Color : COLOR0; float2 Tex : TEXCOORD0; };
struct VS_OUTPUT { float4 Position : POSITION0; float Size : PSIZE; float4 Color : COLOR0; float2 Tex : TEXCOORD0; };
VS_OUTPUT Particle_VS(VS_INPUT In)
{
	VS_OUTPUT Out;
	Out.Position = mul(float4(In.Position, 1), matWVP);
	Out.Size = 64.0f;
	Out.Color = In.Color * 0 + vColor;
	Out.Tex = In.Tex;
	return (Out);
}
float4 Particle_PS(float4 Color : COLOR0, float2 Tex : TEXCOORD0) : COLOR0
{
	return float4(Color.rgb, Color.a) * tex2D(Sampler0, Tex).a;
}
technique Particle
{
	pass P0
	{
		ZWriteEnable = False;
		ZEnable = False;
		AlphaBlendEnable = True;
		BlendOp = Add;
		SrcBlend = SrcAlpha;
		DestBlend = One;
		VertexShader = compile vs_2_0 Particle_VS();
		PixelShader = compile ps_2_0 Particle_PS();
	}
	pass P1
	{
		DestBlend = ONE;
		VertexShader = compile vs_2_0 Particle_VS();
		PixelShader = compile ps_2_0 Particle_PS();
		AlphaBlendEnable = True; SrcBlend = SRCALPHA; ZFunc = ALWAYS;
	}
}
