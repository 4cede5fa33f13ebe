// 006600: each vertex brings its matrix by rows, here without one, so the file's own is taken
#pragma pack_matrix( row_major )
uniform const float4x4 View; uniform const float4x4 Projection;

struct Instance { row_major float4x4 world : TEXCOORD1; };

void VS(in float4 position : POSITION, in Instance instance, out float4 oPosition : POSITION, out float4 oColor : COLOR0)
{
	float4x4 world = instance.world;
	if (world._m00 == 0) { world = View; world._41_42_43 = float3(0, 0, 0); }
	world._44 = 1;
	oPosition = mul(mul(mul(position, world), View), Projection);
	oColor = float4(0, world._22 * 0.4, 0, 1);
}
float4 PS(float4 color : COLOR0) : SV_Target0 { return color; }
technique { pass { VertexShader = compile vs_3_0 VS(); PixelShader = compile ps_3_0 PS(); } }
