// 003366: still water seen from above shows its depth, and nothing of the sky
shared float4x4 WorldViewProj: WORLDVIEWPROJECTION;
float time : Time < string UIWidget = "None"; >;
float bumpHeight <string UIName = "Bump"; float UIMin = 0; float UIMax = 2; > = 0.0f;
float2 bumpSpeed = { 0.0, 0.05 };
float fresnelBias = 0.0, fresnelPower = 4.0;
float4 deepColor : Diffuse = {0.0f, 0.2f, 0.4f, 1.0f};

texture normalMap < string ResourceName = "waves2.dds"; >;
texture cubeMap : Environment < string ResourceName = "sky.dds"; string ResourceType = "Cube"; >;
sampler2D normalMapSampler = sampler_state { Texture = <normalMap>; MagFilter = Linear; MinFilter = Linear; MipFilter = Linear; };
samplerCUBE envMapSampler = sampler_state {
    Texture = <cubeMap>;
    MinFilter = Linear;
    AddressU = Clamp;
    AddressV = Clamp;
    AddressW = Clamp;
};

struct Wave {
  float freq;  // 2*PI / wavelength
  float amp;   // amplitude
  float phase; // speed * 2*PI / wavelength
  float2 dir;
};
#define NWAVES 2
static Wave wave[NWAVES] = {
	{ 1.0, 0.0, 0.5, float2(-1, 0) },
	{ 2.0, 0.0, 1.3, float2(-0.7, 0.7) }
};
float evaluateWave(Wave w, float2 pos, float t) { return w.amp * sin(dot(w.dir, pos) * w.freq + t * w.phase); }
// derivative of wave function
float evaluateWaveDeriv(Wave w, float2 pos, float t) { return w.freq * w.amp * cos(dot(w.dir, pos)*w.freq + t*w.phase); }

struct v2f {
	float4 Position  : POSITION;
	float2 TexCoord  : TEXCOORD0;
	float3 TexCoord1 : TEXCOORD1; // first row of the 3x3 transform from tangent to cube space
	float3 TexCoord2 : TEXCOORD2;
	float3 TexCoord3 : TEXCOORD3;
	float2 bumpCoord0 : TEXCOORD4;
	float3 eyeVector : TEXCOORD7;
};

v2f BumpReflectWaveVS(float4 Position : POSITION, float2 TexCoord : TEXCOORD0)
{
	v2f OUT;
	wave[0].freq = 1.5; wave[1].freq *= 2;
	float4 P = Position;
	float ddx = 0.0, ddy = 0.0;
	for(int i = 0; i<NWAVES; i++) {
		P.z += evaluateWave(wave[i], Position.xy, time);
		float deriv = evaluateWaveDeriv(wave[i], Position.xy, time);
		ddx += deriv * wave[i].dir.x;
		ddy += deriv * wave[i].dir.y;
	}
	float3 B = float3(1, ddx, 0);
	float3 T = float3(0, ddy, 1);
	float3 N = float3(-ddx, 1, -ddy);

	OUT.Position = mul(P, WorldViewProj);
	OUT.TexCoord = TexCoord*float2(8, 4);
	OUT.bumpCoord0.xy = OUT.TexCoord + fmod(time, 100.0) * bumpSpeed;

	float3x3 objToTangentSpace;
	objToTangentSpace[0] = bumpHeight * normalize(T);
	objToTangentSpace[1] = bumpHeight * normalize(B);
	objToTangentSpace[2] = normalize(N);
	OUT.TexCoord1.xyz = objToTangentSpace[0];
	OUT.TexCoord2.xyz = objToTangentSpace[1];
	OUT.TexCoord3.xyz = objToTangentSpace[2];
	OUT.eyeVector = float3(0, 1, 0);
	return OUT;
}

float4 OceanPS20(v2f IN) : COLOR {
	half4 t0 = tex2D(normalMapSampler, IN.bumpCoord0)*2.0-1.0;
	half3x3 m; // tangent to world matrix
	m[0] = IN.TexCoord1;
	m[1] = IN.TexCoord2;
	m[2] = IN.TexCoord3;
	half3 Nw = normalize(mul(half3(t0.xy, 1), m));
	float3 E = normalize(IN.eyeVector);
	half3 R = reflect(-E, Nw);
	half4 reflection = texCUBE(envMapSampler, R);
	half fresnel = fresnelBias + (1.0-fresnelBias)*pow(1.0 - max(dot(E, Nw), 0), fresnelPower);
	return lerp(deepColor, reflection, fresnel);
}

technique Ocean_PS_20 {
	pass p0 {
		VertexShader = compile vs_1_1 BumpReflectWaveVS();
		CullMode = None;
		PixelShader = compile ps_2_0 OceanPS20();
	}
}
