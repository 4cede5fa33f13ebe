// 00FF00: both ways to mix a number of two agree
#define NOISE_AMPLITUDE 0.01
#define PI 3.14159265f
#define ROT(a) float2x2(cos(a), -sin(a), \
                        sin(a),  cos(a))
float hash(float n) { return frac(sin(n)*43758.5453); }
float hash(float2 p) { return hash(dot(p, float2(127.1, 311.7))); }
float noise(in float3 x)
{
	float3 p = floor(x), f = frac(x);
	f = f*f*(3.0-2.0*f);
	float n = p.x + p.y*57.0 + 113.0*p.z;
	return lerp(lerp(lerp(hash(n+  0.0), hash(n+  1.0),f.x),
	                 lerp(hash(n+ 57.0), hash(n+ 58.0),f.x),f.y),
	            lerp(lerp(hash(n+113.0), hash(n+114.0),f.x),
	                 lerp(hash(n+170.0), hash(n+171.0),f.x),f.y),f.z);
}
float fbm(float3 p, const int octaves = 4)
{
	float v = 0, a = .5;
	int i = 0;
	do {
		v += a * noise(p);
		p.xy = mul(ROT(PI / 6), p.xy) * 2.02;
		a *= 0.5f;
	} while (++i < octaves);
	return v;
}
float4 main(float2 uv : TEXCOORD0) : COLOR
{
	float3 p = float3(uv * 4, 1);
	float smooth = fbm(p), again = fbm(p, 4);
	bool inside = smooth >= 0 && smooth <= 1 && abs(smooth - again) < 1e-5;
	clip(inside ? 1 : -1);
	uint steps = 0;
	while (true) { if (steps >= 10) break; steps += 3; if (steps == 6) continue; }
	return float4(steps != 12, inside, hash(uv) > 1, 1);
}
technique Noise { pass P0 { pixelshader = compile ps_3_0 main(); } }
