// 4C7399: the second light alone, and the texture; the fog lies further away
#define SV_Position POSITION0
#define DECLARE_TEXTURE(Name, index) \
    texture2D Name; \
    sampler Name##Sampler : register(s##index) = sampler_state { Texture = (Name); };
#define SAMPLE_TEXTURE(Name, texCoord)  tex2D(Name##Sampler, texCoord)
#define BEGIN_CONSTANTS
#define MATRIX_CONSTANTS
#define END_CONSTANTS
#define _vs(r)  : register(vs, r)
#define _ps(r)  : register(ps, r)
#define _cb(r)

DECLARE_TEXTURE(Texture, 0);

BEGIN_CONSTANTS
    float4 DiffuseColor             _vs(c0)  _ps(c1)  _cb(c0) = { 1, 1, 1, 1 };
    float3 EmissiveColor            _vs(c1)  _ps(c2)  _cb(c1);
    float3 SpecularColor            _vs(c2)  _ps(c3)  _cb(c2);
    float  SpecularPower            _vs(c3)  _ps(c4)  _cb(c2.w) = 16;
    float3 DirLight0Direction       _vs(c4)  _ps(c5)  _cb(c3) = { 0, 0, 1 };
    float3 DirLight1Direction       _vs(c5)  _ps(c6)  _cb(c4) = { 0, 0, -1 };
    float3 DirLight2Direction       _vs(c6)  _ps(c7)  _cb(c5);
    float3 EyePosition              _vs(c13) _ps(c14) _cb(c12);
    float3 FogColor                          _ps(c0)  _cb(c13);
    float4 FogVector                _vs(c14)          _cb(c14);
    float4x4 World                  _vs(c19)          _cb(c15);
    float3x3 WorldInverseTranspose  _vs(c23)          _cb(c19) = { 1,0,0, 0,1,0, 0,0,1 };
MATRIX_CONSTANTS
    float4x4 WorldViewProj          _vs(c15)          _cb(c0);
END_CONSTANTS

struct ColorPair { float3 Diffuse; float3 Specular; };
struct VSInputNmTx { float4 Position : SV_Position; float3 Normal : NORMAL; float2 TexCoord : TEXCOORD0; };
struct VSOutputTx {
    float4 Diffuse    : COLOR0;
    float4 Specular   : COLOR1;
    float2 TexCoord   : TEXCOORD0;
    float4 PositionPS : SV_Position;
};
struct CommonVSOutput { float4 Pos_ps; float4 Diffuse; float3 Specular; float FogFactor; };

ColorPair ComputeLights(float3 eyeVector, float3 worldNormal, uniform int numLights)
{
    float3x3 lightDirections = 0;
    float3x3 halfVectors = 0;

    [unroll]
    for (int i = 0; i < numLights; i++)
    {
        lightDirections[i] = float3x3(DirLight0Direction, DirLight1Direction, DirLight2Direction)[i];
        halfVectors[i] = normalize(eyeVector - lightDirections[i]);
    }
    float3 dotL = mul(-lightDirections, worldNormal);
    float3 dotH = mul(halfVectors, worldNormal);
    float3 zeroL = step(0, dotL);
    float3 diffuse  = zeroL * dotL;
    float3 specular = pow(max(dotH, 0) * zeroL, SpecularPower);

    ColorPair result;
    result.Diffuse  = mul(diffuse, float3x3(0.75.xxx, 0.75.xxx, 1.0.xxx)) * DiffuseColor.rgb + EmissiveColor;
    result.Specular = mul(specular, (float3x3)0) * SpecularColor;
    return result;
}

CommonVSOutput ComputeCommonVSOutputWithLighting(float4 position, float3 normal, uniform int numLights)
{
    CommonVSOutput vout;
    float4 pos_ws = mul(position, World);
    float3 eyeVector = normalize(EyePosition - pos_ws.xyz);
    float3 worldNormal = normalize(mul(normal, WorldInverseTranspose));
    ColorPair lightResult = ComputeLights(eyeVector, worldNormal, numLights);
    vout.Pos_ps = mul(position, WorldViewProj);
    vout.Diffuse = float4(lightResult.Diffuse, DiffuseColor.a);
    vout.Specular = lightResult.Specular;
    vout.FogFactor = saturate(dot(position, FogVector));
    return vout;
}
#define SetCommonVSOutputParams \
    vout.PositionPS = cout.Pos_ps; \
    vout.Diffuse = cout.Diffuse; \
    vout.Specular = float4(cout.Specular, cout.FogFactor);

VSOutputTx VSBasic(VSInputNmTx vin, uniform int lights)
{
    CommonVSOutput cout = ComputeCommonVSOutputWithLighting(vin.Position, vin.Normal, lights);
    VSOutputTx vout;
    SetCommonVSOutputParams;
    vout.TexCoord = vin.TexCoord;
    return vout;
}
void ApplyFog(inout float4 color, float fogFactor) { color.rgb = lerp(color.rgb, FogColor * color.a, fogFactor); }
float4 PSBasic(VSOutputTx pin) : COLOR
{
    float4 color = SAMPLE_TEXTURE(Texture, pin.TexCoord) * pin.Diffuse;
    color.rgb += pin.Specular.rgb * color.a;
    ApplyFog(color, pin.Specular.w);
    return color;
}

VertexShader VSArray[2] = { compile vs_2_0 VSBasic(1), compile vs_2_0 VSBasic(2) };
int VSIndices[4] = { 0, 0, 1, 1 };
PixelShader PSArray[1] = { compile ps_2_0 PSBasic() };
int PSIndices[4] = { 0, 0, 0, 0 };
int ShaderIndex = 3;

Technique BasicEffect
{
    Pass
    {
        VertexShader = (VSArray[VSIndices[ShaderIndex]]);
        PixelShader  = (PSArray[PSIndices[ShaderIndex]]);
    }
}
