// 339966: the two lights that are on, by their kind
#define POINT_LIGHT 0
#define SPOT_LIGHT 1
struct Attenuation { float constant_, linear_; };
struct Light {
	int    type;
	float3 color;
	Attenuation att;
	bool   enabled;
};
Light lights[3] : LIGHTS = {
	{ POINT_LIGHT, { 0.2, 0.0, 0.0 }, { 1, 0 }, true },
	{ SPOT_LIGHT, { 0.0, 1.2, 0.8 }, { 2, 0 }, true },
	{ POINT_LIGHT, { 1.0, 1.0, 1.0 }, { 1, 0 }, false }
};
float3 Shade(Light light, float distance)
{
	[branch] if (!light.enabled) return 0;
	float3 result;
	switch (light.type) {
	case SPOT_LIGHT:
		result = light.color;
		break;
	default:
		result = light.color * 1;
		break;
	}
	return result / (light.att.constant_ + light.att.linear_ * distance);
}
float4 VS(float4 p : POSITION) : POSITION0 { return p; }
float4 PS() : COLOR
{
	float3 sum = 0;
	for (int i = 0; i < 3; i++) { Light light = lights[i]; sum += Shade(light, 1.0); }
	return float4(sum.r, sum.gb, 1);
}
technique Lights { pass P0 { VertexShader = compile vs_3_0 VS(); PixelShader = compile ps_3_0 PS(); } }
